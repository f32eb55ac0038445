/*
 * Shows a dragged block in the view itself while the pointer moves, by watching the events of the
 * viewport. Enter() takes up the view's own block or pastes the one that comes from elsewhere,
 * MoveTo() keeps it under the pointer, and Leave() undoes the entry. A drop has little left to do,
 * as the block is already in place. Enter() sets m_isOwn and m_home, and Leave() relies on them.
 */
#include "apps/designer/areas/block_drops.h"

#include <QMimeData>

#include "apps/designer/areas/bulb_clip.h"
#include "apps/designer/areas/clip_commands.h"
#include "apps/designer/drawing/block_edit.h"
#include "apps/designer/view/frame_view.h"

namespace designer {

BlockDrops::BlockDrops(CLxeditView& view) : ViewPart(view) {
    view.viewport()->setAcceptDrops(true);
    view.viewport()->installEventFilter(this);
}

bool BlockDrops::eventFilter(QObject*, QEvent* event) {
    switch (event->type()) {
        case QEvent::DragEnter: {
            auto& drop = static_cast<QDropEvent&>(*event);
            if (!Enter(drop)) return false;  // files are for the main window
            drop.acceptProposedAction();
            return true;
        }
        case QEvent::DragMove: {
            auto& drop = static_cast<QDropEvent&>(*event);
            MoveTo(drop.position().toPoint());
            drop.acceptProposedAction();
            return true;
        }
        case QEvent::DragLeave:
            Leave();
            return true;
        case QEvent::Drop: {
            auto& drop = static_cast<QDropEvent&>(*event);
            MoveTo(drop.position().toPoint());
            drop.acceptProposedAction();
            m_view.setFocus();
            if (const auto* block = m_view.LiveAs<CLxMoveRect>())
                m_view.SetCaret({block->Selection().left, block->Selection().top});
            return true;
        }
        default:
            return false;
    }
}

// False leaves the view as it was, since nothing is pasted before the clip has been read.
bool BlockDrops::Enter(const QDropEvent& event) {
    if (!HasClip(event.mimeData()) || !m_view.CanDraw()) return false;
    const auto* block = m_view.LiveAs<CLxMoveRect>();
    // A block that comes back to its own viewport is moved on; pasting it would make a second one.
    m_isOwn = block && event.source() == m_view.viewport();
    if (m_isOwn) {
        m_home = block->Selection();
    } else {
        const std::optional<BulbClip> clip = ReadClip(event.mimeData());
        if (!clip) return false;
        PasteBlock(m_view, *clip);
    }
    MoveTo(event.position().toPoint());
    return true;
}

// The pointer holds a block in its middle.
void BlockDrops::MoveTo(QPoint pointer) {
    auto* block = m_view.LiveAs<CLxMoveRect>();
    if (!block) return;
    const QPoint bulb = m_view.BulbAt(pointer);
    const BulbRect now = block->Selection();
    // In quad mode ~1 clears the lowest bit, so the corner falls on even bulbs: 7 becomes 6 and -3
    // becomes -4. ~0 changes nothing.
    const int even = m_view.IsInQuadMode() ? ~1 : ~0;
    const int left = (bulb.x() - now.Width() / 2) & even, top = (bulb.y() - now.Height() / 2) & even;
    block->MoveBlock(now.Moved(left - now.left, top - now.top));
    m_view.Redraw();
}

void BlockDrops::Leave() {
    auto* block = m_view.LiveAs<CLxMoveRect>();
    // A block from elsewhere exists only because of the drag, so it is thrown away; the view's own
    // goes back to m_home.
    if (!m_isOwn || !block) return m_view.DiscardEdit();
    block->MoveBlock(m_home);
    m_view.Redraw();
}

}  // namespace designer
