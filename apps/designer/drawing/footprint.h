// The bulbs that a tool takes where it stands, to be seen before it does.
#pragma once

#include "apps/designer/drawing/edit_object.h"
#include "apps/designer/drawing/tool_numbers.h"

namespace designer {

constexpr bool HasFootprint(uint32_t tool) {  // others take one bulb
    return tool == kToolBrush || tool == kToolErase || tool == kToolGetColor;
}

BulbRuns FootprintOf(uint32_t tool, uint32_t drawMode, Point bulb, bool isQuad);

}  // namespace designer
