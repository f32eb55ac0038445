// The colour that a bulb of the frame has, to draw with.
#pragma once

#include "libs/bulbdraw/bulb_pattern.h"
#include "platform/picture/pixels.h"

namespace designer {

// Of a size above 1 it is the square of bulbs around the place, repeated; 16 is the largest.
BulbRect PickedArea(platform::Point at, int size, bool isQuad);
BulbPattern PickColor(const ConstBulbView& picture, platform::Point at, int size);

}  // namespace designer
