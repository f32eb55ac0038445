/*
 * Collects the bulbs a pointer passes into m_stroke and draws them as single bulbs, as a brush
 * shape at each, or as squares whose channels are cleared. ExtendTo fills the way from the last
 * bulb through AddWayTo, and Render then draws just what was added since the last time. It
 * compares its stamp with the picture's to learn that its earlier bulbs are gone and the stroke
 * has to be drawn from the start. Changes of colour, shape or mode call DrawAnew, since they
 * affect bulbs already drawn.
 */
#include "apps/designer/drawing/strokes.h"

#include <algorithm>
#include <cstdlib>

#include "apps/designer/drawing/tool_numbers.h"
#include "common/bulb_formats.h"
#include "platform/picture/line.h"

namespace designer {

BulbRuns BrushShape(uint32_t drawMode) {
    const uint32_t shape = drawMode & 0xFFFF;
    const int eraserSize = static_cast<int>(drawMode >> 16);
    struct Segment {
        Pen pen;
        Point first, last;
    };
    // The position in this table is the shape number in the draw mode, so the order has to stay.
    // Places are relative to the bulb under the pointer.
    constexpr Segment kShapes[] = {
        {{9, Cap::Round}, {0, 0}, {1, 0}},  {{5, Cap::Round}, {0, 0}, {1, 0}},  {{3, Cap::Round}, {0, 0}, {1, 0}},
        {{8, Cap::Square}, {0, 0}, {1, 0}}, {{4, Cap::Square}, {0, 0}, {1, 0}}, {{2, Cap::Square}, {0, 0}, {1, 0}},
        {{1, Cap::Flat}, {-4, -4}, {3, 3}}, {{1, Cap::Flat}, {-2, -2}, {1, 1}}, {{1, Cap::Flat}, {-1, -1}, {0, 0}},
        {{1, Cap::Flat}, {-4, 4}, {3, -3}}, {{1, Cap::Flat}, {-2, 2}, {1, -1}}, {{1, Cap::Flat}, {-1, 1}, {0, 0}}};
    BulbRuns runs;
    // An unknown shape number leaves the runs empty, and such a brush paints nothing.
    if (shape < std::size(kShapes)) {
        const Segment& segment = kShapes[shape];
        AddLine(runs, segment.first, segment.last, segment.pen);
    } else if (shape == kEraserShape) {
        eraserSize > 1 ? AddLine(runs, {0, 0}, {1, 0}, {eraserSize, Cap::Square}) : AddLine(runs, {0, 0}, {0, 0}, {});
    }
    return runs;
}

// Both patterns of an edit come one after the other; most of the time neither is new.
void CLxPointEdit::SetForegroundPattern(const BulbPattern& pattern) {
    // Counts only for an edit that draws with side 1; side 0 listens to the background instead.
    if (ColorSide() == 1 && m_pattern != pattern) m_pattern = pattern, DrawAnew();
}
void CLxPointEdit::SetBackgroundPattern(const BulbPattern& pattern) {
    if (ColorSide() == 0 && m_pattern != pattern) m_pattern = pattern, DrawAnew();
}

void CLxPointEdit::ExtendTo(Point bulb) {
    AddWayTo(bulb);
    CLxEditObj::ExtendTo(bulb);
}

void CLxPointEdit::AddWayTo(Point bulb) {
    // The first bulb of a stroke has nothing to be joined to.
    if (!m_stroke.empty()) platform::WalkLine(m_stroke.back(), bulb, [&](Point at) { m_stroke.push_back(at); });
    m_stroke.push_back(bulb);
}

void CLxPointEdit::DrawFrom(FramePicture& picture, size_t first) const {
    BulbRuns runs;
    for (size_t i = first; i < m_stroke.size(); ++i) runs.push_back({m_stroke[i].y, m_stroke[i].x, m_stroke[i].x + 1});
    picture.Paint(runs, m_pattern);
}

void CLxPointEdit::Render(FramePicture& picture) {
    if (m_stamp != picture.Stamp()) {
        picture.Revert();
        // Read after Revert, which itself changes the stamp. The earlier number would never match,
        // and each call would draw the whole stroke again.
        m_stamp = picture.Stamp();
        m_drawn = 0;
    }
    DrawFrom(picture, m_drawn);
    m_drawn = m_stroke.size();
}

void CLxBrushEdit::SetForegroundColor(const BulbPattern& pattern) {
    const SLxBulbValue color = ColorAt(pattern, 0, 0);
    const auto most = static_cast<uint8_t>(MaxLevel(pattern.Layout().color));
    // What counts is whether a channel is lit, not how brightly: red 3 and green 0 give the
    // highest level for red and 0 for green.
    const auto upTo = [&](uint8_t level) { return level > 0 ? most : uint8_t{0}; };
    m_channels.high = {upTo(color.blue), upTo(color.green), upTo(color.red), upTo(color.white)};
    DrawAnew();
}

void CLxBrushEdit::SetDrawMode(uint32_t mode) {
    // An empty shape has to be built even if the mode is the one already set.
    if (mode == DrawMode() && !m_shape.empty()) return;
    CLxEditObj::SetDrawMode(mode);
    m_shape = BrushShape(mode);
    DrawAnew();
}

void CLxBrushEdit::SetChannelMode(uint32_t isOn) {
    if (Number() != kToolErase || m_clearsChannels == (isOn != 0)) return;
    m_clearsChannels = isOn != 0;
    DrawAnew();
}

void CLxBrushEdit::Replay() {
    // The stroke goes on from its other end, without a line to there.
    const Point start = m_start, current = m_current;
    // Goes straight into the stroke, and the base class's ExtendTo is called below, because this
    // class's own way of extending would draw a line back to the start.
    m_stroke.push_back(start);
    CLxEditObj::ExtendTo(start);
    StartAt(current);
}

// Each bulb shares an edge with the one before, so that brushes of any shape leave no gaps.
void CLxBrushEdit::AddWayTo(Point to) {
    if (m_stroke.empty()) return m_stroke.push_back(to);
    const Point from = m_stroke.back();
    const int dx = to.x - from.x, dy = to.y - from.y;
    if (dx == 0 || dy == 0) return CLxPointEdit::AddWayTo(to);

    if (std::abs(dy) < std::abs(dx)) {
        const int step = dx > 0 ? 1 : -1;
        for (int x = from.x + step, row = from.y; x != to.x + step; x += step) {
            const int y = (from.y * dx + dy * (x - from.x)) / dx;
            // When the row changes, a corner bulb is put in between. From (0, 0) to (4, 2) the way
            // is (1, 0), (2, 0), (2, 1), (3, 1), (4, 1), (4, 2). Going left the corner is in the
            // old column and the new row, so the way back covers the same bulbs.
            if (y != row) m_stroke.push_back(step > 0 ? Point{x, row} : Point{x + 1, y});
            m_stroke.push_back({x, y});
            row = y;
        }
    } else {
        const int step = dy > 0 ? 1 : -1;
        for (int y = from.y + step, column = from.x; y != to.y + step; y += step) {
            const int x = (from.x * dy + dx * (y - from.y)) / dy;
            // The same with rows and columns exchanged; exact diagonals come here too, so (0, 0)
            // to (1, 1) passes (1, 0).
            if (x != column) m_stroke.push_back(step > 0 ? Point{x, y - 1} : Point{column, y});
            m_stroke.push_back({x, y});
            column = x;
        }
    }
}

void CLxBrushEdit::DrawFrom(FramePicture& picture, size_t first) const {
    if (m_clearsChannels) {
        // A size of 0 still clears one bulb. Size 4 at column 10 covers columns 8 to 11.
        const int size = std::max(EraserSize(), 1), before = size / 2;
        for (size_t i = first; i < m_stroke.size(); ++i) {
            const int left = m_stroke[i].x - before, top = m_stroke[i].y - before;
            const BulbRect square{left, top, left + size, top + size};
            // Signs of single-coloured bulbs are cleared in whole squares of four.
            const MutableBulbView bulbs = picture.Change(picture.Layout().quad ? square.Even() : square);
            // This rectangle includes its last column and row, unlike the one given to Change,
            // hence the 1 taken off.
            DrawBulbRect(bulbs, {left, top, left + size - 1, top + size - 1}, m_channels, {});
        }
        return;
    }
    BulbRuns runs;
    for (size_t i = first; i < m_stroke.size(); ++i)
        for (const BulbRun& run : m_shape)
            runs.push_back({m_stroke[i].y + run.row, m_stroke[i].x + run.left, m_stroke[i].x + run.right});
    // Shapes at neighbouring bulbs can overlap, and Paint would mark and write the shared bulbs
    // once for each run.
    Join(runs);
    picture.Paint(runs, m_pattern);
}

}  // namespace designer
