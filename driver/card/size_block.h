// The forms in which the size of a sign travels: the lengths of SIZE_BLOCK that programs use, and the configuration
// blocks that cards take.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

#include "driver/card/card_interface.h"

// From a block of 472, 280 or 272 bytes; fields that a short one lacks are 0.
std::optional<SIZE_BLOCK> ReadSizeBlock(std::span<const std::byte> block);

// The longest form that fits in `out`; its length, or 0 when none does.
size_t WriteSizeBlock(const SIZE_BLOCK& size, std::span<std::byte> out);

// Whether the sections lie side by side rather than below each other.
inline bool HasColumnSections(const SIZE_BLOCK& size) {
    return size.RowList[1] == 0 && size.ColList[1] != 0;
}

inline constexpr size_t kConfigurationSize = 72;
inline constexpr size_t kLongConfigurationSize = 119;
std::array<uint8_t, kConfigurationSize> ConfigurationBlock(const SIZE_BLOCK& size);
std::array<uint8_t, kLongConfigurationSize> LongConfigurationBlock(const SIZE_BLOCK& size);
