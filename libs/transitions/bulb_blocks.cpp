/*
 * Copies and fills blocks of bulbs in pictures whose rows are packed bits, the leftmost bulb in
 * the highest bits, and mixes rows by a repeating pattern of 32 bulbs. Blocks are first cut to the
 * picture; the inner helpers rely on that and expect at least one bulb. Bytes that a block covers
 * in part are merged under a mask, and the whole bytes between them are moved in the widest words
 * that fit. The two pictures of a copy must not overlap, since words may be read again after part
 * of the output is written.
 */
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
    // Leading(3) is 0xE0. A count of 0 gives 0 and 8 gives 0xFF, without a special case.
    return static_cast<uint8_t>(0xFF00 >> count);
}

void Put(uint8_t& to, uint8_t bits, uint8_t mask) {
    to = static_cast<uint8_t>((to & ~mask) | (bits & mask));
}

// Up to 8 bits from any place, left-aligned. Touches no byte without a wanted bit.
uint8_t Take(const uint8_t* from, size_t bit, size_t count) {
    const size_t shift = bit % 8;
    unsigned bits = unsigned{from[bit / 8]} << shift;
    // With shift 6, 2 bits end exactly at the byte's end and the next byte is not read; 4 bits
    // need it. Bits behind the wanted ones are not cleared.
    if (shift + count > 8) bits |= from[bit / 8 + 1] >> (8 - shift);
    return static_cast<uint8_t>(bits);
}

// A word of bytes that begin `shift` bits into `from`; `high` has the bits of each byte that its first byte gives.
template <class Word>
[[gnu::always_inline]] inline void CopyWord(uint8_t* to, const uint8_t* from, unsigned shift, const Word& high) {
    Word word, right;
    std::memcpy(&word, from, sizeof word);
    // Without a shift the second load is skipped: its last byte would lie behind the wanted ones,
    // perhaps behind the picture.
    if (shift != 0) {
        std::memcpy(&right, from + 1, sizeof right);
        // The shifts work on whole words and carry bits across bytes, and the mask removes those.
        // With shift 3, `high` is 0xF8 in each byte: five bits come from the byte itself and three
        // from the one after it, whatever the byte order of the machine.
        word = (word << shift & high) | (right >> (8 - shift) & ~high);
    }
    std::memcpy(to, &word, sizeof word);
}

// At least one word. The last one may overlap the one before it.
template <class Word>
[[gnu::always_inline]] inline void CopyWords(uint8_t* to, const uint8_t* from, size_t count, unsigned shift) {
    const Word high = Word{} + (0xFFu << shift & 0xFF) * kEachByte;
    // Needs count >= sizeof(Word), or this wraps around. For 20 bytes in words of 16, one word
    // goes to 0 and the last to 4, so bytes 4 to 15 are written twice with the same values and no
    // single bytes are left over.
    const size_t last = count - sizeof(Word);
    for (size_t at = 0; at < last; at += sizeof(Word)) CopyWord(to + at, from + at, shift, high);
    CopyWord(to + last, from + last, shift, high);
}

// Whole bytes that begin `shift` bits (0 to 7) into `from`. Short rows are many, so none is worth a call.
void CopyBytes(uint8_t* to, const uint8_t* from, size_t count, unsigned shift) {
    if (count >= sizeof(Lanes)) return CopyWords<Lanes>(to, from, count, shift);
    if (count >= sizeof(uint64_t)) return CopyWords<uint64_t>(to, from, count, shift);
    for (size_t i = 0; i < count; ++i) to[i] = Take(from, 8 * i + shift, 8);
}

// Up to 8 bits of a row that go to one byte of another.
class PartOfByte {
public:
    // Example: 3 bits from bit 14 to bit 5. Source bytes 1 and 2 form 16 bits, the shift is 8 + 5
    // - 6 = 7, and the mask 0xE0 >> 5 = 0x07. The bits must fit into one target byte. With a count
    // of 0 the object may be made but not used.
    PartOfByte(size_t toBit, size_t fromBit, size_t count)
        : m_to(toBit / 8),
          m_first(fromBit / 8),
          m_second((fromBit + count - 1) / 8),
          m_shift(8 + toBit % 8 - fromBit % 8),
          m_mask((0xFF00u >> count & 0xFF) >> toBit % 8) {}

    void Copy(uint8_t* to, const uint8_t* from) const {
        const unsigned bits = (unsigned{from[m_first]} << 8 | from[m_second]) >> m_shift;
        Put(to[m_to], static_cast<uint8_t>(bits), static_cast<uint8_t>(m_mask));
    }

private:
    size_t m_to, m_first, m_second, m_shift;  // `second` never lies past the last wanted bit
    unsigned m_mask;
};

