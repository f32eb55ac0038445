/*
 * Keeps what edits share while the pointer moves: both ends, the bounds of the bulbs reached and
 * whether there is anything to draw.
 */
#include "apps/designer/drawing/edit_object.h"

#include <algorithm>

namespace designer {

void CLxEditObj::StartAt(Point bulb) {
    m_start = bulb;
    m_bounds = {bulb.x, bulb.y, bulb.x + 1, bulb.y + 1};
}

void CLxEditObj::ExtendTo(Point bulb) {
    m_current = bulb;
    // Half-open: from {0, 0} to {5, 2} the bounds are {0, 0, 6, 3}.
    m_bounds = {std::min(m_bounds.left, bulb.x), std::min(m_bounds.top, bulb.y), std::max(m_bounds.right, bulb.x + 1),
                std::max(m_bounds.bottom, bulb.y + 1)};
    m_isEmpty = false;
}

void CLxEditObj::Replay() {
    const Point start = m_start, current = m_current;
    ExtendTo(start);
    StartAt(current);
}

void CLxEditObj::Render(FramePicture& picture) {
    // Draw expects a picture without this edit, so its last state goes first, even when the edit
    // is empty.
    picture.Revert();
    if (!IsEmpty()) Draw(picture);
}

}  // namespace designer
