// What the System Configuration writes into the data folder: backups, and a report.
#pragma once

class QWidget;

namespace shell {

// Of the settings of the machine and of the person, to be read by ImportSettings.
void BackUpConfiguration();

// Asks where the report is to go: on paper, into a file, or to whatever shows texts.
void ReportConfiguration(QWidget* parent);

enum ReportControl { kToPrinter = 1001, kToFile, kToView, kWithSystem };

}  // namespace shell
