#include "apps/display/large_text.h"

#include <QFontMetrics>
#include <utility>

namespace display {

namespace {

constexpr int kSmallest = 10;  // pixels

}  // namespace

void Enlarge(QWidget& widget, double times) {
    QFont font = widget.font();
    font.setPointSizeF(font.pointSizeF() * times);
    widget.setFont(font);
}

QFont FittingFont(QFont font, const QString& text, QSize room) {
    const auto fits = [&](int size) {
        font.setPixelSize(size);
        const QRect needed = QFontMetrics(font).boundingRect(QRect(QPoint(), room), Qt::TextWordWrap, text);
        return needed.width() <= room.width() && needed.height() <= room.height();
    };
    int size = QFontInfo(font).pixelSize();
    if (size > kSmallest && !fits(size)) {
        for (int tooLarge = std::exchange(size, kSmallest); tooLarge - size > 1;) {
            const int between = (size + tooLarge) / 2;
            (fits(between) ? size : tooLarge) = between;
        }
    }
    font.setPixelSize(size);
    return font;
}

}  // namespace display
