/*
 * Holds the raster operations against a slow model that works out every bit from the truth table,
 * and against small pictures written out as text. SlowBlit builds on Get and Set, which reach
 * single pixels bit by bit, and Blit has to leave the same bytes as SlowBlit does on a copy. The
 * random cases start from fixed seeds, so a failing round comes back on the next run of the same
 * build.
 */
#include "platform/picture/raster.h"

#include <random>
#include <vector>

#include <gtest/gtest.h>

#include "platform/picture/line.h"
#include "platform/picture/picture_testing.h"

namespace platform {
namespace {

// One pixel at a time, and one bit at a time: what every operation has to give.
uint32_t Get(const ConstPixels& p, int x, int y) {
    uint32_t value = 0;
    for (int i = 0; i < p.bits; ++i) {
        int at = x * p.bits + i;
        // The leftmost pixel sits in the highest bits of a byte. Deeper pixels come out with their
        // first byte on top; Set writes in the same order, so the order cancels out in SlowBlit.
        value = value << 1 | (p.Row(y)[at / 8] >> (7 - at % 8) & 1);
    }
    return value;
}
void Set(const Pixels& p, int x, int y, uint32_t value) {
    for (int i = p.bits; i-- > 0; value >>= 1) {
        int at = x * p.bits + i;
        uint8_t& byte = p.Row(y)[at / 8];
        byte = static_cast<uint8_t>((byte & ~(0x80 >> at % 8)) | (value & 1) << (7 - at % 8));
    }
}
uint32_t Widened(uint32_t value, int from, int to) {
    // A 1-bit pixel becomes all ones or zero: 1 in 24 bits gives 0xFFFFFF.
    return from == to ? value : value ? (uint64_t{1} << to) - 1 : 0;
}
// Writes each pixel before it reads the next, so the source must be a copy when it shows the same
// picture as the target.
void SlowBlit(const Pixels& to, const Rect& area, const ConstPixels& source, Point from, int table,
              const ConstPixels& pattern) {
    for (int y = 0; y < area.height; ++y) {
        for (int x = 0; x < area.width; ++x) {
            int tx = area.x + x, ty = area.y + y, sx = from.x + x, sy = from.y + y;
            if (tx < 0 || ty < 0 || tx >= to.width || ty >= to.height) continue;
            if (sx < 0 || sy < 0 || sx >= source.width || sy >= source.height) continue;
            uint32_t s = Widened(Get(source, sx, sy), source.bits, to.bits), d = Get(to, tx, ty), result = 0;
            // The pattern is anchored at the target, not at the area. tx and ty cannot be negative
            // here, so the remainder is a valid place.
            uint32_t p = Widened(Get(pattern, tx % pattern.width, ty % pattern.height), pattern.bits, to.bits);
            for (int bit = 0; bit < to.bits; ++bit) {
                // The three bits pick one of the table's eight: pattern 1, source 0 and target 1
                // make 5, and bit 5 of rop::S, 0xCC, is 0, as the source is.
                int index = (p >> bit & 1) << 2 | (s >> bit & 1) << 1 | (d >> bit & 1);
                result |= (static_cast<uint32_t>(table) >> index & 1) << bit;
            }
            Set(to, tx, ty, result);
        }
    }
}

Bitmap Noise(int width, int height, int bits, std::mt19937& random) {
    Bitmap bitmap(width, height, bits);
    // Bits beyond the width get noise too, so comparing all bytes also catches an operation that
    // writes past the end of a row.
    for (size_t i = 0; i < bitmap.Size(); ++i) bitmap.Data()[i] = static_cast<uint8_t>(random());
    return bitmap;
}

TEST(Raster, EveryOperationGivesWhatItsTruthTableSays) {
    std::mt19937 random(7);
    auto below = [&](int n) { return static_cast<int>(random() % static_cast<unsigned>(n)); };
    for (int bits : {1, 4, 8, 16, 24}) {
        for (int round = 0; round < 256 * 6; ++round) {
            int table = round & 0xFF;
            Bitmap target = Noise(1 + below(170), 1 + below(9), bits, random);
            Bitmap source = Noise(1 + below(170), 1 + below(9), below(3) ? bits : 1, random);
            Bitmap pattern = Noise(1 + below(20), 1 + below(20), below(2) ? bits : 1, random);
            Rect area{below(60) - 20, below(8) - 3, below(200), below(12)};
            Point from{below(40) - 10, below(8) - 3};

            Bitmap expected = target;
            SlowBlit(expected, area, source, from, table, pattern);
            Blit(target, area, source, from, table, Brush::Pattern(pattern));
            ASSERT_TRUE(std::equal(target.Data(), target.Data() + target.Size(), expected.Data()))
                << bits << " bits, table " << table << ", round " << round;
        }
    }
}

TEST(Raster, APictureMayBeItsOwnSource) {
    std::mt19937 random(3);
    for (int bits : {1, 4, 24}) {
        // Moves to both sides and down, because a copy that ran in one fixed direction would read
        // pixels it had already overwritten.
        for (Point by : {Point{3, 0}, {-3, 0}, {0, 2}, {5, -2}}) {
            Bitmap moved = Noise(50, 12, bits, random), source = moved, expected = moved;
            SlowBlit(expected, {by.x, by.y, 50, 12}, source, {0, 0}, rop::S, source);
            Blit(moved, {by.x, by.y, 50, 12}, moved, {0, 0}, rop::S);
            EXPECT_TRUE(std::equal(moved.Data(), moved.Data() + moved.Size(), expected.Data())) << bits << " " << by.x;
        }
    }
}

// The picture as text, one character a pixel.
std::vector<std::string> Drawn(const Bitmap& bitmap) {
    std::vector<std::string> rows;
    for (int y = 0; y < bitmap.Height(); ++y) {
        std::string row;
        for (int x = 0; x < bitmap.Width(); ++x) row += static_cast<char>(".123456789ABCDEF"[Get(bitmap, x, y) & 15]);
        rows.push_back(row);
    }
    return rows;
}

TEST(Raster, LinesEndBeforeTheirLastPixel) {
    Bitmap picture(12, 6, 4);
    const auto draw = [&](Point first, Point last, uint32_t pixel) {
        WalkLine(first, last, [&](Point at) { SetPixel(picture, at.x, at.y, pixel); });
    };
    draw({0, 0}, {4, 0}, 1);
    draw({11, 5}, {11, 0}, 2);
    draw({1, 1}, {6, 4}, 3);
    draw({8, -3}, {8, 99}, 4);
    draw({0, 5}, {0, 5}, 5);
    EXPECT_EQ(Drawn(picture), (std::vector<std::string>{"1111....4...", ".3......4..2", "..33....4..2", "....33..4..2",
                                                        "........4..2", "........4..2"}));
}

TEST(Raster, FramesAreHollowAndFillsAreClipped) {
    Bitmap picture(8, 5, 8);
    Fill(picture, {5, 2, 99, 99}, 7);
    DrawFrame(picture, {0, 0, 4, 3}, 1);
    DrawFrame(picture, {4, 4, 1, 1}, 2);
    DrawFrame(picture, {6, -1, 4, 3}, 3);
    EXPECT_EQ(Drawn(picture), (std::vector<std::string>{"1111..3.", "1..1..33", "1111.777", ".....777", "....2777"}));
    // Ends at -1, just before the picture. The next one's right edge does not fit into 32 bits,
    // and the last has a negative width; none may change a pixel.
    Fill(picture, {INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX}, 9);
    Fill(picture, {INT32_MAX, 0, INT32_MAX, 1}, 9);
    Fill(picture, {0, 0, -5, 1}, 9);
    EXPECT_EQ(Drawn(picture)[0], "1111..3.");
}

TEST(Raster, ColorsBecomeTheNearestPixel) {
    Bitmap palette(1, 1, 4);
    palette.Info().colors[5] = {0, 0, 250};
    EXPECT_EQ(palette.PixelFor({0, 0, 255}), 5u);
    EXPECT_EQ(palette.PixelFor(kWhite), 15u);
    // Five bits a channel with red on top: 255 gives 31 << 10, 16 gives 2 << 5 and 8 gives 1,
    // together 0x7C41.
    EXPECT_EQ(Bitmap(1, 1, 16).PixelFor({8, 16, 255}), 0x7C41u);
    EXPECT_EQ(Bitmap(1, 1, 24).PixelFor({1, 2, 3}), 0x030201u);
}

}  // namespace
}  // namespace platform
