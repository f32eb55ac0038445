// New pictures out of old ones: other sizes, other ways up, fewer colours.
#pragma once

#include <span>

#include "platform/picture/bitmap.h"

namespace platform {

enum class Scaling { Nearest, Smooth };

// Smooth scaling takes pictures of 8 bits for greys and gives 24 bits for 1 and 4.
Bitmap Resize(const Bitmap& bitmap, int width, int height, Scaling scaling);

Bitmap FlipVertical(const Bitmap& bitmap);
Bitmap FlipHorizontal(const Bitmap& bitmap);

// The same colours in pixels of 16 or 24 bits.
Bitmap ToDepth(const Bitmap& bitmap, int bits);

enum class Dither { None, Ordered, ErrorDiffusion };

// With the given colours alone, 2 to 256: a picture of 1, 4 or 8 bits, whichever holds them.
Bitmap ReduceColors(const Bitmap& bitmap, std::span<const Color> colors, Dither dither);

}  // namespace platform
