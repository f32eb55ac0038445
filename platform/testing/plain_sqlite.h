// SQLite as its own programs have it, without anything of the suite.
#pragma once

#include <filesystem>
#include <string>

namespace platform {

// Runs the statements on the file. Gives the first column of the last row, or what went wrong.
std::string AskPlainSqlite(const std::filesystem::path& file, const std::string& statements);

}  // namespace platform
