/*
 * Takes one edit from the press of a button until it is part of the frame or dropped. Press makes
 * it, Move feeds it, and Release either commits it or leaves it live with its handles. A curve
 * that still collects points lives through several presses. Each way of starting another edit
 * commits the live one first, so there is at most one, and it is drawn over a picture that holds
 * those before it.
 */
#include "apps/designer/view/live_edit.h"

#include <utility>

#include "apps/designer/drawing/block_edit.h"
#include "apps/designer/drawing/shapes.h"
#include "apps/designer/drawing/strokes.h"
#include "apps/designer/drawing/text_edit.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/drawing/tool_table.h"

namespace designer {

// The edit gets the colours and options as they are at this moment; later choices reach it through
// Take. May give null, which Press allows for.
std::unique_ptr<CLxEditObj> LiveEdit::Make(Point bulb, PointerKeys keys) const {
    ToolOptions options;
    options.drawMode = m_bench.tools.GetToolOption();
    options.isLeftButton = keys.isLeft;
    options.isShiftHeld = keys.hasShift;
    options.isCtrlHeld = keys.hasCtrl;
    options.isQuadMode = m_isInQuadMode;
    options.foreground = m_bench.palette.Color(kForeground);
    options.background = m_bench.palette.Color(kBackground);
    options.erased = m_bench.palette.Slot(0);
    options.text = m_bench.text;
    options.outlineWidth = m_bench.settings.outlineWidth;
    return CreateEditObject(m_bench.tools.tool, options, bulb);
}

bool LiveEdit::IsCollecting() const {
    const auto* curve = dynamic_cast<const CLxBezierEdit*>(m_edit.get());
    return curve && curve->IsCollecting();
}

void LiveEdit::Press(FrameEdits& frame, Point bulb, PointerKeys keys) {
    // A curve waiting for points takes this press itself, provided it is the button that began it.
    if (IsCollecting()) return void(m_isDragging = keys.isLeft == m_isLeft);
    m_isDragging = true;
    m_hasHandle = m_edit && m_edit->SelectHandle(bulb);
    if (m_hasHandle) return;
    // Asked before Commit, which leaves no live edit to ask.
    const bool endsShape = As<BoxEdit>();
    Commit(frame);
    m_isLeft = keys.isLeft;
    m_edit = Make(bulb, keys);
    m_isDragging = m_edit != nullptr;
    if (!m_edit || endsShape) return;  // the next one begins when the pointer moves
    m_edit->ExtendTo(bulb);
    m_edit->Render(frame.Picture());
}

void LiveEdit::Move(FrameEdits& frame, Point bulb, PointerKeys keys) {
    if (!m_edit || (!m_isDragging && !IsCollecting())) return;
    if (m_edit->Number() == kToolFill) return;  // it goes by where the button went down
    // Set again at each move, so Shift pressed or let go in mid-stroke takes effect at once, as do
    // the two below.
    if (auto* eraser = As<CLxBrushEdit>()) eraser->SetChannelMode(!m_isLeft || keys.hasShift);
    m_edit->SetConstrain(keys.hasShift);
    m_edit->SetFromCentre(keys.hasCtrl);
    // A pulled handle or a waiting curve point follows the pointer; otherwise the end of the
    // stroke does.
    m_hasHandle || IsCollecting() ? m_edit->MovePointer(bulb) : m_edit->ExtendTo(bulb);
    m_edit->Render(frame.Picture());
}

void LiveEdit::Release(FrameEdits& frame, Point bulb) {
    if (!std::exchange(m_isDragging, false) || !m_edit) return;
    // Letting go of a handle leaves the edit live, to be pulled again.
    if (std::exchange(m_hasHandle, false)) return;
    // A box without extent has nothing to pull, so it is not kept live. Otherwise the edit's own
    // Release says whether it stays.
    const bool isClick = As<BoxEdit>() && m_edit->IsEmpty();
    if (isClick || !m_edit->Release(bulb)) return Commit(frame);
    m_edit->Render(frame.Picture());
}

void LiveEdit::DoubleClick(FrameEdits& frame, Point bulb) {
    auto* curve = dynamic_cast<CLxBezierEdit*>(m_edit.get());
    if (curve && curve->FinishAt(bulb)) curve->Render(frame.Picture());
}

// The edit must not be null. Committing also ends a drag that was under way.
void LiveEdit::Begin(FrameEdits& frame, std::unique_ptr<CLxEditObj> edit) {
    Commit(frame);
    m_edit = std::move(edit);
    m_edit->SetQuadMode(m_isInQuadMode);
}

void LiveEdit::SetQuadMode(bool isOn) {
    m_isInQuadMode = isOn;
    if (m_edit) m_edit->SetQuadMode(isOn);
}

void LiveEdit::Commit(FrameEdits& frame) {
    m_isDragging = m_hasHandle = false;
    // The edit is given away before the frame gets it. What was undone is forgotten just when the
    // frame reports that it took something.
    if (m_edit && frame.Commit(std::exchange(m_edit, nullptr))) undone.Clear();
}

void LiveEdit::Discard(FrameEdits& frame) {
    m_isDragging = m_hasHandle = false;
    // The picture is reverted only if an edit was there, and what was undone can still be redone.
    if (std::exchange(m_edit, nullptr)) frame.Picture().Revert();
}

void TakeChoice(CLxEditObj& edit, Choice what, const Workbench& bench) {
    const BulbPattern &foreground = bench.palette.Color(kForeground), &background = bench.palette.Color(kBackground);
    const int outline = bench.settings.outlineWidth;
    const bool hasColors = edit.Number() != kToolErase;  // that leaves the palette's first one
    auto* text = dynamic_cast<CLxTextEdit*>(&edit);
    switch (what) {
        case Choice::Foreground:
            if (!hasColors) return;
            edit.SetForegroundPattern(foreground);
            edit.SetShadowColor(foreground);
            // A text keeps a colour of its own beside the pattern, so it is told as well.
            if (text) text->SetForegroundColor(foreground);
            return;
        case Choice::Background:
            if (!hasColors) return;
            edit.SetBackgroundPattern(background);
            edit.SetBackgroundColor(background);
            return;
        case Choice::Option:
            // The option belongs to the tool in use, so an edit made by another tool keeps its
            // own.
            if (edit.Number() == bench.tools.tool) edit.SetDrawMode(bench.tools.GetToolOption());
            return;
        case Choice::Outline:
            if (auto* block = dynamic_cast<CLxMoveRect*>(&edit)) block->SetOutlineWidth(outline);
            if (text) text->SetOutlineSize(outline);
            return;
        case Choice::Palette:
            return;
    }
}

}  // namespace designer
