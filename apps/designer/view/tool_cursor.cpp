/*
 * Builds a pointer from an optional cross and the tool's icon. The shape is drawn once as a mask,
 * coloured white and black, and put together as a black figure with a white rim.
 */
#include "apps/designer/view/tool_cursor.h"

#include <QPainter>
#include <QPixmap>

namespace designer {

QCursor ToolCursor(const QIcon& tool, double pixelRatio, bool hasCross) {
    constexpr int kSize = 32, kMiddle = 8, kIcon = 16, kCorner = 13;
    // Sizes are in logical units: at a ratio of 2 the pixmap has 64 by 64 pixels.
    QPixmap shape(QSize(kSize, kSize) * pixelRatio);
    shape.setDevicePixelRatio(pixelRatio);
    shape.fill(Qt::transparent);
    {
        QPainter painter(&shape);
        for (const int way : {-1, 1}) {
            if (!hasCross) break;
            // The arms run from 3 to 8 units off the middle, here 0 to 5 and 11 to 16, which
            // leaves the hot spot open.
            painter.drawLine(kMiddle + way * 3, kMiddle, kMiddle + way * 8, kMiddle);
            painter.drawLine(kMiddle, kMiddle + way * 3, kMiddle, kMiddle + way * 8);
        }
        tool.paint(&painter, kCorner, kCorner, kIcon, kIcon);
    }
    const auto colored = [&](const QColor& color) {
        QPixmap copy = shape;
        QPainter painter(&copy);
        // Keeps the alpha of the shape and replaces its colour.
        painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
        painter.fillRect(0, 0, kSize, kSize, color);
        return copy;
    };
    // Black with a white rim is seen on every frame.
    const QPixmap white = colored(Qt::white), black = colored(Qt::black);
    QPixmap cursor(shape.size());
    cursor.setDevicePixelRatio(pixelRatio);
    cursor.fill(Qt::transparent);
    QPainter painter(&cursor);
    for (const int x : {-1, 0, 1})
        for (const int y : {-1, 0, 1}) painter.drawPixmap(x, y, white);
    painter.drawPixmap(0, 0, black);
    painter.end();
    return QCursor(cursor, kMiddle, kMiddle);
}

}  // namespace designer
