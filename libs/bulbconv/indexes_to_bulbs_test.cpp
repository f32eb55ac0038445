/*
 * Checks DIB2Bulb from outside: pictures of a few indexes go in, and single bulbs are read back
 * through TestBulbs. The tests cover the level that an index gets in each format, the colours of
 * 4-bit pictures, pictures smaller than their sign, and the result codes at the exact limits of
 * both buffers.
 */
#include <gtest/gtest.h>

#include "libs/bulbconv/bulb_testing.h"
#include "platform/testing/test_root.h"

namespace {

platform::DibInfo Info(int32_t width, int32_t height, uint16_t bits) {
    platform::DibInfo info;
    info.width = width;
    info.height = height;
    info.bits = bits;
    return info;
}

// Cases with an index above 15 show how much of it counts: 30 acts as 14 on LX_TRI3, while 18 does
// not act as 2 on LX_QUAD16. The two rows for index 2 on LX_QUAD16 differ only by column, which
// shows that the bulb's place matters there.
TEST(IndexesToBulbs, EveryIndexStandsForALevel) {
    struct {
        tag_LX_SIGN_COLOR format;
        uint8_t index;
        uint32_t row, column;
        SLxBulbValue value;
    } const cases[] = {
        {LX_TRI3, 14, 0, 0, {.red = 1}},
        {LX_TRI3, 15, 0, 0, {.green = 1}},
        {LX_TRI3, 5, 0, 0, {.green = 1, .red = 1}},
        {LX_TRI3, 30, 0, 0, {.red = 1}},
        {LX_TRI3, 16, 0, 0, {}},
        {LX_QUAD16, 2, 0, 0, {.red = 1}},
        {LX_QUAD16, 2, 0, 1, {}},
        {LX_QUAD16, 3, 1, 0, {.red = 1}},
        {LX_QUAD16, 18, 0, 0, {}},
        {LX_QUAD256, 2, 1, 1, {.red = 3}},
        {LX_MONO16, 22, 0, 0, {.red = 8}},
        {LX_MONO16, 66, 0, 0, {.red = 15}},
        {LX_MONO64, 70, 0, 0, {.red = 8}},
        {LX_MONO64, 17, 0, 0, {.red = 11}},
        {LX_QUAD16M, 255, 0, 0, {.red = 62}},
        {LX_TRI256, 0x5A, 0, 0, {.green = 10, .red = 5}},
    };
    for (const auto& test : cases) {
        TestBulbs bulbs{2, 2, test.format};
        // Two rows of two pixels, each padded to 4 bytes.
        const std::vector<uint8_t> pixels(8, test.index);
        ASSERT_EQ(DIB2Bulb(Info(2, -2, 8), pixels.data(), 8, bulbs.bytes.data(), bulbs.bytes.size(), 2, 2, test.format),
                  kBulbsConverted);
        EXPECT_EQ(bulbs.At(test.row, test.column), test.value) << kSignColorNames[test.format] << " " << +test.index;
    }
}

TEST(IndexesToBulbs, PicturesOf4BitsHaveColorsOfTheirOwnOnTri256) {
    platform::DibInfo info = Info(1, 1, 4);
    // Green 0x20 and red 0x9F lose their lower four bits and become levels 2 and 9.
    info.colors[7] = {0, 0x20, 0x9F};
    // The left pixel sits in the upper half of the byte, so this is index 7.
    const uint8_t pixels[4] = {0x70};
    TestBulbs bulbs{1, 1, LX_TRI256};
    ASSERT_EQ(DIB2Bulb(info, pixels, 4, bulbs.bytes.data(), bulbs.bytes.size(), 1, 1, LX_TRI256), kBulbsConverted);
    EXPECT_EQ(bulbs.At(0, 0), (SLxBulbValue{.green = 2, .red = 9}));
}

// Rows that are written are written whole; others keep what they hold.
TEST(IndexesToBulbs, SmallerPicturesAreNotReadPastTheirEnd) {
    for (uint16_t bits : {1, 8}) {
        // One buffer serves both depths: 96 pixels of 1 bit and 12 pixels of 8 bits both take 12
        // bytes a row.
        const std::vector<uint8_t> pixels(2 * 12, 0xFF);
        TestBulbs bulbs{4, 112, LX_MONO1};
        // 0x55 lights the odd columns, a pattern that tells untouched rows from cleared ones.
        bulbs.bytes.assign(bulbs.bytes.size(), 0x55);
        ASSERT_EQ(DIB2Bulb(Info(bits == 1 ? 96 : 12, 2, bits), pixels.data(), pixels.size(), bulbs.bytes.data(),
                           bulbs.bytes.size(), 4, 112, LX_MONO1),
                  kBulbsConverted);
        for (uint32_t column = 0; column < 112; ++column) {
            EXPECT_EQ(bulbs.At(1, column).red, column < (bits == 1 ? 96 : 12)) << bits << " " << column;
            EXPECT_EQ(bulbs.At(2, column).red, column % 2) << bits << " " << column;
        }
    }
}

TEST(IndexesToBulbs, RefusesWhatItCannotConvert) {
    platform::TestRoot root;
    struct {
        const char* what;
        // An int, so that the table can hold 20, which names no format.
        int format;
        uint16_t bits;
        size_t pixelBytes, bulbBytes;
        BulbConversionResult result;
    } const cases[] = {
        {"all fits", LX_MONO16, 8, 128, 64, kBulbsConverted},
        {"few bulbs", LX_MONO16, 8, 128, 63, kTooFewBytes},
        {"few pixels", LX_MONO16, 8, 127, 64, kTooFewBytes},
        {"a deeper picture", LX_MONO16, 24, 999, 64, kFormatUnknown},
        {"4 bits for 64 levels", LX_MONO64, 4, 999, 96, kFormatUnknown},
        {"no format", LX_NO_COLOR, 8, 128, 0, kFormatUnknown},
        {"an unknown format", 20, 8, 128, 64, kFormatUnknown},
        {"colours", LX_RGB64, 24, 384, 96, kBulbsConverted},
        {"few pixels in colour", LX_RGB64, 24, 383, 96, kTooFewBytes},
        {"colours of 2 bits", LX_RGB64, 2, 999, 96, kFormatUnknown},
        {"few packed bulbs", LX_RGB32KB, 24, 384, 255, kTooFewBytes},
    };
    for (const auto& test : cases) {
        const std::vector<uint8_t> pixels(test.pixelBytes);
        std::vector<uint8_t> bulbs(test.bulbBytes);
        EXPECT_EQ(DIB2Bulb(Info(32, -4, test.bits), pixels.data(), pixels.size(), bulbs.data(), bulbs.size(), 4, 32,
                           static_cast<tag_LX_SIGN_COLOR>(test.format)),
                  test.result)
            << test.what;
    }
}

}  // namespace
