/*
 * Shows the picture of a CaptureChoice with the outline of its area, and turns mouse and keys into
 * new areas. Input goes to the choice through SetArea; its Changed signal leads back to Follow,
 * which asks for a new image and a repaint. Scale and Origin tie pixels of the picture to places
 * in the viewport, and drawing, scrolling and the mouse all go through them. Scaling is handed to
 * m_work, and paintEvent draws the last image that came back, so the scroll bars must be placed
 * before MakePicture reads the visible part.
 */
#include "libs/commondlg/pictures/source_view.h"

#include <QPainter>
#include <QScrollBar>
#include <QtMath>
#include <algorithm>
#include <cmath>
#include <mutex>

#include "libs/commondlg/arrow_step.h"
#include "platform/picture/transform.h"
#include "platform/window/pictures.h"
#include "platform/window/rect_tracker.h"
#include "platform/window/standard_commands.h"

using platform::Bitmap;
using platform::Point;
using platform::Rect;

namespace {

constexpr double kMostScale = 8;

}  // namespace

// The part that is seen, as large as on the screen: what takes long with a large picture.
struct SourceView::Scaled {
    std::mutex lock;
    // Holding the picture keeps its address from being used again, so comparing pointers is enough
    // to tell another picture.
    std::shared_ptr<const Bitmap> picture;
    Rect part;
    QSize size;
    Bitmap bitmap;

    QImage Make(const std::shared_ptr<const Bitmap>& of, const Rect& seen, QSize wanted, const PictureLevels& levels) {
        // Calls from different threads share the bitmap kept here, so one must end before the next
        // compares or replaces it.
        const std::lock_guard guard(lock);
        const bool isSamePart = seen.x == part.x && seen.y == part.y && seen.width == part.width &&
                                seen.height == part.height && wanted == size;
        // Levels are not part of this test: a change of brightness alone reuses the scaled bitmap
        // and skips the slow step.
        if (picture != of || !isSamePart) {
            bitmap = platform::ResizePart(*of, seen, wanted.width(), wanted.height());
            if (bitmap.Bits() != 24) bitmap = platform::ToDepth(bitmap, 24);
            picture = of;
            part = seen;
            size = wanted;
        }
        // A copy, because the kept bitmap must stay unadjusted. Otherwise each change of the
        // levels would come on top of the last.
        Bitmap adjusted = bitmap;
        Adjust(adjusted, levels);
        return platform::ToQt(adjusted);
    }
};

SourceView::SourceView(CaptureChoice& choice, QWidget* parent)
    : QAbstractScrollArea(parent), m_choice(choice), m_scaled(std::make_shared<Scaled>()) {
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::StrongFocus);
    // Without tracking, Qt reports moves only while a button is down, and the cursor would not
    // change when the pointer just passes over the area.
    viewport()->setMouseTracking(true);
    viewport()->setBackgroundRole(QPalette::Window);
    connect(&choice, &CaptureChoice::Changed, this, [this] { Follow(); });
    Follow();
}

// Runs on every change of the choice, also when only the area or the levels are new. Zoom and
// scroll place are reset only for a picture of another size; one of the same size keeps them, and
// the old image stays until the new one is made.
void SourceView::Follow() {
    const auto& picture = m_choice.Picture();
    if (picture != m_picture) {
        const bool isAsLarge =
            picture && m_picture && picture->Width() == m_picture->Width() && picture->Height() == m_picture->Height();
        m_picture = picture;
        if (!isAsLarge) {  // not the next one of a film
            // An image of the old picture would be drawn at a part that means something else in
            // the new one.
            m_shown = {};
            m_zoom = 0;
            PlaceScrollBars();
        }
    }
    MakePicture();
    viewport()->update();
}

// --- Size and place

double SourceView::Scale() const {
    if (!m_picture) return 1;
    // The room as if there were no scroll bars. With the real viewport, the scale would change
    // when a bar appears, and that could make the bar go again.
    const QSizeF room = maximumViewportSize();
    const double whole = std::min(room.width() / m_picture->Width(), room.height() / m_picture->Height());
    // Each zoom step doubles the scale at which the whole picture fits. For 400 by 300 in a room
    // of 800 by 450, that is min(2, 1.5) = 1.5, then 3, 6, and 8 instead of 12. A small picture
    // can reach the limit without any zoom.
    return std::min(std::ldexp(whole, m_zoom), kMostScale);
}

