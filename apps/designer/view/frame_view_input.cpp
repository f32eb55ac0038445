// What the pointer and the keys do over a frame. The parts of the view are asked first, then the tool in use.
#include <QGuiApplication>
#include <QMainWindow>
#include <QMenu>
#include <QMenuBar>
#include <QMouseEvent>
#include <QScrollBar>
#include <algorithm>
#include <utility>

#include "apps/designer/drawing/pick_color.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/view/frame_view.h"

namespace designer {

using namespace platform;

static constexpr int kScrollBorder = 10;  // pixels at the edge, where a dragging pointer scrolls

// No button counts as the left one. Follow relies on this while an edit collects points and the
// pointer moves with nothing held.
static PointerKeys KeysOf(Qt::MouseButton button, Qt::KeyboardModifiers keys) {
    return {button != Qt::RightButton, (keys & Qt::ShiftModifier) != 0, (keys & Qt::ControlModifier) != 0};
}

PointerPlace CLxeditView::PointerAt(QPoint place, Qt::MouseButton button, Qt::KeyboardModifiers keys) const {
    return {BulbAt(place), place, button, keys};
}

void CLxeditView::mousePressEvent(QMouseEvent* event) {
    const PointerPlace place = PointerAt(event->pos(), event->button(), event->modifiers());
    // When the button is the only one down, whatever is still noted as held must be out of date.
    if (event->buttons() == event->button()) ForgetPress();  // the end of the last one went to a dialog
    if (m_pressed || m_button != Qt::NoButton) return;
    // The parts are asked in order and the search stops at the first that takes the press; it then
    // gets the moves and the release through m_pressed.
    const auto taker = std::ranges::find_if(m_parts, [&](const auto& part) { return part->Press(place); });
    if (taker != m_parts.end()) return void(m_pressed = taker->get());
    const bool draws = event->button() == Qt::LeftButton || event->button() == Qt::RightButton;
    const uint32_t tool = m_bench.tools.tool;
    if (!draws || tool == kToolBlock || !Edits()) return;
    // This also sets m_bulb, from which PickColor reads, so it must come before BeginStroke.
    SetCaret(place.bulb);
    if (tool == kToolMove) return;
    m_button = event->button();
    BeginStroke(place.bulb, KeysOf(m_button, place.keys));
}

void CLxeditView::mouseMoveEvent(QMouseEvent* event) {
    const PointerPlace place = PointerAt(event->pos(), event->button(), event->modifiers());
    Follow(place);
    ShowCursor(place);
    constexpr int kScrollPeriod = 30;
    // In a viewport 300 pixels wide the inner part runs from x = 10 to 289, so a held pointer at
    // 290 starts the timer, and ScrollOn moves the bar from the same pixel on. A running timer is
    // not started again, or steady moves would keep putting off its next tick.
    const QRect inner = viewport()->rect().adjusted(kScrollBorder, kScrollBorder, -kScrollBorder, -kScrollBorder);
    if ((m_button == Qt::NoButton && !m_pressed) || inner.contains(event->pos()))
        m_scrolling.Stop();
    else if (!m_scrolling.Runs())
        m_scrolling.Start(kScrollPeriod);
}

bool CLxeditView::viewportEvent(QEvent* event) {
    if (event->type() == QEvent::Leave)
        for (const auto& part : m_parts) part->PointerAt({});
    return BulbView::viewportEvent(event);
}

void CLxeditView::Follow(const PointerPlace& place) {
    for (const auto& part : m_parts) part->PointerAt(place.bulb);
    // The new bulb is stored and compared in one step. A pressed part hears of moves within one
    // bulb, too, while a stroke goes on only when the bulb changes.
    const bool isSame = std::exchange(m_bulb, place.bulb) == place.bulb;
    if (m_pressed) m_pressed->Move(place);
    if (isSame) return;
    if (m_pressed) {
        // The part has done it all.
    } else if (m_button != Qt::NoButton || m_live.IsCollecting()) {
        ContinueStroke(place.bulb, KeysOf(m_button, place.keys));
    } else if (m_bench.tools.tool != kToolMove && Edits()) {
        MakePicture();  // now, so that the first stroke begins at once
    }
    m_bench.viewChanged();
}

void CLxeditView::ShowCursor(const PointerPlace& place) {
    std::optional<QCursor> cursor;
    // The first part with a cursor decides; those after it are not asked.
    for (const auto& part : m_parts)
        if (!cursor) cursor = part->Cursor(place);
    if (!cursor) cursor = CanDraw() ? m_toolCursor : QCursor();
    if (*cursor != viewport()->cursor()) viewport()->setCursor(*cursor);
}

// What lies beyond the border comes into sight while the pointer waits there.
void CLxeditView::ScrollOn() {
    if (m_doc.IsInUse()) return;
    const QPoint place = viewport()->mapFromGlobal(QCursor::pos());
    // Places outside the viewport count as well: at -40 the bar goes back a step, and the bar
    // itself stops at its ends.
    const auto scroll = [](QScrollBar& bar, int at, int size) {
        if (at < kScrollBorder) bar.setValue(bar.value() - bar.singleStep());
        if (at >= size - kScrollBorder) bar.setValue(bar.value() + bar.singleStep());
    };
    scroll(*horizontalScrollBar(), place.x(), viewport()->width());
    scroll(*verticalScrollBar(), place.y(), viewport()->height());
    // The picture has moved under a pointer that may be still, so no move event need come.
    // Following it here carries the stroke on to the bulbs that came into sight.
    Follow(PointerAt(place, m_button, QGuiApplication::keyboardModifiers()));
}

void CLxeditView::mouseReleaseEvent(QMouseEvent* event) {
    if (!event->buttons()) m_scrolling.Stop();
    // A part is released only when the last button is up: if left and right are down and left goes
    // first, it waits for right. m_pressed is empty before Release runs, so the part finds the
    // view free.
    if (ViewPart* pressed = event->buttons() ? nullptr : std::exchange(m_pressed, nullptr))
        return pressed->Release(PointerAt(event->pos(), event->button(), event->modifiers()));
    if (event->button() != m_button) return;
    m_button = Qt::NoButton;
    EndStroke();
}

// Neither the part nor the stroke is told; only the notes about the held button go.
void CLxeditView::ForgetPress() {
    m_pressed = nullptr;
    m_button = Qt::NoButton;
    m_scrolling.Stop();
}

// Windows inside others close with Ctrl+W, which lights white lamps here.
bool CLxeditView::event(QEvent* event) {
    if (event->type() != QEvent::ShortcutOverride ||
        static_cast<QKeyEvent*>(event)->keyCombination() != (Qt::CTRL | Qt::Key_W))
        return BulbView::event(event);
    // An accepted ShortcutOverride makes Qt deliver the keys as an ordinary key press instead of
    // running the shortcut.
    event->accept();
    return true;
}

void CLxeditView::keyPressEvent(QKeyEvent* event) {
    // Shift and Ctrl by themselves stop here, whether or not a stroke is under way, so the parts
    // never get them as keys.
    if (HeldKeysChanged(*event)) return;
    if (std::ranges::none_of(m_parts, [&](const auto& part) { return part->Key(*event); }))
        BulbView::keyPressEvent(event);
}

void CLxeditView::keyReleaseEvent(QKeyEvent* event) {
    if (!HeldKeysChanged(*event)) BulbView::keyReleaseEvent(event);
}

// Shift and Ctrl change what is being drawn at once.
bool CLxeditView::HeldKeysChanged(const QKeyEvent& key) {
    if (key.key() != Qt::Key_Shift && key.key() != Qt::Key_Control) return false;
    // The move is repeated at the same bulb with the new modifiers, which redraws the shape
    // without the pointer having moved.
    if (IsInStroke()) ContinueStroke(m_caret, KeysOf(m_button, key.modifiers()));
    return true;
}

// Letters that take several keys.
void CLxeditView::inputMethodEvent(QInputMethodEvent* event) {
    // Finished text goes the way of typed letters, as a key press with text but no key code. While
    // letters are still being composed the commit string is empty and nothing is sent.
    QKeyEvent typed(QEvent::KeyPress, 0, Qt::NoModifier, event->commitString());
    if (!event->commitString().isEmpty()) keyPressEvent(&typed);
}

void CLxeditView::focusInEvent(QFocusEvent* event) {
    BulbView::focusInEvent(event);
    viewport()->update();  // the caret
}

void CLxeditView::focusOutEvent(QFocusEvent* event) {
    BulbView::focusOutEvent(event);
    viewport()->update();
}

void CLxeditView::mouseDoubleClickEvent(QMouseEvent* event) {
    // Qt sends a double click in place of the second press, so unless points are being collected
    // it has to act as a press, or every other quick click would be lost.
    if (!m_live.IsCollecting()) return mousePressEvent(event);
    m_live.DoubleClick(*Edits(), PointOf(m_bulb));
    m_doc.Drawn(m_frame);
}

void CLxeditView::contextMenuEvent(QContextMenuEvent* event) {
    const auto* main = qobject_cast<QMainWindow*>(window());
    const uint32_t tool = m_bench.tools.tool;
    // With the drawing tools the right button draws, so the menu is kept for Move, Block and
    // frames that take no edits.
    if (!main || m_pressed || (tool != kToolMove && tool != kToolBlock && Edits())) return;
    QMenu menu;
    // The actions still belong to the menu bar; this menu only borrows them and can go at the end
    // of the call.
    menu.addActions(main->menuBar()->actions());
    menu.exec(event->globalPos());
}

void CLxeditView::PickColor(bool isLeft) {
    // The size is in the upper 16 bits of the option: 0x00030001 gives 3.
    const int size = static_cast<int>(m_bench.tools.GetToolOption() >> 16);
    m_bench.palette.SetColor(isLeft ? kForeground : kBackground,
                             designer::PickColor(BulbsWithText(), PointOf(m_bulb), size));
}

void CLxeditView::wheelEvent(QWheelEvent* event) {
    if (!(event->modifiers() & Qt::ControlModifier)) return BulbView::wheelEvent(event);
    // One event is one step, whatever its size: 120 and 240 both zoom in by 1. A purely sideways
    // turn gives 0 and does nothing.
    if (const int way = event->angleDelta().y())
        Zoom(BulbView::Zoom() + (way > 0 ? 1 : -1), event->position().toPoint());
}

}  // namespace designer
