#include "platform/window/short_label.h"

#include <QPainter>
#include <QStyle>
#include <algorithm>

namespace platform {

ShortLabel::ShortLabel() {
    setMinimumWidth(fontMetrics().averageCharWidth() * 4);
}

void ShortLabel::Show(const QString& text) {
    if (text == this->text()) return;
    setText(text);
    setToolTip(text);
    const int needed = QLabel::sizeHint().width();
    if (needed <= m_widest) return;
    m_widest = needed;
    updateGeometry();
}

void ShortLabel::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const QRect room = contentsRect().adjusted(std::max(indent(), 0), 0, 0, 0);
    const QString shown = fontMetrics().elidedText(text(), Qt::ElideRight, room.width());
    style()->drawItemText(&painter, room, static_cast<int>(alignment()), palette(), isEnabled(), shown,
                          foregroundRole());
}

}  // namespace platform
