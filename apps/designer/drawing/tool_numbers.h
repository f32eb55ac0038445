// The drawing tools by number. tool_table.h has the rest of them.
#pragma once

#include <cstdint>

namespace designer {

enum ToolNumber : uint32_t {  // as settings and edits know them
    kToolMove = 0,
    kToolPencil = 1,
    kToolErase = 2,
    kToolLine = 3,
    kToolBezier = 4,
    kToolBrush = 6,
    kToolFill = 8,
    kToolText = 9,
    kToolRectangle = 10,
    kToolEllipse = 12,
    kToolGetColor = 13,
    kToolBlock = 16,

    // Edits that commands make
    kToolPaste = 14,
    kToolAreaFill = 15,
    kToolShadow = 17,
    kToolRotation = 18,
};

enum ToolCommand {  // that choose them
    kMoveTool = 32800,
    kBlockTool = 32796,
    kTextTool = 32815,
    kGetColorTool = 32830,
    kPencilTool = 32793,
    kEraseTool = 32795,
    kLineTool = 32794,
    kBezierTool = 33081,
    kRectangleTool = 32797,
    kEllipseTool = 33012,
    kBrushTool = 32798,
    kFillTool = 32799,
};

}  // namespace designer
