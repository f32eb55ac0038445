/*
 * Draws a two-pixel frame around the bulbs that the chosen tool would take at the pointer.
 * PointerAt() keeps the bulb and asks for a repaint, and PaintOver() draws the frame later, when
 * the view paints. The shape is worked out from the tool's options each time and isn't stored.
 */
#include "apps/designer/view/footprint.h"

#include <vector>

#include "apps/designer/drawing/footprint.h"
#include "apps/designer/view/frame_view.h"

namespace designer {
namespace {

constexpr int kFrame = 2;  // pixels around the bulbs: white, then black, so that one of them is seen on every frame

std::vector<QRect> RowsAt(const CLxeditView& view, QPoint bulb) {
    const ToolChoice& tools = view.Bench().tools;
    const bool isQuad = view.Sequence().Layout().quad != 0;
    std::vector<QRect> rows;
    // A run's right end is exclusive, so left 4 and right 7 give a place 3 bulbs wide.
    for (const BulbRun& run : FootprintOf(tools.tool, tools.GetToolOption(), PointOf(bulb), isQuad))
        rows.push_back(view.PlaceOf({run.left, run.row, run.right - run.left, 1}));
    return rows;
}

QRegion Around(const std::vector<QRect>& rows, int by) {
    QRegion around;
    for (const QRect& row : rows) around += row.adjusted(-by, -by, by, by);
    return around;
}

}  // namespace

void Footprint::Frame(QPainter& painter, const CLxeditView& view, QPoint bulb) {
    const std::vector<QRect> rows = RowsAt(view, bulb);
    const QRegion bulbs = Around(rows, 0), white = Around(rows, 1), black = Around(rows, kFrame);
    // Taking the inner region away leaves a ring one pixel wide, and the bulbs themselves stay
    // uncovered.
    for (const QRect& part : white - bulbs) painter.fillRect(part, Qt::white);
    for (const QRect& part : black - white) painter.fillRect(part, Qt::black);
}

QRect Footprint::Place() const {
    QRect place;
    if (m_bulb && HasFootprint(m_view.Bench().tools.tool) && m_view.CanDraw())
        for (const QRect& row : RowsAt(m_view, *m_bulb)) place |= row;
    return place.isEmpty() ? place : place.adjusted(-kFrame, -kFrame, kFrame, kFrame);
}

void Footprint::PointerAt(std::optional<QPoint> bulb) {
    if (bulb == m_bulb) return;
    // Taken before m_bulb changes, or the old frame would stay on the screen.
    const QRect former = Place();
    m_bulb = bulb;
    m_view.viewport()->update(QRegion(former) + Place());
}

void Footprint::ChoiceChanged(Choice) {
    // Place() goes by the present tools, so the place of the former frame can't be had any more;
    // hence the whole viewport.
    m_view.viewport()->update();
}

void Footprint::PaintOver(QPainter& painter) {
    if (!Place().isEmpty()) Frame(painter, m_view, *m_bulb);
}

}  // namespace designer
