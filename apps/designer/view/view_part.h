// A part of a view that has a say while certain frames are on show: the fields of a data frame, the text of a text
// frame, a preview. It handles its own commands with CLxeditView::Handle.
#pragma once

#include <QCursor>
#include <QKeyEvent>
#include <QPainter>
#include <QPoint>
#include <QRect>
#include <cstddef>
#include <memory>
#include <optional>
#include <vector>

#include "apps/designer/choice.h"
#include "platform/picture/pixels.h"

namespace platform {
class Commands;
}

namespace designer {

class CLxTextEdit;
class CLxeditView;

// Bulbs as windows have them, and as edits do.
inline QPoint QPointOf(platform::Point bulb) {
    return {bulb.x, bulb.y};
}
inline QRect QRectOf(const platform::Rect& bulbs) {
    return {bulbs.x, bulbs.y, bulbs.width, bulbs.height};
}
inline platform::Point PointOf(QPoint bulb) {
    return {bulb.x(), bulb.y()};
}

struct PointerPlace {
    QPoint bulb;     // column and row, the nearest ones for a place beside the frame
    QPoint pointer;  // in the viewport
    Qt::MouseButton button = Qt::NoButton;
    Qt::KeyboardModifiers keys;
};

class ViewPart {
public:
    explicit ViewPart(CLxeditView& view) : m_view(view) {}
    virtual ~ViewPart() = default;

    virtual bool MayLeave() { return true; }  // before another frame is shown; false keeps this one
    virtual void FrameShown() {}  // another frame, or this one after a change that other windows have seen too

    // What is seen in place of the frame's bulbs, up to the next call. Only in `changed` may they differ from those
    // before; a part adds where its own do.
    virtual const std::byte* Seen(const std::byte* bulbs, QRect& /*changed*/) { return bulbs; }
    virtual void PaintOver(QPainter&) {}  // the picture; CLxeditView::PlaceOf tells where bulbs are

    // What one part takes, neither the parts after it nor the tools get. Who takes a press gets all that follows until
    // the button is up.
    virtual bool Press(const PointerPlace&) { return false; }
    virtual void Move(const PointerPlace&) {}
    virtual void Release(const PointerPlace&) {}
    virtual bool Key(const QKeyEvent&) { return false; }

    virtual void PointerAt(std::optional<QPoint> /*bulb*/) {}  // wherever it goes; none when it has left

    // The text that keys go to while this part is in use. Whoever has changed it says so.
    virtual CLxTextEdit* Text() const { return nullptr; }
    virtual void TextChanged() {}
    virtual void ToolChanged() {}          // in whichever window
    virtual void ChoiceChanged(Choice) {}  // in this one

    // What the pointer shows over the frame, if this part has a say.
    virtual std::optional<QCursor> Cursor(const PointerPlace&) const { return {}; }

protected:
    CLxeditView& m_view;
};

// Those that every view has, in the order in which they are asked, and the commands that they handle.
std::vector<std::unique_ptr<ViewPart>> MakeViewParts(CLxeditView& view);
void AddPartCommands(platform::Commands& commands);

}  // namespace designer
