#include "platform/picture/transform.h"

#include <gtest/gtest.h>

#include "platform/picture/picture_testing.h"

namespace platform {
namespace {

int Lit(const Bitmap& bitmap) {
    int lit = 0;
    for (int y = 0; y < bitmap.Height(); ++y) {
        for (int x = 0; x < bitmap.Width(); ++x) lit += GetPixel(bitmap, x, y) != 0;
    }
    return lit;
}

TEST(Transform, NearestScalingTakesEveryPixelFromItsShare) {
    for (int bits : {1, 4, 8, 16, 24}) {
        Bitmap picture = Gradient(10, 10, bits), scaled = Resize(picture, 20, 5, Scaling::Nearest);
        ASSERT_EQ(scaled.Bits(), bits);
        for (int y = 0; y < 5; ++y) {
            for (int x = 0; x < 20; ++x) EXPECT_EQ(GetPixel(scaled, x, y), GetPixel(picture, x / 2, y * 2));
        }
    }
}

TEST(Transform, SmoothScalingMixes) {
    Bitmap grey(64, 64, 8);
    for (int x = 0; x < 64; x += 2) Fill(grey, {x, 0, 1, 64}, 200);
    Bitmap small = Resize(grey, 8, 8, Scaling::Smooth);
    ASSERT_EQ(small.Bits(), 8);
    EXPECT_NEAR(GetPixel(small, 4, 4), 100, 3);

    Bitmap color(2, 1, 24);
    Fill(color, {1, 0, 1, 1}, color.PixelFor({0, 0, 250}));
    Bitmap wide = Resize(color, 40, 3, Scaling::Smooth);
    EXPECT_EQ(wide.ColorAt(0, 0), kBlack);
    EXPECT_EQ(wide.ColorAt(39, 2), (Color{0, 0, 250}));
    EXPECT_NEAR(wide.ColorAt(20, 1).red, 125, 8);
}

TEST(Transform, FlipsTurnThePictureRound) {
    for (int bits : {1, 4, 24}) {
        Bitmap picture = Gradient(13, 7, bits), down = FlipVertical(picture), across = FlipHorizontal(picture);
        for (int y = 0; y < 7; ++y) {
            for (int x = 0; x < 13; ++x) {
                EXPECT_EQ(GetPixel(down, x, 6 - y), GetPixel(picture, x, y));
                EXPECT_EQ(GetPixel(across, 12 - x, y), GetPixel(picture, x, y));
            }
        }
    }
}

TEST(Transform, FewerColorsKeepTheBrightness) {
    const Color blackAndWhite[] = {kBlack, kWhite};
    for (int level : {0, 32, 100, 128, 200, 255}) {
        Bitmap grey(64, 64, 24);
        auto byte = static_cast<uint8_t>(level);
        Fill(grey, {0, 0, 64, 64}, grey.PixelFor({byte, byte, byte}));
        for (Dither dither : {Dither::Ordered, Dither::ErrorDiffusion}) {
            Bitmap reduced = ReduceColors(grey, blackAndWhite, dither);
            EXPECT_EQ(reduced.Bits(), 1);
            EXPECT_NEAR(Lit(reduced), level * 4096 / 255, 48) << level;
        }
        EXPECT_EQ(Lit(ReduceColors(grey, blackAndWhite, Dither::None)), level > 127 ? 4096 : 0);
    }
}

TEST(Transform, ColorsThatAreThereStay) {
    const Color signColors[] = {kBlack, {0, 255, 255}, {0, 255, 0}, {0, 0, 255}};
    Bitmap picture(16, 4, 24);
    for (int i = 0; i < 4; ++i) Fill(picture, {i * 4, 0, 4, 4}, picture.PixelFor(signColors[i]));
    for (Dither dither : {Dither::None, Dither::Ordered, Dither::ErrorDiffusion}) {
        Bitmap reduced = ReduceColors(picture, signColors, dither);
        EXPECT_EQ(reduced.Bits(), 4);
        EXPECT_EQ(Difference(reduced, picture), 0) << static_cast<int>(dither);
        EXPECT_EQ(GetPixel(reduced, 15, 3), 3u);
    }
}

}  // namespace
}  // namespace platform
