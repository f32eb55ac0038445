/*
 * Makes the five parts of a view, which the caller then owns and which keep a reference to that
 * view.
 */
#include "apps/designer/view_part.h"

#include "apps/designer/area_commands.h"
#include "apps/designer/block_tool.h"
#include "apps/designer/frame_view.h"
#include "apps/designer/preview_part.h"
#include "apps/designer/printing/print_part.h"
#include "apps/designer/properties/properties_part.h"

namespace designer {

std::vector<std::unique_ptr<ViewPart>> MakeViewParts(CLxeditView& view) {
    std::vector<std::unique_ptr<ViewPart>> parts;
    // Comes first because it takes every press and key while a preview is on, before the block
    // tool is asked.
    parts.push_back(std::make_unique<PreviewPart>(view));
    parts.push_back(std::make_unique<PropertiesPart>(view));
    parts.push_back(std::make_unique<PrintPart>(view));
    parts.push_back(std::make_unique<BlockTool>(view));
    parts.push_back(std::make_unique<AreaCommands>(view));
    return parts;
}

}  // namespace designer
