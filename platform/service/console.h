// Status texts at fixed places of the console, for a service in debug mode.
#pragma once

#include <string_view>

namespace platform {

enum class ConsoleColor { Blue, Green };

// Nothing is written before this, nor without a terminal.
void EnableConsoleStatus(ConsoleColor color);

// Column and row count from 0. Several services may share a console; a text that would have to wait for longer than a
// second, or for a console that stands still, is dropped.
void ConsoleStatus(int column, int row, std::string_view text);

}  // namespace platform
