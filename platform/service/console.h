// What services print: lines, and status texts at fixed places of the console while somebody debugs one.
#pragma once

#include <string_view>

namespace platform {

void PrintToConsole(std::string_view text);

enum class ConsoleColor { Blue, Green };

// No status text is written before this, nor without a terminal.
void EnableConsoleStatus(ConsoleColor color);

// Column and row count from 0. Several services may share a console; a text that would have to wait for longer than a
// second, or for a console that stands still, is dropped.
void ConsoleStatus(int column, int row, std::string_view text);

}  // namespace platform
