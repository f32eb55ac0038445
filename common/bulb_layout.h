// How the bulbs of a sign lie in memory.
//
// Bit planes (formats 0 to 12): plane k holds bit k of every bulb, the planes one after another. A plane has its rows
// rounded up to even, top row first, each of whole 16-bit words; the leftmost column is bit 7 of a byte.
// Packed pixels (13 and 14): rows from the top, padded to four bytes; 5:5:5 words, or blue, green, red.
#pragma once

#include <cstddef>
#include <cstdint>

#include "common/sign_types.h"

// Planes of a format; for the packed ones the bits of a pixel.
constexpr uint32_t PlanesOf(tag_LX_SIGN_COLOR color) {
    constexpr uint8_t planes[] = {1, 1, 2, 2, 2, 4, 4, 8, 6, 6, 12, 24, 6, 16, 24, 0};
    return static_cast<uint32_t>(color) < 16 ? planes[color] : 1;
}
constexpr bool IsPacked(tag_LX_SIGN_COLOR color) {
    return color == LX_RGB32KB || color == LX_RGB16MB;
}

constexpr size_t PlaneRowBytes(uint32_t columns) {
    return (size_t{columns} + 15) / 16 * 2;
}
constexpr size_t PlaneBytes(uint32_t rows, uint32_t columns) {
    return ((size_t{rows} + 1) & ~size_t{1}) * PlaneRowBytes(columns);
}
constexpr size_t PackedRowBytes(uint32_t columns, uint32_t bits) {
    return (size_t{columns} * bits + 31) / 32 * 4;
}

// Bytes of one raw picture.
constexpr size_t BulbBytes(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color) {
    return IsPacked(color) ? rows * PackedRowBytes(columns, PlanesOf(color))
                           : PlaneBytes(rows, columns) * PlanesOf(color);
}

// The largest sign: files that claim more are refused.
inline constexpr uint32_t kMaxRows = 2048;
inline constexpr uint32_t kMaxColumns = 16384;

struct SignSize {
    uint32_t rows = 0;
    uint32_t columns = 0;
    tag_LX_SIGN_COLOR color = LX_MONO1;

    constexpr size_t FrameBytes() const { return BulbBytes(rows, columns, color); }
};

// Bytes of one raw picture; more than there are when no sign is that large.
constexpr size_t BulbBytesOfSign(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color) {
    return rows <= kMaxRows && columns <= kMaxColumns ? BulbBytes(rows, columns, color) : SIZE_MAX;
}
