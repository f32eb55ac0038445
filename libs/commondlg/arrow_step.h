// What the arrow keys do to a thing that lies on a picture.
#pragma once

#include <QKeyEvent>
#include <QPoint>

// One pixel or bulb to the right or down, or back; four with Ctrl. None for other keys.
inline QPoint GetArrowKeyStep(const QKeyEvent& event) {
    const int key = event.key(), way = event.modifiers() & Qt::ControlModifier ? 4 : 1;
    return QPoint((key == Qt::Key_Right) - (key == Qt::Key_Left), (key == Qt::Key_Down) - (key == Qt::Key_Up)) * way;
}
