// A disk of its own for a second process, to see what happens when it is full. Nobody else sees it.
#pragma once

#include <filesystem>

namespace platform {

inline constexpr int kNoSmallDisk = 77;  // what the second process may return where the machine lets nobody mount

// Puts a disk of so many megabytes over the folder, for this process.
bool MountSmallDisk(const std::filesystem::path& folder, int megabytes);

// Takes all room that is left, and gives it back.
void FillDisk(const std::filesystem::path& folder);
void EmptyDisk(const std::filesystem::path& folder);

}  // namespace platform
