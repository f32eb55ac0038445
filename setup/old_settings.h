// Carries the configuration of an earlier version of the suite over into the key of a new one.
#pragma once

#include <string_view>

#include "platform/store/settings.h"

namespace setup {

enum CopyResult : int {
    kCopied = 0,
    kNoSource = 1,
    kNoDestination = 2,  // it exists already, or cannot be made
    kBadArguments = 3,
};

// A key with all below it, whole or not at all. Both lie below `base`, unless that is empty. What exists is never
// written over.
CopyResult LxCopyRegKey(platform::Hive hive, std::string_view base, std::string_view source,
                        std::string_view destination);

// From the latest earlier version that there is, for the machine and the present user. Gives what became of the
// machine's settings.
CopyResult LxCopyOldReg(std::string_view newVersion = "V5.0");

}  // namespace setup
