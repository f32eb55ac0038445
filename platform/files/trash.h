// The desktop's trash, where its file managers find what was deleted. Each disk has one of its own, so that nothing has
// to be copied. Other computers have none: nobody there would know of it, and empty it. On the system's disk only the
// administrator can make one, and home folders may lie on another: then a copy goes into the user's own.
#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>

#include "platform/base/error.h"
#include "platform/files/copy_while.h"

namespace platform {

// A file or a whole folder, which has to lie on a disk with a trash. False, and everything as it was, when none takes
// it.
bool MoveToTrash(const std::filesystem::path& file);

// For programs that put files away of their own accord, and go on for years: these stay until somebody needs the room.
enum class TrashOf { ItsDisk, AnyDisk };
Error KeepInTrash(const std::filesystem::path& file, TrashOf disk, const GoesOn& goesOn = {});

// Whether so many bytes go onto the folder's disk and leave a twentieth of it free. What KeepInTrash put there makes
// room for them, the oldest first.
bool MakeRoom(const std::filesystem::path& folder, uint64_t bytes = 0);

}  // namespace platform
