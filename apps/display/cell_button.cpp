/*
 * Draws a button in the colours chosen for a cell, with the desktop's colours for what was left
 * open. SetColors and SetValid keep their values and ask for a repaint; paintEvent works out
 * everything else from the state at that moment. It paints in layers, from the face up to the
 * hatching of an invalid cell, so the order of its steps decides what covers what.
 */
#include "apps/display/cell_button.h"

#include <QKeyEvent>
#include <QPainter>
#include <algorithm>
#include <cstdlib>

#include "apps/display/large_text.h"

namespace display {

namespace {

constexpr int kEdge = 2;
constexpr int kLeastText = 13;  // pixels
constexpr float kVeil = 0.25f;  // of its text over one that is pushed

// Gives the dark side of the rim: a channel of 200 becomes 100.
QColor Halved(const QColor& color) {
    return QColor(color.red() / 2, color.green() / 2, color.blue() / 2);
}

// Somebody has chosen one colour of a cell. That of the desktop gives way where the two can hardly be told apart.
QColor Beside(const QColor& chosen, const QColor& desktop) {
    constexpr int kReadable = 100;
    const int gray = qGray(chosen.rgb());
    if (std::abs(gray - qGray(desktop.rgb())) >= kReadable) return desktop;
    // Either answer is readable: a gray of 127 is 113 away from 0xF0, and one of 128 is 112 away
    // from 0x10, both above the limit.
    return gray < 128 ? QColor(0xF0, 0xF0, 0xF0) : QColor(0x10, 0x10, 0x10);
}

}  // namespace

CLxDsplyCellButton::CLxDsplyCellButton(QWidget* parent) : QAbstractButton(parent) {
    // Takes the focus by Tab and by click, as the arrow keys need a cell to start from.
    setFocusPolicy(Qt::StrongFocus);
}

void CLxDsplyCellButton::SetColors(const CellColors& colors) {
    m_colors = colors;
    update();
}

void CLxDsplyCellButton::SetValid(bool isValid) {
    m_isValid = isValid;
    update();
}

QSize CLxDsplyCellButton::sizeHint() const {
    return {fontMetrics().horizontalAdvance(text()) + 24, 2 * fontMetrics().height()};
}

// An invalid colour stands for one not chosen. The palette is read at each call, so a change of
// the desktop's colours shows with the next repaint.
CellColors CLxDsplyCellButton::ColorsNow() const {
    const QColor face = palette().color(QPalette::Button), text = palette().color(QPalette::ButtonText);
    if (m_colors.face.isValid() && m_colors.text.isValid()) return m_colors;
    if (m_colors.face.isValid()) return {m_colors.face, Beside(m_colors.face, text)};
    if (m_colors.text.isValid()) return {Beside(m_colors.text, face), m_colors.text};
    return {face, text};
}

void CLxDsplyCellButton::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const bool isPushed = isDown() || isChecked();
    const auto [face, text] = ColorsNow();
    const QColor light = face.lighter(130), shadow = Halved(face);

    painter.fillRect(rect(), face);
    if (isPushed) {
        // The veil has the text's colour, so it darkens a light face under dark text and lightens
        // a dark one under light text.
        QColor veil = text;
        veil.setAlphaF(kVeil);
        painter.fillRect(rect(), veil);
    }
    const QRect inner = rect().adjusted(kEdge, kEdge, -kEdge, -kEdge);
    const QRect leftTop(0, 0, width() - kEdge, height() - kEdge);
    // Light at the top and left makes the button look raised, and the swap makes it look pushed
    // in. The bottom and right strips run the full length and so own the corners they share.
    painter.fillRect(0, 0, leftTop.width(), kEdge, isPushed ? shadow : light);
    painter.fillRect(0, 0, kEdge, leftTop.height(), isPushed ? shadow : light);
    painter.fillRect(0, height() - kEdge, width(), kEdge, isPushed ? light : shadow);
    painter.fillRect(width() - kEdge, 0, kEdge, height(), isPushed ? light : shadow);

    // The flag counts as 0 or 1, so the text moves one pixel right and down when pushed.
    const QRect room = inner.adjusted(6, 0, -6, 0).translated(isPushed, isPushed);
    QFont font = this->font();
    // A height of 40 asks for 25 pixels; one of 16 would give 10 and is raised to 13. FittingFont
    // then has the last word for the room there is.
    font.setPixelSize(std::max(kLeastText, height() * 5 / 8));
    painter.setFont(FittingFont(font, this->text(), room.size()));
    painter.setPen(isEnabled() ? text : palette().color(QPalette::Disabled, QPalette::ButtonText));
    painter.drawText(room, Qt::AlignCenter | Qt::TextWordWrap, this->text());
    if (hasFocus()) {
        painter.setPen(QPen(text, 2));
        painter.drawRect(inner.adjusted(1, 1, -1, -1));
    }
    // Painted last, so that the hatching lies over the text as well.
    if (!m_isValid) painter.fillRect(rect(), QBrush(palette().color(QPalette::WindowText), Qt::BDiagPattern));
}

// Arrows lead from cell to cell.
void CLxDsplyCellButton::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    // An ignored event goes on to the parent widget, whereas QAbstractButton would move the focus
    // by its own rules.
    if (key == Qt::Key_Left || key == Qt::Key_Right || key == Qt::Key_Up || key == Qt::Key_Down)
        event->ignore();
    else
        QAbstractButton::keyPressEvent(event);
}

}  // namespace display
