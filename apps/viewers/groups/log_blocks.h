// The lines of the group service's log as blocks of text for people to read.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace groupmonitor {

struct LogBlock {
    std::optional<int32_t> group;  // -1 for one that another computer serves; none for the control channel
    std::string text;
};

// The group that a line is about, if any.
std::optional<int32_t> GroupOf(std::string_view line);

// Nothing for a line of an unknown kind.
std::optional<LogBlock> ReadLine(std::string_view line, const std::function<std::string(int32_t group)>& nameOf);

}  // namespace groupmonitor
