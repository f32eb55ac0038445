/*
 * Shows a colour as a square of repeated bulbs, with its levels as the tooltip and an F or B in
 * the corner when it is in use. SetBulbColor prepares picture and tooltip and asks for a repaint,
 * and paintEvent draws from that picture. Mouse presses go straight to the callbacks.
 */
#include "apps/designer/colors/palette_cell.h"

#include <QMouseEvent>
#include <QPainter>
#include <algorithm>
#include <utility>

#include "apps/designer/areas/bulb_image.h"
#include "platform/base/text.h"
#include "platform/window/qt_text.h"

namespace designer {

QImage PictureOf(const BulbPattern& color) {
    return ImageOf({color.Layout(), color.Bulbs().data()});
}

// An empty pattern is dealt with before SingleColor, which needs a bulb to look at. Formats of one
// level keep their intensity in red.
std::string TextOf(const BulbPattern& color) {
    if (color.IsEmpty()) return "Not Initialized";
    const std::optional<SLxBulbValue> levels = SingleColor(color);
    if (!levels) return "Pattern";
    switch (KindOf(color.Layout().color)) {
        case BulbKind::Mono:
            return platform::Format("Intensity: %d", levels->red);
        case BulbKind::Tri:
            return platform::Format("R: %d\nG: %d", levels->red, levels->green);
        case BulbKind::Quad:
            return platform::Format("R: %d\nG: %d\nB: %d\nW: %d", levels->red, levels->green, levels->blue,
                                    levels->white);
        default:
            return platform::Format("R: %d\nG: %d\nB: %d", levels->red, levels->green, levels->blue);
    }
}

CPaletteButton::CPaletteButton(int side, Press press) : m_side(side), m_press(std::move(press)) {
    setFixedSize(side, side);
    setFocusPolicy(Qt::NoFocus);
    SetBulbColor({});
}

void CPaletteButton::SetBulbColor(const BulbPattern& color) {
    m_color = color;
    m_picture = color.IsEmpty() ? QImage() : PictureOf(color);
    setToolTip(platform::ToQt(TextOf(color)));
    update();
}

void CPaletteButton::SetMarks(bool isForeground, bool isBackground) {
    // std::exchange gives the old mark, so a repaint is asked for just when a mark changes.
    if (std::exchange(m_isForeground, isForeground) != isForeground) update();
    if (std::exchange(m_isBackground, isBackground) != isBackground) update();
}

// The base class isn't called, so the mouse doesn't make this button emit clicked(); without a
// callback a press does nothing.
void CPaletteButton::mousePressEvent(QMouseEvent* event) {
    if (m_press && event->button() == Qt::LeftButton) m_press(kForeground);
    if (m_press && event->button() == Qt::RightButton) m_press(kBackground);
}

// Qt sends the second press of a quick pair as a double click. It is passed on as a press unless a
// handler takes it, or fast clicking would lose every other one.
void CPaletteButton::mouseDoubleClickEvent(QMouseEvent* event) {
    if (m_doubleClick && event->button() == Qt::LeftButton) return m_doubleClick();
    mousePressEvent(event);
}

void CPaletteButton::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const QRect inside = rect().adjusted(1, 1, -1, -1);
    if (m_picture.isNull()) {
        painter.fillRect(inside, palette().brush(QPalette::Disabled, QPalette::Button));
    } else {  // bulbs of whole pixels, or patterns would look uneven
        // At a scale of 1.5 a bulb gets 2 device pixels and the tile 32, and the ratio set below
        // keeps Qt from scaling it again.
        const int side = BulbPattern::kSide * std::max(1, qRound(devicePixelRatioF()));
        QPixmap tile = QPixmap::fromImage(m_picture.scaled(side, side));
        tile.setDevicePixelRatio(devicePixelRatioF());
        painter.drawTiledPixmap(inside, tile);
    }
    const bool isChosen = m_isForeground || m_isBackground;
    painter.setPen(palette().color(isChosen ? QPalette::WindowText : QPalette::Mid));
    painter.drawRect(rect().adjusted(0, 0, -1, -1));

    QFont font = painter.font();
    font.setPixelSize(m_side / 2 - 1);
    font.setBold(true);
    painter.setFont(font);
    const auto mark = [&](const char* letter, QPoint corner) {
        const QRect place(corner, QSize(m_side / 2 - 1, m_side / 2));
        painter.fillRect(place, palette().window());
        painter.setPen(palette().color(QPalette::WindowText));
        painter.drawText(place, Qt::AlignCenter, QString::fromLatin1(letter));
    };
    if (m_isForeground) mark("F", inside.topLeft());
    // bottomRight() is the last pixel inside, so the offsets are one less than the size of the
    // mark, which then ends exactly in the corner.
    if (m_isBackground) mark("B", inside.bottomRight() - QPoint(m_side / 2 - 2, m_side / 2 - 1));
}

}  // namespace designer
