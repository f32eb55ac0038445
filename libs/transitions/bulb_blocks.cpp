#include "libs/transitions/bulb_blocks.h"

#include <algorithm>
#include <cstring>

#include "common/bulb_layout.h"
#include "platform/base/bytes.h"

namespace {

using Lanes [[gnu::vector_size(16)]] = uint64_t;

constexpr uint64_t kEachByte = 0x0101010101010101;

// The first `count` bits of a byte.
constexpr uint8_t Leading(size_t count) {
    return static_cast<uint8_t>(0xFF00 >> count);
}

void Put(uint8_t& to, uint8_t bits, uint8_t mask) {
    to = static_cast<uint8_t>((to & ~mask) | (bits & mask));
}

// Up to 8 bits from any place, left-aligned. Touches no byte without a wanted bit.
uint8_t Take(const uint8_t* from, size_t bit, size_t count) {
    const size_t shift = bit % 8;
    unsigned bits = unsigned{from[bit / 8]} << shift;
    if (shift + count > 8) bits |= from[bit / 8 + 1] >> (8 - shift);
    return static_cast<uint8_t>(bits);
}

// Whole bytes that begin `shift` bits (1 to 7) into `from`.
void CopyShifted(uint8_t* to, const uint8_t* from, size_t count, unsigned shift) {
    constexpr size_t kWide = sizeof(Lanes);
    if (count < kWide) {
        for (size_t i = 0; i < count; ++i) to[i] = Take(from, 8 * i + shift, 8);
        return;
    }
    const Lanes high = Lanes{} + (0xFFu << shift & 0xFF) * kEachByte;
    const auto copy = [&](size_t i) {
        const auto left = platform::Load<Lanes>(from + i) << shift;
        const auto right = platform::Load<Lanes>(from + i + 1) >> (8 - shift);
        platform::Store(to + i, (left & high) | (right & ~high));
    };
    for (size_t i = 0; i + kWide < count; i += kWide) copy(i);
    copy(count - kWide);
}

// Bits of a row copied to another place, prepared once for all rows of a block.
class RowCopy {
public:
    RowCopy(size_t toBit, size_t fromBit, size_t count) {
        if (const size_t before = toBit % 8; before != 0 || count < 8) {
            const size_t head = std::min(8 - before, count);
            m_head = Part(toBit, fromBit, head);
            toBit += head, fromBit += head, count -= head;
        }
        m_to = toBit / 8, m_from = fromBit / 8, m_bytes = count / 8, m_shift = fromBit % 8;
        m_tail = Part(toBit + m_bytes * 8, fromBit + m_bytes * 8, count % 8);
    }

    void operator()(uint8_t* to, const uint8_t* from) const {
        if (m_head.mask != 0) m_head.Copy(to, from);
        if (m_shift != 0)
            CopyShifted(to + m_to, from + m_from, m_bytes, m_shift);
        else if (m_bytes != 0)
            std::memcpy(to + m_to, from + m_from, m_bytes);
        if (m_tail.mask != 0) m_tail.Copy(to, from);
    }

private:
    // Up to 8 bits that lie in one byte of the target.
    struct Part {
        Part() = default;
        Part(size_t toBit, size_t fromBit, size_t count)
            : to(toBit / 8),
              first(fromBit / 8),
              second((fromBit + count - 1) / 8),
              shift(8 + toBit % 8 - fromBit % 8),
              mask((0xFF00u >> count & 0xFF) >> toBit % 8) {}

        void Copy(uint8_t* toRow, const uint8_t* fromRow) const {
            const unsigned bits = (unsigned{fromRow[first]} << 8 | fromRow[second]) >> shift;
            toRow[to] = static_cast<uint8_t>((toRow[to] & ~mask) | (bits & mask));
        }

        size_t to, first, second, shift;  // `second` never lies past the last wanted bit
        unsigned mask = 0;
    };

    Part m_head, m_tail;
    size_t m_to, m_from, m_bytes;
    unsigned m_shift;
};

// Cuts [at, at + count) down to what lies in [0, size), both there and `shift` further on.
void Clip(int& at, int& count, int shift, int size) {
    const int end = std::min({at + count, size, size - shift});
    at = std::max({at, 0, -shift});
    count = end - at;
}

}  // namespace

