// Finds out how a folder spells a name that was given in other letters.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform {

// The native spelling of a stored name in a native folder: the given one if there is such an entry or none that equals
// it without regard to case, otherwise that entry's. Nothing when the folder is missing. Folders in which names had to
// be looked for are remembered, so that the next name is found as quickly among thousands.
std::optional<std::string> SpellingIn(const std::string& folder, std::string_view name);

}  // namespace platform
