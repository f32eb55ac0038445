/*
 * Puts together the parts that work in a view, and gathers the rows of their commands for the main
 * window. The two lists serve different moments: parts belong to one view, while rows are static
 * and need no view.
 */
#include "apps/designer/view/view_part.h"

#include "apps/designer/areas/area_commands.h"
#include "apps/designer/areas/block_drops.h"
#include "apps/designer/areas/clip_commands.h"
#include "apps/designer/arrivals/arrivals_part.h"
#include "apps/designer/export/export_part.h"
#include "apps/designer/import/import_part.h"
#include "apps/designer/printing/print_part.h"
#include "apps/designer/properties/properties_part.h"
#include "apps/designer/text/text_frame_part.h"
#include "apps/designer/tools/block_tool.h"
#include "apps/designer/tools/text_tool.h"
#include "apps/designer/view/fields_part.h"
#include "apps/designer/view/footprint.h"
#include "apps/designer/view/frame_commands.h"
#include "apps/designer/view/frame_view.h"
#include "apps/designer/view/key_drawing.h"
#include "apps/designer/view/preview_part.h"

namespace designer {

// The order matters, because a part that takes a press or a key keeps it from those after it. The
// caller owns the parts, and each holds a reference to the view, which must outlive them.
std::vector<std::unique_ptr<ViewPart>> MakeViewParts(CLxeditView& view) {
    std::vector<std::unique_ptr<ViewPart>> parts;
    // First, so that a running preview takes presses and keys before any part that could change
    // the frame.
    parts.push_back(std::make_unique<PreviewPart>(view));
    parts.push_back(std::make_unique<PropertiesPart>(view));
    parts.push_back(std::make_unique<PrintPart>(view));
    parts.push_back(std::make_unique<ExportPart>(view));
    parts.push_back(std::make_unique<ImportPart>(view));
    parts.push_back(std::make_unique<ArrivalsPart>(view));
    parts.push_back(std::make_unique<FieldsPart>(view));
    parts.push_back(std::make_unique<TextFramePart>(view));
    parts.push_back(std::make_unique<FrameCommands>(view));
    parts.push_back(std::make_unique<BlockTool>(view));
    parts.push_back(std::make_unique<AreaCommands>(view));
    parts.push_back(std::make_unique<BlockDrops>(view));
    parts.push_back(std::make_unique<TextTool>(view));
    parts.push_back(std::make_unique<ClipCommands>(view));
    parts.push_back(std::make_unique<KeyDrawing>(view));
    parts.push_back(std::make_unique<Footprint>(view));
    return parts;
}

// A part that brings rows of its own has to be listed here as well as above. The spans point at
// the rows without copying them, so the arrays behind them must outlast the call, as the static
// one in PreviewPart does.
void AddPartCommands(platform::Commands& commands) {
    for (const auto& rows :
         {PreviewPart::Rows(), PropertiesPart::Rows(), ExportPart::Rows(), ImportPart::Rows(), ArrivalsPart::Rows(),
          TextFramePart::Rows(), FrameCommands::Rows(), AreaCommands::Rows(), ClipCommands::Rows()})
        AddRows(commands, rows);
}

}  // namespace designer
