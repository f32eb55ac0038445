#include "apps/shell/config/sign_windows.h"

#include <algorithm>

#include "common/bulb_layout.h"
#include "libs/commondlg/window_places.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace shell {

using platform::Format;

namespace {

constexpr int kColumnStep = 8;

}  // namespace

WindowRange RangeOfWindow(const SignSettings& sign, std::string_view source) {
    WindowRange range{.lastRow = static_cast<int>(sign.rows), .lastColumn = static_cast<int>(sign.columns)};
    SignSettings shown;
    if (!source.empty() && CLxRegistry::GetSignConfig(source, shown)) {
        range.firstRow = 1 - static_cast<int>(shown.rows);
        range.firstColumn = kColumnStep - static_cast<int>(shown.columns);
    }
    return range;
}

std::vector<std::string> WindowSources(const SignDraft& sign) {
    std::vector<std::string> sources;
    CLxRegistry::GetLocalSignList(sources);
    std::erase_if(sources, [&](const std::string& name) {
        SignSettings source;
        CLxRegistry::GetSignConfig(name, source);
        const bool fits =
            source.color == LX_MONO1 || PlanesOf(source.color) == PlanesOf(ToSignColor(sign.settings.color));
        return !fits || platform::EqualNoCase(name, sign.name);
    });
    return sources;
}

int NearestWindowRow(int row, const SignSettings& sign) {
    return ::NearestWindowRow(sign.color, row);
}

std::string WindowFault(const SignWindowSettings& window, const SignSettings& sign) {
    const WindowRange range = RangeOfWindow(sign, window.sign);
    if (window.row < range.firstRow || window.row > range.lastRow)
        return Format("Enter a whole number from %d to %d.", range.firstRow, range.lastRow);
    if (window.column < range.firstColumn || window.column > range.lastColumn)
        return Format("Enter a whole number from %d to %d.", range.firstColumn, range.lastColumn);
    if (HasQuadBulbs(sign.color) && window.row % 2 == 0)
        return "For Quad color signs, window row position must be on odd boundary.";
    if ((window.column - 1) % kColumnStep) return "Window column position must be on a boundary of 8. (1 based).";
    return {};
}

}  // namespace shell
