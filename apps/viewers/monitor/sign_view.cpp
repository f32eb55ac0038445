/*
 * Paints the picture of a sign into a scroll area, enlarged by the zoom, or at half size when the
 * zoom is 0. A change of sign size, zoom or window size goes through Resized(), which fits the
 * scroll bars to ImageSize(), while a new picture, grid or background only asks for a repaint.
 * Painting gets the position from ImagePlace(), which reads those scroll bars.
 */
#include "apps/viewers/monitor/sign_view.h"

#include <QPaintEvent>
#include <QPainter>
#include <QScrollBar>
#include <algorithm>

#include "platform/window/picture_image.h"

namespace {

constexpr int kSmallestGrid = 3;

}  // namespace

CLxMntrView::CLxMntrView(std::function<void()> doubleClicked) : m_doubleClicked(std::move(doubleClicked)) {
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::StrongFocus);
    // Qt no longer erases the viewport before painting, so paintEvent() must cover every pixel of
    // the region itself.
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
}

void CLxMntrView::SetSignSize(QSize sign) {
    if (sign == m_sign) return;
    m_sign = sign;
    // A picture of the former size would be stretched to the new one, as drawImage() scales it to
    // the image's place.
    m_picture = {};
    Resized();
}

void CLxMntrView::SetPicture(const platform::Bitmap& picture) {
    if (picture.IsEmpty()) {
        m_picture = {};
    } else {
        platform::CopyPicture(picture, m_picture);
    }
    viewport()->update();
}

void CLxMntrView::SetZoom(int zoom) {
    m_zoom = zoom;
    Resized();
}

void CLxMntrView::SetGrid(bool hasGrid) {
    m_hasGrid = hasGrid;
    viewport()->update();
}

void CLxMntrView::SetBackground(const QColor& color) {
    m_background = color;
    viewport()->update();
}

QSize CLxMntrView::ImageSize() const {
    return m_zoom ? m_sign * m_zoom : m_sign / 2;
}

void CLxMntrView::Resized() {
    const QSize room = viewport()->size();
    const QSize image = ImageSize();
    const auto set = [this](QScrollBar* bar, int page, int all) {
        bar->setRange(0, std::max(all - page, 0));
        bar->setPageStep(page);
        // With zoom 0 a step of m_zoom would not move at all, hence at least 1.
        bar->setSingleStep(std::max(m_zoom, 1));
    };
    set(horizontalScrollBar(), room.width(), image.width());
    set(verticalScrollBar(), room.height(), image.height());
    viewport()->update();
}

void CLxMntrView::resizeEvent(QResizeEvent*) {
    Resized();
}

void CLxMntrView::mouseDoubleClickEvent(QMouseEvent*) {
    m_doubleClicked();
}

QRect CLxMntrView::ImagePlace() const {
    const QSize image = ImageSize();
    const auto start = [](const QScrollBar* bar, int room, int length) {
        // An image smaller than the room is centred: 200 in 300 starts at 50. A larger one starts
        // left of or above the viewport by the scrolled distance.
        return length < room ? (room - length) / 2 : -bar->value();
    };
    return {QPoint(start(horizontalScrollBar(), viewport()->width(), image.width()),
                   start(verticalScrollBar(), viewport()->height(), image.height())),
            image};
}

void CLxMntrView::paintEvent(QPaintEvent* event) {
    QPainter painter(viewport());
    // Without a picture the place is empty, so the background fills the whole region and nothing
    // else is drawn.
    const QRect place = m_picture.isNull() ? QRect() : ImagePlace();
    for (const QRect& around : event->region() - place) painter.fillRect(around, m_background);
    const QRect visible = event->rect() & place;
    if (visible.isEmpty()) return;
    painter.drawImage(place, m_picture);
    if (m_hasGrid && m_zoom >= kSmallestGrid) DrawGrid(painter, place, visible);
}

void CLxMntrView::DrawGrid(QPainter& painter, const QRect& image, const QRect& visible) const {
    // The line lies on the last pixel of each lamp. With zoom 4, an image from 10 and a visible
    // part from 18, this gives 10 + 8 / 4 * 4 + 3 = 21. It divides by the zoom, which paintEvent()
    // has checked to be at least kSmallestGrid.
    const auto firstLine = [this](int start, int from) {
        return start + (from - start) / m_zoom * m_zoom + m_zoom - 1;
    };
    for (int x = firstLine(image.left(), visible.left()); x <= visible.right(); x += m_zoom)
        painter.fillRect(x, visible.top(), 1, visible.height(), Qt::black);
    for (int y = firstLine(image.top(), visible.top()); y <= visible.bottom(); y += m_zoom)
        painter.fillRect(visible.left(), y, visible.width(), 1, Qt::black);
}
