#include "platform/picture/raster.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <vector>

#include "platform/base/bytes.h"

namespace platform {
namespace {

using Word [[gnu::vector_size(16)]] = uint64_t;

// Turns a truth table into a sum of products, modulo 2, that many bits can go through at once.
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
        for (int i = 0; i < 8; ++i) m_terms[i] = Word{} - terms[i];
        m_usesSource = terms[2] | terms[3] | terms[6] | terms[7];
        m_usesPattern = terms[4] | terms[5] | terms[6] | terms[7];
        m_isCopy = (table & 0xFF) == rop::S;
    }

    bool UsesSource() const { return m_usesSource; }
    bool UsesPattern() const { return m_usesPattern; }
    bool IsCopy() const { return m_isCopy; }

    Word operator()(Word pattern, Word source, Word target) const {
        const Word* t = m_terms;
        Word plain = t[0] ^ (t[1] & target) ^ (source & (t[2] ^ (t[3] & target)));
        return plain ^ (pattern & (t[4] ^ (t[5] & target) ^ (source & (t[6] ^ (t[7] & target)))));
    }

private:
    Word m_terms[8];
    bool m_usesSource, m_usesPattern, m_isCopy;
};

// Where a run of pixels lies in the bytes of its row.
struct Run {
    Run(int x, int width, int bits)
        : first(static_cast<size_t>(x) * static_cast<size_t>(bits) / 8),
          phase(x * bits & 7),
          size((static_cast<size_t>(phase) + static_cast<size_t>(width) * static_cast<size_t>(bits) + 7) / 8),
          head(static_cast<uint8_t>(0xFF >> phase)),
          tail(static_cast<uint8_t>(0xFF << (-(phase + width * bits) & 7))) {}

    size_t first;  // byte
    int phase;     // bits before the run in its first byte
    size_t size;   // bytes that it touches
    uint8_t head;  // bits of the first byte that belong to it
    uint8_t tail;  // and of the last
};

// A run's bytes with each source bit where its target bit is; `scratch` takes them when they have to move.
const uint8_t* Align(const uint8_t* row, int x, int width, int bits, const Run& target, std::vector<uint8_t>& scratch) {
    const Run run(x, width, bits);
    const uint8_t* from = row + run.first;
    if (run.phase == target.phase) return from;

    scratch.resize(target.size);
    const int left = (run.phase - target.phase) & 7;
    auto size = static_cast<ptrdiff_t>(run.size), at = ptrdiff_t{run.phase < target.phase ? -1 : 0};
    size_t done = 0;
    auto byteAt = [&](ptrdiff_t i) { return i >= 0 && i < size ? from[i] : 0; };
    auto takeByte = [&] {
        scratch[done++] = static_cast<uint8_t>(byteAt(at) << left | byteAt(at + 1) >> (8 - left));
        ++at;
    };
    takeByte();
    for (; done + 8 <= target.size && at + 8 < size; done += 8, at += 8) {
        uint64_t bytes = __builtin_bswap64(Load64(from + at)) << left | from[at + 8] >> (8 - left);
        Store64(&scratch[done], __builtin_bswap64(bytes));
    }
    while (done < target.size) takeByte();
    return scratch.data();
}

// A run of single bits as pixels of another depth, all bits set or none.
const uint8_t* Widen(const uint8_t* row, int x, int width, int bits, const Run& target, std::vector<uint8_t>& scratch) {
    scratch.assign(target.size, 0);
    uint8_t* to = scratch.data();
    for (int i = 0; i < width; ++i, ++x) {
        if (!(row[x / 8] << (x & 7) & 0x80)) continue;
        switch (bits) {
            case 4:
                to[(target.phase + i * 4) / 8] |= (target.phase + i * 4) & 7 ? 0x0F : 0xF0;
                break;
            case 8:
                to[i] = 0xFF;
                break;
            case 16:
                Store16(to + i * 2, 0xFFFF);
                break;
            default:
                to[i * 3] = to[i * 3 + 1] = to[i * 3 + 2] = 0xFF;
        }
    }
    return to;
}

const uint8_t* Fit(const ConstPixels& picture, int x, int y, int width, int bits, const Run& target,
                   std::vector<uint8_t>& scratch) {
    return picture.bits == bits ? Align(picture.Row(y), x, width, bits, target, scratch)
                                : Widen(picture.Row(y), x, width, bits, target, scratch);
}

