/*
 * Lets the mouse select, move and resize a rectangular block of bulbs, and drag it out of the
 * window. Press finds out what was gripped and keeps a tracker for the whole drag; Move turns the
 * tracker's rectangle into a new selection or a new place for the block, until Release ends it. A
 * block that is moved far outside the view goes to DragAway, which puts it back and starts a drag
 * with a copy.
 */
#include "apps/designer/tools/block_tool.h"

#include <QDrag>

#include "apps/designer/areas/bulb_clip.h"
#include "apps/designer/drawing/block_edit.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/view/frame_view.h"

namespace designer {
namespace {

using Grip = platform::RectTracker;

constexpr int kBeside = 40;  // pixels

// At least one bulb each way, with right and bottom just past the last one: a rectangle at 3 with
// no width becomes 3 to 4.
BulbRect BulbsIn(const QRect& area) {
    return {area.left(), area.top(), area.left() + std::max(area.width(), 1), area.top() + std::max(area.height(), 1)};
}

}  // namespace

CLxMoveRect* BlockTool::Block() const {
    return m_view.LiveAs<CLxMoveRect>();
}

platform::RectTracker BlockTool::Tracker() const {
    platform::RectTracker tracker;
    const CLxMoveRect* block = Block();
    if (block) tracker.rect = QRectOf(block->Selection());
    tracker.scale = m_view.SideOfBulb();
    // A marquee width of 3 gives 7, so that the handle has a middle pixel.
    tracker.handleSize = 2 * m_view.Bench().settings.marqueeWidth + 1;  // half of it on either side
    tracker.hasHandles = block && block->IsInResizeMode();
    tracker.step = m_view.IsInQuadMode() ? 2 : 1;
    tracker.picture = QRectOf(WholeOf(m_view.Sequence().Layout()));
    return tracker;
}

void BlockTool::PaintOver(QPainter& painter) {
    if (!Block()) return;
    painter.save();
    painter.translate(m_view.Origin());
    Tracker().Draw(painter);
    painter.restore();
}

bool BlockTool::Press(const PointerPlace& place) {
    if (m_view.Bench().tools.tool != kToolBlock || place.button != Qt::LeftButton || !m_view.CanDraw()) return false;
    m_tracker = Tracker();
    const QPoint pointer = place.pointer - m_view.Origin();
    const int grip = m_tracker.GripAt(pointer);
    m_isNew = grip == Grip::Nothing;
    // All bits of Inside must be set; a grip with only some of them is a resize.
    m_isMoved = (grip & Grip::Inside) == Grip::Inside;
    if (m_isNew)
        m_view.FinishEdit();
    else
        m_home = Block()->Selection();
    // Comes after m_home is noted, which DragAway needs to put the block back.
    m_tracker.Press(pointer);
    m_view.SetCaret(place.bulb);
    return m_isDragging = true;
}

void BlockTool::Move(const PointerPlace& place) {
    if (!m_isDragging) return;
    // Right beside the view it scrolls. Farther away the person means another window.
    const QRect around = m_view.viewport()->rect().adjusted(-kBeside, -kBeside, kBeside, kBeside);
    // Only a block that is moved can leave; resizing and selecting go on however far the pointer
    // is.
    if (m_isMoved && !around.contains(place.pointer)) return DragAway();
    m_tracker.Drag(place.pointer - m_view.Origin());
    // A press without a real drag selects nothing, where BulbsIn would make it one bulb.
    if (m_isNew) return m_view.Select(m_tracker.rect.isEmpty() ? BulbRect{} : BulbsIn(m_tracker.rect));
    CLxMoveRect* block = Block();
    if (!block) return;  // another window has taken its turn
    block->MoveBlock(BulbsIn(m_tracker.rect));
    m_view.Redraw();
}

void BlockTool::Release(const PointerPlace&) {
    m_isDragging = false;
    if (const CLxMoveRect* block = Block()) m_view.SetCaret({block->Selection().left, block->Selection().top});
}

// Here it stays where it was, wherever a copy is dropped. On its way out some of it may have left the frame already.
void BlockTool::DragAway() {
    // Cleared first, because exec handles events until the drop, and a Move among them must not go
    // on with this drag.
    m_isDragging = false;
    if (!Block()) return;
    Block()->MoveBlock(m_home);
    m_view.Redraw();
    auto* drag = new QDrag(m_view.viewport());
    // The QDrag takes over the clip, hence the release.
    drag->setMimeData(MakeClip(m_view.BulbsWithText(), m_view.Area(), m_view.Picture()).release());
    drag->exec(Qt::CopyAction | Qt::MoveAction);
    m_view.ForgetPress();  // its end went to the drag
}

std::optional<QCursor> BlockTool::Cursor(const PointerPlace& place) const {
    if (m_view.Bench().tools.tool != kToolBlock || !m_view.CanDraw()) return {};
    // During a drag the tracker from the press decides, as it knows what was gripped.
    return (m_isDragging ? m_tracker : Tracker()).Cursor(place.pointer - m_view.Origin());
}

}  // namespace designer