PictureLayout PictureLayout::Plane(uint32_t rows, uint32_t cols) {
    const size_t rowBytes = PlaneRowBytes(cols);
    return {static_cast<int>(rowBytes * 8), static_cast<int>(rows), 1, rowBytes};
}

PictureLayout PictureLayout::Packed(uint32_t rows, uint32_t cols, uint32_t bits) {
    return {static_cast<int>(cols), static_cast<int>(rows), static_cast<int>(bits), PackedRowBytes(cols, bits)};
}

void CopyBlock(const PictureLayout& layout, void* to, Block block, const void* from, int dx, int dy) {
    Clip(block.x, block.width, dx, layout.width);
    Clip(block.y, block.height, dy, layout.height);
    if (block.width <= 0 || block.height <= 0) return;

    const size_t stride = layout.rowBytes;
    auto* toRow = static_cast<uint8_t*>(to) + static_cast<size_t>(block.y) * stride;
    auto* fromRow = static_cast<const uint8_t*>(from) + static_cast<size_t>(block.y + dy) * stride;
    if (dx == 0 && block.width == layout.width) {
        std::memcpy(toRow, fromRow, static_cast<size_t>(block.height) * stride);
        return;
    }
    const RowCopy copy(static_cast<size_t>(block.x * layout.bits), static_cast<size_t>((block.x + dx) * layout.bits),
                       static_cast<size_t>(block.width * layout.bits));
    for (int y = 0; y < block.height; ++y, toRow += stride, fromRow += stride) copy(toRow, fromRow);
}

void FillBlock(const PictureLayout& layout, void* to, Block block, bool lit) {
    Clip(block.x, block.width, 0, layout.width);
    Clip(block.y, block.height, 0, layout.height);
    if (block.width <= 0 || block.height <= 0) return;

    const uint8_t value = lit ? 0xFF : 0;
    const auto first = static_cast<size_t>(block.x * layout.bits);
    const size_t last = first + static_cast<size_t>(block.width * layout.bits) - 1;
    auto* row = static_cast<uint8_t*>(to) + static_cast<size_t>(block.y) * layout.rowBytes;
    const auto head = static_cast<uint8_t>(0xFF >> first % 8);
    const uint8_t tail = Leading(last % 8 + 1);
    for (int y = 0; y < block.height; ++y, row += layout.rowBytes) {
        if (first / 8 == last / 8) {
            Put(row[first / 8], value, head & tail);
            continue;
        }
        Put(row[first / 8], value, head);
        std::memset(row + first / 8 + 1, value, last / 8 - first / 8 - 1);
        Put(row[last / 8], value, tail);
    }
}

RowPattern::RowPattern(const PictureLayout& layout, uint32_t pattern)
    : m_rowBytes(layout.rowBytes), m_period(layout.bits == 1 ? 16 : static_cast<size_t>(4 * layout.bits)) {
    for (size_t i = 0; i < m_period; ++i) {
        const size_t bulb = i * 8 / static_cast<size_t>(layout.bits) % 32;
        m_mask[i] = static_cast<uint8_t>(layout.bits == 1 ? pattern >> (24 - bulb) : pattern << bulb >> 31 ? 0xFF : 0);
    }
}

void RowPattern::Merge(uint8_t* to, const uint8_t* clear, const uint8_t* set) const {
    const size_t period = m_period, rowBytes = m_rowBytes;
    const size_t wide = rowBytes / sizeof(Lanes) * sizeof(Lanes);
    for (size_t start = 0; start < period; start += sizeof(Lanes)) {
        const auto mask = platform::Load<Lanes>(&m_mask[start]);
        for (size_t i = start; i < wide; i += period)
            platform::Store(to + i,
                            (platform::Load<Lanes>(clear + i) & ~mask) | (platform::Load<Lanes>(set + i) & mask));
    }
    for (size_t i = wide; i < rowBytes; ++i) {
        const uint8_t mask = m_mask[i % period];
        to[i] = static_cast<uint8_t>((clear[i] & ~mask) | (set[i] & mask));
    }
}
