#include "platform/picture/raster.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <utility>
#include <vector>

#include "platform/base/bytes.h"

namespace platform {
namespace {

using Word [[gnu::vector_size(16)]] = uint64_t;

constexpr int64_t kLongestRow = INT32_MAX / 24;  // pixels whose bits can be counted

// Turns a truth table into a sum of products, modulo 2, that many bits can go through at once: as uint64_t or Word.
class Operation {
public:
    explicit Operation(int table) {
        uint8_t terms[8];
        for (int i = 0; i < 8; ++i) terms[i] = table >> i & 1;
        for (int variable : {1, 2, 4}) {
            for (int i = 0; i < 8; ++i) {
                if (i & variable) terms[i] ^= terms[i ^ variable];
            }
        }
        for (int i = 0; i < 8; ++i) m_terms[i] = -uint64_t{terms[i]};
        m_usesSource = terms[2] | terms[3] | terms[6] | terms[7];
        m_usesPattern = terms[4] | terms[5] | terms[6] | terms[7];
        m_isCopy = (table & 0xFF) == rop::S;
    }

    bool UsesSource() const { return m_usesSource; }
    bool UsesPattern() const { return m_usesPattern; }
    bool IsCopy() const { return m_isCopy; }

    // Without the pattern's part.
    template <class Bits>
    Bits Plain(Bits source, Bits target) const {
        const uint64_t* t = m_terms;
        return t[0] ^ (t[1] & target) ^ (source & (t[2] ^ (t[3] & target)));
    }
    template <class Bits>
    Bits operator()(Bits pattern, Bits source, Bits target) const {
        const uint64_t* t = m_terms;
        return Plain(source, target) ^ (pattern & (t[4] ^ (t[5] & target) ^ (source & (t[6] ^ (t[7] & target)))));
    }

private:
    uint64_t m_terms[8];
    bool m_usesSource, m_usesPattern, m_isCopy;
};

// A brush of one colour that sets all bits of a pixel, or none, needs no pattern.
int WithoutPattern(int table, const Brush& brush, int bits) {
    const uint32_t all = 0xFFFFFFFF >> (32 - bits), pixel = brush.pixel & all;
    if (brush.picture.top || (pixel != 0 && pixel != all)) return table;
    return (pixel ? table >> 4 & 15 : table & 15) * 0x11;
}

// 1 to 8 bytes, the first one lowest. Nothing beyond them is touched.
uint64_t LoadFew(const uint8_t* from, size_t count) {
    if (count == 8) return Load64(from);
    if (count >= 4) return Load32(from) | uint64_t{Load32(from + count - 4)} << (count * 8 - 32);
    if (count >= 2) return Load16(from) | uint64_t{Load16(from + count - 2)} << (count * 8 - 16);
    return *from;
}
void StoreFew(uint8_t* to, size_t count, uint64_t bytes) {
    if (count == 8) {
        Store64(to, bytes);
    } else if (count >= 4) {
        Store32(to, static_cast<uint32_t>(bytes));
        Store32(to + count - 4, static_cast<uint32_t>(bytes >> (count * 8 - 32)));
    } else if (count >= 2) {
        Store16(to, static_cast<uint16_t>(bytes));
        Store16(to + count - 2, static_cast<uint16_t>(bytes >> (count * 8 - 16)));
    } else {
        *to = static_cast<uint8_t>(bytes);
    }
}

// Where a run of pixels lies in the bytes of its row.
struct Run {
    Run(int x, int width, int bits)
        : first(static_cast<size_t>(x) * static_cast<size_t>(bits) / 8),
          phase(x * bits & 7),
          size((static_cast<size_t>(phase) + static_cast<size_t>(width) * static_cast<size_t>(bits) + 7) / 8),
          after(-(phase + width * bits) & 7),
          head(static_cast<uint8_t>(0xFF >> phase)),
          tail(static_cast<uint8_t>(0xFF << after)) {}

