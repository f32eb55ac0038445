// Which pixels a line goes through.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>

#include "platform/picture/pixels.h"

namespace platform {

// Visits the pixels of a line, the first one first and the last one never.
template <class Visit>
void WalkLine(Point first, Point last, Visit visit) {
    const int64_t dx = int64_t{last.x} - first.x, dy = int64_t{last.y} - first.y;
    const int64_t length = std::max(std::abs(dx), std::abs(dy));
    // Halves go towards the first point, so that a line covers the same pixels whichever side it lies on.
    const auto at = [&](int64_t i, int64_t d) {
        return static_cast<int>((2 * i * std::abs(d) + length - 1) / (2 * length) * (d < 0 ? -1 : 1));
    };
    for (int64_t i = 0; i < length; ++i) visit(Point{first.x + at(i, dx), first.y + at(i, dy)});
}

}  // namespace platform
