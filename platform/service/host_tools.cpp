/*
 * Runs an administrator's tool from a fixed list of folders and gives its exit code, unless
 * another hook has been set to take the command instead.
 */
#include "platform/service/host_tools.h"

#include <filesystem>
#include <utility>

#include <sys/mman.h>

#include "platform/files/native.h"
#include "platform/service/other_program.h"

namespace platform {
namespace {

// Whatever PATH says: these run with the rights of the administrator.
constexpr const char* kFolders[] = {"/usr/sbin", "/usr/bin", "/sbin", "/bin"};

int RunOnHost(const std::vector<std::string>& command, const std::string& input) {
    OwnedFd text;
    if (!input.empty()) {
        // A file in memory takes the whole input before the tool starts, so nobody has to feed a
        // pipe while waiting for the result.
        text = OwnedFd(memfd_create("input", MFD_CLOEXEC));
        if (!text || WriteAll(*text, input.data(), input.size())) return -1;
        // The tool shares the file's position and would otherwise begin at the end and read
        // nothing.
        lseek(*text, 0, SEEK_SET);
    }
    for (const char* folder : kFolders) {
        const std::filesystem::path file = std::filesystem::path(folder) / command.front();
        std::error_code unreadable;
        if (!std::filesystem::exists(file, unreadable)) continue;
        OtherProgram tool;
        // The first folder that has the tool decides: if it fails to start there, the others are
        // not tried.
        return tool.StartNative(file, {command.begin() + 1, command.end()}, *text) ? -1 : tool.Result();
    }
    return -1;
}

ToolHook& Hook() {
    static ToolHook hook = RunOnHost;
    return hook;
}

}  // namespace

int RunTool(const std::vector<std::string>& command, const std::string& input) {
    return Hook()(command, input);
}

ToolHook SetToolHook(ToolHook hook) {
    return std::exchange(Hook(), std::move(hook));
}

}  // namespace platform
