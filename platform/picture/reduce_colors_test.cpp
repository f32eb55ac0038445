/*
 * Tests of how pictures are brought down to few colours and how palettes are chosen for them. The
 * first two give the colours themselves and check brightness, depth and order, while the last
 * sends the result of ColorsFor on to ReduceColors and measures the loss with Difference.
 */
#include "platform/picture/reduce_colors.h"

#include <gtest/gtest.h>

#include "platform/picture/picture_testing.h"

namespace platform {
namespace {

constexpr Dither kMixing[] = {Dither::FloydSteinberg, Dither::Stucki, Dither::Burkes, Dither::Sierra,
                              Dither::StevensonArce,  Dither::Jarvis, Dither::Ordered};

// Counts pixels whose stored value isn't 0. With black first in the list of two colours, these are
// the white ones.
int Lit(const Bitmap& bitmap) {
    int lit = 0;
    for (int y = 0; y < bitmap.Height(); ++y) {
        for (int x = 0; x < bitmap.Width(); ++x) lit += GetPixel(bitmap, x, y) != 0;
    }
    return lit;
}

TEST(ReduceColors, FewerColorsKeepTheBrightness) {
    const Color blackAndWhite[] = {kBlack, kWhite};
    for (int level : {0, 32, 100, 128, 200, 255}) {
        Bitmap grey(64, 64, 24);
        auto byte = static_cast<uint8_t>(level);
        Fill(grey, {0, 0, 64, 64}, grey.PixelFor({byte, byte, byte}));
        for (Dither dither : kMixing) {
            Bitmap reduced = ReduceColors(grey, blackAndWhite, dither);
            EXPECT_EQ(reduced.Bits(), 1);
            // The share of white pixels has to match the level: for 100 that is 100 * 4096 / 255 =
            // 1606 of 4096. The 80 allows for about two percent of the pixels.
            EXPECT_NEAR(Lit(reduced), level * 4096 / 255, 80) << level;
        }
        // Without mixing, an even grey turns wholly into the nearer colour, so 100 gives no white
        // pixel and 128 gives 4096.
        EXPECT_EQ(Lit(ReduceColors(grey, blackAndWhite, Dither::None)), level > 127 ? 4096 : 0);
    }
}

TEST(ReduceColors, ColorsThatAreThereStay) {
    const Color signColors[] = {kBlack, {0, 255, 255}, {0, 255, 0}, {0, 0, 255}};
    Bitmap picture(16, 4, 24);
    for (int i = 0; i < 4; ++i) Fill(picture, {i * 4, 0, 4, 4}, picture.PixelFor(signColors[i]));
    for (Dither dither : kMixing) {
        Bitmap reduced = ReduceColors(picture, signColors, dither);
        // Four colours are too many for 1 bit, and 4 bits is the next depth.
        EXPECT_EQ(reduced.Bits(), 4);
        EXPECT_EQ(Difference(reduced, picture), 0) << static_cast<int>(dither);
        // The last stripe has the fourth colour, so its value of 3 shows that the order of the
        // given colours is kept.
        EXPECT_EQ(GetPixel(reduced, 15, 3), 3u);
    }
}

TEST(ReduceColors, APaletteFitsThePicture) {
    const Bitmap picture = Gradient(128, 128);
    for (int bits : {1, 4, 8}) {
        for (Palette palette : {Palette::Fixed, Palette::Optimized, Palette::Identity}) {
            const auto colors = ColorsFor(picture, bits, palette);
            EXPECT_LE(colors.size(), size_t{1} << bits);
            // This also demands enough colours: with 16 or fewer, the 8 bit case would come out at
            // a lower depth.
            EXPECT_EQ(ReduceColors(picture, colors, Dither::None).Bits(), bits);
        }
    }
    const auto difference = [&](Palette palette) {
        return Difference(ReduceColors(picture, ColorsFor(picture, 8, palette), Dither::None), picture);
    };
    EXPECT_LT(difference(Palette::Optimized), difference(Palette::Fixed));

    Bitmap two(64, 1, 24);  // the second colour in a single pixel
    Fill(two, {0, 0, 64, 1}, 0x102030);
    Fill(two, {9, 0, 1, 1}, 0x102031);
    const auto colors = ColorsFor(two, 8, Palette::Optimized);
    // Neither may the two be merged, though they differ by one step in a single channel, nor may
    // the list be filled up to 256.
    EXPECT_EQ(colors.size(), 2u);
    EXPECT_EQ(Difference(ReduceColors(two, colors, Dither::None), two), 0);
}

}  // namespace
}  // namespace platform
