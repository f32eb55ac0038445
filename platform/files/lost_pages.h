// Files that programs outside of the suite cut short, or whose disk fails, while they are mapped for reading: what is
// gone reads as zeros, where the system would end the process.
#pragma once

#include <cstddef>
#include <cstdint>

namespace platform {

// Watches that memory; false when too much is watched already.
bool WatchForLostPages(const void* base, uint64_t size);
void EndWatch(const void* base);  // before it is unmapped

}  // namespace platform
