// How a dimming level reaches a card.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "driver/card/card_interface.h"

// Brightness from 1 to 0xFF in `level`; 0x80 in both lets the sign follow its own photocell.
struct DimValue {
    uint8_t photocell;
    uint8_t level;
};

// `offset` takes the edge off the bright levels of colour signs; `value` is that of level 11.
DimValue OrvidGetDimValue(int32_t level, uint8_t value, uint8_t offset);

// Writes the level into a frame for cards that have no command for it: a bit in the first column of four lines of each
// section, in the last plane.
void OrvidLoadDimBits(std::span<std::byte> frame, const SIZE_BLOCK& size, size_t bytesPerLine, DimValue dimming);
