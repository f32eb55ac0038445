/*
 * Turns presses, moves and releases of the pointer into one drawing step on a frame. The step
 * under way is m_edit, which is rendered into the frame's picture again after each change, until
 * Commit hands it to the frame or Discard reverts the picture. Some shapes stay open after the
 * release, so that their handles can be dragged; the next press beside the handles commits them.
 * The functions that return bool tell whether something was committed.
 */
#include "apps/designer/live_edit.h"

#include <utility>

#include "apps/designer/drawing/fill_edit.h"
#include "apps/designer/drawing/shapes.h"
#include "apps/designer/drawing/strokes.h"

namespace designer {
namespace {

// Applied at the press and again at each move, so a key that goes down or up during a drag counts
// at once.
void SetKeys(CLxEditObj& edit, PointerKeys keys) {
    edit.SetConstrain(keys.hasShift);
    edit.SetFromCentre(keys.hasCtrl);
}

}  // namespace

void LiveEdit::Style(CLxEditObj& edit) const {
    // An eraser paints what is dark, and takes out what the foreground has.
    const bool isEraser = edit.Number() == kToolErase;
    edit.SetForegroundPattern(isEraser ? m_palette.Slot(0) : m_palette.Color(kForeground));
    edit.SetBackgroundPattern(isEraser ? m_palette.Slot(0) : m_palette.Color(kBackground));
    edit.SetForegroundColor(m_palette.Color(isEraser || m_isLeft ? kForeground : kBackground));
    // The tool may have changed while an older shape is still open. The option belongs to the new
    // tool then, and the shape keeps its own.
    if (edit.Number() == m_tools.tool) edit.SetDrawMode(m_tools.GetToolOption());
}

// Gives null for a tool that has no step of this kind. Style reads m_isLeft, so Press has to set
// that before it calls this.
std::unique_ptr<CLxEditObj> LiveEdit::Make(PointerKeys keys) const {
    std::unique_ptr<CLxEditObj> edit;
    switch (m_tools.tool) {
        case kToolPencil:
            edit = std::make_unique<CLxPointEdit>();
            break;
        case kToolErase: {
            auto eraser = std::make_unique<CLxBrushEdit>(kToolErase);
            // The right button or Shift turns the channel mode on; the plain left button leaves it
            // off.
            eraser->SetChannelMode(!keys.isLeft || keys.hasShift);
            edit = std::move(eraser);
            break;
        }
        case kToolLine:
            edit = std::make_unique<CLxLineEdit>();
            break;
        case kToolBezier:
            edit = std::make_unique<CLxBezierEdit>();
            break;
        case kToolBrush:
            edit = std::make_unique<CLxBrushEdit>(kToolBrush);
            break;
        case kToolFill: {
            auto fill = std::make_unique<CLxFillEdit>();
            fill->SetReplaceAll(keys.hasShift);
            edit = std::move(fill);
            break;
        }
        case kToolRectangle:
            edit = std::make_unique<CLxFillRect>();
            break;
        case kToolEllipse:
            edit = std::make_unique<CLxEllipseEdit>();
            break;
        default:
            return nullptr;
    }
    edit->SetColorSide(keys.isLeft);
    Style(*edit);
    return edit;
}

bool LiveEdit::IsCollecting() const {
    const auto* curve = dynamic_cast<const CLxBezierEdit*>(m_edit.get());
    return curve && curve->IsCollecting();
}

bool LiveEdit::Press(FrameEdits& frame, Point bulb, PointerKeys keys) {
    if (IsCollecting()) {
        // While a curve collects points, just the button that began it counts. With the other one
        // m_isDragging is false, and Release does nothing.
        m_isDragging = keys.isLeft == m_isLeft;
        return false;
    }
    m_isDragging = true;
    m_hasHandle = m_edit && m_edit->SelectHandle(bulb);
    if (m_hasHandle) return false;
    // Commit clears m_isDragging, which is why it is set once more below.
    const bool hasCommitted = Commit(frame);
    m_isLeft = keys.isLeft;
    m_edit = Make(keys);
    m_isDragging = m_edit != nullptr;
    if (!m_edit) return hasCommitted;
    SetKeys(*m_edit, keys);
    m_edit->StartAt(bulb);
    // Start and end on the same bulb, so that a click without a move has something to show.
    m_edit->ExtendTo(bulb);
    m_edit->Render(frame.Picture());
    return hasCommitted;
}

void LiveEdit::Move(FrameEdits& frame, Point bulb, PointerKeys keys) {
    if (!m_edit || (!m_isDragging && !IsCollecting())) return;
    if (m_edit->Number() == kToolFill) return;  // it goes by where the button went down
    SetKeys(*m_edit, keys);
    m_hasHandle || IsCollecting() ? m_edit->MovePointer(bulb) : m_edit->ExtendTo(bulb);
    m_edit->Render(frame.Picture());
}

bool LiveEdit::Release(FrameEdits& frame, Point bulb) {
    if (!std::exchange(m_isDragging, false) || !m_edit) return false;
    if (std::exchange(m_hasHandle, false)) return false;
    // False means that the shape is complete and needs no handles; it is committed at once.
    if (!m_edit->Release(bulb)) return Commit(frame);
    m_edit->Render(frame.Picture());
    return false;
}

void LiveEdit::DoubleClick(FrameEdits& frame, Point bulb) {
    auto* curve = dynamic_cast<CLxBezierEdit*>(m_edit.get());
    if (curve && curve->FinishAt(bulb)) curve->Render(frame.Picture());
}

bool LiveEdit::Commit(FrameEdits& frame) {
    m_isDragging = m_hasHandle = false;
    // The frame becomes the owner, and m_edit is null afterwards whatever the frame answers.
    return m_edit && frame.Commit(std::exchange(m_edit, nullptr));
}

void LiveEdit::Discard(FrameEdits& frame) {
    m_isDragging = m_hasHandle = false;
    // Without an open step the picture is left alone.
    if (std::exchange(m_edit, nullptr)) frame.Picture().Revert();
}

void LiveEdit::Restyle(FrameEdits& frame) {
    if (!m_edit) return;
    Style(*m_edit);
    m_edit->Render(frame.Picture());
}

}  // namespace designer
