// The Block tool: an area is selected, moved and stretched with the mouse, within a marquee.
#pragma once

#include "apps/designer/view_part.h"
#include "platform/window/rect_tracker.h"

namespace designer {

class CLxMoveRect;

class BlockTool : public ViewPart {
public:
    explicit BlockTool(CLxeditView& view) : m_view(view) {}

    void PaintOver(QPainter& painter) override;
    bool Press(const PointerPlace& place) override;
    void Move(const PointerPlace& place) override;
    void Release(const PointerPlace&) override { m_isDragging = false; }
    std::optional<QCursor> Cursor(const PointerPlace& place) const override;

private:
    CLxMoveRect* Block() const;
    platform::RectTracker Tracker() const;  // as the view shows the block now

    CLxeditView& m_view;
    platform::RectTracker m_tracker;  // while a button is held
    bool m_isDragging = false;
    bool m_isNew = false;
};

}  // namespace designer
