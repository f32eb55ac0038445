/*
 * Makes the edit that belongs to a tool and prepares it for the pointer. Create picks the class
 * and hands over what only that class takes; CreateEditObject then gives the settings that edits
 * have in common and puts the edit on the pressed bulb. The colour side has to be known before the
 * patterns arrive, because edits choose by it which pattern they keep.
 */
#include "apps/designer/drawing/create_edit.h"

#include "apps/designer/drawing/fill_edit.h"
#include "apps/designer/drawing/shapes.h"
#include "apps/designer/drawing/strokes.h"
#include "apps/designer/drawing/text_edit.h"

namespace designer {
namespace {

std::unique_ptr<CLxEditObj> Create(uint32_t tool, const ToolOptions& options) {
    // For the fill and the text, which get a colour here, before CreateEditObject has set any
    // side.
    const BulbPattern& color = options.isLeftButton ? options.foreground : options.background;
    switch (tool) {
        case kToolPencil:
            return std::make_unique<CLxPointEdit>();
        case kToolErase: {
            auto eraser = std::make_unique<CLxBrushEdit>(kToolErase);
            eraser->SetForegroundColor(options.foreground);
            // The right button, or Shift with either button, makes the eraser take out the
            // foreground's colour instead of painting.
            eraser->SetChannelMode(!options.isLeftButton || options.isShiftHeld);
            return eraser;
        }
        case kToolLine:
            return std::make_unique<CLxLineEdit>();
        case kToolBezier:
            return std::make_unique<CLxBezierEdit>();
        case kToolBrush:
            return std::make_unique<CLxBrushEdit>(kToolBrush);
        case kToolFill: {
            auto fill = std::make_unique<CLxFillEdit>();
            fill->SetForegroundColor(color);
            fill->SetReplaceAll(options.isShiftHeld);
            return fill;
        }
        case kToolText: {
            auto text = std::make_unique<CLxTextEdit>(color.Layout().color);
            // The text gets its side here already, since its colours follow within this case.
            text->SetColorSide(options.isLeftButton);
            text->SetFont(options.font);
            text->SetJustification(options.justification);
            text->SetSpacing(options.charSpacing, options.lineSpacing, options.wordSpacing, 1);
            text->SetForegroundColor(options.foreground);
            text->SetBackgroundColor(options.background);
            text->SetOutlineSize(options.outlineWidth);
            return text;
        }
        case kToolRectangle:
        case kToolAreaFill:
            return std::make_unique<CLxFillRect>(tool);
        case kToolEllipse:
            return std::make_unique<CLxEllipseEdit>();
        default:
            return nullptr;
    }
}

}  // namespace

// The caller owns the result. A tool that Create does not know gives null before any setting is
// touched.
std::unique_ptr<CLxEditObj> CreateEditObject(uint32_t tool, const ToolOptions& options, Point bulb) {
    std::unique_ptr<CLxEditObj> edit = Create(tool, options);
    if (!edit) return nullptr;
    // Both patterns become the erased one, so that either button leaves the same colour.
    const bool erases = tool == kToolErase || tool == kToolAreaFill;
    // true becomes 1 and false 0, the two sides that OnePatternEdit and TwoPatternEdit compare
    // with. Set after the patterns, a right button would have left the foreground in place, as the
    // side begins as 1.
    edit->SetColorSide(options.isLeftButton);
    edit->SetForegroundPattern(erases ? options.erased : options.foreground);
    edit->SetBackgroundPattern(erases ? options.erased : options.background);
    edit->SetDrawMode(options.drawMode);
    edit->SetConstrain(options.isShiftHeld);
    edit->SetFromCentre(options.isCtrlHeld);
    edit->SetQuadMode(options.isQuadMode);
    edit->StartAt(bulb);
    return edit;
}

}  // namespace designer
