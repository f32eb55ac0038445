/*
 * Keeps the sign's picture as an image with one pixel for each bulb and paints it enlarged.
 * SetSign comes first and makes the image; Show converts new bulbs, or just the changed part, into
 * it and asks for a repaint, which needs the image but not the bulbs. PictureSize, SideOfBulb and
 * Origin hold the geometry for painting, scroll bars and the way from places to bulbs, so that
 * these agree.
 */
#include "libs/bulbview/bulb_view.h"

#include <QApplication>
#include <QLayout>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QPaintEvent>
#include <QPainter>
#include <QScreen>
#include <QScrollBar>
#include <QStyle>
#include <QtMath>
#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

#include "libs/bulbconv/bulb_layers.h"
#include "libs/bulbconv/bulbconv.h"
#include "platform/base/bytes.h"
#include "platform/window/placement.h"
#include "platform/window/qt_text.h"

namespace {

constexpr int kLeastGridZoom = 3;
constexpr int kScrollStep = 20;  // pixels, at least; always whole bulbs

void CopyRow(const uint8_t* from, int bits, const std::array<QRgb, 256>& colors, QRgb* to, int width) {
    switch (bits) {
        case 24:
            for (int x = 0; x < width; ++x, from += 3) to[x] = qRgb(from[2], from[1], from[0]);
            break;
        case 16:
            for (int x = 0; x < width; ++x, from += 2) {
                const platform::Color color = platform::ColorOf(platform::Load16(from), 16);
                to[x] = qRgb(color.red, color.green, color.blue);
            }
            break;
        case 8:
            for (int x = 0; x < width; ++x) to[x] = colors[from[x]];
            break;
        default:
            // Below 8 bits the leftmost pixel is in the highest bits. With 4 bits, pixel 3 starts
            // at bit 12: byte 1, shifted by 0, which is its lower half.
            for (int x = 0; x < width; ++x)
                to[x] = colors[from[x * bits / 8] >> (8 - bits - x * bits % 8) & ((1 << bits) - 1)];
    }
}

void CopyTo(QImage& image, QPoint place, const platform::Bitmap& picture) {
    std::array<QRgb, 256> colors;
    std::ranges::transform(picture.Info().colors, colors.begin(),
                           [](platform::Color color) { return qRgb(color.red, color.green, color.blue); });
    const platform::ConstPixels pixels = picture;
    // Nothing is clipped, so the picture must fit into the image at this place, and the image must
    // have 32 bits for a pixel.
    for (int y = 0; y < pixels.height; ++y)
        CopyRow(pixels.top + y * pixels.stride, pixels.bits, colors,
                reinterpret_cast<QRgb*>(image.scanLine(place.y() + y)) + place.x(), pixels.width);
}

// A part of a sign's picture as one of its own. It begins at a whole word of the planes.
std::vector<std::byte> PartOf(const std::byte* bulbs, QSize sign, tag_LX_SIGN_COLOR color, const QRect& part) {
    const auto sizeOf = [&](const QSize& size) {
        return SignSize{static_cast<uint32_t>(size.height()), static_cast<uint32_t>(size.width()), color};
    };
    std::vector<std::byte> copy(sizeOf(part.size()).FrameBytes());
    for (uint32_t layer = 0; layer < BulbLayers(color); ++layer) {
        const platform::ConstPixels from = BulbLayer(bulbs, sizeOf(sign), layer);
        const platform::Pixels to = BulbLayer(copy.data(), sizeOf(part.size()), layer);
        // This comes out whole because Show starts parts at multiples of 16 columns: at 1 bit,
        // column 16 is byte 2. The length is rounded up, so 20 columns take 3 bytes.
        const ptrdiff_t first = ptrdiff_t{part.left()} * from.bits / 8;
        const auto bytes = static_cast<size_t>((part.width() * from.bits + 7) / 8);
        for (int y = 0; y < part.height(); ++y)
            std::memcpy(to.top + y * to.stride, from.top + (part.top() + y) * from.stride + first, bytes);
    }
    return copy;
}

}  // namespace

BulbView::BulbView(QWidget* parent) : QAbstractScrollArea(parent) {
    setFrameShape(NoFrame);
    // Qt then does not clear the viewport before painting, so paintEvent has to fill the whole
    // rectangle it is given.
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
}

