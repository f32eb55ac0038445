// Every operation beside the same done bulb by bulb, on random pictures of all formats.
#include <algorithm>
#include <random>
#include <vector>

#include <gtest/gtest.h>

#include "libs/bulbconv/bulb_testing.h"
#include "libs/bulbdraw/bulb_codes.h"
#include "libs/bulbdraw/bulb_pattern.h"
#include "libs/bulbdraw/copy_bulbs.h"
#include "libs/bulbdraw/draw_bulb_rect.h"
#include "libs/bulbdraw/outline.h"

namespace {

// The fixed seed makes a run repeatable. The tests draw from this one generator, so adding a draw
// or running a test alone changes the pictures that follow.
std::mt19937 g_random(7);

int Random(int from, int to) {
    return std::uniform_int_distribution(from, to)(g_random);
}

// About half of the bulbs are dark.
BulbPicture RandomPicture(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color) {
    BulbPicture picture(rows, columns, color);
    for (uint32_t row = 0; row < rows; ++row) {
        for (uint32_t column = 0; column < columns; ++column) {
            if (Random(0, 1)) continue;
            // Four levels are drawn in every format; CodeOfValue drops those that the format has
            // no lamp for.
            const auto level = [&] { return static_cast<uint8_t>(Random(0, static_cast<int>(MaxLevel(color)))); };
            picture.layout.SetBulbPixel(row, column, picture.bulbs.data(), {level(), level(), level(), level()});
        }
    }
    return picture;
}

// Reads levels and packs them again, so bits that no level carries are missing from the code.
// Places outside the picture give 0, negative ones too, as they turn into huge unsigned numbers.
uint32_t CodeAt(const ConstBulbView& picture, int row, int column) {
    SLxBulbValue value;
    const auto r = static_cast<uint32_t>(row), c = static_cast<uint32_t>(column);
    picture.layout.GetBulbPixel(r, c, picture.bulbs, value);
    return CodeOfValue(picture.layout.color, QuadPosition(r, c), value);
}

// Never empty and always inside the picture: left stops at the last column and right starts one
// after left. The picture needs at least one row and one column.
BulbRect RandomArea(const SLxBulbLayout& layout) {
    const int left = Random(0, static_cast<int>(layout.columns) - 1),
              top = Random(0, static_cast<int>(layout.rows) - 1);
    return {left, top, Random(left + 1, static_cast<int>(layout.columns)),
            Random(top + 1, static_cast<int>(layout.rows))};
}

// ASSERT_EQ leaves only this function at the first difference. A caller that goes on afterwards
// has to ask HasFatalFailure itself.
void ExpectCodes(const BulbPicture& picture, auto expected, const char* what) {
    for (int row = 0; row < static_cast<int>(picture.layout.rows); ++row)
        for (int column = 0; column < static_cast<int>(picture.layout.columns); ++column)
            ASSERT_EQ(CodeAt(picture, row, column), expected(row, column))
                << what << " in " << kSignColorNames[picture.layout.color] << " at row " << row << ", column "
                << column;
}

// Each TEST_P below runs once per entry of kAllFormats. The names in kSignColorNames become parts
// of test names, where GoogleTest takes only letters, digits and underscores, without repeats.
class EveryFormat : public testing::TestWithParam<tag_LX_SIGN_COLOR> {};
INSTANTIATE_TEST_SUITE_P(Bulbs, EveryFormat, testing::ValuesIn(kAllFormats),
                         [](const auto& color) { return std::string(kSignColorNames[color.param]); });

TEST_P(EveryFormat, BrightColoursAreNeverDark) {
    if (GetParam() == LX_TRI3 || GetParam() == LX_TRI256) return;  // they have no blue
    // Color lists blue, green, red, so these are blue, green, red, and blue with green. None of
    // them may be rounded down to nothing.
    for (const platform::Color& color : {platform::Color{255, 0, 0}, {0, 255, 0}, {0, 0, 255}, {255, 255, 0}})
        EXPECT_NE(PatternOf(GetParam(), color), BulbPattern(GetParam()));
    EXPECT_EQ(PatternOf(GetParam(), {}), BulbPattern(GetParam()));
}

TEST_P(EveryFormat, SingleBulbsAreReadAsTheyLieAndWrittenAlone) {
    TestBulbs bulbs{7, 37, GetParam()};
    bulbs.Randomize();
    const SLxBulbLayout layout(7, 37, GetParam());
    ASSERT_EQ(layout.size, bulbs.bytes.size());
    for (uint32_t row = 0; row < 7; ++row) {
        for (uint32_t column = 0; column < 37; ++column) {
            SLxBulbValue value;
            ASSERT_EQ(layout.GetBulbPixel(row, column, bulbs.bytes.data(), value), 0);
            const SLxBulbValue plain = bulbs.At(row, column);
            if (layout.quad) {
                const uint8_t lamps[] = {value.red, value.green, value.blue, value.white};
                ASSERT_EQ(lamps[QuadPosition(row, column)], plain.red);
                // An equal sum means that the other three lamps read as 0.
                ASSERT_EQ(value.red + value.green + value.blue + value.white, plain.red);
            } else {
                ASSERT_EQ(value, plain);
            }
            const auto before = bulbs.bytes;
            // The bulb is darkened and then restored; comparing all bytes afterwards also catches
            // lasting changes to its neighbours.
            layout.SetBulbPixel(row, column, bulbs.bytes.data(), {});
            SLxBulbValue dark;
            layout.GetBulbPixel(row, column, bulbs.bytes.data(), dark);
            ASSERT_EQ(dark, SLxBulbValue{});
            layout.SetBulbPixel(row, column, bulbs.bytes.data(), value);
            if (GetParam() != LX_RGB32KB) {  // whose highest bit means nothing
                ASSERT_EQ(bulbs.bytes, before);
            }
        }
    }
    SLxBulbValue outside{1, 2, 3, 4};
    EXPECT_EQ(layout.GetBulbPixel(7, 0, bulbs.bytes.data(), outside), 1);
    EXPECT_EQ(outside, SLxBulbValue{});
    EXPECT_EQ(layout.SetBulbPixel(0, 37, bulbs.bytes.data(), {1, 1, 1, 1}), 1);
}

// Rows of 700 let areas begin and end anywhere within a byte. The codes written back are those
// just read, so the entire picture has to stay equal, bulbs beside the area included.
TEST_P(EveryFormat, RowsOfCodesAreWhatSingleBulbsAre) {
    BulbPicture picture = RandomPicture(3, 700, GetParam());
    const BulbPicture before = picture;
    for (int i = 0; i < 200; ++i) {
        const BulbRect area = RandomArea(picture.layout);
        const auto row = static_cast<uint32_t>(area.top), column = static_cast<uint32_t>(area.left);
        std::vector<uint32_t> codes(static_cast<size_t>(area.Width()));
        ReadCodes(picture, row, column, codes);
        for (size_t at = 0; at < codes.size(); ++at)
            ASSERT_EQ(codes[at], CodeAt(picture, area.top, area.left + static_cast<int>(at)));
        WriteCodes(picture, row, column, codes);
        ASSERT_EQ(picture, before);
    }
}

TEST_P(EveryFormat, AreasAreScaledAndCombined) {
    for (int i = 0; i < 120; ++i) {
        const BulbPicture from = RandomPicture(13, 50, GetParam());
        const BulbPicture before = RandomPicture(20, 45, GetParam());
        const BulbRect area = RandomArea(from.layout);
        // Every third round keeps the size and so goes through StretchBulbRect without Resample.
        const bool sameSize = i % 3 == 0;
        // Targets may stick out of the 45 by 20 picture on every side or miss it altogether.
        const int left = Random(-9, 40), top = Random(-9, 18);
        const BulbRect onto{left, top, left + (sameSize ? area.Width() : Random(1, 70)),
                            top + (sameSize ? area.Height() : Random(1, 30))};
        const uint32_t mode = static_cast<uint32_t>(i % 6);
        const int outline = Random(0, 3);
        // What the scaled source shows at a place of the target, dark outside it. With area.top 4
        // and 6 rows scaled to 12, row onto.top + 5 takes row 4 + 5 * 6 / 12 = 6.
        const auto source = [&](int row, int column) -> uint32_t {
            if (!onto.Contains(column, row)) return 0;
            return CodeAt(from, area.top + (row - onto.top) * area.Height() / onto.Height(),
                          area.left + (column - onto.left) * area.Width() / onto.Width());
        };
        BulbPicture to = before;
        StretchBulbRect(from, area, to, onto, {.drawMode = mode, .outlineWidth = outline});
        ExpectCodes(
            to,
            [&](int row, int column) -> uint32_t {
                const uint32_t was = CodeAt(before, row, column), comes = source(row, column);
                // Comes before the modes, so not even an outline may leave the target area.
                if (!onto.Contains(column, row)) return was;
                switch (mode) {
                    case kDrawAdd:
                        return was | comes;
                    case kDrawSubtract:
                        return was & ~comes;
                    case kDrawMask:
                        return was & comes;
                    case kDrawInvert:
                        return was ^ comes;
                    case kDrawOutline:
                        // A lit source bulb within the outline's width, diagonals included, makes
                        // the place take the source's code. That is 0 for the outline itself, so
                        // it darkens what lay there; farther places keep their bulbs.
                        for (int y = -outline; y <= outline; ++y)
                            for (int x = -outline; x <= outline; ++x)
                                if (source(row + y, column + x) != 0) return comes;
                        return was;
                    default:
                        return comes;
                }
            },
            "an area copied");
        // Without this the remaining rounds would go on and report as well.
        if (HasFatalFailure()) return;
    }
}

TEST_P(EveryFormat, AnAreaMovesWithinAPictureWhole) {
    const BulbPicture before = RandomPicture(20, 45, GetParam());
    BulbPicture picture = before;
    // Both areas are 20 by 10 and overlap, the target 4 columns right and 3 rows down. The odd
    // number of rows puts red lamps on green places in quad formats, so codes are compared and not
    // colours.
    const BulbRect area{5, 3, 25, 13}, onto{9, 6, 29, 16};
    StretchBulbPlanes(picture, area, onto);
    ExpectCodes(
        picture,
        [&](int row, int column) {
            // The target is asked first, because where the areas overlap the moved bulbs win over
            // the cleared ones. Row 6, column 9 shows what was at row 3, column 5.
            if (onto.Contains(column, row)) return CodeAt(before, row - 3, column - 4);
            return area.Contains(column, row) ? 0 : CodeAt(before, row, column);
        },
        "an area moved");
}

TEST_P(EveryFormat, LevelsInARangeChange) {
    const tag_LX_SIGN_COLOR color = GetParam();
    const int most = static_cast<int>(MaxLevel(color));
    const SLxBulbValue none, all{255, 255, 255, 255};
    BulbPattern pattern(color);
    for (uint32_t i = 0; i < 256; ++i)
        pattern.Set(i / 16, i % 16,
                    {static_cast<uint8_t>(i), static_cast<uint8_t>(i / 3), static_cast<uint8_t>(i / 5),
                     static_cast<uint8_t>(i / 7)});

    // The dark ones take the pattern, wherever the area begins.
    const BulbPicture before = RandomPicture(19, 51, color);
    BulbPicture picture = before;
    // The range runs from dark to dark, so lit bulbs stay. The area reaches past the 19 by 51
    // picture.
    DrawBulbRect(picture, {2, 2, 60, 60}, {none, none}, {.mode = kReplaceColor}, &pattern);
    ExpectCodes(
        picture,
        [&](int row, int column) {
            const uint32_t was = CodeAt(before, row, column);
            // Quad bulbs count as dark only if all four lamps of their square are; the square is
            // looked up at its even corner.
            const bool isDark = picture.layout.quad ? ColorAt(before, static_cast<uint32_t>(row & ~1),
                                                              static_cast<uint32_t>(column & ~1)) == none
                                                    : was == 0;
            // The pattern is counted from the picture's corner: row 18, column 50 takes pattern
            // row 2, column 2.
            return row >= 2 && column >= 2 && isDark ? CodeAt(pattern, row % 16, column % 16) : was;
        },
        "dark bulbs recoloured");

    // Red gets one level darker and no darker than dark; other colours stay.
    picture = before;
    // 50 and 18 are the last column and row here: the loop below expects a change in all 19 rows
    // and 51 columns, so DrawBulbRect includes them. StretchBulbRect's areas end before right and
    // bottom.
    DrawBulbRect(picture, {0, 0, 50, 18}, {none, all}, {.red = -1, .mode = kAddToLevels});
    for (uint32_t row = 0; row < 19; ++row) {
        for (uint32_t column = 0; column < 51; ++column) {
            SLxBulbValue was, is;
            before.layout.GetBulbPixel(row, column, before.bulbs.data(), was);
            picture.layout.GetBulbPixel(row, column, picture.bulbs.data(), is);
            ASSERT_EQ(is,
                      (SLxBulbValue{was.blue, was.green, static_cast<uint8_t>(std::max(was.red - 1, 0)), was.white}));
        }
    }

    picture = before;
    // Adding the highest level stops at that level, so random bulbs end as bright as a dark
    // picture filled with full levels.
    DrawBulbRect(picture, {0, 0, 50, 18}, {none, all}, {most, most, most, most, kAddToColor});
    BulbPicture bright(19, 51, color);
    DrawBulbRect(bright, {0, 0, 50, 18}, {none, none}, {most, most, most, most, kReplaceLevels});
    EXPECT_EQ(picture.bulbs, bright.bulbs);
}

TEST(BulbLayout, LaysBulbsOutAsFilesAndTheClipboardHoldThem) {
    // 20 columns take 3 bytes, padded to 4, and 4 rows make a plane of 16.
    const SLxBulbLayout mono(4, 20, LX_MONO1);
    EXPECT_EQ(mono.rowStride, 4u);
    EXPECT_EQ(mono.planeStride, 16u);
    std::vector<uint8_t> bytes(mono.size);
    mono.SetBulbPixel(0, 9, bytes.data(), {.red = 1});
    EXPECT_EQ(bytes[1], 0x40);

    BulbPicture rgb(5, 16, LX_RGB64);
    rgb.layout.SetBulbPixel(1, 0, rgb.bulbs.data(), {.blue = 2, .green = 1, .red = 3});
    // Two bits a colour, red lowest: 3 + (1 << 2) + (2 << 4) = 39.
    EXPECT_EQ(CodeAt(rgb, 1, 0), 39u);
    // Plane 2 holds the lower bit of green; its second row starts 2 bytes in.
    EXPECT_EQ(rgb.bulbs[2 * rgb.layout.planeStride + 2], 0x80);

    BulbPicture packed(2, 3, LX_RGB32KB);
    packed.layout.SetBulbPixel(1, 2, packed.bulbs.data(), {.blue = 255, .green = 255, .red = 255});
    // Rows of three 2-byte pixels are padded from 6 to 8 bytes, so the bulb is at 8 + 4. Levels of
    // 255 are cut to 31 each, giving 0x7FFF with the low byte first.
    EXPECT_EQ(packed.bulbs[12], 0xFF);
    EXPECT_EQ(packed.bulbs[13], 0x7F);
}

TEST(CopyBulbs, SquaresOfFourBecomeOneBulbWhereFormatsMixColours) {
    BulbPicture quads(4, 16, LX_QUAD16);
    const auto light = [&](uint32_t row, uint32_t column) {
        quads.layout.SetBulbPixel(row, column, quads.bulbs.data(), {1, 1, 1, 1});
    };
    light(1, 1);  // white
    light(2, 4);  // red
    BulbPicture mixed(4, 16, LX_RGB16M);
    StretchBulbRect(quads, {0, 0, 16, 4}, mixed, {0, 0, 8, 2}, {.mergeQuads = true});
    // The squares at columns 0 and 4 become bulbs 0 and 2: white gives 1 * 255 / 3 to each colour,
    // red 2 * 255 / 3 to red.
    EXPECT_EQ(ColorAt(mixed, 0, 0), (SLxBulbValue{85, 85, 85, 0}));
    EXPECT_EQ(ColorAt(mixed, 1, 2), (SLxBulbValue{0, 0, 170, 0}));

    // An area in the middle is found where the halved picture has it.
    BulbPicture part(4, 16, LX_RGB16M);
    StretchBulbRect(quads, {4, 2, 8, 4}, part, {0, 0, 2, 1}, {.mergeQuads = true});
    EXPECT_EQ(ColorAt(part, 0, 0), (SLxBulbValue{0, 0, 170, 0}));
}

TEST(CopyBulbs, SignsWithoutLevelsKeepTheColoursThatTheyHave) {
    const SLxBulbValue red{.red = 1}, green{.green = 1}, amber{.green = 1, .red = 1};
    BulbPicture tri(2, 8, LX_TRI3);
    // Each colour fills a square of four, so that every place of a quad square receives it;
    // columns 6 and 7 stay dark.
    for (const auto& [column, color] : {std::pair{0u, red}, {2u, green}, {4u, amber}})
        for (uint32_t i = 0; i < 4; ++i) tri.layout.SetBulbPixel(i / 2, column + i % 2, tri.bulbs.data(), color);
    // There and back.
    for (const tag_LX_SIGN_COLOR format : {LX_RGB16M, LX_RGB32KB, LX_RGB16MB})
        EXPECT_EQ(ConvertBulbs(ConvertBulbs(tri, format), LX_TRI3), tri) << kSignColorNames[format];
    const BulbPicture back = ConvertBulbs(ConvertBulbs(tri, LX_QUAD16), LX_TRI3);
    // In the green square only the lamp at row 1, column 2 has a green place, so it alone comes
    // back.
    for (uint32_t i = 0; i < 4; ++i) EXPECT_EQ(ColorAt(back, i / 2, 2 + i % 2), i == 2 ? green : SLxBulbValue());
    // Squares of a red, a green and a white lamp.
    for (const tag_LX_SIGN_COLOR format : {LX_QUAD16, LX_QUAD256, LX_QUAD64K, LX_QUAD16M}) {
        const auto most = static_cast<uint8_t>(MaxLevel(format));
        BulbPicture quads(2, 8, format);
        quads.layout.SetBulbPixel(0, 0, quads.bulbs.data(), {.red = most});
        quads.layout.SetBulbPixel(1, 2, quads.bulbs.data(), {.green = most});
        quads.layout.SetBulbPixel(1, 5, quads.bulbs.data(), {.white = most});
        const BulbPicture merged = ConvertBulbs(quads, LX_TRI3, true);
        // The white lamp lights red and green together, as this format has no blue. The fourth
        // square stays dark.
        for (const auto& [column, color] : {std::pair{0u, red}, {1u, green}, {2u, amber}, {3u, SLxBulbValue()}})
            EXPECT_EQ(ColorAt(merged, 0, column), color) << kSignColorNames[format] << column;
    }
}

TEST(CopyBulbs, OtherFormatsGetTheSameWhateverWindowsShow) {
    BulbPicture quads(2, 8, LX_QUAD256);
    quads.layout.SetBulbPixel(0, 0, quads.bulbs.data(), {.red = 3});
    for (const tag_LX_SIGN_COLOR format : {LX_MONO64, LX_RGB16M}) {
        for (const bool merges : {false, true}) {
            // The table is global and steers what windows show. It is switched between the two
            // conversions, which must not notice.
            SetupBulb2DibTable(LX_QUAD256, kMonoWhite);
            const BulbPicture converted = ConvertBulbs(quads, format, merges);
            EXPECT_NE(ColorAt(converted, 0, 0).red, 0);
            SetupBulb2DibTable(LX_MONO1, kMonoGreen);
            EXPECT_EQ(ConvertBulbs(quads, format, merges), converted);
        }
    }
    // The table outlives this test, so it is left as the loop first sets it.
    SetupBulb2DibTable(LX_QUAD256, kMonoWhite);
}

TEST(CopyBulbs, OtherFormatsTakeTheNearestColourOfEveryColumn) {
    BulbPicture mono(3, 13, LX_MONO1);
    for (uint32_t column = 0; column < 13; ++column) mono.layout.SetBulbPixel(1, column, mono.bulbs.data(), {.red = 1});
    BulbPicture colour(3, 13, LX_RGB16MB);
    StretchBulbRect(mono, {0, 0, 13, 3}, colour, {0, 0, 13, 3});
    // The mono level lies in red but is shown as white, which fills all 24 bits.
    ExpectCodes(
        colour, [](int row, int) { return row == 1 ? 0xFFFFFFu : 0u; }, "a converted line");
    for (const tag_LX_SIGN_COLOR format : kAllFormats) {
        const BulbPicture back = ConvertBulbs(colour, format);
        for (uint32_t column = 0; column < 13; ++column) {
            SLxBulbValue value;
            back.layout.GetBulbPixel(1, column, back.bulbs.data(), value);
            EXPECT_NE(value, SLxBulbValue()) << format << " " << column;
        }
    }
}

TEST(CopyBulbs, LampsOfTwoColoursStayTheSame) {
    for (const tag_LX_SIGN_COLOR format : kAllFormats) {
        if (KindOf(format) == BulbKind::Mono) continue;
        for (const SLxBulbValue lamps : {SLxBulbValue{.red = 1}, {.green = 1}, {.green = 1, .red = 1}}) {
            BulbPicture tri(2, 8, LX_TRI3);
            for (uint32_t at = 0; at < 16; ++at) tri.layout.SetBulbPixel(at / 8, at % 8, tri.bulbs.data(), lamps);
            const BulbPicture converted = ConvertBulbs(tri, format);
            const SLxBulbValue shown = ColorAt(converted, 0, 0);
            // Only which lamps are lit counts, not how brightly. Blue and white must stay dark.
            EXPECT_EQ((std::array{shown.red > 0, shown.green > 0, shown.blue > 0, shown.white > 0}),
                      (std::array{lamps.red > 0, lamps.green > 0, false, false}))
                << format;
        }
    }
}

TEST(Outline, SquaresStayTogether) {
    BulbPicture from(8, 16, LX_QUAD16), to(8, 16, LX_QUAD16);
    from.layout.SetBulbPixel(2, 2, from.bulbs.data(), {.red = 1});
    std::fill(to.bulbs.begin(), to.bulbs.end(), uint8_t{0xFF});
    StretchBulbRect(from, {0, 0, 16, 8}, to, {0, 0, 16, 8}, {.drawMode = kDrawOutline, .pairMode = true});
    ExpectCodes(
        to,
        [](int row, int column) {
            // The square counts as lit through its one red lamp, so its three dark lamps are
            // copied as well. Everything else keeps level 1.
            return BulbRect{2, 2, 4, 4}.Contains(column, row) ? (row == 2 && column == 2) : 1u;
        },
        "a square pasted");

    // Scaled, they are copied whole.
    StretchBulbRect(from, {2, 2, 4, 4}, to, {0, 0, 8, 8}, {.pairMode = true});
    // Each of the 16 squares in the 8 by 8 area repeats the source square, with red at its even
    // corner. Scaling bulb by bulb would make the red lamp a 4 by 4 block of all colours.
    ExpectCodes(
        to, [](int row, int column) { return column < 8 ? row % 2 == 0 && column % 2 == 0 : 1u; }, "squares");
}

TEST(Outline, ShadowsFallTowardsTheirCorner) {
    BulbPicture picture(20, 20, LX_MONO1);
    picture.layout.SetBulbPixel(5, 5, picture.bulbs.data(), {.red = 1});
    const auto shape = [&](int width, uint32_t direction) {
        const platform::Bitmap covered = WithOutline(LitBulbs(picture, {0, 0, 20, 20}, false), width, direction);
        std::string lines;
        for (int y = 2; y < 9; ++y) {
            for (int x = 2; x < 9; ++x) lines += GetPixel(covered, x, y) ? '#' : '.';
            lines += '\n';
        }
        return lines;
    };
    // The shadow starts as the 3 by 3 square around the bulb, which then moves two steps down and
    // right and covers all it passes.
    EXPECT_EQ(shape(2, kShadowDownRight),
              ".......\n"
              ".......\n"
              "..###..\n"
              "..####.\n"
              "..#####\n"
              "...####\n"
              "....###\n");
    // A shadow of width 0 is that first square alone.
    EXPECT_EQ(shape(0, kShadowUpLeft), shape(1, kOutlineAround));
    // 5 is no direction; nothing is added then, whatever the width.
    EXPECT_EQ(shape(2, 5), shape(0, kOutlineAround));
}

TEST(Outline, ReachesAsFarAsItIsWide) {
    constexpr int kColumns = 43, kRows = 29;
    platform::Bitmap lit(kColumns, kRows, 1);
    for (int i = 0; i < 9; ++i) SetPixel(lit, Random(0, kColumns - 1), Random(0, kRows - 1), 1);
    // 99 reaches across the entire 43 by 29 bitmap; 0 without a direction covers the lit bulbs
    // alone.
    for (const int width : {0, 1, 2, 5, 25, 99}) {
        for (uint32_t direction = 0; direction <= kShadowDownLeft; ++direction) {
            std::vector<platform::Point> offsets;
            // Shadows begin with a ring of one, whatever their width.
            const int around = direction ? 1 : width;
            for (int y = -around; y <= around; ++y)
                for (int x = -around; x <= around; ++x) offsets.push_back({x, y});
            const int right = direction == kShadowUpRight || direction == kShadowDownRight ? 1 : -1;
            const int down = direction == kShadowDownRight || direction == kShadowDownLeft ? 1 : -1;
            // Step d adds the outer edge of the 3 by 3 square after d - 1 moves. For down right
            // and d = 2 that is (2, 2), (2, 1), (2, 0), (1, 2) and (0, 2).
            for (int d = 2; direction && d <= width + 1; ++d)
                for (int i = 0; i < 3; ++i)
                    offsets.insert(offsets.end(), {{right * d, down * (d - i)}, {right * (d - i), down * d}});
            platform::Bitmap expected(kColumns, kRows, 1);
            for (int y = 0; y < kRows; ++y)
                for (int x = 0; x < kColumns; ++x)
                    for (const platform::Point by : offsets)
                        if (GetPixel(lit, x, y)) SetPixel(expected, x + by.x, y + by.y, 1);
            const platform::Bitmap covered = WithOutline(lit, width, direction);
            // Compares raw bytes, so the unused bits at the ends of rows have to agree as well.
            EXPECT_TRUE(std::equal(covered.Data(), covered.Data() + covered.Size(), expected.Data()))
                << width << " " << direction;
        }
    }
}

}  // namespace
