/*
 * Works out where a window that shows another sign may stand, which signs it can show, and what is
 * wrong with its place. WindowFault takes its limits from RangeOfWindow, so a caller that steps
 * within that range is held to the same limits when the window is checked.
 */
#include "apps/shell/config/sign_windows.h"

#include "common/bulb_layout.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace shell {

using platform::Format;

WindowRange RangeOfWindow(const SignSettings& sign, std::string_view source) {
    SignSettings shown;
    // A source that is unnamed or cannot be read counts as 0 by 0, whatever the read left behind.
    if (source.empty() || !CLxRegistry::GetSignConfig(source, shown)) shown.rows = shown.columns = 0;
    const SignSetup setup{
        .rows = static_cast<int>(sign.rows), .columns = static_cast<int>(sign.columns), .color = sign.color};
    return ::RangeOfWindow(setup, static_cast<int>(shown.rows), static_cast<int>(shown.columns));
}

std::vector<std::string> WindowSources(const SignDraft& sign) {
    const tag_LX_SIGN_COLOR color = ToSignColor(sign.settings.color);
    std::vector<std::string> sources;
    for (const auto& [name, source] : LocalSigns()) {
        // If either colour is packed, both must be the same. Otherwise equal planes are enough,
        // and an LX_MONO1 source fits too.
        const bool fits = IsPacked(color) || IsPacked(source.color)
                              ? source.color == color
                              : source.color == LX_MONO1 || PlanesOf(source.color) == PlanesOf(color);
        // A sign is not offered to itself, in whatever case its name is written.
        if (fits && !platform::EqualNoCase(name, sign.name)) sources.push_back(name);
    }
    return sources;
}

std::string WindowFault(const SignWindowSettings& window, const SignSettings& sign) {
    const WindowRange range = RangeOfWindow(sign, window.sign);
    if (window.row < range.leastRow || window.row > range.mostRow)
        return Format("Enter a whole number from %d to %d.", range.leastRow, range.mostRow);
    if (window.column < range.leastColumn || window.column > range.mostColumn)
        return Format("Enter a whole number from %d to %d.", range.leastColumn, range.mostColumn);
    // Rows count from 1, so row 3 passes and row 4 is refused.
    if (HasQuadBulbs(sign.color) && window.row % 2 == 0)
        return "For Quad color signs, window row position must be on odd boundary.";
    if (NearestWindowColumn(window.column) != window.column)
        return "Window column position must be on a boundary of 8. (1 based).";
    return {};
}

}  // namespace shell
