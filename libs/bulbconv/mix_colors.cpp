/*
 * Reduces a picture by dithering to the colours that lamps without levels can show: error
 * diffusion for LX_MONO1, an ordered pattern for LX_TRI3 and LX_QUAD16. Other formats get a copy
 * of the picture.
 */
#include "libs/bulbconv/mix_colors.h"

#include <array>

#include "common/bulb_formats.h"
#include "platform/picture/reduce_colors.h"

platform::Bitmap MixColors(const platform::Bitmap& picture, tag_LX_SIGN_COLOR color) {
    using platform::Color, platform::Dither;
    // Color lists blue, green, red, so {0, 255, 255} is yellow.
    constexpr Color black = platform::kBlack, white = platform::kWhite, red{0, 0, 255}, green{0, 255, 0},
                    blue{255, 0, 0}, yellow{0, 255, 255}, cyan{255, 255, 0}, magenta{255, 0, 255};
    switch (color) {
        case LX_MONO1:
            return ReduceColors(picture, std::array{black, white}, Dither::FloydSteinberg);
        case LX_TRI3:
            return ReduceColors(picture, std::array{black, yellow, green, red}, Dither::Ordered);
        case LX_QUAD16:
            return ReduceColors(picture, std::array{black, white, cyan, magenta, blue, yellow, green, red},
                                Dither::Ordered, BulbStep(color));
        default:
            return picture;
    }
}
