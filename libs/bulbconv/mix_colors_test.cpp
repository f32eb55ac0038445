/*
 * Checks MixColors together with ConvDIB2BulbEnh, by the lamps that are lit in the end. Lamps
 * makes a picture of one colour, mixes and converts it, and counts lit lamps by plane and by place
 * in a square. The test compares these shares with the components of random colours.
 */
#include "libs/bulbconv/mix_colors.h"

#include <algorithm>
#include <array>
#include <random>
#include <vector>

#include <gtest/gtest.h>

#include "common/bulb_layout.h"
#include "libs/bulbconv/bulb_layers.h"
#include "libs/bulbconv/bulbconv.h"
#include "platform/picture/raster.h"
#include "platform/testing/test_root.h"

using platform::Bitmap;
using platform::Color;

namespace {

constexpr int kSide = 64;

// As a sign shows a picture of one colour: which lamps are lit, by their plane and their place in a square of four.
struct Lamps {
    // The plane is an unchecked index here, so a sign may have two layers at most.
    std::array<std::array<int, 4>, 2> lit{};  // in 255ths
    bool areSquaresWhole = true;              // all four lamps are lit, or none

    Lamps(Color color, tag_LX_SIGN_COLOR sign) {
        Bitmap picture(kSide, kSide, 24);
        Fill(picture, {0, 0, kSide, kSide}, picture.PixelFor(color));
        const Bitmap mixed = MixColors(picture, sign);
        std::vector<std::byte> bulbs(BulbBytes(kSide, kSide, sign));
        // EXPECT rather than ASSERT, because ASSERT returns from the function, which does not
        // compile in a constructor.
        EXPECT_EQ(
            ConvDIB2BulbEnh(mixed.Info(), mixed.Data(), mixed.Size(), bulbs.data(), bulbs.size(), kSide, kSide, sign),
            0);
        for (uint32_t plane = 0; plane < BulbLayers(sign); ++plane) {
            const platform::ConstPixels pixels = BulbLayer(bulbs.data(), {kSide, kSide, sign}, plane);
            // The leftmost lamp is the top bit of its byte.
            const auto isLit = [&](int x, int y) { return pixels.Row(y)[x / 8] >> (7 - x % 8) & 1; };
            for (int y = 0; y < kSide; ++y) {
                for (int x = 0; x < kSide; ++x) {
                    lit[plane][QuadPosition(static_cast<uint32_t>(y), static_cast<uint32_t>(x))] += isLit(x, y);
                    // Compares with the top left lamp of the same square: x = 5 looks at 4. One
                    // difference in any plane clears the flag.
                    areSquaresWhole &= isLit(x, y) == isLit(x & ~1, y & ~1);
                }
            }
        }
        // Each place occurs 1024 times in 64 x 64 lamps, so 1024 lit ones give 255 and 512 give
        // 127.
        for (auto& places : lit)
            for (int& count : places) count = count * 255 * 4 / (kSide * kSide);
    }
    int All(size_t plane) const { return (lit[plane][0] + lit[plane][1] + lit[plane][2] + lit[plane][3]) / 4; }
};

// As many lamps of each colour are lit as there is of it in the picture.
TEST(MixColors, KeepsEveryColour) {
    const platform::TestRoot root;
    constexpr int kNear = 14;
    std::mt19937 random(2);
    for (int run = 0; run < 60; ++run) {
        // About a third of the components are 0 or 255, which random() % 256 alone would seldom
        // hit.
        const auto level = [&] { return static_cast<uint8_t>(random() % 3 ? random() % 256 : random() % 2 * 255); };
        const Color color{level(), level(), level()};
        const std::string name = testing::PrintToString(std::array<int, 3>{color.red, color.green, color.blue});
        EXPECT_NEAR(Lamps(color, LX_MONO1).All(0), Brightness(color), kNear) << name;
        const Lamps quad(color, LX_QUAD16);
        EXPECT_NEAR(quad.lit[0][0], color.red, kNear) << name;
        EXPECT_NEAR(quad.lit[0][1], color.green, kNear) << name;
        EXPECT_NEAR(quad.lit[0][2], color.blue, kNear) << name;
        // White lamps show what the three components share: for 200, 100 and 50, about 50 in 255
        // are lit.
        EXPECT_NEAR(quad.lit[0][3], std::min({color.red, color.green, color.blue}), kNear) << name;
        EXPECT_TRUE(Lamps({color.red, color.red, color.red}, LX_QUAD16).areSquaresWhole) << "grey " << name;
        const Lamps tri({0, color.green, color.red}, LX_TRI3);
        EXPECT_NEAR(tri.All(0), color.red, kNear) << name;
        EXPECT_NEAR(tri.All(1), color.green, kNear) << name;
    }
}

}  // namespace
