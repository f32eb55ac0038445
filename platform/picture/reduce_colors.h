// Pictures with few colours.
#pragma once

#include <span>
#include <vector>

#include "platform/picture/bitmap.h"

namespace platform {

// How colours between those that there are get mixed; dialogs offer them in this order.
enum class Dither { None, FloydSteinberg, Stucki, Burkes, Sierra, StevensonArce, Jarvis, Ordered };

// With the given colours alone, 1 to 256: a picture of 1, 4 or 8 bits, whichever holds them. Greys stand for how bright
// a colour is. Pixels that lie `apart` from each other are mixed as if there were none between them.
Bitmap ReduceColors(const Bitmap& bitmap, std::span<const Color> colors, Dither dither, int apart = 1);

enum class Palette {
    Fixed,      // the same for all pictures
    Optimized,  // the picture's own
    Identity,   // its own beside the sixteen that every palette has
};

// Colours for a picture of 1, 4 or 8 bits.
std::vector<Color> ColorsFor(const Bitmap& bitmap, int bits, Palette palette);

}  // namespace platform
