// Finds out how a folder spells a name that was given in other letters.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/error.h"

namespace platform {

// The native spelling of a stored name in a native folder: the given one if there is such an entry or none that equals
// it without regard to case, otherwise that entry's. 3 when the folder is missing; a disk that fails or a share that is
// away has other errors. Folders in which names had to be looked for are remembered, so that the next name is found as
// quickly among thousands.
Error SpellingIn(const std::string& folder, std::string_view name, std::string& spelling);

}  // namespace platform
