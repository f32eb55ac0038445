/*
 * Runs ConvDIB2BulbEnh on whole pictures and compares each bulb with a slower calculation.
 * TestPicture makes random pixels and reads them back by its own rules, Reference searches the
 * levels of a format for the one that fits, and TestBulbs holds the sign. SquareOf serves the
 * tests with fixed examples: it converts a single colour and returns the levels of one square.
 * Bulb tables and lookups outlast a test, so those tests that change the tables set them back at
 * their end.
 */
#include <algorithm>
#include <cmath>
#include <string>
#include <thread>

#include <gtest/gtest.h>

#include "common/bulb_formats.h"
#include "libs/bulbconv/bulb_testing.h"
#include "platform/base/trace.h"
#include "platform/testing/test_root.h"

using platform::Bitmap;
using platform::Color;

namespace {

// A picture of any depth that the conversion takes, with random colours and pixels.
struct TestPicture {
    platform::DibInfo info;
    std::vector<uint8_t> pixels;

    TestPicture(int width, int height, int bits) {
        info.width = width;
        info.height = height;
        info.bits = static_cast<uint16_t>(bits);
        // Stride reads the width and the depth, so info has to be filled in first.
        pixels.resize(Stride() * static_cast<size_t>(std::abs(height)));
        for (uint8_t& byte : pixels) byte = Random();
        for (Color& color : info.colors) color = {Random(), Random(), Random()};
    }
    // Bytes at the end of a row that make no whole pixel stay random: 5 pixels write 15 of the 16
    // bytes.
    TestPicture(int width, int height, Color color) : TestPicture(width, height, 24) {
        for (size_t row = 0; row < pixels.size(); row += Stride())
            for (size_t at = row; at + 3 <= row + Stride(); at += 3) {
                pixels[at] = color.blue;
                pixels[at + 1] = color.green;
                pixels[at + 2] = color.red;
            }
    }

    // Rows are filled up to a multiple of 4 bytes: 13 pixels of 8 bits take 16.
    size_t Stride() const { return (static_cast<size_t>(std::abs(info.width)) * info.bits + 31) / 32 * 4; }

    // Row 0 is the top, column 0 the left one.
    Color At(uint32_t row, uint32_t column) const {
        const auto width = static_cast<uint32_t>(std::abs(info.width));
        // With a width of -21, column 0 is the stored pixel 20.
        if (info.width < 0) column = width - 1 - column;
        // A positive height means that the bottom row is stored first.
        if (info.height > 0) row = static_cast<uint32_t>(info.height) - 1 - row;
        const uint8_t* at = &pixels[row * Stride() + column * info.bits / 8];
        // Multiplied by 8 to match ReadColors, which leaves the lower three bits 0: 31 becomes
        // 248.
        auto five = [&](int shift) { return static_cast<uint8_t>(((at[0] + at[1] * 256) >> shift & 31) * 8); };
        // Not suited to 1 bit, which would end up in the default; the test for that depth looks at
        // the pixels itself.
        switch (info.bits) {
            case 4:
                return info.colors[column % 2 ? *at % 16 : *at / 16];
            case 8:
                return info.colors[*at];
            case 16:
                return {five(0), five(5), five(10)};
            default:
                return {at[0], at[1], at[2]};
        }
    }

    int Convert(TestBulbs& bulbs, const BulbColorAdjustments& adjustments = {}) const {
        return ConvDIB2BulbEnh(info, pixels.data(), pixels.size(), bulbs.bytes.data(), bulbs.bytes.size(), bulbs.rows,
                               bulbs.columns, bulbs.color, adjustments);
    }

private:
    static uint8_t Random() { return static_cast<uint8_t>(std::rand()); }
};

// Finds the levels of one bulb after the other among all that the sign has.
class Reference {
public:
    explicit Reference(tag_LX_SIGN_COLOR format) : m_format(format), m_kind(KindOf(format)) {
        // Collects the intensities of all levels for each place in a square. RGB signs need none,
        // since their levels are plain fractions of a component.
        for (int level = 0; level <= MaxLevelOfFormat() && m_kind != BulbKind::RGB; ++level) {
            const auto n = static_cast<uint8_t>(level);
            if (m_kind == BulbKind::Tri) {
                // Both lamps of a Tri bulb are measured by the green one.
                const int green = format == LX_TRI3 ? level * 250 : Bulb2RGB(format, 0, {0, n, 0, 0})->green;
                m_intensities[0].push_back(green);
                m_intensities[1].push_back(green);
                continue;
            }
            const BulbLevelColors colors = *GetColorValues(n, format);
            // Indexed in the order red, green, blue, white. For mono signs the last three places
            // share one value and only the first has its own.
            m_intensities[0].push_back(colors.red.red);
            m_intensities[1].push_back(m_kind == BulbKind::Mono ? colors.white.red : colors.green.green);
            m_intensities[2].push_back(m_kind == BulbKind::Mono ? colors.white.red : colors.blue.blue);
            m_intensities[3].push_back(colors.white.red);
        }
    }