    size_t first;  // byte
    int phase;     // bits before the run in its first byte
    size_t size;   // bytes that it touches
    int after;     // bits behind the run in its last byte
    uint8_t head;  // bits of the first byte that belong to it
    uint8_t tail;  // and of the last
};

// A run's bytes with each source bit where its target bit is; `scratch` takes them when they have to move.
const uint8_t* Align(const uint8_t* row, int x, int width, int bits, const Run& target, std::vector<uint8_t>& scratch) {
    const Run run(x, width, bits);
    const uint8_t* from = row + run.first;
    if (run.phase == target.phase) return from;

    const auto wordAt = [&](size_t i) {
        return i < run.size ? __builtin_bswap64(LoadFew(from + i, std::min<size_t>(run.size - i, 8))) : 0;
    };
    // Each word of the result lies across two of the source.
    const bool isLater = run.phase < target.phase;
    const int left = (run.phase - target.phase) & 63;
    uint64_t word = isLater ? 0 : wordAt(0);
    size_t next = isLater ? 0 : 8;
    scratch.resize((target.size + 7) & ~size_t{7});
    for (size_t done = 0; done < target.size; done += 8, next += 8) {
        const uint64_t following = wordAt(next);
        Store64(&scratch[done], __builtin_bswap64(word << left | following >> (64 - left)));
        word = following;
    }
    return scratch.data();
}

// A run of single bits as pixels of another depth, all bits set or none.
const uint8_t* Widen(const uint8_t* row, int x, int width, int bits, const Run& target, std::vector<uint8_t>& scratch) {
    scratch.resize(target.size + 1);  // pixels of three bytes are written as four, from the left
    uint8_t* to = scratch.data();
    auto each = [&](auto put) {
        for (int i = 0; i < width;) {
            uint32_t dots = static_cast<uint32_t>(row[(x + i) / 8]) << ((x + i) % 8 + 24);
            for (int end = std::min(width, i + 8 - (x + i) % 8); i < end; ++i, dots <<= 1) put(i, -(dots >> 31));
        }
    };
    if (bits == 24) {
        each([&](int i, uint32_t pixel) { Store32(to + i * 3, pixel); });
    } else if (bits == 16) {
        each([&](int i, uint32_t pixel) { Store16(to + i * 2, static_cast<uint16_t>(pixel)); });
    } else if (bits == 8) {
        each([&](int i, uint32_t pixel) { to[i] = static_cast<uint8_t>(pixel); });
    } else {
        const Pixels pixels(to, 0, target.phase / 4 + width, 1, 4);
        each([&](int i, uint32_t pixel) { SetPixel(pixels, target.phase / 4 + i, 0, pixel); });
    }
    return to;
}

const uint8_t* Fit(const ConstPixels& picture, int x, int y, int width, int bits, const Run& target,
                   std::vector<uint8_t>& scratch) {
    return picture.bits == bits ? Align(picture.Row(y), x, width, bits, target, scratch)
                                : Widen(picture.Row(y), x, width, bits, target, scratch);
}

// The middle of a run, a word at a time. The operation is a copy, so that what is written cannot change it.
size_t CombineWords(uint8_t* to, const uint8_t* source, const uint8_t* pattern, size_t size,
                    const Operation operation) {
    size_t i = 0;
    if (operation.UsesPattern()) {
        for (; i + sizeof(Word) <= size; i += sizeof(Word)) {
            Store(to + i, operation(Load<Word>(pattern + i), Load<Word>(source + i), Load<Word>(to + i)));
        }
    } else {
        for (; i + sizeof(Word) <= size; i += sizeof(Word)) {
            Store(to + i, operation.Plain(Load<Word>(source + i), Load<Word>(to + i)));
        }
    }
    return i;
}

void Combine(uint8_t* to, const uint8_t* source, const uint8_t* pattern, const Run& run, const Operation& operation) {
    // Up to eight bytes; only bits of the mask change.
    const auto few = [&](size_t at, size_t count, uint64_t mask) {
        const uint64_t before = LoadFew(to + at, count);
        const uint64_t after = operation(LoadFew(pattern + at, count), LoadFew(source + at, count), before);
        StoreFew(to + at, count, before ^ ((before ^ after) & mask));
    };
    const auto tailMask = [&](size_t count) { return ~(uint64_t{static_cast<uint8_t>(~run.tail)} << (count * 8 - 8)); };
    const uint64_t headMask = ~uint64_t{static_cast<uint8_t>(~run.head)};
    if (run.size <= 8) return few(0, run.size, headMask & tailMask(run.size));

    size_t i = 0;
    if (run.head != 0xFF) few(std::exchange(i, 8), 8, headMask);
    if (const size_t whole = run.size - i - (run.tail != 0xFF); operation.IsCopy()) {
        std::memcpy(to + i, source + i, whole);
        i += whole;
    } else {
        i += CombineWords(to + i, source + i, pattern + i, whole, operation);
    }
    for (size_t count; i < run.size; i += count) {
        count = std::min<size_t>(run.size - i, 8);
        few(i, count, i + count == run.size ? tailMask(count) : ~uint64_t{0});
    }
}

// Rows of up to eight bytes, as letters have them: each is one word, its first pixel highest.
void CombineNarrow(uint8_t* to, ptrdiff_t stride, const Run& run, const uint8_t* source, ptrdiff_t sourceStride,
                   const Run& sourceRun, int64_t height, const Operation operation) {
    const auto ofRow = [](uint64_t bytes) { return __builtin_bswap64(bytes); };
    const int shift = run.phase - sourceRun.phase, left = std::max(-shift, 0), right = std::max(shift, 0);
    const uint64_t mask = ~uint64_t{0} >> run.phase & ~uint64_t{0} << (64 - run.size * 8 + run.after);
    for (; height > 0; --height, to += stride, source += sourceStride) {
        const uint64_t before = ofRow(LoadFew(to, run.size));
        const uint64_t after = operation.Plain(ofRow(LoadFew(source, sourceRun.size)) << left >> right, before);
        StoreFew(to, run.size, ofRow(before ^ ((before ^ after) & mask)));
    }
}

// Cuts a stretch to what lies inside the target and, moving along with it, inside the source.
void Clip(int64_t& at, int64_t& length, int64_t& from, int64_t size, int64_t fromSize) {
    int64_t cut = std::max({int64_t{0}, -at, -from});
    at += cut;
    from += cut;
    length = std::min({length - cut, size - at, fromSize - from});
}

bool Overlap(const ConstPixels& a, const ConstPixels& b) {
    auto ends = [](const ConstPixels& p) {
        auto first = reinterpret_cast<uintptr_t>(p.Row(0)), last = reinterpret_cast<uintptr_t>(p.Row(p.height - 1));
        return std::pair(std::min(first, last), std::max(first, last) + static_cast<uintptr_t>(std::abs(p.stride)));
    };
    auto [aBegin, aEnd] = ends(a);
    auto [bBegin, bEnd] = ends(b);
    return aBegin < bEnd && bBegin < aEnd;
}

// The pattern's rows as a run of the target wants them. Those that repeat are laid out once.
class PatternRows {
public:
    PatternRows(const Brush& brush, int x, int width, int bits)
        : m_brush(brush), m_x(x), m_width(width), m_bits(bits), m_run(x, width, bits) {}

