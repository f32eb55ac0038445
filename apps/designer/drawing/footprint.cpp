/*
 * Brush and eraser take the runs of BrushShape, shifted from the origin to the bulb; the colour
 * picker takes the rectangle from PickedArea, chosen by the upper half of the draw mode; other
 * tools take one bulb.
 */
#include "apps/designer/drawing/footprint.h"

#include "apps/designer/drawing/pick_color.h"
#include "apps/designer/drawing/strokes.h"
#include "apps/designer/drawing/tool_numbers.h"

namespace designer {

BulbRuns FootprintOf(uint32_t tool, uint32_t drawMode, Point bulb, bool isQuad) {
    BulbRuns runs;
    if (tool == kToolBrush || tool == kToolErase) {
        runs = BrushShape(drawMode);
        for (BulbRun& run : runs) run = {run.row + bulb.y, run.left + bulb.x, run.right + bulb.x};
    } else if (tool == kToolGetColor) {
        AddRect(runs, PickedArea(bulb, static_cast<int>(drawMode >> 16), isQuad));
    } else {
        runs = {{bulb.y, bulb.x, bulb.x + 1}};
    }
    return runs;
}

}  // namespace designer
