// How programs mark the area of a sign that is being calibrated, on the sign itself.
#pragma once

#include <cstdint>

#include "platform/picture/pixels.h"
#include "platform/window/stored_color.h"

// To light lamps in.
inline platform::Color ColorOf(uint32_t stored) {
    const QColor color = platform::FromStoredColor(stored);
    const auto part = [](int level) { return static_cast<uint8_t>(level); };
    return {part(color.blue()), part(color.green()), part(color.red())};
}

struct AreaMarks {
    bool showsOutline = true;
    uint32_t outlineWidth = 2;
    uint32_t crossWidth = 2;
    uint32_t crossLength = 4;
    bool showsCross = true;
    uint32_t customColor = 0xFFFF00;  // to light lamps in
};
