#include "driver/card/size_block.h"

#include <cstring>
#include <numeric>

#include "platform/base/bytes.h"

using platform::Load32;
using platform::Store32;

namespace {

// Offsets in the short forms, which hold 32 column sections:
//     268  Color_Tech
//     272  Packed        not in the shortest
//     276  DODE_TYPE     not in the shortest
constexpr size_t kShortColorTech = 268;
constexpr size_t kMediumSize = 280;
constexpr size_t kShortSize = 272;

// Sets a bit for every block of 8 rows or columns at which a section begins, and where the last one ends.
void MarkSections(std::span<uint8_t> map, std::span<const uint32_t> sections) {
    map[0] = 1;
    uint64_t block = 0;
    for (uint32_t length : sections) {
        block += length / 8;
        if (block / 8 >= map.size()) break;
        map[block / 8] |= static_cast<uint8_t>(1 << (block % 8));
    }
}

uint8_t Sum(std::span<const uint8_t> bytes) {
    return std::accumulate(bytes.begin(), bytes.end(), uint8_t{0});
}

}  // namespace

std::optional<SIZE_BLOCK> ReadSizeBlock(std::span<const std::byte> block) {
    SIZE_BLOCK size{};
    if (block.size() == sizeof size) {
        std::memcpy(&size, block.data(), sizeof size);
        return size;
    }
    if (block.size() != kMediumSize && block.size() != kShortSize) return std::nullopt;
    std::memcpy(static_cast<void*>(&size), block.data(), kShortColorTech);
    size.Color_Tech = Load32(&block[kShortColorTech]);
    if (block.size() == kMediumSize) {
        size.Packed = Load32(&block[kShortColorTech + 4]);
        size.DODE_TYPE = Load32(&block[kShortColorTech + 8]);
    }
    return size;
}

size_t WriteSizeBlock(const SIZE_BLOCK& size, std::span<std::byte> out) {
    if (out.size() >= sizeof size) {
        std::memcpy(out.data(), &size, sizeof size);
        return sizeof size;
    }
    if (out.size() < kShortSize) return 0;
    std::memcpy(out.data(), &size, kShortColorTech);
    Store32(&out[kShortColorTech], size.Color_Tech);
    if (out.size() < kMediumSize) return kShortSize;
    Store32(&out[kShortColorTech + 4], size.Packed);
    Store32(&out[kShortColorTech + 8], size.DODE_TYPE);
    return kMediumSize;
}

// Bytes:
//     0    0x43
//     1    Rows / 8 - 1
//     2    Cols / 8 - 1
//     3    Color_Tech
//     4    row sections, 32 bytes
//     36   column sections, 32 bytes
//     68   sum of the bytes from 1 on
std::array<uint8_t, kConfigurationSize> ConfigurationBlock(const SIZE_BLOCK& size) {
    std::array<uint8_t, kConfigurationSize> block{0x43};
    block[1] = static_cast<uint8_t>(size.Rows / 8 - 1);
    block[2] = static_cast<uint8_t>(size.Cols / 8 - 1);
    block[3] = static_cast<uint8_t>(size.Color_Tech);
    MarkSections(std::span(block).subspan(4, 32), size.RowList);
    MarkSections(std::span(block).subspan(36, 32), std::span(size.ColList).first(32));
    block[68] = Sum(std::span(block).subspan(1, 67));
    return block;
}

// Bytes:
//     0    0x75
//     1    Rows, high byte first
//     3    Cols, high byte first
//     5    Color_Tech
//     6    row sections, 32 bytes
//     38   column sections, 64 bytes
//     102  width of each of 16 sections / 16 - 1, 0 where there is none
//     118  sum of the bytes from 1 on
std::array<uint8_t, kLongConfigurationSize> LongConfigurationBlock(const SIZE_BLOCK& size) {
    std::array<uint8_t, kLongConfigurationSize> block{0x75};
    block[1] = static_cast<uint8_t>(size.Rows >> 8);
    block[2] = static_cast<uint8_t>(size.Rows);
    block[3] = static_cast<uint8_t>(size.Cols >> 8);
    block[4] = static_cast<uint8_t>(size.Cols);
    block[5] = static_cast<uint8_t>(size.Color_Tech);
    MarkSections(std::span(block).subspan(6, 32), size.RowList);
    MarkSections(std::span(block).subspan(38, 64), size.ColList);
    for (size_t i = 0; i < std::size(size.Section); ++i)
        if (size.Section[i]) block[102 + i] = static_cast<uint8_t>(size.Section[i] / 16 - 1);
    block[118] = Sum(std::span(block).subspan(1, 117));
    return block;
}
