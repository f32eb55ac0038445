/*
 * Tests of scaling, flipping, cutting out and turning pictures. Most compare single pixels with
 * the place in a small source where they must come from, so a shift by one pixel shows. Smooth
 * mixing is checked against means with some tolerance.
 */
#include "platform/picture/transform.h"

#include <gtest/gtest.h>

#include "platform/picture/picture_testing.h"

namespace platform {
namespace {

TEST(Transform, NearestScalingTakesEveryPixelFromItsShare) {
    for (int bits : {1, 4, 8, 16, 24}) {
        Bitmap picture = Gradient(10, 10, bits), scaled = Resize(picture, 20, 5, Scaling::Nearest);
        ASSERT_EQ(scaled.Bits(), bits);
        for (int y = 0; y < 5; ++y) {
            // Twice the width repeats each column, and half the height takes every second row,
            // beginning with the first.
            for (int x = 0; x < 20; ++x) EXPECT_EQ(GetPixel(scaled, x, y), GetPixel(picture, x / 2, y * 2));
        }
    }
}

TEST(Transform, SmoothScalingMixes) {
    Bitmap grey(64, 64, 8);
    // Columns alternate between 200 and 0. Each new pixel covers eight of them, four of each kind,
    // so the mean is 100.
    for (int x = 0; x < 64; x += 2) Fill(grey, {x, 0, 1, 64}, 200);
    Bitmap small = Resize(grey, 8, 8, Scaling::Smooth);
    ASSERT_EQ(small.Bits(), 8);
    EXPECT_NEAR(GetPixel(small, 4, 4), 100, 3);

    Bitmap color(2, 1, 24);
    Fill(color, {1, 0, 1, 1}, color.PixelFor({0, 0, 250}));
    Bitmap wide = Resize(color, 40, 3, Scaling::Smooth);
    // Both ends must keep the pure colours, since places beyond the centres of the outer pixels
    // are clamped to these. Column 20 lies just past the middle, at 0.525, which gives about 131
    // and fits the tolerance.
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

TEST(Transform, APartIsBlackWhereThePictureEnds) {
    Bitmap white(20, 10, 24);
    Fill(white, {0, 0, 20, 10}, 0xFFFFFF);
    // Each new pixel covers 10 by 10 old ones, so the picture fills just columns 2 and 3 of row 1,
    // with no mixed borders.
    const Bitmap all = ResizePart(white, {-20, -10, 60, 30}, 6, 3);
    for (int y = 0; y < 3; ++y)
        for (int x = 0; x < 6; ++x)
            EXPECT_EQ(all.ColorAt(x, y), (x == 2 || x == 3) && y == 1 ? kWhite : kBlack) << x << ", " << y;
    // A part that misses the picture altogether still has the size asked for.
    const Bitmap outside = ResizePart(white, {100, 100, 50, 50}, 5, 5);
    EXPECT_EQ(outside.Width(), 5);
    EXPECT_EQ(outside.ColorAt(2, 2), kBlack);
    // At its own size a part has to be an exact copy, though it passes through the mixing.
    const Bitmap picture = Gradient(60, 40), part = ResizePart(picture, {8, 9, 20, 11}, 20, 11);
    for (int y = 0; y < 11; ++y)
        for (int x = 0; x < 20; ++x) EXPECT_EQ(part.ColorAt(x, y), picture.ColorAt(8 + x, 9 + y));
}

TEST(Transform, RotatesClockwiseAndKeepsTheCorners) {
    const Bitmap picture = Gradient(12, 5);
    const Bitmap right = Rotate(picture, 90), half = Rotate(picture, 180), left = Rotate(picture, -90);
    ASSERT_EQ(right.Width(), 5);
    ASSERT_EQ(right.Height(), 12);
    for (int y = 0; y < 5; ++y) {
        for (int x = 0; x < 12; ++x) {
            // The top left corner moves to the top right, which tells clockwise from the other way
            // round.
            EXPECT_EQ(right.ColorAt(4 - y, x), picture.ColorAt(x, y));
            EXPECT_EQ(half.ColorAt(11 - x, 4 - y), picture.ColorAt(x, y));
            EXPECT_EQ(left.ColorAt(y, 11 - x), picture.ColorAt(x, y));
        }
    }
    const Bitmap slanted = Rotate(Gradient(100, 100), 45);
    // The diagonal of 100 by 100 is 141.4, rounded up.
    EXPECT_EQ(slanted.Width(), 142);
    EXPECT_EQ(slanted.ColorAt(0, 0), kBlack);
}

}  // namespace
}  // namespace platform
