// Which bulbs of an area are lit, and the outline or shadow around them; and pasting lit bulbs with such an outline.
#pragma once

#include <cstdint>

#include "libs/bulbdraw/bulb_picture.h"
#include "platform/picture/bitmap.h"

// A picture of 1 bit, as large as the area, which must lie in the picture. With `bySquares` whole squares of four
// lamps count as lit, from the area's top left corner on.
platform::Bitmap LitBulbs(const ConstBulbView& picture, const BulbRect& area, bool bySquares);

enum OutlineDirection : uint32_t {
    kOutlineAround = 0,
    kShadowUpLeft,
    kShadowUpRight,
    kShadowDownRight,
    kShadowDownLeft,
};

// The lit bulbs together with those around them: `width` on every side, or a shadow of that length towards a corner,
// which has a rim of one bulb on all sides even when it is 0 long. Any other direction adds nothing.
platform::Bitmap WithOutline(const platform::Bitmap& lit, int width, uint32_t direction);

// Puts the lit bulbs of `area` where its top left corner comes to `at`, in a picture of the same format. Bulbs on the
// outline become dark, all others stay.
void CopyBulbRectTransparent(const ConstBulbView& from, const BulbRect& area, const BulbView& to, platform::Point at,
                             int outlineWidth, bool bySquares);
