// The lines of a script as they are run: included scripts stand in the place of the lines that name them, and what asks
// the operator for values is followed by the request that sends them.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace display {

// What a script does with the data of an interface.
enum class DataRun {
    AsksOperator,
    CopiesPreviewed,  // takes what a preview has shown already
};

// Nothing when the script cannot be read, holds no line, or includes so much that no computer could run it.
std::optional<std::vector<std::string>> ReadScript(const std::string& path, DataRun run);

}  // namespace display
