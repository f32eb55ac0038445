// The bulbs that the brush, the eraser and Get Color take, framed at the pointer and at the caret.
#pragma once

#include "apps/designer/view/view_part.h"

namespace designer {

class Footprint : public ViewPart {
public:
    using ViewPart::ViewPart;

    void PointerAt(std::optional<QPoint> bulb) override;
    void ChoiceChanged(Choice) override;
    void PaintOver(QPainter& painter) override;

    // With the bulb alone for tools that take no more.
    static void Frame(QPainter& painter, const CLxeditView& view, QPoint bulb);

private:
    QRect Place() const;  // of the frame at the pointer

    std::optional<QPoint> m_bulb;  // that the pointer is over
};

}  // namespace designer
