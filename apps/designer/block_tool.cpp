/*
 * Turns mouse actions into a selection or into changes of the block being edited. Press takes a
 * copy of the tracker and decides whether a new area begins; Move feeds that copy and passes its
 * rectangle to the view or the block; Release, in the header, ends the drag. Between drags a new
 * tracker is built from the view for each use, so it can't be out of date.
 */
#include "apps/designer/block_tool.h"

#include "apps/designer/drawing/block_edit.h"
#include "apps/designer/frame_view.h"

namespace designer {
namespace {

QRect ToQt(const BulbRect& area) {
    return {area.left, area.top, area.Width(), area.Height()};
}

BulbRect FromQt(const QRect& area) {
    // Uses left plus width because QRect::right() is one less than that, while the right edge of a
    // BulbRect lies outside. An area without width at 4 becomes 4 to 5, so a block keeps at least
    // one bulb each way.
    return {area.left(), area.top(), area.left() + std::max(area.width(), 1), area.top() + std::max(area.height(), 1)};
}

}  // namespace

CLxMoveRect* BlockTool::Block() const {
    return m_view.LiveAs<CLxMoveRect>();
}

platform::RectTracker BlockTool::Tracker() const {
    platform::RectTracker tracker;
    const CLxMoveRect* block = Block();
    if (block) tracker.rect = ToQt(block->Selection());
    tracker.scale = m_view.SideOfBulb();
    // A marquee width of 3 gives 2 * 3 + 1 = 7, an odd size with a middle pixel.
    tracker.handleSize = 2 * static_cast<int>(m_view.Bench().settings.marqueeWidth) + 1;  // half of it on either side
    tracker.hasHandles = block && block->IsInResizeMode();
    tracker.step = m_view.IsInQuadMode() ? 2 : 1;
    tracker.picture = ToQt(WholeOf(m_view.Sequence().Layout()));
    return tracker;
}

void BlockTool::PaintOver(QPainter& painter) {
    if (!Block()) return;
    painter.save();
    // The tracker counts from the picture's origin. Painting moves the painter there, and the
    // mouse methods subtract the same origin from the pointer.
    painter.translate(m_view.Origin());
    Tracker().Draw(painter);
    painter.restore();
}

bool BlockTool::Press(const PointerPlace& place) {
    if (m_view.Bench().tools.tool != kToolBlock || place.button != Qt::LeftButton || !m_view.CanDraw()) return false;
    m_tracker = Tracker();
    const QPoint pointer = place.pointer - m_view.Origin();
    // Must be found out before FinishEdit, which ends the edit whose grips are being tested.
    m_isNew = m_tracker.GripAt(pointer) == platform::RectTracker::Nothing;
    if (m_isNew) m_view.FinishEdit();
    m_tracker.Press(pointer);
    m_view.SetCaret(place.bulb);
    return m_isDragging = true;
}

void BlockTool::Move(const PointerPlace& place) {
    if (!m_isDragging) return;
    m_tracker.Drag(place.pointer - m_view.Origin());
    // An empty drag selects nothing. FromQt would make an area of one bulb out of it.
    if (m_isNew) return m_view.Select(m_tracker.rect.isEmpty() ? BulbRect{} : FromQt(m_tracker.rect));
    CLxMoveRect* block = Block();
    if (!block) return;  // another window has taken its turn
    block->MoveBlock(FromQt(m_tracker.rect));
    m_view.Redraw();
}

std::optional<QCursor> BlockTool::Cursor(const PointerPlace& place) const {
    if (m_view.Bench().tools.tool != kToolBlock || !m_view.CanDraw()) return {};
    return (m_isDragging ? m_tracker : Tracker()).Cursor(place.pointer - m_view.Origin());
}

}  // namespace designer
