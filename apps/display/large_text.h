// Texts that an operator reads from across the room.
#pragma once

#include <QWidget>

namespace display {

void Enlarge(QWidget& widget, double times);  // its font, and that of what it holds

// The font, or a smaller one in which the text has room. It gets no smaller than half as large.
QFont FittingFont(QFont font, const QString& text, QSize room);

}  // namespace display
