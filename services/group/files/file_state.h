// How two copies of a file stand to each other, by size and time.
#pragma once

#include <cstdint>
#include <string_view>

#include "platform/base/error.h"

namespace groupservice {

// Of one copy. Times count in pairs of seconds, since there are disks that keep them so.
struct FileVersion {
    uint32_t size = 0;
    int64_t writeTime = 0;  // 100 ns since 1601, UTC

    bool operator==(const FileVersion&) const = default;
};

// Gives the LxGroupFileState of the copy at the path, beside the sender's: 0 for a missing one. One that a wrong clock
// has dated ahead is older. With an error nobody can tell.
platform::Error StateOfFile(std::string_view path, const FileVersion& sent, uint32_t& state);

// Whether the copy is missing, older or of another size.
bool IsTransferRequired(uint32_t state);

// On the computer that sends it, this is the file itself.
bool IsOfVersion(std::string_view path, const FileVersion& sent);

}  // namespace groupservice