bool SourceView::CanZoomIn() const {
    return m_picture && Scale() < kMostScale;
}

void SourceView::AddZoom(platform::Commands& commands) {
    using platform::EnabledIf;
    commands.Add({
        {platform::kZoomIn, "", "", "Zoom In", [this] { SetZoom(m_zoom + 1); },
         EnabledIf([this] { return CanZoomIn(); })},
        {platform::kZoomOut, "", "", "Zoom Out", [this] { SetZoom(m_zoom - 1); },
         EnabledIf([this] { return m_zoom > 0; })},
    });
}

// The area stays in sight.
void SourceView::SetZoom(int zoom) {
    m_zoom = zoom;
    // The ranges must fit the new scale first, since a scroll bar cuts a value to its range.
    PlaceScrollBars();
    const Rect area = RectOf(m_choice.Settings().area, m_choice.Bounds());
    const QPointF middle = QPointF(area.x + area.width / 2.0, area.y + area.height / 2.0) * Scale();
    // Puts the middle of the area in the middle of the viewport. An area from 160, 80 wide, has
    // its middle at 200; at scale 3 that is 600, and a viewport of 780 scrolls to 600 - 390 = 210.
    horizontalScrollBar()->setValue(qRound(middle.x()) - viewport()->width() / 2);
    verticalScrollBar()->setValue(qRound(middle.y()) - viewport()->height() / 2);
    // Needed even though scrolling makes a picture too: when both bars keep their values,
    // scrollContentsBy is not called.
    MakePicture();
    viewport()->update();
}

QSize SourceView::PictureSize() const {
    return m_picture ? QSize(qFloor(m_picture->Width() * Scale()), qFloor(m_picture->Height() * Scale())) : QSize(0, 0);
}

void SourceView::PlaceScrollBars() {
    const QSize picture = PictureSize(), room = maximumViewportSize();
    const auto place = [](QScrollBar* bar, int whole, int part) {
        // An empty range, when the picture fits, lets Qt hide the bar.
        bar->setRange(0, std::max(0, whole - part));
        bar->setPageStep(std::max(1, part));
        bar->setSingleStep(std::max(1, part / 10));
    };
    const bool isWide = picture.width() > room.width(), isHigh = picture.height() > room.height();
    // A bar on one side takes room from the other direction, so the visible part is smaller by its
    // thickness.
    place(horizontalScrollBar(), picture.width(),
          room.width() - (isHigh ? verticalScrollBar()->sizeHint().width() : 0));
    place(verticalScrollBar(), picture.height(),
          room.height() - (isWide ? horizontalScrollBar()->sizeHint().height() : 0));
}

// Where the corner of the picture lies in the viewport. A smaller picture is centred: 600 by 450
// in 800 by 450 starts at (100, 0). For a larger one the spare room is cut to 0, and the scroll
// values move the corner to the left and up.
QPoint SourceView::Origin() const {
    const QSize spare = (viewport()->size() - PictureSize()).expandedTo({0, 0}) / 2;
    return QPoint(spare.width(), spare.height()) - QPoint(horizontalScrollBar()->value(), verticalScrollBar()->value());
}

QRectF SourceView::PlaceOf(const Rect& part) const {
    const double scale = Scale();
    return QRectF(part.x * scale, part.y * scale, part.width * scale, part.height * scale).translated(Origin());
}

QPoint SourceView::PlaceOf(Point pixel) const {
    return PlaceOf(Rect{pixel.x, pixel.y, 0, 0}).topLeft().toPoint();
}

Point SourceView::PixelAt(QPointF place) const {
    const QPointF pixel = (place - Origin()) / Scale();
    // Rounds down, not towards zero, so a place just left of the picture gives -1 and not pixel 0.
    // The result can lie outside the picture; MakePicture clamps it.
    return {qFloor(pixel.x()), qFloor(pixel.y())};
}

