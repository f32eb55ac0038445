/*
 * Presents the rows of a DIB from top to bottom and left to right, however they are stored. The
 * constructor clips the picture and sets the start and direction of the rows; for a negative width
 * TurnRound then makes a mirrored copy of the visible part. ReadColors and ReadIndexes unpack runs
 * of pixels. The colour table is only pointed to, as are pixels that were not turned, so both have
 * to outlive the source.
 */
#include "libs/bulbconv/picture_source.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "common/bulb_layout.h"
#include "platform/base/bytes.h"

namespace {

uint32_t Length(int32_t side) {
    // Widened first, because the absolute value of INT32_MIN does not fit an int32_t.
    return static_cast<uint32_t>(std::abs(int64_t{side}));
}

void CopyPixel(const uint8_t* from, size_t fromX, uint8_t* to, size_t toX, uint32_t bits) {
    if (bits >= 8) {
        std::memcpy(to + toX * (bits / 8), from + fromX * (bits / 8), bits / 8);
        return;
    }
    // Small pixels start at the top of a byte: with 4 bits, even ones are shifted by 4 and odd
    // ones by 0.
    auto shift = [bits](size_t x) { return 8 - bits - x * bits % 8; };
    const int pixel = from[fromX * bits / 8] >> shift(fromX) & ((1 << bits) - 1);
    // Only sets bits, so the target has to be zero beforehand.
    to[toX * bits / 8] |= static_cast<uint8_t>(pixel << shift(toX));
}

}  // namespace

size_t PictureSource::Size(const platform::DibInfo& info, uint32_t bits) {
    // A product that overflows becomes SIZE_MAX, so that a comparison with a buffer's size fails
    // instead of passing with a wrapped number.
    size_t size;
    return __builtin_mul_overflow(PackedRowBytes(Length(info.width), bits), Length(info.height), &size) ? SIZE_MAX
                                                                                                        : size;
}

PictureSource::PictureSource(const platform::DibInfo& info, uint32_t bits, const void* pixels, uint32_t rows,
                             uint32_t columns)
    : m_colors(info.colors),
      m_bits(bits),
      m_rows(std::min(rows, Length(info.height))),
      m_columns(std::min(columns, Length(info.width))),
      m_top(static_cast<const uint8_t*>(pixels)),
      m_stride(static_cast<ptrdiff_t>(PackedRowBytes(Length(info.width), bits))) {
    if (info.height > 0) {  // the bottom row comes first
        // Has to precede the change of sign: 3 rows of 8 bytes begin at 16, then 8, then 0.
        m_top += (info.height - 1) * m_stride;
        m_stride = -m_stride;
    }
    // Comes last, since TurnRound reads through Row, which needs the final m_top and m_stride.
    if (info.width < 0) TurnRound(Length(info.width));
}

void PictureSource::TurnRound(uint32_t width) {
    const size_t rowBytes = PackedRowBytes(m_columns, m_bits);
    // The new bytes are zero, as CopyPixel requires.
    m_turned.resize(m_rows * rowBytes);
    for (uint32_t row = 0; row < m_rows; ++row)
        for (uint32_t x = 0; x < m_columns; ++x)
            CopyPixel(Row(row), width - 1 - x, &m_turned[row * rowBytes], x, m_bits);
    // Not before the loop, in which Row still has to reach the caller's pixels.
    m_top = m_turned.data();
    m_stride = static_cast<ptrdiff_t>(rowBytes);
}

void PictureSource::ReadColors(uint32_t row, uint32_t first, uint32_t count, LevelRun& colors) const {
    const uint8_t* from = Row(row) + size_t{first} * m_bits / 8;
    switch (m_bits) {
        case 4:
        case 8: {
            // Limits count to kBulbs.
            uint8_t indexes[LevelRun::kBulbs];
            ReadIndexes(Row(row), m_bits, first, count, indexes);
            for (uint32_t i = 0; i < count; ++i) {
                const platform::Color color = m_colors[indexes[i]];
                colors.red[i] = color.red;
                colors.green[i] = color.green;
                colors.blue[i] = color.blue;
            }
            break;
        }
        case 16:
            for (uint32_t i = 0; i < count; ++i) {
                const uint32_t pixel = platform::Load16(from + i * 2);
                // Five bits move to the top of a byte and the lower three stay 0: 0x7C00 gives a
                // red of 248.
                colors.red[i] = pixel >> 7 & 0xF8;
                colors.green[i] = pixel >> 2 & 0xF8;
                colors.blue[i] = pixel << 3 & 0xF8;
            }
            break;
        case 24:
            BestKernels().splitPixels(from, count, {colors.red, colors.green, colors.blue});
            break;
        case 32:
            for (uint32_t i = 0; i < count; ++i) {
                colors.blue[i] = from[i * 4];
                colors.green[i] = from[i * 4 + 1];
                colors.red[i] = from[i * 4 + 2];
            }
            break;
    }
}

void ReadIndexes(const uint8_t* row, uint32_t bits, uint32_t first, uint32_t count, uint8_t* indexes) {
    if (bits == 8) {
        std::memcpy(indexes, row + first, count);
        return;
    }
    const uint8_t* from = row + first / 2;
    // The high half of a byte is the left pixel. i % 2 tells the half only because first is even.
    for (uint32_t i = 0; i < count; ++i) indexes[i] = i % 2 ? from[i / 2] & 15 : from[i / 2] >> 4;
}
