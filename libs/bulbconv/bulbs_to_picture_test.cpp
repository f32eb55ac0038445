/*
 * Converts random frames of every format in kAllFormats and compares each bulb with the pixel at
 * its place, first against the colours that Bulb2RGB gives, then by converting the picture back
 * with DIB2Bulb. PictureOf makes the picture for both tests and checks that Bitmap and
 * CalcBulbDIBSize agree on its size. The last test covers the limits and the order in which errors
 * are found.
 */
#include <gtest/gtest.h>

#include "common/bulb_formats.h"
#include "libs/bulbconv/bulb_testing.h"
#include "platform/testing/test_root.h"

using platform::Bitmap;
using platform::Color;

namespace {

struct Size {
    uint32_t rows, columns;
};
// Widths of 80 and 32 let rows be joined into longer runs, except in quad formats. The odd widths
// 13, 43 and 1101 end within a byte of bulbs, and within a byte of pixels where these have 4 bits.
constexpr Size kSizes[] = {{7, 80}, {1, 13}, {5, 43}, {2, 1101}, {16, 32}};

// Uses EXPECT, since ASSERT can only stand in functions that return void.
Bitmap PictureOf(const TestBulbs& bulbs) {
    const BulbDIBSize size = CalcBulbDIBSize(bulbs.rows, bulbs.columns, bulbs.color);
    Bitmap picture(static_cast<int>(bulbs.columns), static_cast<int>(bulbs.rows), static_cast<int>(size.bits));
    EXPECT_EQ(picture.Size(), size.bytes);
    EXPECT_EQ(Bulb2DIB(bulbs.bytes.data(), bulbs.bytes.size(), bulbs.rows, bulbs.columns, bulbs.color, picture.Info(),
                       picture.Data(), picture.Size()),
              kBulbsConverted);
    return picture;
}

class BulbsToPicture : public testing::Test {
protected:
    platform::TestRoot m_root;
};

TEST_F(BulbsToPicture, EveryBulbShowsItsColor) {
    for (tag_LX_SIGN_COLOR format : kAllFormats)
        for (Size size : kSizes) {
            TestBulbs bulbs{size.rows, size.columns, format};
            bulbs.Randomize();
            const Bitmap picture = PictureOf(bulbs);
            EXPECT_EQ(picture.Info().height, -static_cast<int32_t>(size.rows));
            for (uint32_t row = 0; row < size.rows; ++row)
                for (uint32_t column = 0; column < size.columns; ++column) {
                    SLxBulbValue value = bulbs.At(row, column);
                    const uint32_t position = QuadPosition(row, column);
                    // At gives the level of a quad bulb in `red`, whatever its colour. Bulb2RGB
                    // reads the member that belongs to the position, so all four get the level.
                    if (KindOf(format) == BulbKind::Quad) value = {value.red, value.red, value.red, value.red};
                    Color expected = *Bulb2RGB(format, position, value);
                    // Bulb2RGB shows level 15 of LX_RGB4K as 240 and level 31 of LX_RGB32KB as
                    // 248, but pictures reach 255: 15 * 17, and 31 * 8 + 31 / 4.
                    if (format == LX_RGB4K || format == LX_RGB32KB) {  // reach full white in pictures alone
                        auto spread = [&](uint8_t level) {
                            return static_cast<uint8_t>(format == LX_RGB4K ? level * 17 : level * 8 + level / 4);
                        };
                        expected = {spread(value.blue), spread(value.green), spread(value.red)};
                    }
                    ASSERT_EQ(picture.ColorAt(static_cast<int>(column), static_cast<int>(row)), expected)
                        << kSignColorNames[format] << ", row " << row << ", column " << column;
                }
        }
}

TEST_F(BulbsToPicture, PicturesComeBackAsTheSameBulbs) {
    for (tag_LX_SIGN_COLOR format : kAllFormats)
        for (Size size : kSizes) {
            // Widths become the next greater multiple of 8: 13 becomes 16, and 80 becomes 88.
            if (KindOf(format) == BulbKind::RGB && !IsPacked(format)) size.columns = size.columns / 8 * 8 + 8;
            TestBulbs bulbs{size.rows, size.columns, format}, back = bulbs;
            bulbs.Randomize();
            // Starting from zeros, a bulb that is never written would pass wherever the frame is
            // dark.
            back.Randomize();
            const Bitmap picture = PictureOf(bulbs);
            ASSERT_EQ(DIB2Bulb(picture.Info(), picture.Data(), picture.Size(), back.bytes.data(), back.bytes.size(),
                               size.rows, size.columns, format),
                      kBulbsConverted);
            for (uint32_t row = 0; row < size.rows; ++row)
                for (uint32_t column = 0; column < size.columns; ++column)
                    ASSERT_EQ(back.At(row, column), bulbs.At(row, column))
                        << kSignColorNames[format] << ", row " << row << ", column " << column;
        }
}

TEST_F(BulbsToPicture, RefusesWhatDoesNotFit) {
    // The largest sign there may be: 16384 columns of 3 bytes make rows of 49152 bytes. One row or
    // column more gives zeros.
    const BulbDIBSize largest = CalcBulbDIBSize(2048, 16384, LX_RGB16M);
    EXPECT_EQ(largest.bytes, 2048u * 49152u);
    EXPECT_EQ(largest.bits, 24u);
    for (Size size : {Size{0, 8}, Size{8, 0}, Size{2049, 8}, Size{8, 16385}})
        EXPECT_EQ(CalcBulbDIBSize(size.rows, size.columns, LX_RGB16M).bytes, 0u);
    EXPECT_EQ(CalcBulbDIBSize(8, 8, static_cast<tag_LX_SIGN_COLOR>(16)).bits, 0u);

    // Each case is a single row. 20 pixels of 1 bit need 3 bytes, padded to 4. With 7 and 3 bytes
    // both buffers are too small, and the picture's is reported; without columns, the format is
    // refused before either is looked at. LX_NO_COLOR gets ample buffers, so that nothing but the
    // format can be the reason.
    struct {
        uint32_t columns;
        tag_LX_SIGN_COLOR format;
        size_t bulbBytes, pixelBytes;
        BulbConversionResult result;
    } const cases[] = {
        {20, LX_MONO1, 8, 4, kBulbsConverted},     {20, LX_MONO1, 7, 4, kTooFewBytes},
        {20, LX_MONO1, 7, 3, kDIBBufferTooSmall},  {0, LX_MONO1, 7, 3, kFormatUnknown},
        {20, LX_NO_COLOR, 99, 99, kFormatUnknown},
    };
    for (const auto& test : cases) {
        const std::vector<uint8_t> bulbs(test.bulbBytes);
        std::vector<uint8_t> pixels(test.pixelBytes);
        platform::DibInfo info;
        EXPECT_EQ(
            Bulb2DIB(bulbs.data(), bulbs.size(), 1, test.columns, test.format, info, pixels.data(), pixels.size()),
            test.result);
    }
}

}  // namespace
