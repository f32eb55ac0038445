/*
 * Lets text be typed into the picture and dragged about with the mouse. A press on the live text
 * takes hold of it, and a press elsewhere sets the caret and begins a new stroke there; a key
 * typed without a text begins one at the caret, too. Keys go through TypeInto, which turns them
 * into calls on the text. The view remembers where the next text begins, and PaintOver draws the
 * frame and the caret over the picture and also runs the blinking.
 */
#include "apps/designer/tools/text_tool.h"

#include <QGuiApplication>
#include <QStyleHints>
#include <algorithm>
#include <string>

#include "apps/designer/drawing/text_edit.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/view/frame_view.h"
#include "platform/window/qt_text.h"
#include "platform/window/rect_tracker.h"

namespace designer {

// Returns whether the key was used; one that was not is left to the caller.
bool TypeInto(CLxTextEdit& text, const QKeyEvent& key) {
    const bool hasCtrl = key.modifiers() & Qt::ControlModifier, hasAlt = key.modifiers() & Qt::AltModifier;
    // Takes the second method if Ctrl is held and the first if not, and is true in either case.
    const auto go = [&](auto plain, auto withCtrl) { return (text.*(hasCtrl ? withCtrl : plain))(), true; };
    using Text = CLxTextEdit;
    if (hasAlt) return false;
    switch (key.key()) {
        case Qt::Key_Left:
            return go(&Text::CaretLeft, &Text::CaretPrevWord);
        case Qt::Key_Right:
            return go(&Text::CaretRight, &Text::CaretNextWord);
        default:
            break;
    }
    if (hasCtrl) return false;
    switch (key.key()) {
        case Qt::Key_Up:
            return text.CaretLineUp(), true;
        case Qt::Key_Down:
            return text.CaretLineDown(), true;
        case Qt::Key_Home:
            return text.CaretLineStart(), true;
        case Qt::Key_End:
            return text.CaretLineEnd(), true;
        case Qt::Key_Insert:
            return text.ToggleInsertMode(), true;
        case Qt::Key_Backspace:
            return text.DeleteBack(), true;
        case Qt::Key_Delete: {
            // Delete is a step to the right and then a Backspace. At the end of the text the caret
            // can't move, and without the comparison the letter before it would be lost.
            const size_t caret = text.GetCaret();
            text.CaretRight();
            if (text.GetCaret() != caret) text.DeleteBack();
            return true;
        }
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return text.InsertChar('\n'), true;
        case Qt::Key_Tab:
            return text.InsertChar('\t'), true;
        default:
            break;
    }
    const std::string typed = platform::FromQt(key.text());
    // All or nothing: if one character is lost on the way to the code page and back, none is
    // inserted. Bytes above 127 may be negative as char, and are letters, so only those from 0 up
    // are tested as control characters.
    const bool isText = !typed.empty() && platform::ToQt(typed) == key.text() &&  // the code page has it all
                        std::ranges::none_of(typed, [](char c) { return (c >= 0 && c < ' ') || c == 127; });
    if (isText) std::ranges::for_each(typed, [&](char character) { text.InsertChar(character); });
    return isText;
}

TextTool::TextTool(CLxeditView& view)
    : ViewPart(view), m_blinking([this] {
          m_isCaretLit = !m_isCaretLit;
          m_view.viewport()->update(CaretPlace());
      }) {}

CLxTextEdit* TextTool::Text() const {
    return m_view.LiveAs<CLxTextEdit>();
}

void TextTool::TextChanged() {
    m_view.Redraw();
}

// --- The caret

// Before the first letter it stands where the text will begin.
QRect TextTool::CaretPlace() const {
    if (m_view.Bench().tools.tool != kToolText) return {};
    BulbRect caret{m_view.Caret().x(), m_view.Caret().y(), 0, 0};
    // The live text knows its caret. Without one the font chosen for the next text gives the
    // height, and where nothing can be drawn the place stays empty.
    if (const CLxTextEdit* text = m_view.ActiveText())
        caret = text->Caret();
    else if (m_view.CanDraw())
        caret.bottom =
            caret.top + platform::Font(m_view.Bench().text.font, platform::Faces::Installed).Metrics().height;
    else
        return {};
    QRect place = m_view.PlaceOf({caret.left, caret.top, 1, caret.Height()});
    // Two pixels of the screen, however large a bulb is shown.
    place.setWidth(2);
    return place;
}

void TextTool::PaintOver(QPainter& painter) {
    const QRect caret = CaretPlace();
    const bool hasCaret = !caret.isEmpty() && m_view.hasFocus();
    // The flash time covers on and off together, so each lasts half of it: 1000 ms give 500. Zero
    // or less means that the caret doesn't blink.
    const int flash = QGuiApplication::styleHints()->cursorFlashTime() / 2;
    // The timer is started and stopped while painting, where it is known whether the caret can be
    // seen.
    if (!hasCaret || flash <= 0)
        m_blinking.Stop();
    else if (!m_blinking.Runs())
        m_blinking.Start(flash);
    if (const CLxTextEdit* text = Text(); text && !text->IsEmpty()) {
        platform::RectTracker frame;
        frame.rect = QRectOf(text->GetBounds());
        frame.scale = m_view.SideOfBulb();
        frame.hasHandles = false;
        painter.save();
        painter.translate(m_view.Origin());
        frame.Draw(painter);
        painter.restore();
    }
    // The dark phase counts only while the timer runs; a caret that doesn't blink is drawn
    // steadily.
    if (!hasCaret || (!m_isCaretLit && m_blinking.Runs())) return;
    painter.save();
    painter.setCompositionMode(QPainter::RasterOp_SourceXorDestination);  // seen on every colour
    painter.fillRect(caret, Qt::white);
    painter.restore();
}

// --- The pointer

bool TextTool::Press(const PointerPlace& place) {
    const bool isLeft = place.button == Qt::LeftButton;
    if (m_view.Bench().tools.tool != kToolText || !m_view.CanDraw() || (!isLeft && place.button != Qt::RightButton))
        return false;
    m_pressed = place.bulb;
    m_isMoving = false;
    const CLxTextEdit* text = Text();
    const BulbRect bounds = text ? text->GetBounds() : BulbRect{};
    // One bulb around the text still counts as part of it. An empty text can't be gripped, so a
    // press begins anew.
    if (text && !text->IsEmpty() && bounds.Grown(1).Contains(place.bulb.x(), place.bulb.y())) {
        // How far from its start the text was gripped. Gripped at (12, 5) with its start at (10,
        // 4), this is (2, 1); with the pointer at (20, 9), Move then puts the start at (18, 8).
        m_grip = place.bulb - QPointOf(text->GetStartPoint());
        return true;
    }
    m_view.SetCaret(place.bulb);
    m_view.BeginStroke(place.bulb, {isLeft, false, false});
    // A new text follows the pointer with its very start, and counts as moving at once, so that
    // Release doesn't take the press for a click into it.
    m_grip = {};
    m_isMoving = true;
    return true;
}

void TextTool::Move(const PointerPlace& place) {
    CLxTextEdit* text = Text();
    // Once moved it stays so, even if the pointer comes back to the bulb where it was pressed.
    m_isMoving |= place.bulb != m_pressed;
    if (!text || !m_isMoving) return;
    text->StartAt(PointOf(place.bulb - m_grip));
    m_view.Redraw();
}

// A click into the text puts the caret there.
void TextTool::Release(const PointerPlace& place) {
    m_view.EndStroke();
    CLxTextEdit* text = Text();
    if (!text) return;
    if (!m_isMoving) text->CaretTo(PointOf(place.bulb));
    // The view keeps the start of the text and not the caret within it, as this is where a next
    // text would begin.
    m_view.SetCaret(QPointOf(text->GetStartPoint()));
    m_view.TextChanged();
}

// --- Keys

bool TextTool::Key(const QKeyEvent& key) {
    if (m_view.Bench().tools.tool != kToolText) return false;
    const bool isReturn = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    // Handled before TypeInto, which refuses Enter with Ctrl.
    if (isReturn && key.modifiers() & Qt::ControlModifier && Text()) return BeginNextLine(), true;
    CLxTextEdit* text = m_view.ActiveText();
    if (!text && m_view.CanDraw() && !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier)) &&
        !key.text().isEmpty()) {
        // Keys without characters, such as Shift or the arrows, begin no text. After the click the
        // pointer has to be fetched again, as the text is new.
        m_view.Click(m_view.Caret());
        text = Text();
    }
    if (!text || !TypeInto(*text, key)) return false;
    m_isCaretLit = true;
    m_blinking.Stop();  // and again from the next picture on
    m_view.TextChanged();
    return true;
}

// The text stands in the middle of its row, and another one begins below it.
void TextTool::BeginNextLine() {
    // Taken before FinishEdit, after which the text may no longer be live. The move is sideways
    // only, so the bottom still holds for the next line.
    const BulbRect bounds = Text()->GetBounds(), frame = WholeOf(m_view.Sequence().Layout());
    // In a frame 80 wide, a text of 30 begins at 25. One of 100 begins at -10 and sticks out
    // equally on both sides.
    Text()->StartAt({(frame.Width() - bounds.Width()) / 2, Text()->GetStartPoint().y});
    m_view.Redraw();
    m_view.FinishEdit();
    m_view.SetCaret({0, bounds.bottom});
}

}  // namespace designer
