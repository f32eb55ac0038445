#include "platform/picture/raster.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <vector>

#include "platform/base/bytes.h"
#include "platform/picture/line.h"

namespace platform {
namespace {

using Word [[gnu::vector_size(16)]] = uint64_t;

constexpr int64_t kLongestRow = INT32_MAX / 24;  // pixels whose bits can be counted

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

    // Without the pattern's part.
    Word Plain(Word source, Word target) const {
        const Word* t = m_terms;
        return t[0] ^ (t[1] & target) ^ (source & (t[2] ^ (t[3] & target)));
    }
    Word operator()(Word pattern, Word source, Word target) const {
        const Word* t = m_terms;
        return Plain(source, target) ^ (pattern & (t[4] ^ (t[5] & target) ^ (source & (t[6] ^ (t[7] & target)))));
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
    if (end - i >= sizeof(Word)) i += CombineWords(to + i, source + i, pattern + i, end - i, operation);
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

    // Pictures that fill their rows to the last bit are one long row.
    auto isOneRow = [&](const ConstPixels& picture) {
        return picture.width == width && picture.stride * 8 == int64_t{picture.width} * picture.bits;
    };
    if (!operation.UsesPattern() && isOneRow(to) && isOneRow(source) && width * height <= kLongestRow) {
        width *= height;
        height = 1;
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
    WalkLine(first, last, step, [&](Point at) { SetPixel(to, at.x, at.y, pixel); });
}

void DrawFrame(const Pixels& to, const Rect& area, uint32_t pixel) {
    if (area.width < 1 || area.height < 1) return;
    Fill(to, {area.x, area.y, area.width, 1}, pixel);
    Fill(to, {area.x, area.y + area.height - 1, area.width, 1}, pixel);
    Fill(to, {area.x, area.y, 1, area.height}, pixel);
    Fill(to, {area.x + area.width - 1, area.y, 1, area.height}, pixel);
}

}  // namespace platform
