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

bool CanOperatorsWorkIn(const std::filesystem::path& folder);  // and services, which have no more rights there

// The commands that let the group work in a folder, or with a file. They open the way there, too.
std::string LinesToOpen(const std::filesystem::path& item, gid_t group);

std::string NotesOn(const std::vector<std::filesystem::path>& closed, gid_t group);  // empty where nothing is closed

}  // namespace platform
