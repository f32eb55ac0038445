// Proves of single datagrams that a computer with the same key made them.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "platform/link/machines.h"

namespace platform {

using Seal = std::array<unsigned char, 16>;

Seal SealOf(std::string_view bytes, const CallKey& key);
bool IsSealOf(std::string_view bytes, const CallKey& key, const Seal& seal);  // takes as long for each wrong one

// Nobody can guess it, and it doesn't come again.
uint64_t DrawNumber();

}  // namespace platform
