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

}  // namespace

FramePicture::FramePicture(const SLxBulbLayout& layout)
    : m_layout(layout), m_settled(layout.size), m_shown(layout.size), m_live(layout), m_changed(layout) {}

void FramePicture::Load(const void* bulbs) {
    std::memcpy(m_settled.data(), bulbs, m_settled.size());
    std::memcpy(m_shown.data(), bulbs, m_shown.size());
    m_live.Clear();
    m_changed.Add(WholeOf(m_layout));
    ++m_stamp;
}

size_t FramePicture::CellBytes(size_t first, size_t cells) const {
    if (!IsPacked(m_layout.color)) return cells * 2;
    const size_t cell = size_t{m_layout.planes} * BulbCells::kWidth / 8;
    return std::min(cells * cell, PackedRowBytes(m_layout.columns, m_layout.planes) - first * cell);
}

// Calls visit (offset) of the bytes where a cell begins.
template <class Visit>
void FramePicture::ForEachPlane(size_t row, size_t firstCell, Visit visit) const {
    if (IsPacked(m_layout.color)) {
        visit(row * PackedRowBytes(m_layout.columns, m_layout.planes) +
              firstCell * m_layout.planes * BulbCells::kWidth / 8);
        return;
    }
    size_t at = row * m_layout.rowStride + firstCell * 2;
    for (uint32_t plane = 0; plane < m_layout.planes; ++plane, at += m_layout.planeStride) visit(at);
}

void FramePicture::PaintPlanes(const BulbRun& run, const BulbPattern& pattern) {
    const auto left = static_cast<size_t>(run.left), last = static_cast<size_t>(run.right - 1);
    const size_t first = left / 8, end = last / 8;
    const int head = 0xFF >> left % 8, tail = 0xFF << (7 - last % 8) & 0xFF;
    const uint8_t* colors = pattern.Bulbs().data() + run.row % 16 * 2;
    uint8_t* row = m_shown.data() + static_cast<size_t>(run.row) * m_layout.rowStride;
    for (uint32_t plane = 0; plane < m_layout.planes; ++plane, row += m_layout.planeStride, colors += 32) {
        if (first == end) {
            Put(row[first], colors[first % 2], head & tail);
            continue;
        }
        Put(row[first], colors[first % 2], head);
        if (colors[0] == colors[1])
            std::memset(row + first + 1, colors[0], end - first - 1);
        else
            for (size_t i = first + 1; i < end; ++i) row[i] = colors[i % 2];
        Put(row[end], colors[end % 2], tail);
    }
}

void FramePicture::PaintPacked(const BulbRun& run, const BulbPattern& pattern) {
    const size_t bulb = m_layout.planes / 8;
    const uint8_t* colors = pattern.Bulbs().data() + static_cast<size_t>(run.row) % 16 * 16 * bulb;
    uint8_t* row = m_shown.data() + static_cast<size_t>(run.row) * PackedRowBytes(m_layout.columns, m_layout.planes);
    for (auto at = static_cast<size_t>(run.left), end = static_cast<size_t>(run.right); at < end;) {
        const size_t count = std::min(end - at, 16 - at % 16);
        std::memcpy(row + at * bulb, colors + at % 16 * bulb, count * bulb);
        at += count;
    }
}

void FramePicture::Paint(const BulbRuns& runs, const BulbPattern& pattern) {
    if (pattern.IsEmpty() || pattern.Layout().color != m_layout.color) return;
    const int rows = static_cast<int>(m_layout.rows), columns = static_cast<int>(m_layout.columns);
    for (const BulbRun& wanted : runs) {
        const BulbRun run{wanted.row, std::max(wanted.left, 0), std::min(wanted.right, columns)};
        if (run.row < 0 || run.row >= rows || run.left >= run.right) continue;
        Change({run.left, run.row, run.right, run.row + 1});
        if (IsPacked(m_layout.color))
            PaintPacked(run, pattern);
        else
            PaintPlanes(run, pattern);
    }
}

BulbView FramePicture::Change(const BulbRect& area) {
    m_live.Add(area);
    m_changed.Add(area);
    return {m_layout, m_shown.data()};
}

void FramePicture::Revert() {
    m_live.ForEachRun([&](size_t row, size_t first, size_t cells) {
        const size_t bytes = CellBytes(first, cells);
        ForEachPlane(row, first, [&](size_t at) { CopyFew(&m_shown[at], &m_settled[at], bytes); });
    });
    m_changed.Add(m_live);
    m_live.Clear();
    ++m_stamp;
}

BulbPatch FramePicture::Settle() {
    BulbPatch patch;
    size_t size = 0;
    const size_t planes = BulbLayers(m_layout.color);
    m_live.ForEachRun([&](size_t row, size_t first, size_t cells) {
        patch.m_runs.push_back(
            {static_cast<uint16_t>(row), static_cast<uint16_t>(first), static_cast<uint16_t>(cells)});
        size += CellBytes(first, cells) * planes;
    });
    patch.m_bytes.resize(size);
    uint8_t* saved = patch.m_bytes.data();
    for (const BulbPatch::Run& run : patch.m_runs) {
        const size_t bytes = CellBytes(run.firstCell, run.cells);
        ForEachPlane(run.row, run.firstCell, [&](size_t at) {
            CopyFew(saved, &m_settled[at], bytes);
            CopyFew(&m_settled[at], &m_shown[at], bytes);
            saved += bytes;
        });
    }
    m_live.Clear();
    ++m_stamp;
    return patch;
}

void FramePicture::Exchange(BulbPatch& patch) {
    Revert();
    uint8_t* saved = patch.m_bytes.data();
    for (const BulbPatch::Run& run : patch.m_runs) {
        const size_t bytes = CellBytes(run.firstCell, run.cells);
        ForEachPlane(run.row, run.firstCell, [&](size_t at) {
            std::swap_ranges(saved, saved + bytes, &m_settled[at]);
            CopyFew(&m_shown[at], &m_settled[at], bytes);
            saved += bytes;
        });
        const int row = run.row, left = run.firstCell * BulbCells::kWidth;
        m_changed.Add(BulbRect{left, row, left + run.cells * BulbCells::kWidth, row + 1});
    }
}

}  // namespace designer
