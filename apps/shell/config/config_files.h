// What the System Configuration writes into the data folder: backups, and a report.
#pragma once

#include <string>

class QWidget;

namespace shell {

// Of the settings of the machine and of the person.
void BackUpConfiguration();

// Takes one of them in again, when an administrator wants it.
void RestoreConfiguration(const std::string& path);

// Asks where the report is to go: on paper, into a file, or to whatever shows texts.
void ReportConfiguration(QWidget* parent);

enum ReportControl { kToPrinter = 1001, kToFile, kToView, kWithSystem };

}  // namespace shell
