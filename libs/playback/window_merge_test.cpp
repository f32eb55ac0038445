/*
 * Checks MergeWindow byte by byte on small pictures. Filled makes pictures of one value, and
 * RowBytes and UnitBytes tell where a row and a group of eight columns begin, so that a test can
 * work out the expected bytes without calling the code under test. The tests cover placing and
 * clipping, bulbs beside the window, sources with fewer or more planes, and pairs that must be
 * refused.
 */
#include "libs/playback/window_merge.h"

#include <algorithm>
#include <climits>
#include <vector>

#include <gtest/gtest.h>

#include "common/bulb_layout.h"

namespace {

using Picture = std::vector<std::byte>;

Picture Filled(const SignSize& size, int value) {
    return Picture(BulbBytes(size.rows, size.columns, size.color), static_cast<std::byte>(value));
}

// Bytes of a row and of eight columns.
size_t RowBytes(const SignSize& size) {
    return IsPacked(size.color) ? PackedRowBytes(size.columns, PlanesOf(size.color)) : PlaneRowBytes(size.columns);
}
size_t UnitBytes(const SignSize& size) {
    // Eight packed bulbs of n bits each take n bytes; in separate planes they take one byte of
    // each plane.
    return IsPacked(size.color) ? PlanesOf(size.color) : 1;
}

TEST(WindowMerge, OnlyWhatOverlapsIsCopied) {
    // The sign has 8 rows and 6 units of eight columns, the window 4 rows and 3 units. At -1, -8
    // the window loses its first row and first unit, which leaves 3 rows and 2 units taken from 1,
    // 1. Columns 11 and 12 lie on either side of the rounding. A height of 0 means that nothing
    // may change.
    struct {
        int32_t row, column;
        int top, left, height, width;  // of the part that changes, in rows and eights of columns
        int fromRow, fromUnit;
    } cases[] = {
        {0, 0, 0, 0, 4, 3, 0, 0},
        {2, 8, 2, 1, 4, 3, 0, 0},
        {2, 11, 2, 1, 4, 3, 0, 0},
        {2, 12, 2, 2, 4, 3, 0, 0},
        {-1, -8, 0, 0, 3, 2, 1, 1},
        {6, 40, 6, 5, 2, 1, 0, 0},
        {-3, 3, 0, 0, 1, 3, 3, 0},
        {8, 0, 0, 0, 0, 0, 0, 0},
        {0, 48, 0, 0, 0, 0, 0, 0},
        {-4, 0, 0, 0, 0, 0, 0, 0},
        {0, -24, 0, 0, 0, 0, 0, 0},
        {INT_MIN, INT_MIN, 0, 0, 0, 0, 0, 0},
        {INT_MAX, INT_MAX, 0, 0, 0, 0, 0, 0},
    };
    // The expected picture is built as one block of rows, so these formats must not have further
    // planes behind the first.
    for (const tag_LX_SIGN_COLOR color : {LX_MONO1, LX_RGB32KB, LX_RGB16MB}) {
        const SignSize size{8, 48, color}, sourceSize{4, 24, color};
        Picture source = Filled(sourceSize, 0);
        // Values run from 1 to 250 and are never 0, so each copied byte stands out from the empty
        // picture.
        for (size_t i = 0; i < source.size(); ++i) source[i] = static_cast<std::byte>(i % 250 + 1);
        for (const auto& c : cases) {
            SCOPED_TRACE(kSignColorNames[color] + std::string(" at ") + std::to_string(c.row) + ", " +
                         std::to_string(c.column));
            Picture expected = Filled(size, 0);
            const size_t unit = UnitBytes(size);
            for (int row = 0; row < c.height; ++row)
                std::copy_n(source.begin() +
                                static_cast<ptrdiff_t>((c.fromRow + row) * RowBytes(sourceSize) + c.fromUnit * unit),
                            c.width * unit,
                            expected.begin() + static_cast<ptrdiff_t>((c.top + row) * RowBytes(size) + c.left * unit));
            Picture picture = Filled(size, 0);
            MergeWindow(picture, size, source, sourceSize, c.row, c.column);
            // Compares the whole picture, so a byte written outside the overlap fails too.
            EXPECT_EQ(picture, expected);
        }
    }
}

TEST(WindowMerge, BulbsBesideTheWindowStay) {
    const SignSize size{1, 48, LX_MONO1}, sourceSize{1, 20, LX_MONO1};
    Picture picture = Filled(size, 0xFF);
    MergeWindow(picture, size, Filled(sourceSize, 0), sourceSize, 0, 8);
    const auto shown = [&](size_t byte) { return std::to_integer<int>(picture[byte]); };
    // 20 columns from column 8 on fill bytes 1 and 2 and the upper half of byte 3. The lower half
    // keeps its bulbs, which gives 0x0F.
    EXPECT_EQ((std::vector{shown(0), shown(1), shown(2), shown(3), shown(4)}), (std::vector{0xFF, 0, 0, 0x0F, 0xFF}));
}

TEST(WindowMerge, TheHighestPlanesBelongTogether) {
    const SignSize size{2, 16, LX_MONO16}, fewer{2, 16, LX_MONO4}, more{2, 16, LX_TRI256};
    const auto numbered = [](const SignSize& size) {  // each plane holds its number
        Picture picture = Filled(size, 0);
        // Plane 0 comes first and is the lowest, so each byte tells which plane it came from.
        for (size_t i = 0; i < picture.size(); ++i) picture[i] = static_cast<std::byte>(i / PlaneBytes(2, 16));
        return picture;
    };
    const auto planes = [&](const SignSize& sourceSize) {
        Picture picture = Filled(size, 0xFF);
        MergeWindow(picture, size, numbered(sourceSize), sourceSize, 0, 0);
        std::vector<int> found;
        // The first byte of each plane is enough, as a plane holds a single value.
        for (size_t i = 0; i < picture.size(); i += PlaneBytes(2, 16))
            found.push_back(std::to_integer<int>(picture[i]));
        return found;
    };
    EXPECT_EQ(planes(size), (std::vector{0, 1, 2, 3}));
    // The two planes of the source land on the highest two, and its plane 0 also fills the ones
    // below.
    EXPECT_EQ(planes(fewer), (std::vector{0, 0, 0, 1}));
    EXPECT_EQ(planes(more), (std::vector{4, 5, 6, 7}));
}

TEST(WindowMerge, PicturesThatDoNotFitEachOtherAreLeftOut) {
    const SignSize planes{8, 48, LX_RGB16M}, packed{8, 48, LX_RGB16MB}, words{8, 48, LX_RGB32KB};
    for (const auto& [size, sourceSize] :
         {std::pair(planes, packed), std::pair(packed, planes), std::pair(words, packed)}) {
        // The source is filled with 1, so any copying would show in the empty picture.
        Picture picture = Filled(size, 0);
        MergeWindow(picture, size, Filled(sourceSize, 1), sourceSize, 0, 0);
        EXPECT_EQ(picture, Filled(size, 0));
    }
    Picture picture = Filled(packed, 0);
    // Ten bytes are fewer than the source size calls for, so MergeWindow returns before it copies.
    MergeWindow(picture, packed, std::span(picture).first(10), packed, 0, 0);
    EXPECT_EQ(picture, Filled(packed, 0));
}

}  // namespace
