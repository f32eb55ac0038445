// What a native folder lies on.
#pragma once

#include <filesystem>

namespace platform {

enum class DiskKind {
    Own,      // of this computer
    Smb,      // a share whose server finds names in any spelling
    Network,  // another computer's
    Program,  // whatever some program makes of it, often another computer's, too
};
DiskKind DiskKindOf(const std::filesystem::path& folder);

// Whether a disk or share of its own is mounted there. While it is away, the folder is there and empty.
bool IsMountPoint(const std::filesystem::path& folder);

}  // namespace platform
