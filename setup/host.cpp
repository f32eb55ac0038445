/*
 * Looks for a service, starts programs and registers libraries. RunWinExec splits its line with
 * Words and prefers an own program; another one, like the library for RegisterADLL, must pass
 * Trusted before it is used. A library or function that is missing is also shown to the user,
 * while a registration that fails is only returned.
 */
#include "setup/host.h"

#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include <dlfcn.h>

#include "platform/base/prompt.h"
#include "platform/base/root.h"
#include "platform/files/path.h"
#include "platform/service/other_program.h"
#include "platform/service/service_manager.h"
#include "platform/service/system_services.h"

namespace setup {
namespace {

// A quote starts a word without adding to it, so "" gives an empty argument, while several blanks
// in a row give none. `"C:\My Tools\a.exe" /x` becomes `C:\My Tools\a.exe` and `/x`. Only blanks
// part words, and an open quote reaches to the end.
std::vector<std::string> Words(std::string_view line) {
    std::vector<std::string> words;
    bool isQuoted = false, isOpen = false;
    for (char c : line) {
        if (c == '"') {
            isQuoted = !isQuoted;
        } else if (c == ' ' && !isQuoted) {
            isOpen = false;
            continue;
        }
        if (!isOpen) words.emplace_back();
        isOpen = true;
        if (c != '"') words.back() += c;
    }
    return words;
}

// Setup programs are the administrator's, and on an installed computer all operators put files into its data folder.
// They could change a link, too, as soon as it was followed.
std::optional<std::filesystem::path> Trusted(std::optional<std::filesystem::path> file) {
    if (!file || !platform::IsRootShared()) return file;
    std::error_code missing;
    // Gives the path with its links resolved, and that one is also returned for use. With an error
    // code given, a missing file throws nothing and leaves an empty path.
    file = std::filesystem::canonical(*file, missing);
    return platform::IsAdministratorsOwn(*file) ? file : std::nullopt;
}

RegisterResult Warn(std::string_view path, const char* text, RegisterResult result) {
    platform::Ask({text, std::string(path), platform::PromptIcon::Warning});
    return result;
}

}  // namespace

bool IsRASInstalled() {
    return platform::ServiceManager::State("RemoteAccess") != platform::ServiceState::NotInstalled;
}

bool RunWinExec(std::string_view commandLine) {
    const std::vector<std::string> words = Words(commandLine);
    if (words.empty()) return false;
    auto program = platform::FindOwnProgram(words[0]);
    if (!program) program = Trusted(platform::FindProgram(words[0]));
    // The first word only names the program and is not among its arguments.
    return program && platform::OtherProgram().StartNative(*program, {words.begin() + 1, words.end()}) == 0;
}

RegisterResult RegisterADLL(std::string_view path) {
    const auto native = Trusted(platform::NativePath(path));
    // RTLD_NOW makes a library with unresolved functions fail here, not in the midst of its
    // registration. Every return closes it again; for null, the deleter is not called.
    const std::unique_ptr<void, int (*)(void*)> library(native ? dlopen(native->c_str(), RTLD_NOW) : nullptr,
                                                        [](void* opened) { return dlclose(opened); });
    if (!library) return Warn(path, "Couldn't find DLL", kNotLoaded);
    const auto entry = reinterpret_cast<int32_t (*)()>(dlsym(library.get(), "DllRegisterServer"));
    if (!entry) return Warn(path, "Missing server registration function", kNoEntry);
    // As with results of COM, only negative numbers are failures, so 1 counts as registered too.
    return entry() >= 0 ? kRegistered : kEntryFailed;
}

}  // namespace setup
