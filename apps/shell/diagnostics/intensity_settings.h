// What the page for the balance of modules remembers for its user, and the commands that have keys there.
#pragma once

#include <string>

#include "libs/commondlg/calibration/area_marks.h"
#include "libs/commondlg/hot_keys.h"

namespace shell {

inline constexpr char kIntensityKey[] = "LxShell\\Diagnostics\\Calibration";

struct IntensitySettings {
    AreaMarks marks{.outlineWidth = 1, .crossLength = 8};
    uint32_t applyTimeOut = 4000;      // milliseconds that signs take to apply corrections
    std::string language = "English";  // of the dates in file names
};
IntensitySettings LoadIntensitySettings();
bool Save(const IntensitySettings& settings);

// Keys are stored under the names. Levels come in pairs, up and down, from red to blue.
enum IntensityCommand : int {
    kModuleLeft,
    kModuleFarLeft,
    kModuleRight,
    kModuleFarRight,
    kModuleUp,
    kModuleTop,
    kModuleDown,
    kModuleBottom,
    kRedUp,
    kGreenUp = kRedUp + 2,
    kBlueUp = kGreenUp + 2,
    kToggleOutline = kBlueUp + 2,
    kToggleCross,
    kFirstColor,                      // and the others of the page's list
    kFirstPattern = kFirstColor + 6,  // the same
    kIntensityCommandCount = kFirstPattern + 3
};
inline constexpr HotKeyCommand kIntensityCommands[] = {
    {"Module Move Left"},
    {"Module Move Extreme Left"},
    {"Module Move Right"},
    {"Module Move Extreme Right"},
    {"Module Move Up"},
    {"Module Move Extreme Top"},
    {"Module Move Down"},
    {"Module Move Extreme Bottom"},
    {"Red Increment"},
    {"Red Decrement"},
    {"Green Increment"},
    {"Green Decrement"},
    {"Blue Increment"},
    {"Blue Decrement"},
    {"Module Rectangle Show/Hide"},
    {"Module Crosshairs Show/Hide"},
    {"Display Color Red"},
    {"Display Color Green"},
    {"Display Color Blue"},
    {"Display Color White"},
    {"Display Color Amber"},
    {"Display Show Custom Color"},
    {"Pattern Single Module"},
    {"Pattern 3x3"},
    {"Pattern Full Sign"},
};
static_assert(std::size(kIntensityCommands) == kIntensityCommandCount);

}  // namespace shell
