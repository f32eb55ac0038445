/*
 * Finds a pixel's bits from its row and column and moves its value out or in, for each depth the
 * views allow. Both functions use the same bit and byte order, so a value that fits the depth
 * comes back as it was written.
 */
#include "platform/picture/pixels.h"

namespace platform {

uint32_t GetPixel(const ConstPixels& picture, int x, int y) {
    if (x < 0 || y < 0 || x >= picture.width || y >= picture.height) return 0;
    const uint8_t* row = picture.Row(y);
    switch (picture.bits) {
        case 1:
            // Column 10 is in byte 1, two places from the left, so the shift is 7 - 2 = 5.
            return row[x / 8] >> (7 - x % 8) & 1;
        case 4:
            return row[x / 2] >> (x % 2 ? 0 : 4) & 15;
        case 8:
            return row[x];
        case 16:
            return row[x * 2] | uint32_t{row[x * 2 + 1]} << 8;
        default:
            return row[x * 3] | uint32_t{row[x * 3 + 1]} << 8 | uint32_t{row[x * 3 + 2]} << 16;
    }
}

void SetPixel(const Pixels& picture, int x, int y, uint32_t pixel) {
    if (x < 0 || y < 0 || x >= picture.width || y >= picture.height) return;
    uint8_t* row = picture.Row(y);
    // Clears the pixel's bits and puts the new ones there; its neighbours in the byte stay.
    auto replace = [&](uint8_t& byte, unsigned mask, int shift) {
        byte = static_cast<uint8_t>((byte & ~(mask << shift)) | (pixel & mask) << shift);
    };
    if (picture.bits == 1) return replace(row[x / 8], 1, 7 - x % 8);
    if (picture.bits == 4) return replace(row[x / 2], 15, x % 2 ? 0 : 4);
    const int bytes = picture.bits / 8;
    for (int i = 0; i < bytes; ++i) row[x * bytes + i] = static_cast<uint8_t>(pixel >> i * 8);
}

}  // namespace platform
