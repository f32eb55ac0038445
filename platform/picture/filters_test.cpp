/*
 * Checks color adjustments and filters by single pixels and averages of small pictures made on the
 * spot. After applies a Change to a copy, so one source picture can serve many checks. Plain gives
 * flat pictures for color arithmetic, and Square a white block whose edges, inside and
 * surroundings show what a filter does to each. Tables pair a change with the outcome it must
 * have, and a failure prints the index of its case.
 */
#include "platform/picture/filters.h"

#include <functional>

#include <gtest/gtest.h>

#include "platform/picture/adjust.h"
#include "platform/picture/picture_testing.h"

namespace platform {
namespace {

using Change = std::function<void(Bitmap&)>;

Bitmap After(Bitmap picture, const Change& change) {
    change(picture);
    return picture;
}

// A picture of one colour.
Bitmap Plain(Color color, int width = 16, int height = 16) {
    Bitmap picture(width, height, 24);
    Fill(picture, {0, 0, width, height}, picture.PixelFor(color));
    return picture;
}

TEST(Adjust, ChangesColors) {
    // Colors in braces run blue, green, red. The three channels of kBrown differ, which shows up a
    // mix-up between them.
    constexpr Color kRed{0, 0, 255}, kGreen{0, 255, 0}, kBrown{30, 60, 120};
    struct Case {
        Color before;
        Change change;
        Color after;
    };
    // Some outcomes by hand: brightness 200 of 1000 adds 255 / 5 = 51, so 30 becomes 81. Half a
    // turn of the hue takes each channel from the sum of smallest and largest, 150, so 30, 60, 120
    // become 120, 90, 30. Gamma 2 makes 64 into 255 * sqrt(64 / 255), about 128. The last three
    // cases are flat pictures, which have no range to stretch and must stay as they are.
    const Case cases[] = {
        {kBrown, [](Bitmap& b) { ChangeBrightness(b, 1000); }, kWhite},
        {kBrown, [](Bitmap& b) { ChangeBrightness(b, -1000); }, kBlack},
        {kBrown, [](Bitmap& b) { ChangeBrightness(b, 200); }, {81, 111, 171}},
        {kBrown, [](Bitmap& b) { ChangeContrast(b, -1000); }, {128, 128, 128}},
        {{120, 130, 200}, [](Bitmap& b) { ChangeContrast(b, 1000); }, {0, 255, 255}},
        {kBrown, [](Bitmap& b) { ChangeSaturation(b, -1000); }, {75, 75, 75}},
        {{100, 100, 110}, [](Bitmap& b) { ChangeSaturation(b, 1000); }, {91, 91, 131}},
        {kRed, [](Bitmap& b) { TurnHue(b, 120); }, kGreen},
        {kGreen, [](Bitmap& b) { TurnHue(b, -120); }, kRed},
        {kRed, [](Bitmap& b) { TurnHue(b, 60); }, {0, 255, 255}},
        {kBrown, [](Bitmap& b) { TurnHue(b, -180); }, {120, 90, 30}},
        {kBrown, [](Bitmap& b) { TurnHue(b, 360); }, kBrown},
        {{64, 64, 64}, [](Bitmap& b) { CorrectGamma(b, 2); }, {128, 128, 128}},
        {kBrown, [](Bitmap& b) { CorrectGamma(b, 0); }, kBrown},
        {{100, 130, 250}, [](Bitmap& b) { Posterize(b, 2); }, {0, 255, 255}},
        {kRed, [](Bitmap& b) { Invert(b); }, {255, 255, 0}},
        {kGreen, [](Bitmap& b) { TurnGrey(b); }, {150, 150, 150}},
        {kBrown, [](Bitmap& b) { Equalize(b); }, kBrown},
        {{90, 90, 90}, [](Bitmap& b) { StretchIntensity(b); }, {90, 90, 90}},
        {{90, 90, 90}, [](Bitmap& b) { ChangeContrastAroundMean(b, 900); }, {90, 90, 90}},
    };
    for (size_t i = 0; i < std::size(cases); ++i) {
        const Color after = After(Plain(cases[i].before), cases[i].change).ColorAt(7, 7);
        EXPECT_EQ(after, cases[i].after) << i << ": " << int{after.red} << ", " << int{after.green} << ", "
                                         << int{after.blue};
    }
}

TEST(Adjust, UsesTheWholeRange) {
    Bitmap dim(64, 4, 24);
    for (int x = 0; x < 64; ++x) {
        // Integer division gives 16 levels, 100 to 115, each four columns wide, so the first
        // column is the darkest and the last the brightest.
        const auto level = static_cast<uint8_t>(100 + x / 4);
        Fill(dim, {x, 0, 1, 4}, dim.PixelFor({level, level, level}));
    }
    for (const Change& change : {Change(Equalize), Change(StretchIntensity)}) {
        const Bitmap after = After(dim, change);
        EXPECT_EQ(after.ColorAt(0, 0), kBlack);
        EXPECT_EQ(after.ColorAt(63, 3), kWhite);
    }
}

// A white square of 8 x 8 on black, from (8, 8) on.
Bitmap Square() {
    Bitmap picture = Plain(kBlack, 24, 24);
    Fill(picture, {8, 8, 8, 8}, 0xFFFFFF);
    return picture;
}

TEST(Filters, FindTheEdgesOfTheirDirection) {
    struct Case {
        Change change;
        bool isTop, isLeft;  // edges that stay
    };
    // Horizontal has two meanings here. For Sobel, Prewitt and FindLines it is the run of the
    // edge, so the top stays; for Laplacian and ShiftAndDifference it is the way in which
    // neighbours are compared, so the left stays. Gradient has a sign: South keeps the top, where
    // it gets brighter southward, and NorthWest keeps neither top nor left.
    const Case cases[] = {
        {[](Bitmap& b) { Gradient(b, Direction::South); }, true, false},
        {[](Bitmap& b) { Gradient(b, Direction::East); }, false, true},
        {[](Bitmap& b) { Gradient(b, Direction::NorthWest); }, false, false},
        {[](Bitmap& b) { Gradient(b, Direction::SouthEast); }, true, true},
        {[](Bitmap& b) { Laplacian(b, LaplacianWay::Cross); }, true, true},
        {[](Bitmap& b) { Laplacian(b, LaplacianWay::Square); }, true, true},
        {[](Bitmap& b) { Laplacian(b, LaplacianWay::Horizontal); }, false, true},
        {[](Bitmap& b) { Laplacian(b, LaplacianWay::Vertical); }, true, false},
        {[](Bitmap& b) { Sobel(b, EdgeWay::Horizontal); }, true, false},
        {[](Bitmap& b) { Sobel(b, EdgeWay::Vertical); }, false, true},
        {[](Bitmap& b) { Prewitt(b, EdgeWay::Horizontal); }, true, false},
        {[](Bitmap& b) { ShiftAndDifference(b, ShiftWay::Horizontal); }, false, true},
        {[](Bitmap& b) { ShiftAndDifference(b, ShiftWay::Vertical); }, true, false},
        {[](Bitmap& b) { FindLines(b, LineWay::Horizontal); }, true, false},
        {[](Bitmap& b) { FindLines(b, LineWay::Vertical); }, false, true},
    };
    for (size_t i = 0; i < std::size(cases); ++i) {
        const Bitmap after = After(Square(), cases[i].change);
        // Both points lie four pixels from the corner at (8, 8), so the other edge has no say in
        // them. Comparing with the flag also catches an edge that should have gone dark.
        EXPECT_EQ(after.ColorAt(12, 8) != kBlack, cases[i].isTop) << i;
        EXPECT_EQ(after.ColorAt(8, 12) != kBlack, cases[i].isLeft) << i;
        EXPECT_EQ(after.ColorAt(12, 12), kBlack) << i;
        EXPECT_EQ(after.ColorAt(1, 1), kBlack) << i;
    }
}

TEST(Filters, SoftenAndSharpen) {
    Bitmap dots = Plain(kBlack);
    Fill(dots, {8, 8, 1, 1}, 0xFFFFFF);
    EXPECT_EQ(After(dots, [](Bitmap& b) { Median(b, 3); }).ColorAt(8, 8), kBlack);
    // At (8, 12) columns 6 to 10 count, of which 8 to 10 are white: 15 of 25 pixels, so the median
    // is white. At (7, 12) it is 10 of 25, so the edge stays in place.
    EXPECT_EQ(After(Square(), [](Bitmap& b) { Median(b, 5); }).ColorAt(8, 12), kWhite);
    EXPECT_EQ(After(Square(), [](Bitmap& b) { Median(b, 5); }).ColorAt(7, 12), kBlack);
    for (int size = 3; size <= 11; ++size) {
        const Bitmap mean = After(dots, [=](Bitmap& b) { Average(b, size); });
        // The one white pixel is shared out among size * size, rounded down: 255 / 9 = 28 for size
        // 3. The white picture then shows that nothing dark comes in from beyond the corner.
        EXPECT_EQ(GetPixel(mean, 8, 8) & 255, 255u / static_cast<unsigned>(size * size)) << size;
        EXPECT_EQ(After(Plain(kWhite), [=](Bitmap& b) { Average(b, size); }).ColorAt(0, 15), kWhite) << size;
    }

    Bitmap step = Plain({100, 100, 100});
    // 0x96 is 150, so column 7 is the darker side of a step. Sharpening pushes it below 100, and
    // softening pulls it towards 150.
    Fill(step, {8, 0, 8, 16}, 0x969696);
    EXPECT_LT(After(step, [](Bitmap& b) { Sharpen(b, 100); }).ColorAt(7, 8).red, 95);
    EXPECT_GT(After(step, [](Bitmap& b) { Sharpen(b, -100); }).ColorAt(7, 8).red, 105);
    EXPECT_LT(After(step, EnhanceEdges).ColorAt(7, 8).red, 95);

    // Ten is no multiple of four, so the last square has only rows and columns 8 and 9.
    const Bitmap squares = After(Gradient(10, 10), [](Bitmap& b) { Mosaic(b, 4); });
    EXPECT_EQ(squares.ColorAt(0, 0), squares.ColorAt(3, 3));
    EXPECT_EQ(squares.ColorAt(8, 8), squares.ColorAt(9, 9));
    EXPECT_NE(squares.ColorAt(3, 3), squares.ColorAt(4, 4));
}

TEST(Filters, EmbossLightsTheSideOfItsDirection) {
    const Bitmap north = After(Square(), [](Bitmap& b) { Emboss(b, Direction::North, 50); });
    EXPECT_GT(north.ColorAt(12, 8).red, 200);
    EXPECT_LT(north.ColorAt(12, 15).red, 50);
    EXPECT_EQ(north.ColorAt(12, 12), (Color{128, 128, 128}));
}

TEST(Filters, HalftoneAndNoiseKeepTheBrightness) {
    const auto mean = [](const Bitmap& picture, uint8_t Color::*channel) {
        int sum = 0;
        for (int y = 0; y < picture.Height(); ++y)
            for (int x = 0; x < picture.Width(); ++x) sum += picture.ColorAt(x, y).*channel;
        return sum / (picture.Width() * picture.Height());
    };
    for (uint8_t level : {0, 60, 128, 200, 255}) {
        for (HalftoneWay way : {HalftoneWay::Print, HalftoneWay::View}) {
            // With only black and white, a level of 60 needs about 60 / 255 or 24 percent of the
            // pixels white.
            const Bitmap dots = After(Plain({level, level, level}, 120, 120), [=](Bitmap& b) { Halftone(b, way, 30); });
            EXPECT_NEAR(mean(dots, &Color::red), level, 8);
        }
    }
    // Middle grey leaves room for noise both up and down, so the limits at 0 and 255 hardly shift
    // the mean.
    const Bitmap grey = Plain({128, 128, 128}, 100, 100);
    const Change red = [](Bitmap& b) { AddNoise(b, 40, NoiseChannel::Red); };
    const Bitmap noisy = After(grey, red);
    // Without this the checks below would pass on an unchanged picture, too.
    EXPECT_GT(Difference(noisy, grey), 80);
    EXPECT_NEAR(mean(noisy, &Color::red), 128, 3);
    EXPECT_EQ(noisy.ColorAt(3, 3).blue, 128);
    EXPECT_EQ(Difference(noisy, After(grey, red)), 0);
}

}  // namespace
}  // namespace platform
