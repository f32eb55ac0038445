// All that is configured on this computer, as lines of a text.
#pragma once

#include <string>
#include <vector>

namespace shell {

std::vector<std::string> ConfigurationReport();

// The system below the suite: its version, processors, memory and disk.
std::vector<std::string> SystemReport();

}  // namespace shell
