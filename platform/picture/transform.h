// New pictures out of old ones: other sizes, other ways round, other depths.
#pragma once

#include "platform/picture/bitmap.h"

namespace platform {

enum class Scaling {
    Nearest,  // pixels are dropped or repeated; the depth and its colours stay
    Smooth,   // pixels are mixed: 8 bits, taken for greys, stay 8, all others give 24
};
Bitmap Resize(const Bitmap& bitmap, int width, int height, Scaling scaling);

// The part of a picture at that place, scaled smoothly. What lies outside the picture is black.
Bitmap ResizePart(const Bitmap& bitmap, const Rect& part, int width, int height);

Bitmap FlipVertical(const Bitmap& bitmap);    // top and bottom
Bitmap FlipHorizontal(const Bitmap& bitmap);  // left and right

// Clockwise, with 24 bits; the picture grows until it holds its corners, and is black beside them.
Bitmap Rotate(const Bitmap& bitmap, double degrees);

// The same colours with 16 or 24 bits.
Bitmap ToDepth(const Bitmap& bitmap, int bits);

Bitmap ToGrey(const Bitmap& bitmap);  // with 8 bits, from 0 black to 255 white

}  // namespace platform
