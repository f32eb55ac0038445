/*
 * Draws a tracker over the bulb picture and turns mouse and keys into changes of the shared
 * placement. Each change is followed by m_changed, through which the owner updates its fields and
 * the picture. The tracker is built from the placement when needed; a copy lives on from press to
 * release.
 */
#include "apps/designer/fetch/fetch_preview.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <algorithm>

namespace designer {

CFetchPreviewWnd::CFetchPreviewWnd(FetchPlacement& placement, const SignSize& sign, std::function<void()> changed)
    : m_placement(placement), m_changed(std::move(changed)) {
    SetSign(sign.rows, sign.columns, sign.color);
    ShowWhole();
    // Moves must arrive without a button held, too, for the cursor to change over the area.
    viewport()->setMouseTracking(true);
    setFocusPolicy(Qt::StrongFocus);
}

QSize CFetchPreviewWnd::sizeHint() const {
    const QSize bulbs = Picture().size();
    // For 128 by 32 bulbs the side is 480 / 128 = 3, giving 384 by 96, then 384 by 120 at least,
    // and 400 by 136 with the margin. The inner maximum prevents division by zero for an empty
    // picture.
    const int side = std::clamp(480 / std::max(bulbs.width(), 1), 1, 8);
    return (bulbs * side).expandedTo({320, 120}).boundedTo({640, 400}) + QSize(16, 16);
}

// The rectangle stays in bulbs and the scale turns it into pixels, so mouse places need Origin()
// taken off but no division here.
platform::RectTracker CFetchPreviewWnd::Tracker() const {
    const BulbRect& area = m_placement.Area();
    platform::RectTracker tracker;
    tracker.rect = QRect(area.left, area.top, area.Width(), area.Height());
    tracker.scale = SideOfBulb();
    tracker.hasHandles = m_placement.stretches;
    tracker.step = m_placement.Step();
    return tracker;
}

void CFetchPreviewWnd::paintEvent(QPaintEvent* event) {
    BulbView::paintEvent(event);
    QPainter painter(viewport());
    painter.translate(Origin());
    Tracker().Draw(painter);
}

void CFetchPreviewWnd::mousePressEvent(QMouseEvent* event) {
    // The drag goes on with this copy, so rounding in the placement does not feed back into it. A
    // press beside the area clears m_isHeld.
    m_tracker = Tracker();
    const QPointF place = event->position() - Origin();
    m_isHeld = event->button() == Qt::LeftButton && m_tracker.GripAt(place) != platform::RectTracker::Nothing;
    if (m_isHeld) m_tracker.Press(place);
}

void CFetchPreviewWnd::mouseMoveEvent(QMouseEvent* event) {
    const QPointF place = event->position() - Origin();
    if (m_isHeld && event->buttons() & Qt::LeftButton) {
        m_tracker.Drag(place);
        const QRect& drawn = m_tracker.rect;
        // The far edges are summed from the sizes because QRect::right() and bottom() lie one less
        // than that.
        m_placement.Pull({drawn.left(), drawn.top(), drawn.left() + drawn.width(), drawn.top() + drawn.height()});
        m_changed();
    }
    // Built anew, since the placement may have rounded or limited what was dragged.
    const platform::RectTracker tracker = Tracker();
    const bool isOver = tracker.GripAt(place) != platform::RectTracker::Nothing;
    viewport()->setCursor(isOver ? tracker.Cursor(place) : QCursor());
}

void CFetchPreviewWnd::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_M)
        m_placement.stretches = !m_placement.stretches;
    else if (!m_placement.Key(event->key(), event->modifiers()))
        return QAbstractScrollArea::keyPressEvent(event);
    m_changed();
}

}  // namespace designer
