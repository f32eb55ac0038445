// A block of bulbs that was selected or pasted, on its way to another place or size.
#pragma once

#include "apps/designer/drawing/edit_object.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "libs/bulbdraw/bulb_picture.h"

namespace designer {

// The draw mode is a BulbDrawMode of libs/bulbdraw/copy_bulbs.h. A selection that stays where it is changes nothing and
// leaves no record.
class CLxMoveRect : public CLxEditObj {
public:
    CLxMoveRect() : CLxEditObj(kToolBlock) {}
    const char* ClassName() const override { return "CLxMoveRect"; }
    bool HoldsPicture() const override { return true; }

    void LiftBlock(const BulbRect& selection);  // what is selected
    void MoveBlock(const BulbRect& to);         // where it is now
    const BulbRect& Selection() const { return m_to; }

    // One corner of the block follows the start point: the top left one, until Replay chooses the next.
    void StartAt(Point bulb) override;
    void Replay() override { m_corner = (m_corner + 1) % 4; }
    Point GetCurrentPoint() const override;

    // Changes the selection until the block has moved, and stretches the block in resize mode.
    void MoveLeftEdge(int by) { MoveEdges({by, 0, 0, 0}); }
    void MoveTopEdge(int by) { MoveEdges({0, by, 0, 0}); }
    void MoveRightEdge(int by) { MoveEdges({0, 0, by, 0}); }
    void MoveBottomEdge(int by) { MoveEdges({0, 0, 0, by}); }
    void ToggleResizeMode() { m_resizes = !m_resizes; }
    bool IsInResizeMode() const { return m_resizes; }

    void SetOutlineWidth(int bulbs) { m_outline = bulbs; }

    void Draw(FramePicture& picture) const override;

protected:
    // A block from elsewhere, in the frame's format.
    CLxMoveRect(BulbPicture pasted, const BulbRect& block);

private:
    void MoveEdges(const BulbRect& by);

    const BulbPicture m_pasted;  // empty for a block of the frame itself
    BulbRect m_from, m_to;
    int m_corner = 0;  // clockwise
    bool m_resizes = false;
    int m_outline = 1;
};

// A block out of another picture, of any size and format. Only the block is kept, as bulbs of the frame's format.
class CLxClipboardEdit : public CLxMoveRect {
public:
    CLxClipboardEdit(const ConstBulbView& clipboard, const BulbRect& area, tag_LX_SIGN_COLOR frameFormat);
    const char* ClassName() const override { return "CLxClipboardEdit"; }
};

}  // namespace designer
