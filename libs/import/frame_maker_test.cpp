/*
 * Checks the way from a picture to bulbs by turning the bulbs back into a bitmap and looking at
 * its pixels, and checks the effects directly on bitmaps. The fixture's helpers convert in both
 * directions, so most expectations are about visible colours and not about the byte layout of a
 * sign type. Gradients serve where each place needs its own colour, plain fills where a level or a
 * dither is measured.
 */
#include "libs/import/frame_maker.h"

#include <gtest/gtest.h>

#include "common/bulb_formats.h"
#include "platform/picture/adjust.h"
#include "platform/picture/picture_testing.h"
#include "platform/picture/transform.h"
#include "platform/testing/test_root.h"

using platform::Bitmap;
using platform::Color;
using platform::kBlack;
using platform::kWhite;

namespace {

using Bulbs = std::vector<std::byte>;

class FrameMakerTest : public testing::Test {
protected:
    // What the sign shows.
    static Bitmap Shown(const Bulbs& bulbs, const SignSize& sign) {
        // Bulb2DIB writes in the depth that belongs to the sign's colour type, so the bitmap must
        // be created with it. Only afterwards is it brought to 24 bits, to compare colours across
        // all types.
        Bitmap picture(static_cast<int>(sign.columns), static_cast<int>(sign.rows),
                       static_cast<int>(CalcBulbDIBSize(sign.rows, sign.columns, sign.color).bits));
        EXPECT_EQ(Bulb2DIB(bulbs.data(), bulbs.size(), sign.rows, sign.columns, sign.color, picture.Info(),
                           picture.Data(), picture.Size()),
                  kBulbsConverted);
        return ToDepth(picture, 24);
    }

    static std::shared_ptr<const Bitmap> Share(Bitmap picture) {
        return std::make_shared<const Bitmap>(std::move(picture));
    }

    // The whole picture, whatever its aspect.
    static CaptureSettings Whole() {
        CaptureSettings settings;
        settings.area.width = settings.area.height = 100;
        settings.area.mode = SizeMode::Percent;
        return settings;
    }

