// What a press of a mouse button begins, with everything that the bars and the keyboard say at that moment.
#pragma once

#include <cstdint>
#include <memory>

#include "apps/designer/drawing/edit_object.h"
#include "platform/picture/font.h"

namespace designer {

struct ToolOptions {
    uint32_t drawMode = 0;  // of the tool; its class tells what it means
    bool isLeftButton = true;
    bool isShiftHeld = false;
    bool isCtrlHeld = false;
    bool isQuadMode = false;
    BulbPattern foreground, background;
    BulbPattern erased;  // what erasers leave: the first colour of the palette

    // For text
    platform::FontRecord font;
    int justification = 1;
    int charSpacing = 0;
    int lineSpacing = 0;
    int wordSpacing = 0;
    int outlineWidth = 1;
};

// Ready for ExtendTo, beginning with the bulb that was pressed. None for tools that do not draw by being dragged.
std::unique_ptr<CLxEditObj> CreateEditObject(uint32_t tool, const ToolOptions& options, Point bulb);

}  // namespace designer
