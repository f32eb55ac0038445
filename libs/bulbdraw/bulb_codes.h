// Many bulbs of a row at once, as codes (bulb_pixel.h): what moves or compares whole areas reads them here, many times
// quicker than bulb by bulb.
#pragma once

#include <cstdint>
#include <span>

#include "libs/bulbdraw/bulb_picture.h"

// The bulbs from `column` on. All of them must lie in the picture.
void ReadCodes(const ConstBulbView& from, uint32_t row, uint32_t column, std::span<uint32_t> codes);
void WriteCodes(const BulbView& to, uint32_t row, uint32_t column, std::span<const uint32_t> codes);
