// The tools with which an administrator manages accounts and services of the host, through one replaceable hook: tests
// look at what would be run.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace platform {

// {"useradd", "--system", "orvid"}, and what the tool reads from its standard input. Gives its exit code, -1 when it
// cannot be started.
using ToolHook = std::function<int(const std::vector<std::string>& command, const std::string& input)>;

int RunTool(const std::vector<std::string>& command, const std::string& input = {});

// Replaces the hook and gives back the former one.
ToolHook SetToolHook(ToolHook hook);

}  // namespace platform
