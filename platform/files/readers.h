// For whom a process reads files. A service works for all who operate it, and its account can read some files that none
// of them sees: its own, and passwords that the administrator gave to it alone.
#pragma once

#include <filesystem>

#include <sys/types.h>

namespace platform {

// From now on File opens only what the members of the group can read, too, and no stored path changes what the suite
// keeps from them. What lies on other computers is for these to guard.
void ReadOnlyFor(gid_t group);

bool ReadersMayRead(int file);
bool ReadersMayChange(const std::filesystem::path& file);

}  // namespace platform
