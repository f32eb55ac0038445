/*
 * Checks the table of brightness values and the places and contents of the marks in a frame.
 * Positions are found by marking a prepared frame with zeros and listing the bytes that changed.
 */
#include "driver/card/dimming.h"

#include <vector>

#include <gtest/gtest.h>

namespace {

TEST(Dimming, LevelsGiveBrightness) {
    struct {
        int32_t level;
        // Levels 1, 7, 12 and -1 fall to the default of 0x7F whatever the offset. Level 11 keeps
        // just the lowest bit of its value, so 0xFE gives 0.
        uint8_t value, offset, photocell, brightness;
    } cases[] = {
        {0, 0, 0, 0, 0xFF},   {0, 0, 34, 0, 0xDD}, {0, 0, 128, 0, 0x7F}, {1, 0, 34, 0, 0x7F}, {2, 0, 34, 0x80, 0x80},
        {3, 0, 34, 0, 0xDD},  {4, 0, 0, 0, 0xDF},  {4, 0, 34, 0, 0xBD},  {5, 0, 0, 0, 0xBF},  {6, 0, 0, 0, 0x9F},
        {6, 0, 128, 0, 0x1F}, {7, 0, 34, 0, 0x7F}, {8, 0, 34, 0, 0x5F},  {9, 0, 34, 0, 0x3F}, {10, 0, 34, 0, 0x01},
        {11, 0xFE, 0, 0, 0},  {11, 0x01, 0, 0, 1}, {12, 1, 0, 0, 0x7F},  {-1, 1, 0, 0, 0x7F},
    };
    for (auto& c : cases) {
        const DimValue value = OrvidGetDimValue(c.level, c.value, c.offset);
        EXPECT_EQ(value.photocell, c.photocell) << c.level;
        // The offset is printed as an int, since a uint8_t would come out as a character.
        EXPECT_EQ(value.level, c.brightness) << c.level << " offset " << int{c.offset};
    }
}

std::vector<size_t> MarkedBytes(const SIZE_BLOCK& size, size_t bytesPerLine, size_t frameSize) {
    // Each byte has only its top bit set, so a zero mark turns it into 0.
    std::vector<std::byte> frame(frameSize, std::byte{0x80});
    OrvidLoadDimBits(frame, size, bytesPerLine, {0, 0});
    std::vector<size_t> marked;
    for (size_t i = 0; i < frame.size(); ++i)
        if (frame[i] == std::byte{0}) marked.push_back(i);
    return marked;
}

TEST(Dimming, EverySectionIsMarkedInTheLastPlane) {
    const SIZE_BLOCK rows{.Cols = 16, .Planes = 2, .RowList = {8, 8}, .ColList = {16}};
    EXPECT_EQ(MarkedBytes(rows, 2, 64), (std::vector<size_t>{34, 36, 38, 40, 50, 52, 54, 56}));
    const SIZE_BLOCK columns{.Cols = 32, .Planes = 1, .RowList = {8}, .ColList = {16, 16}};
    EXPECT_EQ(MarkedBytes(columns, 4, 32), (std::vector<size_t>{4, 6, 8, 10, 12, 14, 16, 18}));
    // The second section would mark bytes 9 to 12 and the third starts at 17, but the frame ends
    // at 11.
    const SIZE_BLOCK tooMany{.Cols = 8, .Planes = 1, .RowList = {8, 8, 8}};
    EXPECT_EQ(MarkedBytes(tooMany, 1, 12), (std::vector<size_t>{1, 2, 3, 4, 9, 10, 11}));
}

TEST(Dimming, MarksHoldTheLevelBitByBit) {
    std::vector<std::byte> frame(8, std::byte{0x01});
    // Level 5 is 0xBF, and shifted by one and two it is 0x7E and 0xFC. The 1 already in the frame
    // stays, which gives 0x7F and 0xFD.
    OrvidLoadDimBits(frame, {.Cols = 8, .Planes = 1, .RowList = {8}}, 1, OrvidGetDimValue(5, 0, 0));
    EXPECT_EQ(frame, (std::vector<std::byte>{std::byte{0x01}, std::byte{0x01}, std::byte{0xBF}, std::byte{0x7F},
                                             std::byte{0xFD}, std::byte{0x01}, std::byte{0x01}, std::byte{0x01}}));
}

}  // namespace
