/*
 * Remembers one chosen option for each kind and turns the choice into the draw mode of an edit. An
 * option's number alone tells its kind, because the kinds follow each other in ascending ranges;
 * Choose and IsChosen both rely on that. Which kind counts for the current tool comes from its row
 * in the tool table.
 */
#include "apps/designer/tools/tool_choice.h"

#include <algorithm>
#include <numeric>

#include "apps/designer/drawing/strokes.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/drawing/tool_table.h"
#include "common/bulb_formats.h"

namespace designer {
namespace {

// The enum below and the initial values of m_chosen must keep this order, and the numbers must
// ascend for KindOf.
constexpr int kFirstOfKind[] = {kFirstBrush, kFirstFillStyle, kFirstPasteStyle, kFirstLineWidth, kFirstToolSize};
enum { kBrushes, kFillStyles, kPasteStyles, kLineWidths, kToolSizes };

std::vector<int> Range(int first, int end) {
    std::vector<int> options(static_cast<size_t>(end - first));
    std::iota(options.begin(), options.end(), first);
    return options;
}

}  // namespace

size_t ToolChoice::KindOf(int option) {
    // Goes down from the last kind until the option is no longer below its first number: 2570
    // passes 2578 and 2573 and stops at 2567, the paste styles. An option must be at least
    // kFirstBrush.
    size_t kind = kToolSizes;
    while (option < kFirstOfKind[kind]) --kind;
    return kind;
}

void ToolChoice::Choose(int option) {
    m_chosen[KindOf(option)] = option;
    // The four buttons stand for 1, 2, 4 and 8 bulbs. kOtherLineWidth leaves lineWidth as it is,
    // for the caller to set.
    if (option >= kFirstLineWidth && option < kOtherLineWidth)
        lineWidth = static_cast<uint8_t>(1 << (option - kFirstLineWidth));
}

std::vector<int> ToolChoice::Options(tag_LX_SIGN_COLOR color) const {
    switch (RowOf(tool).options) {
        case OptionKind::Brushes:
            return Range(kFirstBrush, kFirstFillStyle);
        case OptionKind::FillStyles:
            return Range(kFirstFillStyle, kFirstPasteStyle);
        case OptionKind::PasteStyles:
            return Range(kFirstPasteStyle, kFirstLineWidth);
        case OptionKind::LineWidths:
            return Range(kFirstLineWidth, kFirstToolSize);
        case OptionKind::ToolSizes:
            // The end is excluded, so this gives 2578 to 2581 and leaves out the largest size,
            // which NextOption adds for the eraser.
            return Range(kFirstToolSize, kEndOfOptions - 1);
        case OptionKind::FillSizes:  // single bulbs or squares of four
            if (::KindOf(color) == BulbKind::Quad) return {kFirstToolSize + 2};
            return {kFirstToolSize, kFirstToolSize + 2};
        case OptionKind::None:
            break;
    }
    return {};
}

int ToolChoice::NextOption(tag_LX_SIGN_COLOR color) const {
    std::vector<int> options = Options(color);
    if (tool == kToolErase) options.push_back(kEndOfOptions - 1);  // too large for a button
    if (options.size() < 2) return 0;
    const auto chosen = std::ranges::find_if(options, [this](int option) { return IsChosen(option); });
    // Starts again at the front after the last option, and also when the choice is not among those
    // the tool has.
    return chosen == options.end() || chosen + 1 == options.end() ? options.front() : chosen[1];
}

uint32_t ToolChoice::GetToolOption() const {
    const auto chosen = [this](size_t kind) { return static_cast<uint32_t>(m_chosen[kind] - kFirstOfKind[kind]); };
    switch (RowOf(tool).options) {
        case OptionKind::Brushes:
            return chosen(kBrushes);
        case OptionKind::FillStyles:
            // The width goes into the upper 16 bits and the style into the lower: width 4 with the
            // second style gives 0x40001.
            return uint32_t{lineWidth} << 16 | chosen(kFillStyles);
        case OptionKind::PasteStyles:
            return tool == kToolMove ? 0 : chosen(kPasteStyles);
        case OptionKind::LineWidths:
            return lineWidth;
        case OptionKind::ToolSizes:
            // Shifts bind tighter than the bar, so the third size gives 1 << 2 << 16, or 0x40000,
            // joined with the shape.
            return 1u << chosen(kToolSizes) << 16 | kEraserShape;
        case OptionKind::FillSizes:
            return chosen(kToolSizes);
        case OptionKind::None:
            break;
    }
    return 0;
}

}  // namespace designer
