/*
 * Checks the inks by reading single lamps back in each format, and the shapes by turning the
 * canvas into rows of text. The shapes are placed partly outside the sign on purpose, so the
 * expected text also shows that they are cut off correctly.
 */
#include "libs/signpicture/sign_canvas.h"

#include <string>
#include <vector>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/bulbconv/bulb_testing.h"

namespace {

using testing::ElementsAre;

// A row of the sign as text: "#" is a lit lamp.
std::vector<std::string> Drawn(const SignCanvas& canvas) {
    std::vector<std::string> rows(canvas.Layout().rows, std::string(canvas.Layout().columns, '.'));
    for (uint32_t row = 0; row < canvas.Layout().rows; ++row)
        for (uint32_t column = 0; column < canvas.Layout().columns; ++column) {
            // Any level above zero in any color counts as lit, so the text shows shapes but not
            // brightness.
            SLxBulbValue value;
            canvas.Layout().GetBulbPixel(row, column, canvas.Bulbs().data(), value);
            if (value != SLxBulbValue{}) rows[row][column] = '#';
        }
    return rows;
}

TEST(SignCanvas, InksLightEverySignAsBrightlyAsItCan) {
    // The parts are listed as blue, green, red, which is why red has its 255 at the end. The bulb
    // values below follow the same order, with white after them.
    const platform::Color white{255, 255, 255}, red{0, 0, 255}, blue{255, 0, 0};
    for (const tag_LX_SIGN_COLOR format : kAllFormats) {
        const auto most = static_cast<uint8_t>(MaxLevel(format));
        const BulbKind kind = KindOf(format);
        SignCanvas canvas(4, 16, format);
        // The lamps of a square: red, green, blue and white in quad formats, else all alike.
        const auto square = [&](platform::Color color) {
            canvas.Fill(canvas.Area(), canvas.InkFor(color));
            std::vector<SLxBulbValue> lamps(4);
            // Goes down the columns of the last square: (2, 14), (3, 14), (2, 15), (3, 15). Being
            // in the far corner, it also shows that the fill reached the end of the canvas.
            for (uint32_t i = 0; i < 4; ++i)
                canvas.Layout().GetBulbPixel(2 + i % 2, 14 + i / 2, canvas.Bulbs().data(), lamps[i]);
            return lamps;
        };
        const auto all = [](SLxBulbValue lamp) { return std::vector<SLxBulbValue>(4, lamp); };
        SCOPED_TRACE(kSignColorNames[format]);
        if (kind == BulbKind::Quad) {
            const SLxBulbValue r{0, 0, most, 0}, g{0, most, 0, 0}, b{most, 0, 0, 0}, w{0, 0, 0, most};
            EXPECT_THAT(square(white), ElementsAre(r, g, b, w));
            // Red must not light the white lamp or any other one.
            EXPECT_THAT(square(red), ElementsAre(r, SLxBulbValue{}, SLxBulbValue{}, SLxBulbValue{}));
        } else {
            const bool isMono = kind == BulbKind::Mono, hasBlue = kind == BulbKind::RGB;
            // Mono formats keep their only level in red. Formats that are neither mono nor RGB
            // have green but no blue, so white lights two colors there and blue none.
            const uint8_t green = isMono ? 0 : most;
            EXPECT_EQ(square(white), all({hasBlue ? most : uint8_t{0}, green, most, 0}));
            EXPECT_EQ(square(red), all({0, 0, most, 0}));
            EXPECT_EQ(square(blue), all({hasBlue ? most : uint8_t{0}, 0, isMono ? most : uint8_t{0}, 0}));
        }
    }
}

TEST(SignCanvas, MarksStandAroundAnAreaAndStayOnTheSign) {
    SignCanvas canvas(7, 16, LX_RGB16M);
    const BulbPattern ink = canvas.InkFor(platform::kWhite);
    canvas.Fill(canvas.Area().Grown(5), ink);
    // The bars are columns 7 and 8 and rows 2 and 3, as 2 + (3 - 2) / 2 is 2. Length 9 is more
    // than the room on any side.
    canvas.DrawCrosshairs({6, 2, 10, 5}, 2, 9);
    EXPECT_THAT(Drawn(canvas),
                ElementsAre("#######..#######", "#######..#######", "......####......", "......####......",
                            "################", "#######..#######", "#######..#######"));
    canvas.Fill(canvas.Area(), ink);
    // The area begins left of the sign, so only column 3 and row 3 of its ring are visible.
    canvas.DrawOutline({-1, 0, 3, 3}, 1);
    // This area touches the top and the right edge, and only the bar on its left, a single lamp at
    // column 11, is drawn.
    canvas.DrawCrosshairs({12, 0, 16, 6}, 1, 1);
    EXPECT_THAT(Drawn(canvas),
                ElementsAre("###.############", "###.############", "###.#######.####", "....############",
                            "################", "################", "################"));
    canvas.Clear();
    platform::Bitmap mask(3, 2, 1);
    platform::SetPixel(mask, 0, 0, 1);
    platform::SetPixel(mask, 2, 1, 1);
    canvas.Fill({2, 4, 6, 5}, ink);
    // The first set bit falls on a lamp that is lit already, the second on column 7 of row 5.
    canvas.Fill(mask, {5, 4}, ink);
    // One set bit lands above the sign and the other right of it, so nothing changes.
    canvas.Fill(mask, {14, -1}, ink);
    EXPECT_THAT(Drawn(canvas),
                ElementsAre("................", "................", "................", "................",
                            "..####..........", ".......#........", "................"));
}

}  // namespace