void BulbView::SetSign(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color) {
    const uint32_t bits = CalcBulbDIBSize(rows, columns, color).bits;
    m_color = color;
    m_image = bits ? QImage(static_cast<int>(columns), static_cast<int>(rows), QImage::Format_RGB32) : QImage();
    // Show uses this bitmap again when width and height match, without a look at its bits, so it
    // has to go when the format may change.
    m_picture = {};
    m_image.fill(Qt::black);
    m_text.clear();
    SetupBulb2DibTable(m_color, m_monoColor);
    PlaceScrollBars();
}

// Changed columns 21 to 30 and rows 5 to 8 are converted as 16 to 30 and 4 to 8. The image is
// touched after the conversion has succeeded, so a failure leaves the old picture in view.
bool BulbView::Show(std::span<const std::byte> bulbs, const QRect& changed) {
    const auto rows = static_cast<uint32_t>(m_image.height()), columns = static_cast<uint32_t>(m_image.width());
    if (m_image.isNull() || bulbs.size() < BulbBytes(rows, columns, m_color)) return false;
    // From even rows on, where the lamps of a square have the same colours as at the top.
    const QRect part = QRect(QPoint(changed.left() & ~15, changed.top() & ~1), changed.bottomRight()) & m_image.rect();
    if (part.isEmpty()) return true;
    if (m_picture.Width() != part.width() || m_picture.Height() != part.height())
        m_picture = platform::Bitmap(part.width(), part.height(),
                                     static_cast<int>(CalcBulbDIBSize(rows, columns, m_color).bits));
    // Declared out here because `bulbs` points into it until the conversion is done.
    std::vector<std::byte> copy;
    if (part != m_image.rect()) bulbs = copy = PartOf(bulbs.data(), m_image.size(), m_color, part);
    if (Bulb2DIB(bulbs.data(), bulbs.size(), static_cast<uint32_t>(part.height()), static_cast<uint32_t>(part.width()),
                 m_color, m_picture.Info(), m_picture.Data(), m_picture.Size()) != kBulbsConverted)
        return false;
    CopyTo(m_image, part.topLeft(), m_picture);
    // A text covered the whole picture, so the unchanged rest must be painted again too. That is
    // why the text is cleared after this test.
    if (m_text.isEmpty())
        viewport()->update(PlaceOf(part));
    else
        viewport()->update();
    m_text.clear();
    return true;
}

void BulbView::ShowText(std::string_view text) {
    m_text = platform::ToQt(text);
    viewport()->update();
}

void BulbView::SetMonoColor(int32_t color) {
    m_monoColor = color;
    SetupBulb2DibTable(m_color, m_monoColor);
}

void BulbView::SetZoom(int zoom) {
    m_zoom = std::clamp(zoom, 0, kMostZoom);
    m_smallestSide = 0.5;
    m_isWhole = false;
    PlaceScrollBars();
}

void BulbView::ShowWhole() {
    if (!HasSign()) return;
    const QSizeF room = maximumViewportSize();
    const double side = std::min(room.width() / m_image.width(), room.height() / m_image.height());
    // SetZoom resets the side and the flag, so both are set after it. A room of 800 by 600 for 128
    // by 64 bulbs gives a side of 6.25 and the zoom 6; for 2000 by 500 bulbs it gives 0.4, which
    // is zoom 0 with that side.
    SetZoom(static_cast<int>(side));
    m_smallestSide = std::min(side, 0.5);
    m_isWhole = true;
    PlaceScrollBars();
}

void BulbView::SetZoom(int zoom, QPoint still) {
    // The place is taken in bulbs, with fractions, before the zoom changes. Scrolled by 100, place
    // 50 at 2 pixels a bulb is bulb 75; at 4 pixels the scroll must be 75 * 4 - 50 = 250. The bars
    // can take that once SetZoom has given them their new range, and they limit it to that.
    const QPointF bulb = QPointF(still - Origin()) / SideOfBulb();
    SetZoom(zoom);
    const QPointF scrolled = bulb * SideOfBulb() - still;
    horizontalScrollBar()->setValue(qRound(scrolled.x()));
    verticalScrollBar()->setValue(qRound(scrolled.y()));
}