    SLxBulbValue At(uint32_t row, uint32_t column, Color color) const {
        if (m_kind == BulbKind::RGB) {
            auto level = [&](int component) {
                // For a component of 128 and a highest level of 3 this is 128 * 4 / 256 = 2.
                return static_cast<uint8_t>(component * (MaxLevelOfFormat() + 1) / 256);
            };
            return {level(color.blue), level(color.green), level(color.red), 0};
        }
        const int red = color.red / 4, green = color.green / 4;
        // Blue is coarser unless the format has 64 levels: 200 becomes 50 with them and 48
        // without.
        const int blue = MaxLevelOfFormat() == 63 ? color.blue / 4 : color.blue / 16 * 4;
        if (m_kind == BulbKind::Tri) return {0, Nearest(1, green), Nearest(0, red), 0};

        const uint32_t position = QuadPosition(row, column);
        if (m_kind == BulbKind::Quad) {
            // The white bulb gets what the three components have in common, so a pure colour
            // leaves it dark.
            const int components[] = {red, green, blue, std::min({red, green, blue})};
            // Bulbs of one colour have their level in red, whatever their place.
            return {0, 0, Nearest(position, components[position]), 0};
        }
        if (m_format == LX_MONO1) {
            const double others = 0.59 * green + 0.11 * blue;
            // The weights add up to 1.3 on three places and to 1 on the white one. White therefore
            // reaches about 82 on the three and is cut to 63. The 0.1 keeps a sum that rounding
            // left just below a whole number from losing 1 in the cast.
            const int grey = static_cast<int>(((position == 3 ? 0.3 : 0.6) * red + others) + 0.1);
            return {0, 0, Nearest(position, std::min(grey, 63)), 0};
        }
        return {0, 0, Nearest(position, static_cast<int>(((0.59 * green + 0.3 * red) + 0.11 * blue) + 0.1)), 0};
    }

private:
    int MaxLevelOfFormat() const { return static_cast<int>(MaxLevel(m_format)); }

    // Components have 6 bits, so wanted is 252 at most. The nearer of two neighbours wins and a
    // tie goes up: between 80 and 120 the middle is 100, so 99 takes the lower level and 100 the
    // upper. The loop does not stop at a match, so among levels of equal intensity the highest is
    // found.
    uint8_t Nearest(uint32_t position, int component) const {
        const std::vector<int>& of = m_intensities[position];
        const int wanted = 1024 * component / 255, maxLevel = MaxLevelOfFormat();
        // If several of the lowest levels had an intensity of 0, the search would give black the
        // highest of them.
        if (maxLevel == 63 && wanted == 0) return 0;
        if (wanted >= of[maxLevel]) return static_cast<uint8_t>(maxLevel);
        int found = 0;
        for (int level = 1; level <= maxLevel; ++level)
            if (wanted >= of[level - 1] && wanted <= of[level])
                found = wanted < (of[level - 1] + of[level] + 1) / 2 ? level - 1 : level;
        return static_cast<uint8_t>(found);
    }

