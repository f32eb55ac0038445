// Pages on which a person who calibrates signs chooses how the area at work is marked there, and keys for commands.
#pragma once

#include <vector>

#include "libs/commondlg/calibration/area_marks.h"
#include "libs/commondlg/hot_keys.h"
#include "platform/window/pages.h"

// Both change at OK only, but for the keys, which the caller gives as a copy.
struct MarkNames {
    const char* cross = "Crosshairs";
    const char* outline = "Outline";
};
platform::Page* MakeMarksPage(AreaMarks& marks, const std::vector<uint32_t>& crossWidths, const MarkNames& names = {});
platform::Page* MakeHotKeysPage(HotKeys& keys);
