// Files that programs outside of the suite cut short, or whose disk fails, while they are mapped for reading: what is
// gone reads as zeros, where the system would end the process. Memory in which several processes write gets those zeros
// in its file, so that all of them go on with the same.
#pragma once

#include <cstddef>
#include <cstdint>

#include <sys/types.h>

namespace platform {

// Watches that memory; false when too much is watched already. `file` is for what several write, from `start` on.
bool WatchForLostPages(const void* base, uint64_t size, int file = -1, off_t start = 0);
void EndWatch(const void* base);  // before it is unmapped

}  // namespace platform