    const uint8_t* Row(int y) {
        const ConstPixels& picture = m_brush.picture;
        if (picture.top) {
            y %= picture.height;
            const int x = m_x % picture.width;
            if (x + m_width <= picture.width) return Fit(picture, x, y, m_width, m_bits, m_run, m_scratch);
        } else {
            y = 0;
        }
        if (m_rows.size() <= static_cast<size_t>(y)) m_rows.resize(static_cast<size_t>(y) + 1);
        std::vector<uint8_t>& row = m_rows[static_cast<size_t>(y)];
        if (row.empty()) LayOut(row, y);
        return row.data();
    }

private:
    // Draws pixels until their bytes repeat, then copies these.
    void LayOut(std::vector<uint8_t>& row, int y) const {
        const ConstPixels& picture = m_brush.picture;
        const int width = picture.top ? picture.width : 1;
        const int period = width * m_bits % 8 ? width * m_bits : width * m_bits / 8;
        const int first = m_x - m_run.phase / m_bits;
        row.resize(m_run.size);
        const int drawn = std::min(period, static_cast<int>(row.size()));
        const Pixels line(row.data(), 0, drawn * 8 / m_bits, 1, m_bits);
        for (int i = 0; i < line.width; ++i) {
            uint32_t pixel = picture.top ? GetPixel(picture, (first + i) % width, y) : m_brush.pixel;
            if (picture.top && picture.bits != m_bits) pixel = -pixel;
            SetPixel(line, i, 0, pixel);
        }
        for (size_t done = static_cast<size_t>(drawn); done < row.size(); done *= 2) {
            std::memcpy(row.data() + done, row.data(), std::min(done, row.size() - done));
        }
    }

