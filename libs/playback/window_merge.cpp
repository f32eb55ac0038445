#include "libs/playback/window_merge.h"

#include <algorithm>
#include <cstring>

namespace {

// The part of a line, or of a column, that two pictures share: where it begins in each, and its length.
struct Overlap {
    int64_t to, from, length;

    Overlap(int64_t at, int64_t size, int64_t sourceSize)
        : to(std::max<int64_t>(at, 0)),
          from(std::max<int64_t>(-at, 0)),
          length(std::min(sourceSize - from, size - to)) {}
};

// Columns from a multiple of eight on are whole bytes in every format.
size_t BytesOf(int64_t columns, uint32_t bits) {
    return static_cast<size_t>(columns * bits + 7) / 8;
}

}  // namespace

void MergeWindow(std::span<std::byte> picture, const SignSize& size, std::span<const std::byte> source,
                 const SignSize& sourceSize, int32_t row, int32_t column) {
    const bool isPacked = IsPacked(size.color);
    if (isPacked ? size.color != sourceSize.color : IsPacked(sourceSize.color)) return;
    const uint32_t planes = isPacked ? 1 : PlanesOf(size.color);
    const uint32_t sourcePlanes = isPacked ? 1 : PlanesOf(sourceSize.color);
    if (sourcePlanes == 0 || picture.size() < BulbBytes(size.rows, size.columns, size.color) ||
        source.size() < BulbBytes(sourceSize.rows, sourceSize.columns, sourceSize.color))
        return;

    const Overlap rows(row, size.rows, sourceSize.rows);
    const Overlap columns((int64_t{column} + (column < 0 ? -4 : 4)) / 8 * 8, size.columns, sourceSize.columns);
    if (rows.length <= 0 || columns.length <= 0) return;

    const uint32_t bits = isPacked ? PlanesOf(size.color) : 1;
    const auto rowBytes = [&](uint32_t width) { return isPacked ? PackedRowBytes(width, bits) : PlaneRowBytes(width); };
    const size_t step = rowBytes(size.columns);
    const size_t sourceStep = rowBytes(sourceSize.columns);
    const size_t first = static_cast<size_t>(rows.to) * step + BytesOf(columns.to, bits);
    const size_t sourceFirst = static_cast<size_t>(rows.from) * sourceStep + BytesOf(columns.from, bits);
    const size_t length = BytesOf(columns.length, bits);

    // The highest planes belong together; a source with fewer repeats its lowest one.
    for (uint32_t plane = 0; plane < planes; ++plane) {
        const uint32_t below = planes - 1 - plane;
        const uint32_t sourcePlane = below < sourcePlanes ? sourcePlanes - 1 - below : 0;
        std::byte* to = picture.data() + plane * PlaneBytes(size.rows, size.columns) + first;
        const std::byte* from =
            source.data() + sourcePlane * PlaneBytes(sourceSize.rows, sourceSize.columns) + sourceFirst;
        for (int64_t i = 0; i < rows.length; ++i, to += step, from += sourceStep) std::memcpy(to, from, length);
    }
}
