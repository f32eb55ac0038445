// How programs mark the area of a sign that is being calibrated, on the sign itself.
#pragma once

#include <cstdint>

#include "platform/picture/pixels.h"

// Colours are stored as 0xBBGGRR.
constexpr platform::Color ColorOf(uint32_t stored) {
    const auto byte = [=](int shift) { return static_cast<uint8_t>(stored >> shift); };
    return {byte(16), byte(8), byte(0)};
}

struct AreaMarks {
    bool showsOutline = true;
    uint32_t outlineWidth = 2;
    uint32_t crossWidth = 2;
    uint32_t crossLength = 4;
    bool showsCross = true;
    uint32_t customColor = 0xFFFF00;  // to light lamps in
};