    const Brush m_brush;
    const int m_x, m_width, m_bits;
    const Run m_run;
    std::vector<std::vector<uint8_t>> m_rows;
    std::vector<uint8_t> m_scratch;
};

}  // namespace

void Blit(const Pixels& to, const Rect& area, const ConstPixels& source, Point from, int table, const Brush& brush) {
    const Operation operation(WithoutPattern(table, brush, to.bits));
    const ConstPixels& pattern = brush.picture;
    if (operation.UsesSource() && source.bits != to.bits && source.bits != 1) return;
    if (operation.UsesPattern() && pattern.top && pattern.bits != to.bits && pattern.bits != 1) return;

    int64_t x = area.x, y = area.y, width = area.width, height = area.height, fromX = from.x, fromY = from.y;
    Clip(x, width, fromX, to.width, source.width);
    Clip(y, height, fromY, to.height, source.height);
    if (width <= 0 || height <= 0) return;

    if (operation.UsesSource() && Overlap(to, source)) {
        Bitmap copy(static_cast<int>(width), static_cast<int>(height), source.bits);
        const Rect all{0, 0, copy.Width(), copy.Height()};
        Blit(copy, all, source, {static_cast<int>(fromX), static_cast<int>(fromY)}, rop::S);
        Blit(to, {static_cast<int>(x), static_cast<int>(y), all.width, all.height}, copy, {0, 0}, table, brush);
        return;
    }

    // Pictures that fill their rows to the last bit are one long row.
    auto isOneRow = [&](const ConstPixels& picture) {
        return picture.width == width && picture.stride * 8 == int64_t{picture.width} * picture.bits;
    };
    if (!operation.UsesPattern() && isOneRow(to) && isOneRow(source) && width * height <= kLongestRow) {
        width *= height;
        height = 1;
    }

    const Run run(static_cast<int>(x), static_cast<int>(width), to.bits);
    const Run sourceRun(static_cast<int>(fromX), static_cast<int>(width), to.bits);
    const bool isAlike = operation.UsesSource() && source.bits == to.bits;
    if (isAlike && !operation.UsesPattern() && run.size <= 8 && sourceRun.size <= 8) {
        return CombineNarrow(to.Row(static_cast<int>(y)) + run.first, to.stride, run,
                             source.Row(static_cast<int>(fromY)) + sourceRun.first, source.stride, sourceRun, height,
                             operation);
    }
    PatternRows patternRows(brush, static_cast<int>(x), static_cast<int>(width), to.bits);
    std::vector<uint8_t> scratch;
    for (int i = 0; i < height; ++i) {
        uint8_t* row = to.Row(static_cast<int>(y) + i) + run.first;
        const uint8_t* sourceRow = row;
        if (isAlike && sourceRun.phase == run.phase) {
            sourceRow = source.Row(static_cast<int>(fromY) + i) + sourceRun.first;
        } else if (operation.UsesSource()) {
            sourceRow = Fit(source, static_cast<int>(fromX), static_cast<int>(fromY) + i, static_cast<int>(width),
                            to.bits, run, scratch);
        }
        Combine(row, sourceRow, operation.UsesPattern() ? patternRows.Row(static_cast<int>(y) + i) : row, run,
                operation);
    }
}

void Fill(const Pixels& to, const Rect& area, int operation, const Brush& brush) {
    Blit(to, area, to, {area.x, area.y}, operation, brush);
}

void DrawFrame(const Pixels& to, const Rect& area, uint32_t pixel) {
    if (area.width < 1 || area.height < 1) return;
    Fill(to, {area.x, area.y, area.width, 1}, pixel);
    Fill(to, {area.x, area.y + area.height - 1, area.width, 1}, pixel);
    Fill(to, {area.x, area.y, 1, area.height}, pixel);
    Fill(to, {area.x + area.width - 1, area.y, 1, area.height}, pixel);
}

}  // namespace platform
