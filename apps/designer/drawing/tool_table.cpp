/*
 * Holds the table of drawing tools and turns a tool's number and the state of a mouse press into
 * an edit. CreateEditObject finds the row, lets its begin function make the object with what that
 * class alone needs, then gives it the settings that edits share and starts it at the bulb. A new
 * tool needs a number, a row and, if it draws by dragging, a begin function.
 */
#include "apps/designer/drawing/tool_table.h"

#include <algorithm>

#include "apps/designer/drawing/fill_edit.h"
#include "apps/designer/drawing/shapes.h"
#include "apps/designer/drawing/strokes.h"
#include "apps/designer/drawing/text_edit.h"
#include "apps/designer/drawing/tool_numbers.h"

namespace designer {
namespace {

using Begun = std::unique_ptr<CLxEditObj>;

// For edits whose shared settings are enough. The unused parameter gives it the signature that
// ToolRow::begin asks for.
template <class Edit>
Begun Begin(const ToolOptions&) {
    return std::make_unique<Edit>();
}

Begun BeginBrush(const ToolOptions&) {
    return std::make_unique<CLxBrushEdit>(kToolBrush);
}

Begun BeginEraser(const ToolOptions& options) {
    auto eraser = std::make_unique<CLxBrushEdit>(kToolErase);
    eraser->SetForegroundColor(options.foreground);
    // A left press without Shift turns channel mode off; the right button or Shift turns it on.
    // The foreground colour set above is kept apart from the patterns, which CreateEditObject sets
    // to the erased colour.
    eraser->SetChannelMode(!options.isLeftButton || options.isShiftHeld);
    return eraser;
}

Begun BeginFill(const ToolOptions& options) {
    auto fill = std::make_unique<CLxFillEdit>();
    // The button chooses the colour here, since this edit takes a single one. Shift makes it
    // replace all, besides the constraint that CreateEditObject sets from the same key.
    fill->SetForegroundColor(options.isLeftButton ? options.foreground : options.background);
    fill->SetReplaceAll(options.isShiftHeld);
    return fill;
}

// Text gets both colours and the side, where BeginFill picks one colour by the button. Style and
// outline are options that the shared settings do not cover.
Begun BeginText(const ToolOptions& options) {
    auto text = std::make_unique<CLxTextEdit>(options.foreground.Layout().color);
    text->SetColorSide(options.isLeftButton);
    text->SetStyle(options.text);
    text->SetForegroundColor(options.foreground);
    text->SetBackgroundColor(options.background);
    text->SetOutlineSize(options.outlineWidth);
    return text;
}

// The order is that of the menu and the bar, not of the numbers: Block, with 16, stands second.
// The letter behind each & is used once in this table, so a new row should take a free one.
constexpr ToolRow kRows[] = {
    {kToolMove, kMoveTool, "&Move", "Num+/", "Move (Keypad /)", "Look at the frame without drawing",
     "<path d='M4.5 2v11l3-2.5 2 4 2-1-2-4h4z'/>", OptionKind::PasteStyles, nullptr},
    {kToolBlock, kBlockTool, "&Block", "Ctrl+M", "Block (Ctrl+M)",
     "Select an area, to move or copy it and for commands on areas",
     "<path d='M2.5 2.5h11v11h-11z' stroke-dasharray='2 2'/>", OptionKind::PasteStyles, nullptr},
    {kToolText, kTextTool, "&Text", "Ctrl+T", "Text (Ctrl+T)", "Write", "<path d='M3.5 4.5v-2h9v2M8 2.5v11M6 13.5h4'/>",
     OptionKind::PasteStyles, BeginText},
    {kToolGetColor, kGetColorTool, "&Get Color", "Ctrl+K", "Get Color (Ctrl+K)", "Take a colour from the frame",
     "<path d='M2.5 13.5l1-3 6-6 2 2-6 6zM8.5 3.5l4 4M10 5l1.5-2a1.4 1.4 0 0 1 2 2l-2 1.5'/>", OptionKind::ToolSizes,
     nullptr},
    {kToolPencil, kPencilTool, "&Pencil", "Num++", "Pencil (Keypad +)", "Draw bulb by bulb",
     "<path d='M2.5 13.5l1-3.5 7.5-7.5 2.5 2.5-7.5 7.5zM9.5 4.5l2.5 2.5'/>", OptionKind::None, Begin<CLxPointEdit>},
    {kToolErase, kEraseTool, "&Erase", "Num+-", "Erase (Keypad -)",
     "Make bulbs dark; the right button takes out the foreground's colour",
     "<path d='M6 13.5l-3.5-3.5 7-7 4 4-6.5 6.5zM5.5 7l4 4M6 13.5h8'/>", OptionKind::ToolSizes, BeginEraser},
    {kToolLine, kLineTool, "Li&ne", "Ctrl+L", "Line Draw (Ctrl+L)", "Draw straight lines",
     "<path d='M2.5 13.5l11-11'/>", OptionKind::LineWidths, Begin<CLxLineEdit>},
    {kToolBezier, kBezierTool, "Be&zier Curve", "Ctrl+[", "Bezier Curve Draw (Ctrl+[)",
     "Draw curves by their four points", "<path d='M2.5 13.5c0-9 11-2 11-11'/>", OptionKind::LineWidths,
     Begin<CLxBezierEdit>},
    {kToolRectangle, kRectangleTool, "&Rectangle", "Ctrl+Q", "Rectangle Draw  (Ctrl+Q)", "Draw rectangles",
     "<path d='M2.5 4.5h11v8h-11z'/>", OptionKind::FillStyles, Begin<CLxFillRect>},
    {kToolEllipse, kEllipseTool, "Ellip&se", "Ctrl+I", "Ellipse Draw (Ctrl+I)", "Draw ellipses",
     "<ellipse cx='8' cy='8.5' rx='6' ry='4.5'/>", OptionKind::FillStyles, Begin<CLxEllipseEdit>},
    {kToolBrush, kBrushTool, "Brus&h", "Num+*", "Brush Draw (Keypad *)", "Draw with a brush",
     "<path d='M13.5 2.5l-6 6.5M6 8.5l2 2c0 3-3 3.5-5.5 3 1.5-1 .5-4 3.5-5z'/>", OptionKind::Brushes, BeginBrush},
    {kToolFill, kFillTool, "&Fill", "Ctrl+F", "Fill (Ctrl+F)", "Fill what has one colour",
     "<path d='M7.5 2.5l5.5 5.5-5 5-5.5-5.5zM2.5 7.5h10M14 10.5q1.5 2 0 3q-1.5-1 0-3'/>", OptionKind::FillSizes,
     BeginFill},
};

}  // namespace

std::span<const ToolRow> ToolRows() {
    return kRows;
}

// The number must have a row, as the result of the search is used unchecked. Paste, area fill,
// shadow and rotation are numbers of edits that have none.
const ToolRow& RowOf(uint32_t tool) {
    return *std::ranges::find(kRows, tool, &ToolRow::tool);
}

std::unique_ptr<CLxEditObj> CreateEditObject(uint32_t tool, const ToolOptions& options, Point bulb) {
    const ToolRow& row = RowOf(tool);
    // Move, Block and Get Color have no begin function, so callers must expect null for them.
    if (!row.begin) return nullptr;
    std::unique_ptr<CLxEditObj> edit = row.begin(options);
    const bool erases = tool == kToolErase;
    edit->SetColorSide(options.isLeftButton);
    // An eraser leaves the same colour on both sides, whichever button is pressed.
    edit->SetForegroundPattern(erases ? options.erased : options.foreground);
    edit->SetBackgroundPattern(erases ? options.erased : options.background);
    edit->SetDrawMode(options.drawMode);
    edit->SetConstrain(options.isShiftHeld);
    edit->SetFromCentre(options.isCtrlHeld);
    edit->SetQuadMode(options.isQuadMode);
    // Starting comes last, so that the edit knows its colours, mode and keys when it gets its
    // first bulb.
    edit->StartAt(bulb);
    return edit;
}

}  // namespace designer
