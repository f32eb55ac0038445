// The bulbs of a frame that something touched, in cells of 16 bulbs in a row: two bytes of every plane. Adding costs no
// more the more there are.
#pragma once

#include <bit>
#include <cstdint>
#include <vector>

#include "libs/bulbdraw/bulb_picture.h"

namespace designer {

// Keeps one bit for each cell and a rectangle around all that was added. Adding marks whole cells,
// while the rectangle keeps to the exact bulbs. Only rows within m_bounds can hold set bits, which
// lets Clear, ForEachRun and the merging Add skip the others.
class BulbCells {
public:
    static constexpr int kWidth = 16;

    // Each row starts with a word of its own, so the number of words is rounded up: 1100 columns
    // need 69 cells and so 2 words.
    explicit BulbCells(const SLxBulbLayout& layout)
        : m_frame(WholeOf(layout)),
          m_words((layout.columns + kWidth * 64 - 1) / (kWidth * 64)),
          m_cells(size_t{layout.rows} * m_words) {}

    bool IsEmpty() const { return m_bounds.IsEmpty(); }
    const BulbRect& Bounds() const { return m_bounds; }  // in bulbs

    void Add(const BulbRect& area) {
        const BulbRect part = Common(area, m_frame);
        if (part.IsEmpty()) return;
        const auto first = static_cast<size_t>(part.left / kWidth),
                   last = static_cast<size_t>((part.right - 1) / kWidth);
        for (int row = part.top; row < part.bottom; ++row) {
            uint64_t* cells = &m_cells[static_cast<size_t>(row) * m_words];
            for (size_t word = first / 64; word <= last / 64; ++word) {
                // For columns 10 to 39 the first cell is 0 and the last is 2, so the two masks
                // together leave bits 0 to 2. Both shifts stay below 64, as C++ requires.
                uint64_t bits = ~uint64_t{0};
                if (word == first / 64) bits &= ~uint64_t{0} << first % 64;
                if (word == last / 64) bits &= ~uint64_t{0} >> (63 - last % 64);
                cells[word] |= bits;
            }
        }
        GrowTo(part);
    }

    // Both objects need the same layout, since their words are matched by index alone.
    void Add(const BulbCells& others) {
        if (others.IsEmpty()) return;
        for (size_t i = others.FirstWord(); i < others.EndWord(); ++i) m_cells[i] |= others.m_cells[i];
        GrowTo(others.m_bounds);
    }

    void Clear() {
        // This comes before m_bounds is reset, because the bounds tell which rows to clear.
        for (size_t i = FirstWord(); i < EndWord(); ++i) m_cells[i] = 0;
        m_bounds = {};
    }

    // Calls visit (row, first cell, cells) for cells side by side, row by row.
    template <class Visit>
    void ForEachRun(Visit visit) const {
        for (int row = m_bounds.top; row < m_bounds.bottom; ++row) {
            for (size_t word = 0; word < m_words; ++word) {
                uint64_t cells = m_cells[static_cast<size_t>(row) * m_words + word];
                // A run ends with its word at the latest: cells 60 to 69 come as two runs, 60 to
                // 63 and 64 to 69.
                for (size_t at = word * 64; cells != 0;) {
                    const int gap = std::countr_zero(cells);
                    cells >>= gap;
                    const int count = std::countr_one(cells);
                    at += static_cast<size_t>(gap);
                    visit(static_cast<size_t>(row), at, static_cast<size_t>(count));
                    at += static_cast<size_t>(count);
                    // Shifting a 64-bit value by 64 is undefined, so a full word sets the rest to
                    // 0 directly.
                    cells = count == 64 ? 0 : cells >> count;
                }
            }
        }
    }

private:
    size_t FirstWord() const { return static_cast<size_t>(m_bounds.top) * m_words; }
    size_t EndWord() const { return static_cast<size_t>(m_bounds.bottom) * m_words; }

    void GrowTo(const BulbRect& part) {
        m_bounds = IsEmpty() ? part
                             : BulbRect{std::min(m_bounds.left, part.left), std::min(m_bounds.top, part.top),
                                        std::max(m_bounds.right, part.right), std::max(m_bounds.bottom, part.bottom)};
    }

    BulbRect m_frame;
    size_t m_words;  // of a row
    std::vector<uint64_t> m_cells;
    BulbRect m_bounds;
};

}  // namespace designer
