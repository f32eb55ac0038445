/*
 * Keeps two copies of a frame's bulbs, m_settled without the edit in progress and m_shown with it,
 * and marks in m_live the cells where the two may differ. Paint and Change lead to writes in
 * m_shown. Revert copies the live cells back from m_settled, Settle copies them the other way and
 * hands out what was there, and Exchange swaps such a patch in again. Both copies must agree
 * outside m_live: a write to m_shown that is not marked there could not be taken back.
 */
#include "apps/designer/drawing/frame_picture.h"

#include <algorithm>
#include <cstring>

#include "platform/base/bytes.h"

namespace designer {
namespace {

void Put(uint8_t& to, uint8_t bits, int mask) {
    to = static_cast<uint8_t>((to & ~mask) | (bits & mask));
}

// Most runs are of a few bytes, which are not worth a call.
void CopyFew(uint8_t* to, const uint8_t* from, size_t count) {
    if (count == 2) return platform::Store16(to, platform::Load16(from));
    std::memcpy(to, from, count);
}

std::vector<CellRun> RunsOf(const BulbCells& cells) {
    std::vector<CellRun> runs;
    cells.ForEachRun([&](size_t row, size_t first, size_t count) {
        // Narrowed to 16 bits to keep patches small; a row or cell index above 65535 would wrap.
        runs.push_back({static_cast<uint16_t>(row), static_cast<uint16_t>(first), static_cast<uint16_t>(count)});
    });
    return runs;
}

}  // namespace

FramePicture::FramePicture(const SLxBulbLayout& layout)
    : m_layout(layout),
      m_rowBytes(IsPacked(layout.color) ? PackedRowBytes(layout.columns, layout.planes) : layout.rowStride),
      m_cellBytes(BulbCells::kWidth / 8 * (IsPacked(layout.color) ? layout.planes : 1)),
      m_settled(layout.size),
      m_shown(layout.size),
      m_live(layout),
      m_changed(layout) {}

void FramePicture::Load(const void* bulbs) {
    std::memcpy(m_settled.data(), bulbs, m_settled.size());
    std::memcpy(m_shown.data(), bulbs, m_shown.size());
    // Both copies are equal now, so nothing is live, and the new stamp tells a running edit that
    // its bulbs are gone.
    m_live.Clear();
    m_changed.Add(WholeOf(m_layout));
    ++m_stamp;
}

// Calls visit (offset, bytes) for every run in every plane. One plane after another: the same place in all of them
// would fall on the same few lines of the processor's cache.
template <class Visit>
void FramePicture::ForEachPart(const std::vector<CellRun>& runs, Visit visit) const {
    for (size_t plane = 0; plane < BulbLayers(m_layout.color); ++plane) {
        for (const CellRun& run : runs) {
            const size_t first = run.first * m_cellBytes;
            // The last cell may reach past the end of the row. With cells of 2 bytes and rows of
            // 5, cell 2 starts at byte 4 and only 1 byte is visited.
            visit(plane * m_layout.planeStride + run.row * m_rowBytes + first,
                  std::min(run.cells * m_cellBytes, m_rowBytes - first));
        }
    }
}

void FramePicture::PaintPlane(uint32_t plane, const BulbRuns& runs, const BulbPattern& pattern) {
    uint8_t* const rows = m_shown.data() + size_t{plane} * m_layout.planeStride;
    const uint8_t* const colors = pattern.Bulbs().data() + size_t{plane} * pattern.Layout().planeStride;
    for (const BulbRun& run : runs) {
        const auto left = static_cast<size_t>(run.left), last = static_cast<size_t>(run.right - 1);
        const size_t first = left / 8, end = last / 8;
        // The leftmost bulb is the highest bit. Bulbs 3 to 12 give head 0x1F in byte 0 and tail
        // 0xF8 in byte 1; bulbs 2 to 5 share one byte, where 0x3F & 0xFC leaves 0x3C.
        const int head = 0xFF >> left % 8, tail = 0xFF << (7 - last % 8) & 0xFF;
        uint8_t* row = rows + static_cast<size_t>(run.row) * m_rowBytes;
        // The pattern repeats from the frame's corner, not from the run's start, so runs painted
        // one by one fit together.
        const uint8_t* color = colors + run.row % 16 * 2;
        if (first == end) {
            Put(row[first], color[first % 2], head & tail);
            continue;
        }
        Put(row[first], color[first % 2], head);
        if (color[0] == color[1])
            std::memset(row + first + 1, color[0], end - first - 1);
        else
            for (size_t i = first + 1; i < end; ++i) row[i] = color[i % 2];
        Put(row[end], color[end % 2], tail);
    }
}

void FramePicture::PaintPacked(const BulbRuns& runs, const BulbPattern& pattern) {
    const size_t bulb = m_layout.planes / 8;
    for (const BulbRun& run : runs) {
        const uint8_t* colors = pattern.Bulbs().data() + static_cast<size_t>(run.row) % 16 * m_cellBytes;
        uint8_t* row = m_shown.data() + static_cast<size_t>(run.row) * m_rowBytes;
        for (auto at = static_cast<size_t>(run.left), end = static_cast<size_t>(run.right); at < end;) {
            // Goes up to the next multiple of 16, where the pattern starts again: columns 10 to 39
            // are copied as 6, 16 and 8 bulbs.
            const size_t count = std::min(end - at, 16 - at % 16);
            std::memcpy(row + at * bulb, colors + at % 16 * bulb, count * bulb);
            at += count;
        }
    }
}

void FramePicture::Paint(const BulbRuns& runs, const BulbPattern& pattern) {
    // A pattern of another colour format has its bytes arranged differently and paints nothing.
    if (pattern.IsEmpty() || pattern.Layout().color != m_layout.color) return;
    const int rows = static_cast<int>(m_layout.rows), columns = static_cast<int>(m_layout.columns);
    BulbRuns inside;
    inside.reserve(runs.size());
    for (const BulbRun& run : runs) {
        // The painters below index memory without checks, so runs are cut to the frame here.
        const int left = std::max(run.left, 0), right = std::min(run.right, columns);
        if (run.row < 0 || run.row >= rows || left >= right) continue;
        inside.push_back({run.row, left, right});
        Change({left, run.row, right, run.row + 1});
    }
    if (IsPacked(m_layout.color)) return PaintPacked(inside, pattern);
    for (uint32_t plane = 0; plane < m_layout.planes; ++plane) PaintPlane(plane, inside, pattern);
}

BulbView FramePicture::Change(const BulbRect& area) {
    m_live.Add(area);
    m_changed.Add(area);
    return {m_layout, m_shown.data()};
}

void FramePicture::Revert() {
    ForEachPart(RunsOf(m_live), [&](size_t at, size_t bytes) { CopyFew(&m_shown[at], &m_settled[at], bytes); });
    // Has to come before m_live is cleared, or the window would go on showing the edit.
    m_changed.Add(m_live);
    m_live.Clear();
    ++m_stamp;
}

BulbPatch FramePicture::Settle() {
    BulbPatch patch;
    patch.m_runs = RunsOf(m_live);
    size_t size = 0;
    ForEachPart(patch.m_runs, [&](size_t, size_t bytes) { size += bytes; });
    patch.m_bytes.resize(size);
    uint8_t* saved = patch.m_bytes.data();
    // Walks the runs in the same order as the count above. Exchange relies on that order too, as
    // the patch stores no offsets.
    ForEachPart(patch.m_runs, [&](size_t at, size_t bytes) {
        CopyFew(saved, &m_settled[at], bytes);
        CopyFew(&m_settled[at], &m_shown[at], bytes);
        saved += bytes;
    });
    m_live.Clear();
    ++m_stamp;
    return patch;
}

void FramePicture::Exchange(BulbPatch& patch) {
    // Without a live edit both copies agree, so the cells outside the patch need no care.
    Revert();
    uint8_t* saved = patch.m_bytes.data();
    ForEachPart(patch.m_runs, [&](size_t at, size_t bytes) {
        // The patch now holds what it replaced, which is why a second exchange undoes the first.
        // It stores whole cells, not differences, so patches that overlap have to be taken back in
        // the reverse order of settling.
        std::swap_ranges(saved, saved + bytes, &m_settled[at]);
        CopyFew(&m_shown[at], &m_settled[at], bytes);
        saved += bytes;
    });
    for (const CellRun& run : patch.m_runs) {
        const int left = run.first * BulbCells::kWidth;
        m_changed.Add(BulbRect{left, run.row, left + run.cells * BulbCells::kWidth, run.row + 1});
    }
}

}  // namespace designer
