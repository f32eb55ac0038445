#include "apps/designer/tools/tool_choice.h"

#include <algorithm>
#include <numeric>

#include "apps/designer/drawing/strokes.h"
#include "common/bulb_formats.h"

namespace designer {
namespace {

constexpr int kFirstOfKind[] = {kFirstBrush, kFirstFillStyle, kFirstPasteStyle, kFirstLineWidth, kFirstToolSize};
enum { kBrushes, kFillStyles, kPasteStyles, kLineWidths, kToolSizes };

std::vector<int> Range(int first, int end) {
    std::vector<int> options(static_cast<size_t>(end - first));
    std::iota(options.begin(), options.end(), first);
    return options;
}

}  // namespace

size_t ToolChoice::KindOf(int option) {
    size_t kind = kToolSizes;
    while (option < kFirstOfKind[kind]) --kind;
    return kind;
}

void ToolChoice::Choose(int option) {
    m_chosen[KindOf(option)] = option;
    if (option >= kFirstLineWidth && option < kOtherLineWidth)
        lineWidth = static_cast<uint8_t>(1 << (option - kFirstLineWidth));
}

std::vector<int> ToolChoice::Options(tag_LX_SIGN_COLOR color) const {
    if (IsShape(tool)) return Range(kFirstFillStyle, kFirstPasteStyle);
    switch (tool) {
        case kToolErase:
        case kToolGetColor:
            return Range(kFirstToolSize, kEndOfOptions - 1);
        case kToolLine:
        case kToolBezier:
            return Range(kFirstLineWidth, kFirstToolSize);
        case kToolBrush:
            return Range(kFirstBrush, kFirstFillStyle);
        case kToolFill:  // single bulbs or squares of four
            if (::KindOf(color) == BulbKind::Quad) return {kFirstToolSize + 2};
            return {kFirstToolSize, kFirstToolSize + 2};
        case kToolMove:
        case kToolText:
        case kToolBlock:
            return Range(kFirstPasteStyle, kFirstLineWidth);
        default:
            return {};
    }
}

int ToolChoice::NextOption(tag_LX_SIGN_COLOR color) const {
    std::vector<int> options = Options(color);
    if (tool == kToolErase) options.push_back(kEndOfOptions - 1);  // too large for a button
    if (options.size() < 2) return 0;
    const auto chosen = std::ranges::find_if(options, [this](int option) { return IsChosen(option); });
    return chosen == options.end() || chosen + 1 == options.end() ? options.front() : chosen[1];
}

uint32_t ToolChoice::GetToolOption() const {
    const auto chosen = [this](size_t kind) { return static_cast<uint32_t>(m_chosen[kind] - kFirstOfKind[kind]); };
    if (IsShape(tool)) return uint32_t{lineWidth} << 16 | chosen(kFillStyles);
    switch (tool) {
        case kToolErase:
        case kToolGetColor:
            return 1u << chosen(kToolSizes) << 16 | kEraserShape;
        case kToolLine:
        case kToolBezier:
            return lineWidth;
        case kToolBrush:
            return chosen(kBrushes);
        case kToolFill:
            return chosen(kToolSizes);
        case kToolText:
        case kToolPaste:
        case kToolBlock:
            return chosen(kPasteStyles);
        default:
            return 0;
    }
}

}  // namespace designer
