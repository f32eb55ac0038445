// Finds out how a folder spells a name that was given in other letters.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform {

// The native spelling of a stored name in a native folder: that of an entry that equals it without regard to case, or
// the given one when there is none. Nothing when the folder cannot be searched. Folders in which names had to be looked
// for are remembered, so that the next name costs the same in a folder of thousands.
std::optional<std::string> SpellingIn(const std::string& folder, std::string_view name);

}  // namespace platform
