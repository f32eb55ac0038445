// Drawing without a mouse: the arrows and their neighbours move the caret, and the tool in use draws along its way.
// Letters end a stroke, begin the next one, take it back, fill, and turn a block's marquee into handles.
#pragma once

#include "apps/designer/drawing/edit_object.h"
#include "apps/designer/view/view_part.h"

namespace designer {

class CLxMoveRect;

class KeyDrawing : public ViewPart {
public:
    using ViewPart::ViewPart;

    void PaintOver(QPainter& painter) override;
    bool Press(const PointerPlace&) override;
    bool Key(const QKeyEvent& key) override;

private:
    bool MoveByKey(const QKeyEvent& key);
    bool MoveEdge(const QKeyEvent& key);
    bool ChangeColors(const QKeyEvent& key);
    bool Centre(const QKeyEvent& key);
    bool DoLetter(const QKeyEvent& key);

    void MoveTo(int row, int column);
    void ScrollBy(int lines, Qt::Orientation direction);
    void Restart(bool erases);
    void Plot(const BulbPattern& color);
    void DeleteAtCaret();
    void SwapEnds();

    uint32_t Tool() const;
    CLxMoveRect* Block() const;

    bool m_isInUse = false;  // since the last press of a button
};

}  // namespace designer
