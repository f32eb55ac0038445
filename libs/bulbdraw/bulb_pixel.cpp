/*
 * Finds one bulb by row and column in picture memory that the caller owns, and turns its bits into
 * levels or levels into bits. The constructor works out the strides once, and both accessors rely
 * on them without knowing the buffer's length. Packed formats go through the platform's pixel
 * functions; the others take one bit from each plane.
 */
#include "libs/bulbdraw/bulb_pixel.h"

#include "platform/picture/pixels.h"

SLxBulbLayout::SLxBulbLayout(uint32_t rowCount, uint32_t columnCount, tag_LX_SIGN_COLOR format)
    : planes(PlanesOf(format)),
      planeStride(static_cast<uint32_t>(PlaneBytes(rowCount, columnCount))),
      rowStride(static_cast<uint32_t>(PlaneRowBytes(columnCount))),
      rows(rowCount),
      columns(columnCount),
      quad(KindOf(format) == BulbKind::Quad),
      size(static_cast<uint32_t>(BulbBytes(rowCount, columnCount, format))),
      color(format) {}

namespace {

// Reading and writing share this view, so constness is cast away; GetBulbPixel only reads through
// it.
platform::Pixels PackedPixels(const SLxBulbLayout& layout, const void* bulbs) {
    return {const_cast<void*>(bulbs), static_cast<ptrdiff_t>(PackedRowBytes(layout.columns, layout.planes)),
            static_cast<int>(layout.columns), static_cast<int>(layout.rows), static_cast<int>(layout.planes)};
}

}  // namespace

int SLxBulbLayout::GetBulbPixel(uint32_t row, uint32_t column, const void* bulbs, SLxBulbValue& value) const {
    // Cleared first, so a failed read also leaves a dark value.
    value = {};
    if (row >= rows || column >= columns || !IsKnown(color)) return 1;
    uint32_t code = 0;
    if (IsPacked(color)) {
        code = GetPixel(PackedPixels(*this, bulbs), static_cast<int>(column), static_cast<int>(row));
    } else {
        // The highest bit is the leftmost bulb: column 10 is in byte 1 under bit 5. Each further
        // plane adds the next higher bit of the code.
        const auto* at = static_cast<const uint8_t*>(bulbs) + size_t{row} * rowStride + column / 8;
        for (uint32_t plane = 0; plane < planes; ++plane, at += planeStride)
            code |= static_cast<uint32_t>(*at >> (7 - column % 8) & 1) << plane;
    }
    value = ValueOfCode(color, QuadPosition(row, column), code);
    return 0;
}

int SLxBulbLayout::SetBulbPixel(uint32_t row, uint32_t column, void* bulbs, const SLxBulbValue& value) const {
    if (row >= rows || column >= columns || !IsKnown(color)) return 1;
    const uint32_t code = CodeOfValue(color, QuadPosition(row, column), value);
    if (IsPacked(color)) {
        SetPixel(PackedPixels(*this, bulbs), static_cast<int>(column), static_cast<int>(row), code);
        return 0;
    }
    auto* at = static_cast<uint8_t*>(bulbs) + size_t{row} * rowStride + column / 8;
    const auto bit = static_cast<uint8_t>(0x80 >> column % 8);
    for (uint32_t plane = 0; plane < planes; ++plane, at += planeStride)
        *at = static_cast<uint8_t>(code >> plane & 1 ? *at | bit : *at & ~bit);
    return 0;
}