void BulbView::SetGrid(bool hasGrid, const QColor& color) {
    m_hasGrid = hasGrid;
    m_gridColor = color;
    viewport()->update();
}

void BulbView::SetSurroundings(const QColor& color) {
    m_surroundings = color;
    viewport()->update();
}

// Whole pixels, whatever the scaling of the screen, so that all bulbs are squares of the same size.
int BulbView::PixelsOfBulb() const {
    // Zoom 2 on a screen scaled by 1.25 gives 2.5, rounded to 3 pixels; SideOfBulb then returns 3
    // / 1.25 = 2.4.
    return std::max(1, qRound(m_zoom * devicePixelRatioF()));
}

double BulbView::SideOfBulb() const {
    return m_zoom ? PixelsOfBulb() / devicePixelRatioF() : m_smallestSide;
}

QPoint BulbView::BulbAt(QPoint place) const {
    const QPointF bulb = QPointF(place - Origin()) / SideOfBulb();
    // Without a sign the upper limits are held at 0 rather than -1, which clamp could not take,
    // and the answer is bulb 0, 0.
    return {std::clamp(qFloor(bulb.x()), 0, std::max(0, m_image.width() - 1)),
            std::clamp(qFloor(bulb.y()), 0, std::max(0, m_image.height() - 1))};
}

QRect BulbView::PlaceOf(const QRect& bulbs) const {
    const double side = SideOfBulb();
    // Rounded outwards, so that a repaint takes in pixels that a bulb covers in part.
    return QRectF(QPointF(bulbs.topLeft()) * side, QSizeF(bulbs.size()) * side).toAlignedRect().translated(Origin());
}

QSize BulbView::PictureSize() const {
    const auto scaled = [&](int bulbs) {
        const double size = bulbs * SideOfBulb();
        // Rounding up a picture that was fitted to the view could make it a pixel too large and
        // bring up a scroll bar.
        return m_isWhole ? qFloor(size) : qCeil(size);
    };
    return {scaled(m_image.width()), scaled(m_image.height())};
}

QImage BulbView::Picture() const {
    // QImage shares its pixels until one side writes, so a later Show does not alter what the
    // caller holds.
    return m_image;
}

// --- Size

void BulbView::FitWindow(Fit fit, QSize least) {
    QWidget* top = this;
    while (!top->isWindow() && !qobject_cast<QMdiSubWindow*>(top)) top = top->parentWidget();
    const auto* inner = qobject_cast<QMdiSubWindow*>(top);
    if (top->isMaximized() || top->isFullScreen() || (inner && inner->isMinimized())) return;
    // Layout changes that are still waiting would falsify the sizes measured next.
    if (top->layout()) top->layout()->activate();
    const QSize around = top->size() - size();  // of the window, without the view
    QSize wanted = PictureSize() + around;
    QSize room = inner ? inner->mdiArea()->viewport()->size()
                       : top->screen()->availableSize() - (top->frameSize() - top->size());
    // A window 300 wide, where `least` makes 400, may grow to 400 if the picture needs it; one of
    // 800 stays within 800.
    if (fit == Fit::ShrinkOnly) room = room.boundedTo(top->size().expandedTo(least + around));
    const int bar = style()->pixelMetric(QStyle::PM_ScrollBarExtent, nullptr, this);
    const bool isTooWide = wanted.width() > room.width(), isTooHigh = wanted.height() > room.height();
    if (isTooWide) wanted.rheight() += bar;
    if (isTooHigh) wanted.rwidth() += bar;
    top->resize(wanted.boundedTo(room));
    if (!inner) return platform::BringOnScreen(*top);
    top->move(std::clamp(top->x(), 0, room.width() - top->width()),
              std::clamp(top->y(), 0, room.height() - top->height()));
}

