// What the administrator reads and types to open files and folders to all operators. In lines for the console, in
// UTF-8.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include <sys/types.h>

namespace platform {

std::string NameOfUser(uid_t user);
std::string QuotedForShell(const std::filesystem::path& path);  // whatever name somebody has thought of

// Those above a folder through which the operators don't get there.
std::vector<std::filesystem::path> ClosedAbove(const std::filesystem::path& item);

// Whether every operator gets to the folder, and has the right there, given as that of strangers: S_IWOTH. Services
// have no more.
bool OperatorsMay(const std::filesystem::path& folder, mode_t right);

// The commands that let the group work in a folder, or with a file. They open the way there, too.
std::string LinesToOpen(const std::filesystem::path& item, gid_t group);

std::string NotesOn(const std::vector<std::filesystem::path>& closed, gid_t group);  // empty where nothing is closed

}  // namespace platform
