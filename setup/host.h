// What a setup program asks about the computer, and has it start.
#pragma once

#include <string_view>

namespace setup {

// The systems for which the suite was first made; this is neither.
constexpr bool IsWinNT() {
    return false;
}
constexpr bool IsWin95() {
    return false;
}

bool IsRASInstalled();  // whether a service for dialling is there

// A program by its stored path, with arguments; those with blanks stand in quotes. False when it cannot be started.
bool RunWinExec(std::string_view commandLine);

// Loads a library and has it register itself, in its function "DllRegisterServer".
enum RegisterResult : int { kRegistered = 0, kNotLoaded = 1, kNoEntry = 2, kEntryFailed = 3 };
RegisterResult RegisterADLL(std::string_view path);

}  // namespace setup
