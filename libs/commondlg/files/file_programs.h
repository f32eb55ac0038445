// Opens and prints data files with the programs that make them, wherever these are installed; other files open with the
// program that the desktop has for them. The person is told when that fails.
#pragma once

#include <string>
#include <string_view>

class QWidget;

void OpenFile(QWidget* window, const std::string& path);
void PrintFile(QWidget* window, const std::string& path);
bool IsPrintable(std::string_view extension);
