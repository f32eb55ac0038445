// Every drawing tool in a row of its own: how people choose it, what the bars offer for it, and what it draws.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "apps/designer/drawing/edit_object.h"
#include "apps/designer/drawing/text_style.h"
#include "apps/designer/drawing/tool_numbers.h"

namespace designer {

// All that the bars and the keyboard say at the moment when a mouse button is pressed.
struct ToolOptions {
    uint32_t drawMode = 0;  // of the tool; its class tells what it means
    bool isLeftButton = true;
    bool isShiftHeld = false;
    bool isCtrlHeld = false;
    bool isQuadMode = false;
    BulbPattern foreground, background;
    BulbPattern erased;  // what erasers leave: the first colour of the palette
    TextStyle text;
    int outlineWidth = 1;  // of text
};

// Those that a tool shares with others of its kind. ToolChoice makes draw modes of them.
enum class OptionKind { None, Brushes, FillStyles, PasteStyles, LineWidths, ToolSizes, FillSizes };

struct ToolRow {
    uint32_t tool;
    int command;
    const char* text;  // in the menu
    const char* key;
    const char* barTip;
    const char* tip;   // in the status bar
    const char* icon;  // the shapes of a LineIcon
    OptionKind options;
    std::unique_ptr<CLxEditObj> (*begin)(const ToolOptions&);  // null for tools that do not draw by being dragged
};

std::span<const ToolRow> ToolRows();  // as they stand in the menu and on the bar
const ToolRow& RowOf(uint32_t tool);

// What the press of a mouse button begins, ready for ExtendTo from that bulb on. Null where the row has none.
std::unique_ptr<CLxEditObj> CreateEditObject(uint32_t tool, const ToolOptions& options, Point bulb);

}  // namespace designer
