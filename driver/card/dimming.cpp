/*
 * Turns a dimming level into a brightness byte and, for cards without a dimming command, writes
 * that byte's upper bits into a frame. The two steps are separate, so that a caller can also send
 * the brightness by itself.
 */
#include "driver/card/dimming.h"

#include "driver/card/size_block.h"

DimValue OrvidGetDimValue(int32_t level, uint8_t value, uint8_t offset) {
    // Setting the lowest bit keeps the result odd and so never 0. Level 4 with offset 34 gives
    // 0xDF - 34 = 0xBD.
    const auto bright = [offset](int full) { return DimValue{0, static_cast<uint8_t>((full - offset) | 1)}; };
    switch (level) {
        case 0:
        case 3:
            return bright(0xFF);
        case 2:
            return {0x80, 0x80};
        case 4:
            return bright(0xDF);
        case 5:
            return bright(0xBF);
        case 6:
            return bright(0x9F);
        case 8:
            return {0, 0x5F};
        case 9:
            return {0, 0x3F};
        case 10:
            return {0, 0x01};
        case 11:
            return {0, static_cast<uint8_t>(value & 1)};
        default:
            return {0, 0x7F};
    }
}

void OrvidLoadDimBits(std::span<std::byte> frame, const SIZE_BLOCK& size, size_t bytesPerLine, DimValue dimming) {
    const uint8_t marks[] = {dimming.photocell, dimming.level, static_cast<uint8_t>(dimming.level << 1),
                             static_cast<uint8_t>(dimming.level << 2)};
    const bool sideBySide = HasColumnSections(size);
    // Starts on the second line of the last plane; size.Planes must not be 0. With 64 bytes, 2
    // planes and 2 bytes a line that is 32 + 2 = 34.
    size_t position = frame.size() / size.Planes * (size.Planes - 1) + bytesPerLine;
    for (size_t section = 0; section < 8; ++section) {
        const size_t length = sideBySide ? size.ColList[section] : size.RowList[section];
        if (length == 0) break;
        for (size_t line = 0; line < 4; ++line) {
            const size_t at = position + line * bytesPerLine;
            if (at < frame.size()) frame[at] = (frame[at] & std::byte{0x7F}) | std::byte{marks[line]};
        }
        position += sideBySide ? length / 8 : length * bytesPerLine;
    }
}
