/*
 * Turns positions of the pointer into whole units of the picture and changes `rect` by them.
 * Press() finds what lies under the pointer and keeps the rectangle as it was then; each Drag()
 * starts from that copy, so rounding does not add up along the way. Cursor() asks the same
 * GripAt() as Press(), and so shows what a press would do.
 */
#include "platform/window/rect_tracker.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace platform {
namespace {

// Rounds towards minus infinity, where a plain division of integers would cut towards zero: with a
// step of 2, -3 becomes -4. The step must not be 0.
int Down(int value, int step) {
    return static_cast<int>(std::floor(static_cast<double>(value) / step)) * step;
}

// Where the handles are, in halves of the rectangle, with the edges that they pull.
struct Handle {
    int x, y;
    int grip;
};
// The corners come first because the first hit counts: in a small rectangle, where handles
// overlap, a corner wins over an edge.
constexpr std::array<Handle, 8> kHandles = {{
    {0, 0, RectTracker::LeftEdge | RectTracker::TopEdge},
    {2, 0, RectTracker::RightEdge | RectTracker::TopEdge},
    {2, 2, RectTracker::RightEdge | RectTracker::BottomEdge},
    {0, 2, RectTracker::LeftEdge | RectTracker::BottomEdge},
    {1, 0, RectTracker::TopEdge},
    {2, 1, RectTracker::RightEdge},
    {1, 2, RectTracker::BottomEdge},
    {0, 1, RectTracker::LeftEdge},
}};

QRectF PlaceOf(const Handle& handle, const QRectF& rect, double size) {
    const QPointF center(rect.left() + rect.width() * handle.x / 2, rect.top() + rect.height() * handle.y / 2);
    return {center.x() - size / 2, center.y() - size / 2, size, size};
}

}  // namespace

QRectF RectTracker::OnScreen() const {
    return {rect.x() * scale, rect.y() * scale, rect.width() * scale, rect.height() * scale};
}

QPoint RectTracker::UnitAt(QPointF pointer) const {
    // Rounded down, so at a scale of 10 a pointer at -5 is in unit -1 and not in unit 0.
    return {static_cast<int>(std::floor(pointer.x() / scale)), static_cast<int>(std::floor(pointer.y() / scale))};
}

int RectTracker::GripAt(QPointF pointer) const {
    if (rect.isEmpty()) return Nothing;
    const QRectF shown = OnScreen();
    for (const Handle& handle : kHandles) {
        if (hasHandles && PlaceOf(handle, shown, handleSize).contains(pointer)) return handle.grip;
    }
    // The border reaches half a handle to both sides of the edge, 3.5 pixels each way for a size
    // of 7.
    const double half = handleSize / 2.0;
    if (!shown.adjusted(-half, -half, half, half).contains(pointer)) return Nothing;
    return shown.adjusted(half, half, -half, -half).contains(pointer) ? Inside : Border;
}

QCursor RectTracker::Cursor(QPointF pointer) const {
    switch (GripAt(pointer)) {
        case Nothing:
            return Qt::CrossCursor;
        case Inside:
        case Border:
            return Qt::SizeAllCursor;
        case LeftEdge:
        case RightEdge:
            return Qt::SizeHorCursor;
        case TopEdge:
        case BottomEdge:
            return Qt::SizeVerCursor;
        case LeftEdge | TopEdge:
        case RightEdge | BottomEdge:
            return Qt::SizeFDiagCursor;
        // The two corners that are left, right with top and left with bottom.
        default:
            return Qt::SizeBDiagCursor;
    }
}

void RectTracker::Press(QPointF pointer) {
    m_grip = GripAt(pointer);
    m_isNew = m_grip == Nothing;
    m_pressed = UnitAt(pointer);
    // A new rectangle starts empty at the pointer and is then pulled by its right and bottom
    // edges, like any other.
    if (m_isNew) {
        m_grip = RightEdge | BottomEdge;
        rect = QRect(m_pressed, QSize(0, 0));
    }
    m_former = rect;
}

void RectTracker::Drag(QPointF pointer) {
    const QPoint way = UnitAt(pointer) - m_pressed;
    // True for Inside and for Border, whose bits include all of Inside. An edge or a corner has
    // only some of them.
    const bool isMoved = (m_grip & Inside) == Inside;
    if (isMoved) {
        const QPoint corner = m_former.topLeft() + way;
        // Only the corner is rounded, so the size stays as it was, even if it is no multiple of
        // the step.
        rect.moveTo(Down(corner.x(), step), Down(corner.y(), step));
        return;
    }
    int left = m_former.x() + (m_grip & LeftEdge ? way.x() : 0);
    int top = m_former.y() + (m_grip & TopEdge ? way.y() : 0);
    // Calculated from the width, because QRect::right() is one less than the edge meant here.
    int right = m_former.x() + m_former.width() + (m_grip & RightEdge ? way.x() : 0);
    int bottom = m_former.y() + m_former.height() + (m_grip & BottomEdge ? way.y() : 0);
    // An edge pulled past the opposite one changes places with it, so the size never turns
    // negative.
    if (left > right) std::swap(left, right);
    if (top > bottom) std::swap(top, bottom);
    const auto up = [this](int value) { return -Down(-value, step); };
    // The edges are rounded outwards: with a step of 2, from 11 to 14 becomes 10 to 14.
    // setCoords() takes the last unit inside, hence the 1.
    rect.setCoords(Down(left, step), Down(top, step), up(right) - 1, up(bottom) - 1);
    if (m_isNew && !picture.isEmpty()) rect &= picture;
}

void RectTracker::Draw(QPainter& painter) const {
    if (rect.isEmpty()) return;
    const QRectF shown = OnScreen();
    painter.save();
    painter.setBrush(Qt::NoBrush);
    // A pen of width 0 is one pixel wide at any scale of the painter.
    painter.setPen(QPen(Qt::white, 0));
    painter.drawRect(shown);
    painter.setPen(QPen(Qt::black, 0, Qt::DashLine));  // seen on every picture
    painter.drawRect(shown);
    if (hasHandles) {
        painter.setPen(QPen(Qt::black, 0));
        painter.setBrush(Qt::white);
        // One less, since the outline adds a pixel to the width and height.
        for (const Handle& handle : kHandles) painter.drawRect(PlaceOf(handle, shown, handleSize - 1));
    }
    painter.restore();
}

}  // namespace platform