    platform::TestRoot m_root;
};

// Rows come first: 16 rows and 48 columns, so the last bulb is at x = 47, y = 15.
constexpr SignSize kColorSign{16, 48, LX_RGB16M};

TEST_F(FrameMakerTest, EverySignShowsThePicture) {
    Bitmap half(4000, 300, 24);
    // The right half is white. Scaled from 4000 to 42 columns, the edge at 2000 falls exactly on
    // column 21.
    Fill(half, {2000, 0, 2000, 300}, 0xFFFFFF);
    const auto picture = Share(half);
    for (int color = LX_MONO1; color <= LX_RGB16MB; ++color) {
        const SignSize sign{15, 42, static_cast<tag_LX_SIGN_COLOR>(color)};
        FrameMaker maker(sign);
        maker.SetPicture(picture);
        const Bitmap shown = Shown(maker.Make(Whole()), sign);
        // Anything but black counts as lit, so the same check serves sign types that cannot show
        // white. Row 7 is the middle one of 15.
        for (int x = 0; x < 42; ++x) EXPECT_EQ(shown.ColorAt(x, 7) != kBlack, x >= 21) << color << ", " << x;
    }
}

TEST_F(FrameMakerTest, DropsOrScales) {
    FrameMaker maker(kColorSign);
    const Bitmap picture = platform::Gradient(200, 100);
    maker.SetPicture(Share(picture));
    CaptureSettings settings;
    // The area is as large as the sign, so scaling is one to one and must give the same bytes as
    // dropping. Its corner at 30, 40 puts the last bulb at 30 + 47 = 77 and 40 + 15 = 55 in the
    // picture.
    settings.area = WithPlace(SignSized({}, maker.Bounds()), 30, 40, maker.Bounds());
    const Bulbs scaled = maker.Make(settings);
    settings.drop = true;
    EXPECT_EQ(maker.Make(settings), scaled);
    EXPECT_EQ(Shown(scaled, kColorSign).ColorAt(47, 15), picture.ColorAt(77, 55));

    settings.area = WithWidth(settings.area, 96, maker.Bounds());  // its top left corner is what fits
    EXPECT_EQ(maker.Make(settings), scaled);
    settings.area = WithWidth(settings.area, 24, maker.Bounds());
    const Bitmap small = Shown(maker.Make(settings), kColorSign);
    // Column 23 is the last one copied: 30 + 23 = 53 and 40 + 7 = 47. Column 24 lies beyond the
    // area and stays dark, as dropping does not stretch.
    EXPECT_EQ(small.ColorAt(23, 7), picture.ColorAt(53, 47));
    EXPECT_EQ(small.ColorAt(24, 7), kBlack);

    settings.area.x = 200;  // nothing is left of it
    // Both ways must end in a dark frame of full size: scaling has nothing to cut out, and
    // dropping has nothing to copy.
    for (bool drop : {false, true}) {
        settings.drop = drop;
        EXPECT_EQ(maker.Make(settings), Bulbs(kColorSign.FrameBytes()));
    }
    // No SetPicture here, so Bounds reports a picture of 0 by 0 and Make still returns a whole
    // dark frame.
    FrameMaker empty(kColorSign);
    EXPECT_EQ(empty.Make(settings), Bulbs(kColorSign.FrameBytes()));
}

TEST_F(FrameMakerTest, WhatItKeepsNeverShows) {
    FrameMaker maker(kColorSign);
    maker.SetPicture(Share(platform::Gradient(300, 200)));
    CaptureSettings settings = Whole(), bright = settings;
    bright.levels.brightness = 90;
    bright.effects[Effect::Invert].isOn = true;
    // Both calls have the same area, so the second reuses the fitted picture of the first.
    const Bulbs before = maker.Make(settings), changed = maker.Make(bright);
    EXPECT_NE(changed, before);
    // Fails if the brightness or the inversion of the call before had been applied to the kept
    // picture itself and not to a copy.
    EXPECT_EQ(maker.Make(settings), before);
    // Same size and area, but other pixels: only SetPicture can tell the maker that its fitted
    // picture is out of date.
    maker.SetPicture(Share(platform::Gradient(300, 200, 8)));
    EXPECT_NE(maker.Make(settings), before);
    maker.SetPicture(Share(platform::Gradient(300, 200)));
    EXPECT_EQ(maker.Make(bright), changed);
}

TEST_F(FrameMakerTest, LevelsGoAllTheWay) {
    Bitmap grey(16, 16, 24);
    // A grey of 144 leaves room in both directions, so the two ends of the brightness scale can be
    // told apart.
    Fill(grey, {0, 0, 16, 16}, 0x909090);
    const auto shown = [&](const PictureLevels& levels, tag_LX_SIGN_COLOR color) {
        const SignSize sign{16, 16, color};
        FrameMaker maker(sign);
        maker.SetPicture(Share(grey));
        CaptureSettings settings = Whole();
        settings.levels = levels;
        return Shown(maker.Make(settings), sign);
    };
    // Level 128 becomes a change of +1000 and level 0 one of -1000, which must reach pure white
    // and pure black.
    EXPECT_EQ(shown({.brightness = 128}, LX_RGB16M).ColorAt(5, 5), kWhite);
    EXPECT_EQ(shown({.brightness = 0}, LX_RGB16M).ColorAt(5, 5), kBlack);
    EXPECT_EQ(shown({}, LX_RGB16M).ColorAt(5, 5), (Color{0x90, 0x90, 0x90}));
    // Bulbs of a quad sign stand by colour: red first, green below it.
    const Bitmap noRed = shown({.red = 0}, LX_QUAD256), all = shown({}, LX_QUAD256);
    // A red level of 0 becomes an adjustment of 64, the darkest. The red lamp at the top left goes
    // out, while the green one below it must keep its value.
    EXPECT_NE(all.ColorAt(0, 0), kBlack);
    EXPECT_EQ(noRed.ColorAt(0, 0), kBlack);
    EXPECT_EQ(noRed.ColorAt(0, 1), all.ColorAt(0, 1));
}

int CountColors(const Bitmap& picture) {
    std::vector<uint32_t> colors;
    for (int y = 0; y < picture.Height(); ++y)
        for (int x = 0; x < picture.Width(); ++x) colors.push_back(GetPixel(picture, x, y));
    // std::unique removes only equal neighbours, so the colours must be sorted before they are
    // counted.
    std::ranges::sort(colors);
    return static_cast<int>(std::unique(colors.begin(), colors.end()) - colors.begin());
}

TEST(PictureEffects, ReduceColorsAsChosen) {
    const Bitmap picture = platform::Gradient(64, 64);
    const int all = CountColors(picture);
    struct Case {
        int bits;
        bool isDithered;
        int most;
    };
    // With 24 bits and no dithering the picture must stay as it is, hence the bound `all`.
    // Dithering at 24 bits still limits it to 256 colours.
    for (const Case& test : {Case{24, false, all}, {24, true, 256}, {8, false, 256}, {4, true, 16}, {1, false, 2}}) {
        PictureEffects effects;
        effects.colors.bits = test.bits;
        effects.colors.isDithered = test.isDithered;
        Bitmap reduced = picture;
        ApplyEffects(reduced, effects, LX_RGB16M);
        EXPECT_EQ(reduced.Bits(), 24);
        EXPECT_LE(CountColors(reduced), test.most) << test.bits;
        // Unchanged is expected exactly where the bound is the picture's own number of colours.
        // This tells the cases apart only while that number differs from 256, 16 and 2.
        EXPECT_EQ(Difference(reduced, picture) == 0, test.most == all) << test.bits;
    }
    PictureEffects untouched;
    // With 0 bits the reduction is off, and the dither flag alone must not change a pixel.
    untouched.colors = {.bits = 0, .isDithered = true};
    Bitmap same = picture;
    ApplyEffects(same, untouched, LX_RGB16M);
    EXPECT_EQ(Difference(same, picture), 0);
}

// The lamps of a square get one grey, or they would show a colour.
TEST(PictureEffects, DitheredGreysStayGreyOnQuadSigns) {
    for (const uint32_t level : {40u, 100u, 130u, 200u}) {
        for (const int bits : {1, 4, 24}) {
            for (const auto dither : {platform::Dither::FloydSteinberg, platform::Dither::Ordered}) {
                PictureEffects effects;
                effects.colors = {.bits = bits, .dither = dither, .isDithered = true};
                Bitmap grey(32, 16, 24);
                // The factor repeats the level in all three channels: 40 becomes 0x282828.
                Fill(grey, {0, 0, 32, 16}, level * 0x010101);
                ApplyEffects(grey, effects, LX_QUAD256);
                // Clearing the lowest bit of x and y finds the top left pixel of a 2 by 2 square:
                // 5, 3 is compared with 4, 2.
                for (int y = 0; y < 16; ++y)
                    for (int x = 0; x < 32; ++x) ASSERT_EQ(grey.ColorAt(x, y), grey.ColorAt(x & ~1, y & ~1)) << level;
            }
        }
    }
}

TEST(PictureEffects, EachDoesSomethingAndKeepsTheSize) {
    Bitmap picture = platform::Gradient(48, 20);
    ChangeContrast(picture, -500);
    // One pixel that differs sharply from its neighbours, which a smooth gradient does not offer.
    Fill(picture, {20, 10, 1, 1}, 0xFF8040);
    for (size_t i = 0; i < kEffectCount; ++i) {
        const auto effect = static_cast<Effect>(i);
        const EffectQuestion& question = QuestionOf(effect);
        for (int value : {question.least, question.most, 9999}) {
            PictureEffects effects;
            effects.gamma = 2;
            effects[effect] = {true, value, value};
            Bitmap changed = picture;
            ApplyEffects(changed, effects, LX_RGB16M);
            EXPECT_EQ(changed.Width(), 48) << i;
            // Rotate must leave the picture alone at all three values, although the next test
            // turns one by 90. Other effects may do nothing only at 0, and only if their question
            // says so.
            const bool isNothing = effect == Effect::Rotate || (question.isOffAtZero && value == 0);
            EXPECT_EQ(Difference(changed, picture) == 0, isNothing) << i << ", " << value;
        }
    }
}

TEST(PictureEffects, ComeInTheirOwnOrder) {
    Bitmap picture(40, 20, 24);
    Fill(picture, {0, 0, 20, 20}, 0xFF0000);  // red on the left
    PictureEffects effects;
    effects[Effect::Invert].isOn = true;
    effects[Effect::GrayScale].isOn = true;
    effects[Effect::Rotate] = {true, 90};
    ApplyEffects(picture, effects, LX_RGB16M);
    // Red has a grey of 77 here, and 255 - 77 = 178. The black half becomes white and lies below,
    // as column 20 crosses both halves after the turn.
    EXPECT_EQ(picture.ColorAt(20, 3), (Color{178, 178, 178}));  // now at the top, grey, then inverted
    EXPECT_EQ(picture.ColorAt(20, 16), kWhite);
}

}  // namespace
