// Texts that an operator reads from across the room.
#pragma once

#include <QWidget>

namespace display {

void Enlarge(QWidget& widget, double times);  // its font, and that of what it holds

// The font, or a smaller one in which the text has room. It stays large enough to be read.
QFont FittingFont(QFont font, const QString& text, QSize room);

}  // namespace display
