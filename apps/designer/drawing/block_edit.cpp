/*
 * Selects, moves and stretches a block of bulbs, either one of the frame itself or a pasted copy.
 * m_from tells where the block comes from and m_to where it goes; the picture changes only in
 * Draw, which stretches one onto the other. While the edit is empty, MoveEdges selects anew;
 * afterwards it acts only in resize mode.
 */
#include "apps/designer/drawing/block_edit.h"

#include <algorithm>
#include <utility>

#include "apps/designer/drawing/tool_numbers.h"
#include "libs/bulbdraw/copy_bulbs.h"

namespace designer {
namespace {

// From an even row and column on, so that single-coloured lamps keep their colours.
BulbPicture PartOf(const ConstBulbView& picture, const BulbRect& area, tag_LX_SIGN_COLOR format) {
    const BulbRect even = area.Even();
    BulbPicture part(static_cast<uint32_t>(std::max(even.Height(), 0)),
                     static_cast<uint32_t>(std::max(even.Width(), 0)), picture.layout.color);
    StretchBulbRect(picture, even, part, WholeOf(part.layout));
    return part.layout.color == format ? part : ConvertBulbs(part, format);
}

}  // namespace

CLxMoveRect::CLxMoveRect(BulbPicture pasted, const BulbRect& block)
    : CLxEditObj(kToolBlock), m_pasted(std::move(pasted)), m_from(block), m_to(block) {
    SetEmpty(m_pasted.bulbs.empty());
}

// The copy starts at the even corner, so the block is given in the copy's own coordinates: an area
// {3, 2, 7, 4} becomes {1, 0, 5, 2}.
CLxClipboardEdit::CLxClipboardEdit(const ConstBulbView& clipboard, const BulbRect& area, tag_LX_SIGN_COLOR frameFormat)
    : CLxMoveRect(PartOf(clipboard, area, frameFormat), area.Moved(-(area.left & ~1), -(area.top & ~1))) {}

void CLxMoveRect::LiftBlock(const BulbRect& selection) {
    m_from = m_to = selection.Normalized();
    m_bounds = m_to;
}

void CLxMoveRect::MoveBlock(const BulbRect& to) {
    m_to = to.Normalized();
    m_bounds = m_to;
    SetEmpty(m_pasted.bulbs.empty() && m_to == m_from);
}

Point CLxMoveRect::GetCurrentPoint() const {
    return {m_corner == 0 || m_corner == 3 ? m_to.left : m_to.right, m_corner < 2 ? m_to.top : m_to.bottom};
}

void CLxMoveRect::StartAt(Point bulb) {
    m_start = bulb;
    const Point corner = GetCurrentPoint();
    MoveBlock(m_to.Moved(bulb.x - corner.x, bulb.y - corner.y));
}

void CLxMoveRect::MoveEdges(const BulbRect& by) {
    const BulbRect to{m_to.left + by.left, m_to.top + by.top, m_to.right + by.right, m_to.bottom + by.bottom};
    if (to.IsEmpty()) return;
    if (m_resizes)
        MoveBlock(to);
    else if (IsEmpty())
        LiftBlock(to);
}

void CLxMoveRect::Draw(FramePicture& picture) const {
    const BulbCopy how{.drawMode = DrawMode(), .outlineWidth = m_outline, .pairMode = InQuads()};
    const MutableBulbView bulbs = picture.Change(m_to);
    // For a pasted block m_from counts within m_pasted, so no place of the frame is left behind.
    // Otherwise the bulbs at m_from change as well, and that place goes through Change too.
    if (!m_pasted.bulbs.empty()) return StretchBulbRect(m_pasted, m_from, bulbs, m_to, how);
    picture.Change(m_from);
    StretchBulbPlanes(bulbs, m_from, m_to, how);
}

}  // namespace designer