void BulbView::PlaceScrollBars() {
    const QSize picture = PictureSize(), room = maximumViewportSize();
    const int bar = style()->pixelMetric(QStyle::PM_ScrollBarExtent, nullptr, this);
    QSize seen = room;
    // The second round is for a bar that calls for the other. With a room of 100 by 100, a bar of
    // 15 and a picture of 90 by 120, the first round leaves 85 by 100; now 90 is too wide and both
    // bars come.
    for (int i = 0; i < 2; ++i)  // each bar takes room from the other side
        seen = room - QSize(picture.height() > seen.height() ? bar : 0, picture.width() > seen.width() ? bar : 0);
    const auto place = [this](QScrollBar* scroll, int whole, int part) {
        scroll->setRange(0, std::max(0, whole - part));
        scroll->setPageStep(std::max(1, part));
        // Zoom 3 gives 21 pixels, which is seven bulbs. The maximum keeps zoom 0 from dividing by
        // zero.
        scroll->setSingleStep((kScrollStep + m_zoom - 1) / std::max(1, m_zoom) * std::max(1, m_zoom));
    };
    place(horizontalScrollBar(), picture.width(), seen.width());
    place(verticalScrollBar(), picture.height(), seen.height());
    viewport()->update();
}

void BulbView::resizeEvent(QResizeEvent* event) {
    QAbstractScrollArea::resizeEvent(event);
    if (m_isWhole) ShowWhole();
    PlaceScrollBars();
}

void BulbView::scrollContentsBy(int, int) {
    viewport()->update();
}

// --- Drawing

QPoint BulbView::Origin() const {
    // A picture smaller than the viewport is centred: 300 in 400 starts at 50. A larger one has no
    // spare room, and the scroll values move it.
    const QSize spare = (viewport()->size() - PictureSize()).expandedTo({0, 0}) / 2;
    return QPoint(spare.width(), spare.height()) - QPoint(horizontalScrollBar()->value(), verticalScrollBar()->value());
}

void BulbView::paintEvent(QPaintEvent* event) {
    QPainter painter(viewport());
    const QRect picture(Origin(), PictureSize());
    const QRect seen = event->rect() & picture;
    const QColor surroundings = m_surroundings.isValid() ? m_surroundings : palette().color(QPalette::Window);
    // The picture's outermost pixels are filled as well, since PictureSize may round up and whole
    // bulbs can end short of it. What is painted next covers the rest of them.
    for (const QRect& part : QRegion(event->rect()) - picture.adjusted(1, 1, -1, -1))
        painter.fillRect(part, surroundings);
    if (seen.isEmpty()) return;

    if (!m_text.isEmpty()) {
        painter.fillRect(picture, Qt::white);
        painter.setPen(Qt::black);
        painter.drawText(picture.adjusted(3, 3, 0, 0), Qt::AlignLeft | Qt::AlignTop, m_text);
        return;
    }
    if (m_zoom == 0) {
        painter.drawImage(picture, m_isWhole
                                       ? m_image.scaled(picture.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                                       : m_image);
        return;
    }
    // From here on in pixels of the screen, from the picture's corner; only the bulbs that are seen, and whole ones.
    const QTransform toScreen = painter.deviceTransform();
    const QPoint corner = toScreen.map(QPointF(picture.topLeft())).toPoint();
    const QRect part = toScreen.mapRect(QRectF(seen)).toAlignedRect().translated(-corner);
    // This cancels the screen's scaling, so that one unit is one pixel and the picture's corner is
    // 0, 0.
    painter.setWorldTransform(QTransform::fromTranslate(corner.x(), corner.y()) * toScreen.inverted());
    const int side = PixelsOfBulb();
    const QRect bulbs =
        QRect(QPoint(part.left() / side, part.top() / side),  // the quotient of a QPoint would be rounded
              QPoint(part.right() / side, part.bottom() / side)) &
        m_image.rect();
    const QRect place(bulbs.topLeft() * side, bulbs.size() * side);
    painter.drawImage(place, m_image, bulbs);
    if (!m_hasGrid || m_zoom < kLeastGridZoom) return;
    const int line = std::max(1, static_cast<int>(devicePixelRatioF()));
    // A line takes the last pixels of a bulb's own square, at 3, 7 and 11 for a side of 4, so
    // bulbs keep their places with and without the grid.
    for (int x = place.left() + side - line; x <= place.right(); x += side)
        painter.fillRect(x, place.top(), line, place.height(), m_gridColor);
    for (int y = place.top() + side - line; y <= place.bottom(); y += side)
        painter.fillRect(place.left(), y, place.width(), line, m_gridColor);
}

QImage ToImage(const platform::Bitmap& picture) {
    if (picture.IsEmpty()) return {};
    QImage image(picture.Width(), picture.Height(), QImage::Format_RGB32);
    CopyTo(image, {0, 0}, picture);
    return image;
}
