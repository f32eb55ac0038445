// A rectangle that a person draws with the mouse, moves, and pulls by its edges and handles, as selections in pictures
// are. It counts in units of the picture, of which each takes `scale` pixels of the screen; pointers are where the
// painter of the view draws.
//
//     void mousePressEvent(QMouseEvent* event) override { m_selection.Press(event->position()); }
//     void mouseMoveEvent(QMouseEvent* event) override {
//         if (event->buttons()) m_selection.Drag(event->position());
//         setCursor(m_selection.Cursor(event->position()));
//         viewport()->update();
//     }
#pragma once

#include <QCursor>
#include <QPainter>
#include <QPointF>
#include <QRect>

namespace platform {

class RectTracker {
public:
    // What lies under the pointer: the edges that it takes along.
    enum Grip {
        Nothing = 0,
        LeftEdge = 1,
        TopEdge = 2,
        RightEdge = 4,
        BottomEdge = 8,
        Inside = 15,
        Border = 31,  // moves it as well
    };

    QRect rect;
    double scale = 1;
    int handleSize = 7;      // pixels
    bool hasHandles = true;  // without them it can only be moved and drawn anew
    int step = 1;            // edges lie on multiples of it
    QRect picture;           // new rectangles stay in it, unless it is empty

    int GripAt(QPointF pointer) const;
    QCursor Cursor(QPointF pointer) const;

    // Outside the rectangle a new one begins; a click there leaves none. Each drag counts from where the button went
    // down, so that a program may correct `rect` in between.
    void Press(QPointF pointer);
    void Drag(QPointF pointer);

    void Draw(QPainter& painter) const;

private:
    QRectF OnScreen() const;
    QPoint UnitAt(QPointF pointer) const;

    int m_grip = Nothing;
    bool m_isNew = false;
    QPoint m_pressed;
    QRect m_former;
};

}  // namespace platform
