/*
 * Writes a size in its three lengths and reads it back, then compares both configuration blocks
 * with bytes worked out by hand.
 */
#include "driver/card/size_block.h"

#include <vector>

#include <gtest/gtest.h>

namespace {

SIZE_BLOCK Sign(uint32_t rows, uint32_t columns) {
    return {.Rows = rows, .Cols = columns, .Planes = 4, .Color_Tech = 6, .Packed = 1, .DODE_TYPE = 3};
}

TEST(SizeBlock, EveryFormKeepsWhatItHolds) {
    SIZE_BLOCK size = Sign(40, 80);
    // Entries at the edge of what short forms hold. Byte 268 is ColList[32] in the long form but
    // Color_Tech in the short ones, so 7 must not turn up as the colour.
    size.RowList[31] = 5;
    size.ColList[31] = 6;
    size.ColList[32] = 7;
    size.Section[15] = 16;
    struct {
        size_t space, length;
        uint32_t packed, column33, section;
    } cases[] = {{500, 472, 1, 7, 16}, {472, 472, 1, 7, 16}, {471, 280, 1, 0, 0}, {279, 272, 0, 0, 0}};
    for (auto& c : cases) {
        std::vector<std::byte> block(c.space);
        ASSERT_EQ(WriteSizeBlock(size, block), c.length);
        const auto read = ReadSizeBlock(std::span(block).first(c.length));
        ASSERT_TRUE(read);
        EXPECT_EQ(read->Cols, 80u);
        EXPECT_EQ(read->RowList[31], 5u);
        EXPECT_EQ(read->ColList[31], 6u);
        EXPECT_EQ(read->ColList[32], c.column33);
        EXPECT_EQ(read->Color_Tech, 6u);
        EXPECT_EQ(read->Packed, c.packed);
        EXPECT_EQ(read->DODE_TYPE, 3 * c.packed);
        EXPECT_EQ(read->Section[15], c.section);
    }
    std::vector<std::byte> other(1916);
    EXPECT_EQ(WriteSizeBlock(size, std::span(other).first(271)), 0u);
    // Unlike writing, reading takes exact lengths.
    for (size_t length : {0, 271, 273, 300, 471, 473, 1916})
        EXPECT_FALSE(ReadSizeBlock(std::span(other).first(length)));
}

TEST(SizeBlock, ConfigurationTellsWhereSectionsBegin) {
    SIZE_BLOCK size = Sign(40, 80);
    // Row sections begin at blocks 0 and 2 and end at 5, which gives 0b100101.
    size.RowList[0] = 16;
    size.RowList[1] = 24;
    size.ColList[0] = 80;
    auto block = ConfigurationBlock(size);
    std::array<uint8_t, 72> expected{0x43, 4, 9, 6, 0b100101};
    expected[36] = 1;
    expected[37] = 0b100;  // column block 10
    expected[68] = 4 + 9 + 6 + 0b100101 + 1 + 0b100;
    EXPECT_EQ(block, expected);

    // Marking stops there, so the bits of blocks 0 and 2 stay alone.
    size.RowList[1] = 0xFFFFFFF8;  // far beyond the map
    block = ConfigurationBlock(size);
    EXPECT_EQ(block[4], 0b101);
}

TEST(SizeBlock, LongConfigurationHoldsWideSigns) {
    SIZE_BLOCK size = Sign(48, 4096);
    // 64 sections of 8 blocks set bit 0 in each of the 64 bytes. The end would be block 512, just
    // past the map.
    for (auto& columns : size.ColList) columns = 64;
    size.Section[0] = 256;
    size.Section[1] = 16;
    const auto block = LongConfigurationBlock(size);
    EXPECT_EQ(std::vector(block.begin(), block.begin() + 7), (std::vector<uint8_t>{0x75, 0, 48, 16, 0, 6, 1}));
    for (size_t i = 38; i < 102; ++i) EXPECT_EQ(block[i], 1) << i;
    EXPECT_EQ(block[102], 15);
    // 16 / 16 - 1 is 0, the same as for no section.
    EXPECT_EQ(block[103], 0);
    EXPECT_EQ(block[118], (48 + 16 + 6 + 1 + 64 + 15) & 0xFF);
}

}  // namespace
