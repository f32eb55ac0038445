// New pictures out of old ones: other sizes, other ways round, fewer colours.
#pragma once

#include <span>

#include "platform/picture/bitmap.h"

namespace platform {

enum class Scaling {
    Nearest,  // pixels are dropped or repeated; the depth and its colours stay
    Smooth,   // pixels are mixed: 8 bits, taken for greys, stay 8, all others give 24
};
Bitmap Resize(const Bitmap& bitmap, int width, int height, Scaling scaling);

Bitmap FlipVertical(const Bitmap& bitmap);    // top and bottom
Bitmap FlipHorizontal(const Bitmap& bitmap);  // left and right

// The same colours with 16 or 24 bits.
Bitmap ToDepth(const Bitmap& bitmap, int bits);

enum class Dither { None, Ordered, ErrorDiffusion };

// With the given colours alone, 1 to 256: a picture of 1, 4 or 8 bits, whichever holds them.
Bitmap ReduceColors(const Bitmap& bitmap, std::span<const Color> colors, Dither dither);

}  // namespace platform
