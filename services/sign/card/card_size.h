// The blocks in which cards are told the size and colour format of their sign. Each make has its own.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "driver/card/card_interface.h"
#include "services/sign/sign_config.h"

namespace signservice {

SIZE_BLOCK MavecSize(const SignConfig& config);

inline constexpr size_t kSepraSizeBytes = 280;
std::array<std::byte, kSepraSizeBytes> SepraSize(const SignConfig& config);

// A Tolan card drives four outputs.
//
//     0       4 SIZE_BLOCK, zeros for outputs that the sign does not use
//     1888    4 u32  1 for 5:5:5 pixels, 2 for other formats, 0 for unused outputs
//     1904    u32    the outputs in use, bit 0 is the first
//     1908    u32    1 or 2 as the outputs are arranged, 0 otherwise
//     1912    u32    16 - transmission rate
inline constexpr size_t kTolanSizeBytes = 1916;
std::array<std::byte, kTolanSizeBytes> TolanSize(const SignConfig& config, uint32_t txRate);

}  // namespace signservice
