/*
 * Turns key presses into what a mouse would do to the view. Key offers a press to the colour keys
 * first, then to centring, block edges, letters and at last the walk of the caret, and the first
 * to take it ends the search. Walking ends in MoveTo, which sets the caret and lets the live
 * stroke, block or text follow. The live edit belongs to the view and is asked for anew where it
 * is needed, since finishing or discarding takes it away. The one thing remembered here is whether
 * keys are in use, which decides with the tool whether the caret is painted.
 */
#include "apps/designer/view/key_drawing.h"

#include <QGuiApplication>
#include <QScrollBar>
#include <algorithm>
#include <cstdlib>

#include "apps/designer/drawing/block_edit.h"
#include "apps/designer/drawing/shapes.h"
#include "apps/designer/drawing/strokes.h"
#include "apps/designer/drawing/text_edit.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/view/footprint.h"
#include "apps/designer/view/frame_view.h"

namespace designer {
namespace {

// The step of Tab, and that of the space bar when the font's width is 0.
constexpr int kTab = 8, kUsualFontWidth = 8;  // bulbs

// Keypad keys count as those beside the pad.
Qt::KeyboardModifiers HeldWith(const QKeyEvent& key) {
    // The keypad's own modifier is masked out. Left in, it would make DoLetter refuse Insert and
    // Delete from the pad.
    return key.modifiers() & (Qt::ShiftModifier | Qt::ControlModifier | Qt::AltModifier);
}

}  // namespace

uint32_t KeyDrawing::Tool() const {
    return m_view.Bench().tools.tool;
}

// Null unless the live edit is a block, so callers have to test it or select one first.
CLxMoveRect* KeyDrawing::Block() const {
    return m_view.LiveAs<CLxMoveRect>();
}

// The caret is seen where keys go on, or where a pasted block will lie.
void KeyDrawing::PaintOver(QPainter& painter) {
    // With the move tool the caret shows from the start, with others after the first key that was
    // taken.
    const bool isNeeded = m_isInUse || Tool() == kToolMove;
    if (!isNeeded || !m_view.hasFocus() || !m_view.CanDraw() || Tool() == kToolText || Block()) return;
    Footprint::Frame(painter, m_view, m_view.Caret());
}

bool KeyDrawing::Press(const PointerPlace&) {
    // Answers false, so the press still counts as not taken, and repaints just when keys had been
    // in use.
    if (std::exchange(m_isInUse, false)) m_view.viewport()->update();
    return false;
}

// Colour keys work even where nothing can be drawn, so they come before that test. With the block
// tool Ctrl and an arrow must reach MoveEdge before MoveByKey, which would move the caret instead.
// With the text tool MoveEdge and DoLetter are left out, so a plain D is not taken as a command.
bool KeyDrawing::Key(const QKeyEvent& key) {
    if (ChangeColors(key)) return true;
    if (!m_view.CanDraw()) return false;
    const bool isTaken = Centre(key) || (Tool() != kToolText && (MoveEdge(key) || DoLetter(key))) || MoveByKey(key);
    if (isTaken) m_isInUse = true, m_view.viewport()->update();
    return isTaken;
}

// --- The caret

void KeyDrawing::MoveTo(int row, int column) {
    const uint32_t tool = Tool();
    // With these four the walk draws nothing, though a live block or text still follows the caret
    // below.
    const bool draws = tool != kToolMove && tool != kToolBlock && tool != kToolFill && tool != kToolText;
    // Asked of the application, since a place is passed in and not the key event.
    const Qt::KeyboardModifiers held = QGuiApplication::keyboardModifiers();
    const PointerKeys keys{true, (held & Qt::ShiftModifier) != 0, (held & Qt::ControlModifier) != 0};
    // Begins before the caret moves, so the bulb it leaves is drawn too: with the pencil one step
    // right from column 20 lights 20 and 21.
    if (draws && !m_view.IsInStroke()) m_view.BeginStroke(m_view.Caret(), keys);
    // Callers may ask for a place beyond the frame, such as column 80 of 80. The caret is read
    // back from here on, so that stroke, block and text go by where it came to lie.
    m_view.SetCaret({column, row});
    m_view.ScrollTo({m_view.Caret(), QSize(1, 1)});
    if (draws) m_view.ContinueStroke(m_view.Caret(), keys);
    const Point caret = PointOf(m_view.Caret());
    // With Shift the caret walks on alone and the block stays.
    if (CLxMoveRect* block = Block(); block && !keys.hasShift) {
        block->StartAt(caret);
        m_view.Redraw();
    } else if (auto* text = m_view.LiveAs<CLxTextEdit>()) {
        text->StartAt(caret);
        m_view.Redraw();
    }
}

void KeyDrawing::ScrollBy(int lines, Qt::Orientation direction) {
    QScrollBar& bar = direction == Qt::Horizontal ? *m_view.horizontalScrollBar() : *m_view.verticalScrollBar();
    // QScrollBar keeps the value within its range, so the ends need no test.
    bar.setValue(bar.value() + lines * bar.singleStep());
}

bool KeyDrawing::MoveByKey(const QKeyEvent& key) {
    // Squares of four bulbs stay together in quad mode, and a step of one would end inside a
    // square.
    const int step = m_view.IsInQuadMode() ? 2 : 1;
    const int row = m_view.Caret().y(), column = m_view.Caret().x();
    const SLxBulbLayout& frame = m_view.Sequence().Layout();
    const int lastRow = static_cast<int>(frame.rows) - 1, lastColumn = static_cast<int>(frame.columns) - 1;
    const platform::FontRecord& font = m_view.Bench().settings.font;
    // The height may be negative and just its size counts: -13 and 13 both move 13 rows.
    const int letterHeight = std::abs(font.height), letterWidth = font.width ? font.width : kUsualFontWidth;

    const Qt::KeyboardModifiers held = HeldWith(key);
    // Together with Alt, Ctrl does not count: Ctrl+Alt+Left is a plain step.
    const bool hasCtrl = held & Qt::ControlModifier && !(held & Qt::AltModifier), hasShift = held & Qt::ShiftModifier;
    const auto go = [this](int toRow, int toColumn) { return MoveTo(toRow, toColumn), true; };
    // For arrows with Ctrl held. Shift then scrolls the view and leaves the caret where it is.
    const auto goOrScroll = [&](int lines, Qt::Orientation direction, int toRow, int toColumn) {
        hasShift ? ScrollBy(lines, direction) : MoveTo(toRow, toColumn);
        return true;
    };
    const bool isTyping = Tool() == kToolText;
    switch (key.key()) {
        case Qt::Key_Left:
            if (hasCtrl) return goOrScroll(-1, Qt::Horizontal, row, 0);
            return go(row, column - step);
        case Qt::Key_Right:
            if (hasCtrl) return goOrScroll(1, Qt::Horizontal, row, lastColumn);
            return go(row, column + step);
        case Qt::Key_Up:
            if (hasCtrl) return goOrScroll(-1, Qt::Vertical, row - letterHeight, column);
            return go(row - step, column);
        case Qt::Key_Down:
            if (hasCtrl) return goOrScroll(1, Qt::Vertical, row + letterHeight, column);
            return go(row + step, column);
        case Qt::Key_Home:  // with Ctrl from corner to corner
            if (!hasCtrl) return go(row - step, column - step);
            // Each press goes on from the corner that the last one reached. With 16 rows and 80
            // columns that is row 0, column 0, then (0, 79), (15, 79), (15, 0) and (0, 0) again.
            // From any other place it starts at (0, 0).
            if (row == 0 && column == 0) return go(0, lastColumn);
            if (row == 0 && column == lastColumn) return go(lastRow, lastColumn);
            if (row == lastRow && column == lastColumn) return go(lastRow, 0);
            return go(0, 0);
        case Qt::Key_End:
            return hasCtrl ? go(lastRow, lastColumn) : go(row + step, column - step);
        case Qt::Key_PageUp:
            return hasCtrl ? go(0, column) : go(row - step, column + step);
        case Qt::Key_PageDown:
            return hasCtrl ? go(lastRow, column) : go(row + step, column + step);
        case Qt::Key_Tab:
            // With the text tool this is false without a move, which leaves the key untaken; Space
            // and Enter do the same.
            return !isTyping && go(row, column + kTab);
        case Qt::Key_Backtab:
            return go(row, column - kTab);
        case Qt::Key_Space:
            return !isTyping && go(row, column + letterWidth);
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return !isTyping && go(row + letterHeight, 0);
        default:
            return false;
    }
}

// --- The block

// Ctrl moves an edge of the selection outwards, with Shift inwards. Without a selection one begins at the caret.
bool KeyDrawing::MoveEdge(const QKeyEvent& key) {
    const Qt::KeyboardModifiers held = HeldWith(key);
    if (Tool() != kToolBlock || !(held & Qt::ControlModifier) || held & Qt::AltModifier) return false;
    // Positive is outwards, and the left and top edges negate it. Ctrl+Shift+Left in quad mode
    // gives -2 here, so the left edge moves by 2 to the right.
    const int by = (m_view.IsInQuadMode() ? 2 : 1) * (held & Qt::ShiftModifier ? -1 : 1);
    const auto move = [&](void (CLxMoveRect::*edge)(int), int way) {
        const QPoint caret = m_view.Caret();
        // An edge needs a selection to belong to. At column 20, row 8 it begins as {20, 8, 21, 9},
        // and Ctrl+Right then makes it {20, 8, 22, 9}; right and bottom lie just outside.
        if (!Block()) m_view.Select({caret.x(), caret.y(), caret.x() + 1, caret.y() + 1});
        (Block()->*edge)(way);
        m_view.Redraw();
        m_view.SetCaret(QPointOf(Block()->GetCurrentPoint()));
        return true;
    };
    switch (key.key()) {
        case Qt::Key_Left:
            return move(&CLxMoveRect::MoveLeftEdge, -by);
        case Qt::Key_Right:
            return move(&CLxMoveRect::MoveRightEdge, by);
        case Qt::Key_Up:
            return move(&CLxMoveRect::MoveTopEdge, -by);
        case Qt::Key_Down:
            return move(&CLxMoveRect::MoveBottomEdge, by);
        default:
            return false;
    }
}

// Ctrl+J puts a block or a text in the middle of a row, with Shift in the middle of a column.
bool KeyDrawing::Centre(const QKeyEvent& key) {
    const Qt::KeyboardModifiers held = HeldWith(key);
    if (key.key() != Qt::Key_J || !(held & Qt::ControlModifier)) return false;
    CLxMoveRect* block = Block();
    auto* text = m_view.LiveAs<CLxTextEdit>();
    // With nothing to centre the key is not taken.
    if (!block && !text) return false;
    const BulbRect bounds = block ? block->Selection() : text->GetBounds(), frame = WholeOf(m_view.Sequence().Layout());
    const auto way = [this](int from, int room) {
        // Half of the free room, in quad mode rounded up to an even bulb, less the present place.
        // A block 5 wide at column 20 of 80 leaves 75: half is 37, so it moves by 17, in quad mode
        // to 38 and by 18.
        const int to = room / 2;
        return (m_view.IsInQuadMode() ? to + (to & 1) : to) - from;
    };
    const bool isVertical = held & Qt::ShiftModifier;
    const int right = isVertical ? 0 : way(bounds.left, frame.Width() - bounds.Width());
    const int down = isVertical ? way(bounds.top, frame.Height() - bounds.Height()) : 0;
    // A text's start point need not be the corner of its bounds, so it is shifted by the distance
    // instead of being set to the corner.
    if (block)
        block->MoveBlock(bounds.Moved(right, down));
    else
        text->StartAt({text->GetStartPoint().x + right, text->GetStartPoint().y + down});
    m_view.Redraw();
    m_view.SetCaret({bounds.left + right, bounds.top + down});
    return true;
}

// --- Letters

bool KeyDrawing::DoLetter(const QKeyEvent& key) {
    // Shift alone passes; with Ctrl or Alt a letter is none of these.
    if (HeldWith(key) & ~Qt::ShiftModifier) return false;
    switch (key.key()) {
        case Qt::Key_C:
            // Clicks as if Shift were held. With other tools C does nothing but still counts as
            // taken.
            if (Tool() == kToolFill && !m_view.IsInStroke()) m_view.Click(m_view.Caret(), {.hasShift = true});
            return true;
        case Qt::Key_D:
            return Restart(false), true;
        case Qt::Key_E:
            return Restart(true), true;
        case Qt::Key_Insert:
            return Plot(m_view.Bench().palette.Color(kForeground)), true;
        case Qt::Key_Delete:
            return DeleteAtCaret(), true;
        case Qt::Key_M:
            if (CLxMoveRect* block = Block()) block->ToggleResizeMode();
            return true;
        case Qt::Key_R:
            return m_view.DiscardEdit(), true;
        case Qt::Key_S:
            return SwapEnds(), true;
        default:
            return false;
    }
}

// What was drawn stays, and the next stroke begins at the caret. `erases` gives the shape that ends the dark colour.
void KeyDrawing::Restart(bool erases) {
    // A fill has no stroke to end, so D and E both click at the caret.
    if (Tool() == kToolFill) return m_view.Click(m_view.Caret());
    auto* edit = m_view.LiveAs<CLxEditObj>();
    if (!edit) return;
    // A line or box becomes its own eraser: both patterns take the palette's first colour before
    // FinishEdit hands the edit on. Other edits are finished as they are, so for them E does the
    // same as D.
    if (erases && (edit->Number() == kToolLine || m_view.LiveAs<BoxEdit>())) {
        edit->SetForegroundPattern(m_view.Bench().palette.Slot(0));
        edit->SetBackgroundPattern(m_view.Bench().palette.Slot(0));
        m_view.Redraw();
    }
    m_view.FinishEdit();
    const QPoint caret = m_view.Caret();
    if (Tool() == kToolBlock)
        m_view.Select({caret.x(), caret.y(), caret.x() + 1, caret.y() + 1});
    else
        m_view.BeginStroke(caret, {});
}

// An edit of its own that starts and ends on one bulb. DeleteAtCaret erases by plotting with slot
// 0.
void KeyDrawing::Plot(const BulbPattern& color) {
    auto dot = std::make_unique<CLxPointEdit>();
    dot->SetForegroundPattern(color);
    const Point caret = PointOf(m_view.Caret());
    dot->StartAt(caret);
    dot->ExtendTo(caret);
    m_view.Apply(std::move(dot));
}

void KeyDrawing::DeleteAtCaret() {
    // Without a live edit the bulb is erased. With one the edit is dropped and the move tool
    // chosen, so the next arrow does not begin another stroke.
    if (!m_view.LiveAs<CLxEditObj>()) return Plot(m_view.Bench().palette.Slot(0));
    m_view.DiscardEdit();
    m_view.Bench().ChooseTool(kToolMove);
}

// The caret goes to the other end of the line or shape, and a block's to its next corner.
void KeyDrawing::SwapEnds() {
    auto* edit = m_view.LiveAs<CLxEditObj>();
    if (!edit) return;
    // The current point is read after Replay, because the caret has to go to the end that is
    // current then.
    edit->Replay();
    const Point end = edit->GetCurrentPoint();
    m_view.Redraw();
    m_view.SetCaret(QPointOf(end));
}

// --- Colours and options

bool KeyDrawing::ChangeColors(const QKeyEvent& key) {
    Workbench& bench = m_view.Bench();
    const Qt::KeyboardModifiers held = HeldWith(key);
    const auto adjust = [&](uint8_t SLxBulbValue::*level) {
        // Refused without Ctrl, which lets a plain R go on to DoLetter and discard the edit.
        if (!(held & Qt::ControlModifier)) return false;
        // Alt picks the background and Shift counts down: Ctrl+Alt+Shift+G takes one from the
        // background's green.
        bench.palette.Adjust(held & Qt::AltModifier ? kBackground : kForeground, level,
                             held & Qt::ShiftModifier ? -1 : 1);
        return true;
    };
    switch (key.key()) {
        case Qt::Key_R:
            return adjust(&SLxBulbValue::red);
        case Qt::Key_G:
            return adjust(&SLxBulbValue::green);
        case Qt::Key_B:
            return adjust(&SLxBulbValue::blue);
        case Qt::Key_W:
            return adjust(&SLxBulbValue::white);
        case Qt::Key_F6:
            return bench.palette.SelectNext(kForeground, bench.showsOwnColors()), true;
        case Qt::Key_F7:
            return bench.palette.SelectNext(kBackground, bench.showsOwnColors()), true;
        case Qt::Key_F9:
            // At 0 no option is chosen, but F9 is taken all the same.
            if (const int next = bench.tools.NextOption(bench.palette.Format())) bench.chooseOption(next);
            return true;
        default:
            return false;
    }
}

}  // namespace designer