// Bits of rows that go to another place. Each row is finished before the next, while its bytes are at hand.
template <class Word>
[[gnu::always_inline]] inline void CopyRowsBy(uint8_t* to, const uint8_t* from, size_t rowBytes, int rows, size_t toBit,
                                              size_t fromBit, size_t count) {
    // Fills up the target's first byte, so the words that follow begin on a byte of the target and
    // only the source needs a shift. For 30 bits to bit 5, that is 3 bits, then 3 whole bytes,
    // then 3 bits.
    const size_t before = std::min((8 - toBit % 8) % 8, count);
    const size_t bytes = (count - before) / 8;
    const size_t whole = before + 8 * bytes;
    const PartOfByte head(toBit, fromBit, before);
    const PartOfByte tail(toBit + whole, fromBit + whole, count - whole);
    const size_t toByte = (toBit + before) / 8, fromByte = (fromBit + before) / 8;
    const unsigned shift = (fromBit + before) % 8;
    for (const uint8_t* const end = to + static_cast<size_t>(rows) * rowBytes; to != end;
         to += rowBytes, from += rowBytes) {
        if (before != 0) head.Copy(to, from);
        // Enough bits don't mean enough whole bytes: 256 bits that go to bit 5 leave only 31 of
        // them, one short of a word of 32, and CopyBytes takes over with narrower words.
        if (bytes >= sizeof(Word))
            CopyWords<Word>(to + toByte, from + fromByte, bytes, shift);
        else if (bytes != 0)
            CopyBytes(to + toByte, from + fromByte, bytes, shift);
        if (whole != count) tail.Copy(to, from);
    }
}

#ifdef __x86_64__
using WideLanes [[gnu::vector_size(32)]] = uint64_t;

// A function of its own, because only code built for this target may contain these instructions.
// CopyRowsBy is inlined into it and so is built for it too. Call it only after the processor has
// been asked.
[[gnu::target("avx2")]] void CopyWideRows(uint8_t* to, const uint8_t* from, size_t rowBytes, int rows, size_t toBit,
                                          size_t fromBit, size_t count) {
    CopyRowsBy<WideLanes>(to, from, rowBytes, rows, toBit, fromBit, count);
}
#endif

void CopyRows(uint8_t* to, const uint8_t* from, size_t rowBytes, int rows, size_t toBit, size_t fromBit, size_t count) {
#ifdef __x86_64__
    if (count >= 8 * sizeof(WideLanes) && __builtin_cpu_supports("avx2"))
        return CopyWideRows(to, from, rowBytes, rows, toBit, fromBit, count);
#endif
    if (count < 8 * sizeof(Lanes)) return CopyRowsBy<uint64_t>(to, from, rowBytes, rows, toBit, fromBit, count);
    CopyRowsBy<Lanes>(to, from, rowBytes, rows, toBit, fromBit, count);
}

// Cuts [at, at + count) down to what lies in [0, size), both there and `shift` further on.
void Clip(int& at, int& count, int shift, int size) {
    // Must be computed before `at` moves. With at -2, count 10, shift -3 and size 20, the end is
    // 8, `at` becomes 3 and 5 remain. If nothing is left, count is 0 or negative, which callers
    // have to check.
    const int end = std::min({at + count, size, size - shift});
    at = std::max({at, 0, -shift});
    count = end - at;
}

// Calls `part` (offset, mask) for the bytes of a picture that a block covers in part, `bytes` (offset, count) for
// others.
void ForBytes(const PictureLayout& layout, const Block& block, auto part, auto bytes) {
    // Needs a width of at least 1. With 1 bit per bulb, x 5 and width 14, the bits are 5 to 18:
    // head 0x07, one whole byte, tail 0xE0.
    const auto firstBit = static_cast<size_t>(block.x * layout.bits);
    const size_t lastBit = firstBit + static_cast<size_t>(block.width * layout.bits) - 1;
    const auto head = static_cast<uint8_t>(0xFF >> firstBit % 8);
    const uint8_t tail = Leading(lastBit % 8 + 1);
    const size_t between = lastBit / 8 - firstBit / 8;

    size_t at = static_cast<size_t>(block.y) * layout.rowBytes + firstBit / 8;
    for (int y = 0; y < block.height; ++y, at += layout.rowBytes) {
        // Both ends lie in one byte, so both masks apply: x 2 and width 3 give 0x3F & 0xF8 = 0x38.
        if (between == 0) {
            part(at, head & tail);
            continue;
        }
        part(at, head);
        if (between > 1) bytes(at + 1, between - 1);
        part(at + between, tail);
    }
}

}  // namespace

PictureLayout PictureLayout::Plane(uint32_t rows, uint32_t cols) {
    // The width includes the bits that pad a row, so a block may cover these as well.
    const size_t rowBytes = PlaneRowBytes(cols);
    return {static_cast<int>(rowBytes * 8), static_cast<int>(rows), 1, rowBytes};
}

PictureLayout PictureLayout::Packed(uint32_t rows, uint32_t cols, uint32_t bits) {
    return {static_cast<int>(cols), static_cast<int>(rows), static_cast<int>(bits), PackedRowBytes(cols, bits)};
}

