// The bulbs of one frame while it is edited: what was drawn on it so far, and on top of that the edit under the
// pointer. Every operation costs what it touches, whatever the size of the sign.
#pragma once

#include <cstdint>
#include <vector>

#include "apps/designer/drawing/bulb_cells.h"
#include "apps/designer/drawing/bulb_runs.h"
#include "libs/bulbdraw/bulb_pattern.h"
#include "libs/bulbdraw/bulb_picture.h"

namespace designer {

// Some cells side by side (bulb_cells.h).
struct CellRun {
    uint16_t row, first, cells;
};

// What some bulbs were. Exchanged with a picture it takes back what was drawn, and exchanged again draws it anew.
class BulbPatch {
public:
    size_t Bytes() const { return m_bytes.size() + m_runs.size() * sizeof(CellRun); }

private:
    friend class FramePicture;
    std::vector<CellRun> m_runs;
    std::vector<uint8_t> m_bytes;
};

class FramePicture {
public:
    explicit FramePicture(const SLxBulbLayout& layout);

    // Takes the bulbs that a file holds; everything drawn is gone.
    void Load(const void* bulbs);

    const SLxBulbLayout& Layout() const { return m_layout; }
    ConstBulbView Shown() const { return {m_layout, m_shown.data()}; }
    ConstBulbView Before() const { return {m_layout, m_settled.data()}; }  // without the edit under the pointer

    // --- For edits

    void Paint(const BulbRuns& runs, const BulbPattern& pattern);

    // The bulbs to draw on; only those in the area may change.
    MutableBulbView Change(const BulbRect& area);

    // Takes the edit under the pointer away again.
    void Revert();
    bool HasLiveEdit() const { return !m_live.IsEmpty(); }

    // Another number whenever what an edit had drawn is no longer there as its own.
    uint64_t Stamp() const { return m_stamp; }

    // --- For the history

    // The edit under the pointer becomes part of the picture. The patch takes it back.
    BulbPatch Settle();
    void Exchange(BulbPatch& patch);

    // --- For the window

    // What looks different since the last call of ClearChanged: all that has to be shown again.
    const BulbCells& Changed() const { return m_changed; }
    void ClearChanged() { m_changed.Clear(); }

private:
    template <class Visit>
    void ForEachPart(const std::vector<CellRun>& runs, Visit visit) const;
    void PaintPlane(uint32_t plane, const BulbRuns& runs, const BulbPattern& pattern);
    void PaintPacked(const BulbRuns& runs, const BulbPattern& pattern);

    SLxBulbLayout m_layout;
    size_t m_rowBytes, m_cellBytes;  // of a plane, or of packed bulbs
    std::vector<uint8_t> m_settled, m_shown;
    BulbCells m_live, m_changed;
    uint64_t m_stamp = 1;
};

}  // namespace designer
