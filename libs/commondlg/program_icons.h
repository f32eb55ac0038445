// The icons of programs that others start, for LineIcon.
#pragma once

#include <string_view>

inline constexpr std::string_view kMonitorIcon =
    "<path d='M1.5 8s2.5-4.5 6.5-4.5S14.5 8 14.5 8 12 12.5 8 12.5 1.5 8 1.5 8z'/><circle cx='8' cy='8' r='2'/>";
inline constexpr std::string_view kVideoLinkIcon =
    "<rect x='1.5' y='4.5' width='9' height='7' rx='1'/><path d='M10.5 7l4-2v6l-4-2'/>";