void CopyBlock(const PictureLayout& layout, void* to, Block block, const void* from, int dx, int dy) {
    // The block says where bulbs go; they come from dx, dy further on. A bulb is dropped if either
    // place is outside, and the target keeps what it had there.
    Clip(block.x, block.width, dx, layout.width);
    Clip(block.y, block.height, dy, layout.height);
    if (block.width <= 0 || block.height <= 0) return;

    const size_t stride = layout.rowBytes;
    auto* output = static_cast<uint8_t*>(to);
    const auto* source = static_cast<const uint8_t*>(from) + dy * static_cast<ptrdiff_t>(stride);
    const size_t top = static_cast<size_t>(block.y) * stride;
    // Full rows without a sideways shift are contiguous in both pictures, so one copy does them
    // all, padding included.
    if (dx == 0 && block.width == layout.width) {
        std::memcpy(output + top, source + top, static_cast<size_t>(block.height) * stride);
    } else if (dx == 0 && block.height == 1) {  // not worth the preparations for many rows
        ForBytes(
            layout, block, [=](size_t at, uint8_t mask) { Put(output[at], source[at], mask); },
            [=](size_t at, size_t count) { CopyBytes(output + at, source + at, count, 0); });
    } else {
        const auto bits = [&](int bulbs) { return static_cast<size_t>(bulbs * layout.bits); };
        CopyRows(output + top, source + top, stride, block.height, bits(block.x), bits(block.x + dx),
                 bits(block.width));
    }
}

void CopySlanted(const PictureLayout& layout, void* to, Block block, const void* from, int dx, int dy) {
    auto* output = static_cast<uint8_t*>(to);
    const auto* source = static_cast<const uint8_t*>(from);
    // Only the end of the slope is cut here: going up from row 2 leaves rows 2, 1 and 0. The first
    // row must lie in the picture, and dy must be 1 or -1.
    const int rows = std::min(block.height, dy > 0 ? layout.height - block.y : block.y + 1);
    for (int i = 0; i < rows; ++i, block.x += dx, block.y += dy) {
        const int x = std::max(block.x, 0);
        const int width = std::min(block.x + block.width, layout.width) - x;
        // Goes on instead of stopping, because a slope that begins beside the picture may enter it
        // in a later row.
        if (width <= 0) continue;
        ForBytes(
            layout, {x, block.y, width, 1}, [=](size_t at, uint8_t mask) { Put(output[at], source[at], mask); },
            [=](size_t at, size_t count) { CopyBytes(output + at, source + at, count, 0); });
    }
}

void FillBlock(const PictureLayout& layout, void* to, Block block, bool lit) {
    Clip(block.x, block.width, 0, layout.width);
    Clip(block.y, block.height, 0, layout.height);
    if (block.width <= 0 || block.height <= 0) return;

    auto* output = static_cast<uint8_t*>(to);
    const uint8_t value = lit ? 0xFF : 0;
    ForBytes(
        layout, block, [=](size_t at, uint8_t mask) { Put(output[at], value, mask); },
        [=](size_t at, size_t count) { std::memset(output + at, value, count); });
}

// The pattern repeats after 32 bulbs, which take 4 * bits bytes. For 1 bit that would be 4 bytes,
// so it is repeated to 16 to fill the lanes that Merge loads.
RowPattern::RowPattern(const PictureLayout& layout, uint32_t pattern)
    : m_rowBytes(layout.rowBytes), m_period(layout.bits == 1 ? 16 : static_cast<size_t>(4 * layout.bits)) {
    for (size_t i = 0; i < m_period; ++i) {
        // The pattern's highest bit is the first bulb. With 16 bits per bulb, byte 5 belongs to
        // bulb 2 and becomes 0xFF or 0 by the third bit from the top. With 1 bit, a mask byte is
        // simply a byte of the pattern, the highest first.
        const size_t bulb = i * 8 / static_cast<size_t>(layout.bits) % 32;
        m_mask[i] = static_cast<uint8_t>(layout.bits == 1 ? pattern >> (24 - bulb) : pattern << bulb >> 31 ? 0xFF : 0);
    }
}

void RowPattern::Merge(uint8_t* to, const uint8_t* clear, const uint8_t* set) const {
    const size_t period = m_period, rowBytes = m_rowBytes;
    const size_t wide = rowBytes / sizeof(Lanes) * sizeof(Lanes);
    // Takes one lane of the pattern at a time and applies it wherever it recurs in the row, so
    // each mask is loaded once. A row of 40 bytes with period 16 is done in lanes at 0 and 16, and
    // bytes 32 to 39 follow singly.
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

void RowPattern::Light(uint8_t* row) const {
    // Overwrites the whole row with the mask itself, so bulbs outside the pattern go dark. The
    // last piece is cut to the row: 40 bytes are 16, 16 and 8.
    for (size_t at = 0; at < m_rowBytes; at += m_period)
        std::memcpy(row + at, m_mask.data(), std::min(m_period, m_rowBytes - at));
}