    tag_LX_SIGN_COLOR m_format;
    BulbKind m_kind;
    std::vector<int> m_intensities[4];
};

class PictureToBulbs : public testing::Test {
protected:
    platform::TestRoot m_root;
};

// Signs and pictures of odd sizes, larger and smaller than each other, and one whose rows have no gaps.
TEST_F(PictureToBulbs, EveryFormatTakesEveryDepth) {
    // 1091 columns make long rows that end within a byte. Negative heights are stored from the top
    // down; with 32 columns such a picture is seamless at each depth tried, so its rows may be
    // joined for RGB and Tri signs.
    struct {
        uint32_t rows, columns;
        int height, width;
    } const sizes[] = {{7, 80, 7, 80},     {1, 13, 1, 13}, {5, 43, 9, 70},   {9, 70, 5, 43},
                       {3, 1100, 2, 1091}, {4, 5, -4, 5},  {16, 32, -16, 32}};
    for (tag_LX_SIGN_COLOR format : kAllFormats) {
        const Reference reference(format);
        for (int bits : {4, 8, 16, 24, 32})
            for (const auto& size : sizes) {
                const TestPicture picture(size.width, size.height, bits);
                TestBulbs bulbs{size.rows, size.columns, format};
                // Old contents must not show through, as bulbs beyond the picture are expected to
                // be dark.
                bulbs.Randomize();
                ASSERT_EQ(picture.Convert(bulbs), 0);

                // The height may be negative here, the width is not.
                const uint32_t height = std::min<uint32_t>(size.rows, std::abs(size.height));
                const uint32_t width = std::min<uint32_t>(size.columns, size.width);
                for (uint32_t row = 0; row < size.rows; ++row)
                    for (uint32_t column = 0; column < size.columns; ++column) {
                        // Keeps its default outside the picture, where the bulb has to be dark.
                        SLxBulbValue expected;
                        if (row < height && column < width)
                            expected = reference.At(row, column, picture.At(row, column));
                        ASSERT_EQ(bulbs.At(row, column), expected)
                            << kSignColorNames[format] << ", " << bits << " bits, row " << row << ", column " << column
                            << " of " << size.width << " x " << size.height;
                    }
            }
    }
}

// The levels of a colour on the red, green, blue and white places of a square.
std::array<int, 4> SquareOf(tag_LX_SIGN_COLOR format, Color color, const BulbColorAdjustments& adjustments = {}) {
    TestBulbs bulbs{2, 8, format};
    EXPECT_EQ(TestPicture(8, 2, color).Convert(bulbs, adjustments), 0);
    // Goes down before it goes across, which gives the order of the quad positions.
    return {bulbs.At(0, 0).red, bulbs.At(1, 0).red, bulbs.At(0, 1).red, bulbs.At(1, 1).red};
}
using Square = std::array<int, 4>;

constexpr Color kGrey = {128, 128, 128};

TEST_F(PictureToBulbs, ColorsHaveTheirLevels) {
    EXPECT_EQ(SquareOf(LX_MONO4, kGrey), (Square{1, 1, 1, 1}));
    EXPECT_EQ(SquareOf(LX_MONO4, platform::kWhite), (Square{3, 3, 3, 3}));
    EXPECT_EQ(SquareOf(LX_MONO16, kGrey), (Square{6, 6, 6, 6}));
    // Full red is 63 in 6 bits. Weighted with 0.6 it gives 37 and lights three bulbs; with 0.3 it
    // gives about 19, too little for the bulb on the white place.
    EXPECT_EQ(SquareOf(LX_MONO1, {0, 0, 255}), (Square{1, 1, 1, 0}));
    // Yellow has no blue, so what its components share is 0 and white stays dark.
    EXPECT_EQ(SquareOf(LX_QUAD16, {0, 255, 255}), (Square{1, 1, 0, 0}));
    EXPECT_EQ(SquareOf(LX_QUAD16, {255, 0, 0}), (Square{0, 0, 1, 0}));
}

TEST_F(PictureToBulbs, AdjustmentsMakeColorsDarkerOrBrighter) {
    // A positive adjustment darkens: 64 puts out red even for a white picture.
    EXPECT_EQ(SquareOf(LX_QUAD16, platform::kWhite, {.red = 64}), (Square{0, 1, 1, 1}));
    const Color dark = {32, 32, 32};
    EXPECT_EQ(SquareOf(LX_QUAD256, dark), (Square{0, 0, 0, 0}));
    // A negative one brightens: this grey is too dark for any bulb until green is raised by 32.
    EXPECT_EQ(SquareOf(LX_QUAD256, dark, {.green = -32}), (Square{0, 1, 0, 0}));
    // At the end of the range red still has to go dark; a sum that wrapped round could light it.
    EXPECT_EQ(SquareOf(LX_QUAD256, kGrey, {INT32_MAX, INT32_MIN, 0, 0})[0], 0);
}

// A sign's own colour is no reason to light its bulbs in the dark, nor are the colours of another sign.
TEST_F(PictureToBulbs, BlackIsDarkWhateverColorMonoBulbsHave) {
    // Includes the number that follows kMonoYellow.
    for (int32_t mono = kMonoWhite; mono <= kMonoYellow + 1; ++mono)
        for (tag_LX_SIGN_COLOR format : kAllFormats) {
            if (KindOf(format) == BulbKind::RGB || KindOf(format) == BulbKind::Tri) continue;
            SetupBulb2DibTable(LX_MONO16, mono);
            // SetupBulb2DibTable alone does not renew a lookup, but a change of format or
            // adjustments does. After this call the next one, without adjustments, has to build
            // its lookup from the new colours.
            SquareOf(format, platform::kBlack, {.white = 1});  // the colours take effect with other adjustments
            EXPECT_EQ(SquareOf(format, platform::kBlack), (Square{})) << kSignColorNames[format] << " " << mono;
            const int full = static_cast<int>(MaxLevel(format));
            // With two levels full / 2 is 0, so white has to light the bulb; with 64 levels it has
            // to get beyond 31.
            for (int level : SquareOf(format, platform::kWhite))
                EXPECT_GT(level, full / 2) << kSignColorNames[format] << " " << mono;
        }
    // Sets the shared table back and then converts for LX_MONO1, so that a later test does not
    // meet a lookup built for the last mono colour.
    SetupBulb2DibTable(LX_QUAD16, 0);
    SquareOf(LX_MONO1, platform::kBlack);
}

TEST_F(PictureToBulbs, LevelsAreFoundAnewForAnotherFormatOrAdjustment) {
    std::vector<std::string> lines;
    // The hook refers to lines, so the former one has to be back before this test ends. The checks
    // in between are EXPECT, which do not return early.
    const auto former = platform::SetTraceHook([&](std::string_view line) {
        if (line.starts_with("BuildRGB2rgbwLUT")) lines.emplace_back(line);
    });
    // Two formats in turn leave the lookup of LX_MONO4 in place, whatever ran before.
    SquareOf(LX_QUAD256, kGrey);
    SquareOf(LX_MONO4, kGrey);
    lines.clear();
    // Neither new mono colours nor the RGB sign in between cause a rebuild: ConvertColors asks for
    // no lookup for RGB, so that of LX_MONO4 remains current.
    SetupBulb2DibTable(LX_MONO4, kMonoRed);
    SquareOf(LX_MONO4, kGrey);
    SquareOf(LX_RGB64, kGrey);
    SquareOf(LX_MONO4, kGrey);
    EXPECT_TRUE(lines.empty());
    // Other adjustments for the same format do cause one, and exactly one.
    SquareOf(LX_MONO4, kGrey, {.white = 3});
    EXPECT_EQ(lines, std::vector<std::string>{"BuildRGB2rgbwLUT  Need to build new lookup table. Color=4\n"});
    platform::SetTraceHook(former);
    SetupBulb2DibTable(LX_QUAD16, 0);
    SquareOf(LX_MONO1, kGrey);
}

TEST_F(PictureToBulbs, PicturesOfOneBitLightBulbsFully) {
    for (tag_LX_SIGN_COLOR format : kAllFormats) {
        // A row takes 4 bytes, of which 21 bits are pixels and 11 are random filling. The sign is
        // 40 columns wide, so filling taken for pixels would show. The negative height lets the
        // check below read rows from the top.
        TestPicture picture(21, -3, 1);
        picture.info.colors[1] = platform::kBlack;  // is not looked at
        TestBulbs bulbs{3, 40, format};
        bulbs.Randomize();
        ASSERT_EQ(picture.Convert(bulbs), 0);
        const auto full = static_cast<uint8_t>(MaxLevel(format));
        for (uint32_t row = 0; row < 3; ++row)
            for (uint32_t column = 0; column < 40; ++column) {
                const bool lit = column < 21 && picture.pixels[row * 4 + column / 8] >> (7 - column % 8) & 1;
                const SLxBulbValue value = bulbs.At(row, column);
                EXPECT_EQ(value.red, lit ? full : 0) << kSignColorNames[format] << " " << row << " " << column;
                // Full RGB bulbs light blue as well; the other kinds leave that value at 0.
                EXPECT_EQ(value.blue, KindOf(format) == BulbKind::RGB ? value.red : 0);
            }
    }
}

TEST_F(PictureToBulbs, RowsMayGoFromRightToLeft) {
    for (int bits : {4, 8, 16, 24, 32}) {
        // The sign has room for 16 of the 21 pixels. Its columns 0 to 15 show the stored pixels 20
        // down to 5, so cutting a row off before turning it would show the wrong end.
        const TestPicture picture(-21, 4, bits);
        // This format keeps 8 bits of each component, so colours can be compared without rounding.
        TestBulbs bulbs{4, 16, LX_RGB16M};
        ASSERT_EQ(picture.Convert(bulbs), 0);
        for (uint32_t row = 0; row < 4; ++row)
            for (uint32_t column = 0; column < 16; ++column) {
                const Color color = picture.At(row, column);
                ASSERT_EQ(bulbs.At(row, column), (SLxBulbValue{color.blue, color.green, color.red, 0})) << bits;
            }
    }
}

TEST_F(PictureToBulbs, RefusesWhatDoesNotFit) {
    // 352 is 11 rows of 32 bytes. INT32_MIN for both sides at 32 bits makes 2^33 bytes a row times
    // 2^31 rows, which is 2^64: wrapped round to 0, it would pass for a picture that fits. 15 bits
    // are taken for packed signs only, and then need 2 bytes a pixel: 24 x 2 pixels take 96.
    struct {
        const char* what;
        tag_LX_SIGN_COLOR format;
        uint32_t rows, columns;
        int32_t width, height;
        uint16_t bits;
        size_t pixelBytes, bulbBytes;
        int result;
        // Whether the bulbs are 0 afterwards or still hold the 7 they were filled with. Refusals
        // for size leave them, refusals for depth come after clearing.
        bool cleared;
    } const cases[] = {
        {"all fits", LX_MONO4, 11, 32, 32, 11, 8, 352, 96, 0, true},
        {"few bulbs", LX_MONO4, 11, 32, 32, 11, 8, 352, 95, 1, false},
        {"few pixels", LX_MONO4, 11, 32, 32, 11, 8, 351, 96, 1, false},
        {"no format", LX_NO_COLOR, 11, 32, 32, 11, 8, 352, 96, 1, false},
        {"no rows", LX_MONO4, 0, 32, 32, 11, 8, 352, 96, 1, false},
        {"a size that wraps round", LX_RGB16M, 0xFFFFFFFF, 0xFFFFFFFF, 32, 11, 8, 352, 96, 1, false},
        {"a picture that wraps round", LX_MONO4, 11, 32, INT32_MIN, INT32_MIN, 32, 352, 96, 1, false},
        {"an empty picture", LX_MONO4, 11, 32, 0, 11, 8, 0, 96, 0, true},
        {"2 bits", LX_MONO4, 11, 32, 32, 11, 2, 352, 96, 1, true},
        {"15 bits in planes", LX_RGB64, 2, 32, 32, 2, 15, 352, 48, 1, true},
        {"15 bits packed", LX_RGB32KB, 2, 24, 24, 2, 15, 96, 96, 0, true},
        {"15 bits packed, stored in 15", LX_RGB32KB, 2, 24, 24, 2, 15, 95, 96, 1, false},
    };
    for (const auto& test : cases) {
        platform::DibInfo info;
        info.width = test.width;
        info.height = test.height;
        info.bits = test.bits;
        // Pixels of 0 give dark bulbs here, so a conversion that succeeds counts as cleared, too.
        const std::vector<uint8_t> pixels(test.pixelBytes);
        std::vector<uint8_t> bulbs(test.bulbBytes, 7);
        EXPECT_EQ(ConvDIB2BulbEnh(info, pixels.data(), pixels.size(), bulbs.data(), bulbs.size(), test.rows,
                                  test.columns, test.format),
                  test.result)
            << test.what;
        EXPECT_EQ(bulbs, std::vector<uint8_t>(test.bulbBytes, test.cleared ? 0 : 7)) << test.what;
    }
}

// Each conversion keeps to its own format, whatever others ask for meanwhile.
TEST_F(PictureToBulbs, ThreadsDoNotDisturbEachOther) {
    const TestPicture picture(64, 16, 24);
    auto convert = [&](tag_LX_SIGN_COLOR format) {
        TestBulbs bulbs{16, 64, format};
        picture.Convert(bulbs);
        return bulbs.bytes;
    };
    std::vector<std::thread> threads;
    // The expected bulbs are worked out on this thread while those started before are already
    // converting, so these calls take part in the contest. The format is captured by value because
    // the loop variable changes before a thread is done.
    for (tag_LX_SIGN_COLOR format : {LX_MONO1, LX_MONO16, LX_QUAD256, LX_TRI256})
        threads.emplace_back([&, format, expected = convert(format)] {
            // ASSERT leaves just the lambda, so a mismatch ends this thread's loop and the others
            // go on.
            for (int i = 0; i < 50; ++i) ASSERT_EQ(convert(format), expected) << kSignColorNames[format];
        });
    // The threads use picture and convert by reference, so they have to end before those go.
    // Destroying a thread that was not joined would terminate the program.
    for (std::thread& thread : threads) thread.join();
}

}  // namespace