void SourceView::resizeEvent(QResizeEvent* event) {
    QAbstractScrollArea::resizeEvent(event);
    PlaceScrollBars();
    MakePicture();
}

void SourceView::scrollContentsBy(int, int) {
    // Until the new image is there, the old one is drawn at its moved place.
    MakePicture();
    viewport()->update();
}

// --- Drawing

void SourceView::MakePicture() {
    if (!m_picture) return;
    const Point first = PixelAt({0, 0}), last = PixelAt({double(viewport()->width()), double(viewport()->height())});
    // The viewport can reach past the picture. With the corner at 100, scale 1.5 and a viewport of
    // 800, the first pixel is -67 and becomes 0, and the end, 466 + 1, becomes 400. The part is at
    // least one pixel wide and high.
    Rect part{std::clamp(first.x, 0, m_picture->Width() - 1), std::clamp(first.y, 0, m_picture->Height() - 1)};
    part.width = std::clamp(last.x + 1, part.x + 1, m_picture->Width()) - part.x;
    part.height = std::clamp(last.y + 1, part.y + 1, m_picture->Height()) - part.y;
    // Counted in pixels of the device: a part that takes 600 by 450 is made as 1200 by 900 at a
    // ratio of 2.
    const QSizeF size = PlaceOf(part).size() * devicePixelRatioF();
    const QSize pixels(std::max(1, qRound(size.width())), std::max(1, qRound(size.height())));
    // Holds copies and shared pointers and does not touch the view, so the work does not depend on
    // members that change meanwhile.
    const auto make = [=, scaled = m_scaled, picture = m_picture, levels = m_choice.Settings().levels] {
        return scaled->Make(picture, part, pixels, levels);
    };
    m_work.Ask(make, [this, part, picture = m_picture](const QImage& made) {
        // An image of a picture that has since been replaced is dropped, as its part belongs to
        // the old one.
        if (picture != m_picture) return;
        m_shown = made;
        m_shownPart = part;
        viewport()->update();
    });
}

void SourceView::paintEvent(QPaintEvent*) {
    QPainter painter(viewport());
    if (!m_picture) return;
    // Placed by the part it was made for, with the present scale, so an image from before a zoom
    // is stretched until its successor comes.
    painter.drawImage(PlaceOf(m_shownPart), m_shown);
    const Rect area = RectOf(m_choice.Settings().area, m_choice.Bounds());
    platform::RectTracker outline;
    outline.rect = QRect(area.x, area.y, area.width, area.height);
    outline.scale = Scale();
    outline.hasHandles = false;
    // Only now, because PlaceOf has already added the origin for the image. The outline counts
    // from the corner of the picture.
    painter.translate(Origin());
    outline.Draw(painter);
}

// --- Mouse and keys

void SourceView::ShowCursor(QPointF place) {
    const bool isInside = IsWithin(RectOf(m_choice.Settings().area, m_choice.Bounds()), PixelAt(place));
    viewport()->setCursor(isInside ? Qt::SizeAllCursor : Qt::CrossCursor);
}

void SourceView::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton || !m_picture) return;
    // The drag gets the area as it is at the press, with the pixel under the pointer; each later
    // move asks it for the area up to there.
    m_drag.emplace(m_choice.Settings().area, m_choice.Bounds(), PixelAt(event->position()));
}

void SourceView::mouseMoveEvent(QMouseEvent* event) {
    if (!m_picture) return;
    if (m_drag) return m_choice.SetArea(m_drag->End(PixelAt(event->position())));
    ShowCursor(event->position());
}

void SourceView::mouseReleaseEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    m_drag.reset();
    if (m_picture) ShowCursor(event->position());
}

void SourceView::keyPressEvent(QKeyEvent* event) {
    const QPoint step = GetArrowKeyStep(*event);
    // Other keys keep what they do in a scroll area. Arrow keys do not get there, so they change
    // the area and never scroll.
    if (step.isNull()) return QAbstractScrollArea::keyPressEvent(event);
    if (!m_picture) return;
    const auto change = event->modifiers() & Qt::ShiftModifier ? Grown : Moved;
    m_choice.SetArea(change(m_choice.Settings().area, step.x(), step.y(), m_choice.Bounds()));
}
