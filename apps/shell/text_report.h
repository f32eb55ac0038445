// Reports as texts: where a person wants them to go, and how they get there. A copy of each lies in the data folder.
#pragma once

#include <QWidget>
#include <string>
#include <string_view>
#include <vector>

namespace shell {

enum class ReportTo { Printer, File, View };

std::string InDataFolder(std::string_view name);
bool DataFolderAnswers();  // false after a message: it may lie on another computer
bool WriteText(const std::string& path, std::string_view text);  // false after a message

// `file` is the name of the copy.
void SendReport(QWidget* parent, std::string_view file, std::string title, std::vector<std::string> lines, ReportTo to);

}  // namespace shell
