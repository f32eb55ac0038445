/*
 * Turns one bulb, or a small square of bulbs around it, into a 16 by 16 pattern to draw with.
 */
#include "apps/designer/drawing/pick_color.h"

#include <algorithm>

namespace designer {

BulbRect PickedArea(platform::Point at, int size, bool isQuad) {
    if (size <= 1) return {at.x, at.y, at.x + 1, at.y + 1};
    const int side = std::min(size, static_cast<int>(BulbPattern::kSide));
    // An even side has one bulb more after the place than before it: size 4 at column 10 takes
    // columns 9 to 12.
    int left = at.x - side / 2 + 1, top = at.y - side / 2 + 1;
    // Rounds down to whole groups of four bulbs, so 9 becomes 8.
    if (isQuad) left &= ~1, top &= ~1;
    return {left, top, left + side, top + side};
}

BulbPattern PickColor(const ConstBulbView& picture, platform::Point at, int size) {
    const auto valueAt = [&](int row, int column) {
        SLxBulbValue value;  // dark outside the frame, whose rows and columns below 0 count as very large
        picture.layout.GetBulbPixel(static_cast<uint32_t>(row), static_cast<uint32_t>(column), picture.bulbs, value);
        return value;
    };
    if (size <= 1) return BulbPattern(picture.layout.color, valueAt(at.y, at.x));

    const BulbRect area = PickedArea(at, size, picture.layout.quad != 0);
    BulbPattern pattern(picture.layout.color);
    for (uint32_t i = 0; i < 256; ++i) {
        const int row = static_cast<int>(i / 16), column = static_cast<int>(i % 16);
        // Repeats the square: with side 4, pattern row 5 shows row 1 of the area.
        pattern.Set(i / 16, i % 16, valueAt(area.top + row % area.Height(), area.left + column % area.Width()));
    }
    return pattern;
}

}  // namespace designer
