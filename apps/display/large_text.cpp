#include "apps/display/large_text.h"

#include <QFontMetrics>

namespace display {

void Enlarge(QWidget& widget, double times) {
    QFont font = widget.font();
    font.setPointSizeF(font.pointSizeF() * times);
    widget.setFont(font);
}

QFont FittingFont(QFont font, const QString& text, QSize room) {
    const int largest = QFontInfo(font).pixelSize();
    for (int size = largest; size * 2 > largest; --size) {
        font.setPixelSize(size);
        const QRect needed = QFontMetrics(font).boundingRect(QRect(QPoint(), room), Qt::TextWordWrap, text);
        if (needed.width() <= room.width() && needed.height() <= room.height()) break;
    }
    return font;
}

}  // namespace display
