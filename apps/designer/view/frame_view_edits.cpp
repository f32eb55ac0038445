// What is drawn on the frame on show: by the tool in use, by its parts and by commands.
#include <algorithm>
#include <utility>

#include "apps/designer/drawing/block_edit.h"
#include "apps/designer/drawing/footprint.h"
#include "apps/designer/drawing/text_edit.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/drawing/tool_table.h"
#include "apps/designer/view/frame_view.h"
#include "apps/designer/view/tool_cursor.h"
#include "platform/window/icons.h"

namespace designer {

using namespace platform;

// QRect::right() and bottom() are the last column and row inside the picture, so in one 80 bulbs
// wide x = 95 becomes 79 and x = -3 becomes 0. CurrentBulb() moves along with the caret.
void CLxeditView::SetCaret(QPoint bulb) {
    const QRect frame = Picture().rect();
    m_caret = m_bulb = {std::clamp(bulb.x(), 0, frame.right()), std::clamp(bulb.y(), 0, frame.bottom())};
    viewport()->update();  // a part may mark it
    m_bench.viewChanged();
}

// One edit at a time can be under the pointer of a frame.
void CLxeditView::TakeTurn() {
    // The hint goes out before the picture is made, so that an edit finished in answer to it is
    // already in the frame this view goes on to draw on.
    m_doc.UpdateAllViews(this, CLxeditDoc::kFinishEdits);
    MakePicture();
}

// Until something is drawn on it, it looks as the frame does.
void CLxeditView::MakePicture() {
    // There is no check for null here: Begin, Apply and Follow ask Edits() before they come this
    // way.
    Edits()->Picture();
    Edits()->WasShown();
}

// Picking a colour takes no turn and presses nothing in m_live, so it leaves other views' edits
// alone.
void CLxeditView::BeginStroke(QPoint bulb, PointerKeys keys) {
    if (m_bench.tools.tool == kToolGetColor) return PickColor(keys.isLeft);
    TakeTurn();
    // The caret keeps the last bulb of the stroke. EndStroke releases there, and HeldKeysChanged
    // repeats the move there.
    m_caret = bulb;
    m_live.Press(*Edits(), PointOf(bulb), keys);
    m_doc.Drawn(m_frame);
}

void CLxeditView::ContinueStroke(QPoint bulb, PointerKeys keys) {
    if (m_bench.tools.tool == kToolGetColor) return PickColor(keys.isLeft);
    m_caret = bulb;
    m_live.Move(*Edits(), PointOf(bulb), keys);
    m_doc.Drawn(m_frame);
}

void CLxeditView::EndStroke() {
    if (!Edits() || !m_live.IsDragging()) return;
    // A stroke begun at (2, 3) and continued to (9, 3) is released at (9, 3), as no place is
    // passed for the end.
    m_live.Release(*Edits(), PointOf(m_caret));
    m_doc.Drawn(m_frame);
}

void CLxeditView::Click(QPoint bulb, PointerKeys keys) {
    BeginStroke(bulb, keys);
    EndStroke();
}

void CLxeditView::Begin(std::unique_ptr<CLxEditObj> edit) {
    // The edit is owned by this call, so on a frame that takes no edits it is destroyed on return.
    if (!Edits()) return;
    TakeTurn();
    m_live.Begin(*Edits(), std::move(edit));
    Redraw();
}

void CLxeditView::BeginBlock(std::unique_ptr<CLxMoveRect> block) {
    // Mode and outline have to be set before Begin, which takes the block away and draws it at
    // once.
    block->SetDrawMode(m_bench.tools.GetToolOption());
    block->SetOutlineWidth(m_bench.settings.outlineWidth);
    Begin(std::move(block));
}

void CLxeditView::Redraw() {
    m_live.Redraw(*Edits());
    // A redraw that changed no bulb is not reported to the document. The viewport is painted all
    // the same, since handles are not part of the picture.
    if (!Edits()->Picture().Changed().IsEmpty()) m_doc.Drawn(m_frame);
    viewport()->update();
}

// --- The text

CLxTextEdit* CLxeditView::ActiveText() const {
    for (const auto& part : m_parts)
        if (CLxTextEdit* text = part->Text()) return text;
    return nullptr;
}

void CLxeditView::TextChanged() {
    const auto part = std::ranges::find_if(m_parts, [](const auto& each) { return each->Text(); });
    if (part == m_parts.end()) return;
    (*part)->TextChanged();
    // Read after the part has dealt with the change, so that the view scrolls to where the caret
    // is now.
    const BulbRect caret = (*part)->Text()->Caret();
    ScrollTo({caret.left, caret.top, 1, caret.Height()});
    m_bench.viewChanged();
}

void CLxeditView::TakeTextStyle() {
    CLxTextEdit* text = ActiveText();
    if (!text) return viewport()->update();
    text->SetStyle(m_bench.text);
    TextChanged();
}

// --- Edits

void CLxeditView::FinishEdit() {
    // Cleared even without an edit: the release of a button still held then no longer matches in
    // mouseReleaseEvent and ends no stroke.
    m_button = Qt::NoButton;
    if (!Edits() || !m_live.HasEdit()) return;
    viewport()->update();
    m_live.Commit(*Edits());
    if (!Edits()->Picture().Changed().IsEmpty()) m_doc.Drawn(m_frame);  // or what was only begun would stay in sight
}

// What is typed next goes on where the text ended.
void CLxeditView::PauseEdit() {
    // The place is read before FinishEdit ends the text. An empty text leaves the caret alone.
    if (const auto* text = LiveAs<CLxTextEdit>(); text && !text->IsEmpty()) {
        const BulbRect caret = text->Caret();
        SetCaret({caret.left, caret.top});
    }
    FinishEdit();
}

void CLxeditView::DiscardEdit() {
    if (!Edits() || !m_live.HasEdit()) return;
    m_live.Discard(*Edits());
    m_doc.Drawn(m_frame);
    viewport()->update();
}

void CLxeditView::Apply(std::unique_ptr<CLxEditObj> edit) {
    // Read before the block is given up. Without a block it stays empty, so that Select at the end
    // selects nothing; Area() alone would have given the whole frame.
    const BulbRect selected = m_live.As<CLxMoveRect>() ? Area() : BulbRect{};
    if (!Edits() || Area().IsEmpty()) return;
    TakeTurn();
    m_live.Begin(*Edits(), std::move(edit));
    FinishEdit();
    Select(selected);
}

BulbRect CLxeditView::Area() const {
    const BulbRect whole = WholeOf(m_doc.Layout());
    const auto* block = m_live.As<CLxMoveRect>();
    // A block that reaches over the edge counts only with what lies inside the frame.
    return block ? Common(block->Selection(), whole) : whole;
}

void CLxeditView::Select(const BulbRect& area) {
    // This comes before the check for an empty area, which is how an empty one ends the present
    // selection.
    FinishEdit();
    if (area.IsEmpty()) return;
    auto block = std::make_unique<CLxMoveRect>();
    block->LiftBlock(IsInQuadMode() ? area.Even() : area);
    BeginBlock(std::move(block));
}

void CLxeditView::SetQuadMode(bool isOn) {
    m_live.SetQuadMode(isOn);
    const auto* block = m_live.As<CLxMoveRect>();
    // The mode is already set in m_live, where Select looks it up, so the same area comes back
    // widened by Even().
    if (block && block->IsEmpty()) return Select(Area());  // whole squares from now on
    if (m_live.HasEdit()) Redraw();
}

void CLxeditView::ToolChanged() {
    PauseEdit();
    for (const auto& part : m_parts) part->ToolChanged();
    setAttribute(Qt::WA_InputMethodEnabled, m_bench.tools.tool == kToolText);
    const uint32_t tool = m_bench.tools.tool;
    m_toolCursor = tool == kToolMove ? QCursor()
                   : tool == kToolText
                       ? QCursor(Qt::IBeamCursor)
                       : ToolCursor(LineIcon(RowOf(tool).icon), devicePixelRatioF(), !HasFootprint(tool));
    // A tool can change without a move of the pointer, so its place is asked for here instead of
    // taken from an event.
    ShowCursor(PointerAt(viewport()->mapFromGlobal(QCursor::pos()), Qt::NoButton, {}));
    viewport()->update();
}

void CLxeditView::ChoiceChanged(Choice what) {
    for (const auto& part : m_parts) part->ChoiceChanged(what);
    if (!m_live.HasEdit()) return;
    m_live.Take(what);
    Redraw();
}

void CLxeditView::Undo() {
    if (m_live.As<CLxTextEdit>()) FinishEdit();  // so that Redo brings back what took long to type
    TakeTurn();
    // Asked before Discard, which would change the answer. An unfinished edit counts as a step of
    // its own: with a line half drawn over three finished edits, the first Undo drops the line and
    // the second takes back the third edit.
    const bool isUnfinished = m_live.HasChanges();
    m_live.Discard(*Edits());
    if (!isUnfinished) m_live.undone.Undo(*Edits());
    m_doc.Drawn(m_frame);
    viewport()->update();
}

void CLxeditView::Redo() {
    if (m_live.HasChanges()) return;
    TakeTurn();
    // What is left here has changed nothing, such as a mere selection, and makes way for the edit
    // that comes back.
    m_live.Discard(*Edits());
    m_live.undone.Redo(*Edits());
    m_doc.Drawn(m_frame);
    viewport()->update();
}

}  // namespace designer
