// The Block tool: an area is selected, moved and stretched with the mouse, within a marquee, and dragged to other
// windows (block_drops.h).
#pragma once

#include "apps/designer/view/view_part.h"
#include "libs/bulbdraw/bulb_picture.h"
#include "platform/window/rect_tracker.h"

namespace designer {

class CLxMoveRect;

class BlockTool : public ViewPart {
public:
    using ViewPart::ViewPart;

    void PaintOver(QPainter& painter) override;
    bool Press(const PointerPlace& place) override;
    void Move(const PointerPlace& place) override;
    void Release(const PointerPlace&) override;
    std::optional<QCursor> Cursor(const PointerPlace& place) const override;

private:
    CLxMoveRect* Block() const;
    platform::RectTracker Tracker() const;  // as the view shows the block now
    void DragAway();

    platform::RectTracker m_tracker;  // while a button is held
    bool m_isDragging = false;
    bool m_isNew = false;
    bool m_isMoved = false;  // not stretched
    BulbRect m_home;         // where the block was when the button went down
};

}  // namespace designer
