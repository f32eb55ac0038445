// What the console asks the data source behind a port of a sign service for.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "libs/commands/commands.h"

namespace display {

// A data interface, and where its source is reached.
struct DataInterface {
    std::string service;  // whose port it is
    std::string name;
    int32_t port = 0;              // from 0
    int32_t requestCommand = 801;  // the type of its requests

    bool IsSourceOf(const DataInterface& other) const {
        return service == other.service && name == other.name && port == other.port;
    }
};

// What a "RequestStats" line asks for with the values of the operator, and which sequence shows the answer. Nothing
// when a number has no room in it.
std::optional<std::string> BuildStatsRequest(const DataInterface& interface, const commands::Command& request,
                                             const std::vector<std::string>& values);

}  // namespace display
