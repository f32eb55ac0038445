/*
 * Chooses fonts by measuring the text in the room that it gets. FittingLabel does so anew with
 * each text and each resize, always starting from its parent's font, so that a label that has
 * shrunk can grow again.
 */
#include "apps/display/large_text.h"

#include <QFontMetrics>
#include <utility>

#include "platform/window/controls.h"

namespace display {

namespace {

constexpr int kSmallest = 10;  // pixels

bool HasRoom(const QFont& font, const QString& text, QSize room) {
    const QRect needed = QFontMetrics(font).boundingRect(QRect(QPoint(), room), Qt::TextWordWrap, text);
    return needed.width() <= room.width() && needed.height() <= room.height();
}

}  // namespace

void Enlarge(QWidget& widget, double times) {
    QFont font = widget.font();
    font.setPointSizeF(font.pointSizeF() * times);
    widget.setFont(font);
}

QFont FittingFont(QFont font, const QString& text, QSize room) {
    const auto fits = [&](int size) {
        font.setPixelSize(size);
        return HasRoom(font, text, room);
    };
    // A font set in points has no pixel size of its own, so the size in use is asked for.
    int size = QFontInfo(font).pixelSize();
    if (size > kSmallest && !fits(size)) {
        // Halves the range between a size taken as fitting and one that is too large. From 30,
        // where 17 fits and 18 doesn't, it tries 20, 15, 17 and 18. The smallest size is never
        // measured, so Fit checks again and shortens the text.
        for (int tooLarge = std::exchange(size, kSmallest); tooLarge - size > 1;) {
            const int between = (size + tooLarge) / 2;
            (fits(between) ? size : tooLarge) = between;
        }
    }
    font.setPixelSize(size);
    return font;
}

FittingLabel::FittingLabel(int number, double lines, double times) : m_lines(lines), m_times(times) {
    platform::SetNumber(*this, number);
    setWordWrap(true);
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
}

void FittingLabel::Show(std::string_view text) {
    m_whole = platform::ToQt(text);
    Fit();
}

void FittingLabel::resizeEvent(QResizeEvent* event) {
    QLabel::resizeEvent(event);
    Fit();
}

void FittingLabel::Fit() {
    if (!parentWidget()) return;
    QFont largest = parentWidget()->font();
    // The height comes from the parent's font, since the label's own changes with the text.
    setFixedHeight(static_cast<int>(m_lines * QFontMetrics(largest).lineSpacing()) + 2 * frameWidth());
    largest.setPointSizeF(largest.pointSizeF() * m_times);
    const QSize room = contentsRect().size();
    const QFont font = FittingFont(largest, m_whole, room);
    setFont(font);
    setText(HasRoom(font, m_whole, room) ? m_whole
                                         : QFontMetrics(font).elidedText(m_whole, Qt::ElideMiddle, room.width()));
}

}  // namespace display