void Combine(uint8_t* to, const uint8_t* source, const uint8_t* pattern, const Run& run, const Operation& operation) {
    auto edge = [&](size_t i, uint8_t mask) {
        Word result = operation(Word{pattern[i]}, Word{source[i]}, Word{to[i]});
        to[i] = static_cast<uint8_t>((to[i] & ~mask) | (static_cast<uint8_t>(result[0]) & mask));
    };
    if (run.size == 1) return edge(0, run.head & run.tail);

    size_t i = 0, end = run.size;
    if (run.head != 0xFF) edge(i++, run.head);
    if (run.tail != 0xFF) edge(--end, run.tail);
    if (operation.IsCopy()) {
        std::memcpy(to + i, source + i, end - i);
        return;
    }
    for (; i + sizeof(Word) <= end; i += sizeof(Word)) {
        Store(to + i, operation(Load<Word>(pattern + i), Load<Word>(source + i), Load<Word>(to + i)));
    }
    for (; i < end; ++i) edge(i, 0xFF);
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

// The pattern's rows as a run of the target wants them. Low patterns are laid out once.
class PatternRows {
public:
    PatternRows(const Brush& brush, int x, int width, int bits)
        : m_picture(brush.picture), m_pixel(brush.pixel), m_x(x), m_width(width), m_bits(bits), m_run(x, width, bits) {}

    const uint8_t* Row(int y) {
        const int height = m_picture.top ? m_picture.height : 1;
        const bool keep = height <= 16;
        if (m_rows.empty()) m_rows.resize(keep ? static_cast<size_t>(height) : 1);
        std::vector<uint8_t>& row = m_rows[keep ? static_cast<size_t>(y % height) : 0];
        if (row.empty() || !keep) {
            row.resize(m_run.size);
            m_picture.top ? Tile(row.data(), y % height) : Repeat(row);
        }
        return row.data();
    }

private:
    void Repeat(std::vector<uint8_t>& row) const {
        const uint32_t pixel = m_bits == 1 ? -(m_pixel & 1) : m_bits == 4 ? (m_pixel & 15) * 0x11 : m_pixel;
        const size_t bytes = m_bits < 8 ? 1 : static_cast<size_t>(m_bits) / 8;
        for (size_t i = 0; i < row.size(); ++i) row[i] = static_cast<uint8_t>(pixel >> i % bytes * 8);
    }

    // One repetition that begins with the target's column, then copies of what is there, twice as long each time.
    void Tile(uint8_t* row, int y) {
        const int before = m_run.phase / m_bits;  // pixels of the row's first byte that are not the run's
        int done = 0;
        auto put = [&](const ConstPixels& picture, int x, int line, int width) {
            width = std::min(width, m_width - done);
            if (width <= 0) return;
            static const Operation copy(rop::S);
            const Run run(before + done, width, m_bits);
            const uint8_t* source = Fit(picture, x, line, width, m_bits, run, m_scratch);
            Combine(row + run.first, source, source, run, copy);
            done += width;
        };
        const int x = m_x % m_picture.width;
        put(m_picture, x, y, m_picture.width - x);
        put(m_picture, 0, y, x);
        const ConstPixels made(row, 0, before + m_width, 1, m_bits);
        while (done < m_width) put(made, before, 0, done);
    }

    const ConstPixels m_picture;
    const uint32_t m_pixel;
    const int m_x, m_width, m_bits;
    const Run m_run;
    std::vector<std::vector<uint8_t>> m_rows;
    std::vector<uint8_t> m_scratch;
};

}  // namespace

void Blit(const Pixels& to, const Rect& area, const ConstPixels& source, Point from, int table, const Brush& brush) {
    const Operation operation(table);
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

    const Run run(static_cast<int>(x), static_cast<int>(width), to.bits);
    PatternRows patternRows(brush, static_cast<int>(x), static_cast<int>(width), to.bits);
    std::vector<uint8_t> scratch;
    for (int i = 0; i < height; ++i) {
        uint8_t* row = to.Row(static_cast<int>(y) + i) + run.first;
        const uint8_t* sourceRow = row;
        if (operation.UsesSource()) {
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

void DrawLine(const Pixels& to, Point first, Point last, uint32_t pixel, int step) {
    const Brush brush = Brush::Solid(pixel);
    const int64_t dx = int64_t{last.x} - first.x, dy = int64_t{last.y} - first.y;
    const int64_t length = std::max(std::abs(dx), std::abs(dy));
    // Halves go towards the first point, so that a line covers the same pixels whichever side it lies on.
    auto at = [&](int64_t i, int64_t d) {
        return (2 * i * std::abs(d) + length - 1) / (2 * length) * (d < 0 ? -1 : 1);
    };
    for (int64_t i = 0; i < length; i += step) {
        Fill(to, {static_cast<int>(first.x + at(i, dx)), static_cast<int>(first.y + at(i, dy)), 1, 1}, rop::P, brush);
    }
}

void DrawFrame(const Pixels& to, const Rect& area, uint32_t pixel) {
    if (area.width < 1 || area.height < 1) return;
    Fill(to, {area.x, area.y, area.width, 1}, pixel);
    Fill(to, {area.x, area.y + area.height - 1, area.width, 1}, pixel);
    Fill(to, {area.x, area.y, 1, area.height}, pixel);
    Fill(to, {area.x + area.width - 1, area.y, 1, area.height}, pixel);
}

}  // namespace platform
