// What a person does while calibrating, each by a menu or a key of his choice. Keys are stored under the names.
#pragma once

#include "apps/calibration/test_frame.h"
#include "libs/commondlg/hot_keys.h"

namespace calibration {

// The numbers run from 0 without gaps and serve as places in kCommands: kMoveLeft is 0, kAlignLeft
// 1, kMark 21. A new command therefore goes to the same place in both lists, and also needs a
// preset in SupplyKeys, or a static_assert stops the build.
enum Command : int {
    // Moves and alignments alternate by direction here, and kCommands follows the same order.
    kMoveLeft,
    kAlignLeft,
    kMoveRight,
    kAlignRight,
    kMoveUp,
    kAlignTop,
    kMoveDown,
    kAlignBottom,
    kCenterHorz,
    kCenterVert,
    kStretchLeft,
    kStretchRight,
    kStretchUp,
    kStretchDown,
    // The direction is the way the stretch goes, not the sign of the step: ChangeArea passes 1 for
    // left and up, -1 for right and down.
    kReverseLeft,
    kReverseRight,
    kReverseUp,
    kReverseDown,
    // The three modes also go through ChangeArea, which hands each to SetAreaMode. They are the
    // last commands it handles.
    kModeFree,
    kModeSingle,
    kModeGroup,
    // From here on ChangeArea returns false, so whoever receives the command has to carry it out
    // elsewhere.
    kMark,
    kRemoveMark,
    kRemoveAllMarks,
    kSwap,
    kCopy,
    kClear,
    kReload,
    kRedUp,
    kRedDown,
    kGreenUp,
    kGreenDown,
    kBlueUp,
    kBlueDown,
    kToggleOutline,
    kToggleCross,
    kShowRed,
    kShowGreen,
    kShowBlue,
    kShowWhite,
    kShowAmber,
    kShowCustom,
    kToggleFullSign,
    // Has to stay last: it is the number of commands, 43, and no command itself. The checks on
    // kCommands and on the presets compare their sizes with it.
    kCommandCount
};

// The place in this array is the link to the enum: the entry at 21, "Area Mark", is the one for
// kMark. The first text is the name and the second explains it to the person. As keys are stored
// under the name, changing a name cuts the command off from a key stored before, while changing
// the explanation or moving the entry together with its enum value does not.
inline constexpr HotKeyCommand kCommands[] = {
    {"Area Move Left", "Moves the capture area to the left on the sign"},
    {"Area Align Left", "Aligns the left edge of the capture area with the left edge of the sign"},
    {"Area Move Right", "Moves the capture area to the right on the sign"},
    {"Area Align Right", "Aligns the right edge of the capture area with the right edge of the sign"},
    {"Area Move Up", "Moves the capture area up on the sign"},
    {"Area Align Top", "Aligns the top edge of the capture area with the top edge of the sign"},
    {"Area Move Down", "Moves the capture area down on the sign"},
    {"Area Align Bottom", "Aligns the bottom edge of the capture area with the bottom edge of the sign"},
    {"Area Center Horz", "Centers the capture area horizontally on the sign"},
    {"Area Center Vert", "Centers the capture area vertically on the sign"},
    {"Area Normal Stretch Left", "Stretches the capture area to the left (origin at top left corner)"},
    {"Area Normal Stretch Right", "Stretches the capture area to the right (origin at top left corner)"},
    {"Area Normal Stretch Up", "Stretches the capture area up (origin at top left corner)"},
    {"Area Normal Stretch Down", "Stretches the capture area down (origin at top left corner)"},
    {"Area Reverse Stretch Left", "Stretches the capture area to the left (origin at bottom right corner)"},
    {"Area Reverse Stretch Right", "Stretches the capture area to the right (origin at bottom right corner)"},
    {"Area Reverse Stretch Up", "Stretches the capture area up (origin at bottom right corner)"},
    {"Area Reverse Stretch Down", "Stretches the capture area down (origin at bottom right corner)"},
    {"Area Mode Free", "Changes the capture area to free mode (unbound by module)"},
    {"Area Mode Module Single", "Changes the capture area to module based showing a single module"},
    {"Area Mode Module Group", "Changes the capture area to module based showing a group of modules"},
    {"Area Mark", "Marks the current area for swapping or copying"},
    {"Area Mark Remove", "Removes mark from the current area"},
    {"Area Mark Remove All", "Removes all marked areas"},
    {"Area Mark Swap", "Swaps the current area with a marked area"},
    {"Area Mark Copy", "Copies the current area to all marked areas"},
    {"Area Data Clear", "Sets the calibration data for the current selection to zero."},
    {"Area Data Reload",
     "Reloads the calibration data that was originally saved in the file for the current selection"},
    {"Adjust Red Increment", "Increments the red calibration value"},
    {"Adjust Red Decrement", "Decrements the red calibration value"},
    {"Adjust Green Increment", "Increments the green calibration value"},
    {"Adjust Green Decrement", "Decrements the green calibration value"},
    {"Adjust Blue Increment", "Increments the blue calibration value"},
    {"Adjust Blue Decrement", "Decrements the blue calibration value"},
    {"Display Outline Show/Hide", "Toggles the crosshairs around the capture area on the sign"},
    {"Display Crosshairs Show/Hide", "Toggles the crosshairs around the capture area on the sign"},
    {"Display Color Red", "Changes the display color to red (level:255)"},
    {"Display Color Green", "Changes the display color to green (level:255)"},
    {"Display Color Blue", "Changes the display color to blue (level:255)"},
    {"Display Color White", "Changes the display color to white (r:255, g:255, b:255)"},
    {"Display Color Amber", "Changes the display color to amber (r:255, g:255, b:0)"},
    {"Display Color Custom", "Changes the display color to the user defined color"},
    {"Display Full Sign", "Toggles between the sign all on or just the capture area on"},
};
// Compares the counts alone. Two entries that changed places would still compile, and each would
// then describe the other's command.
static_assert(std::size(kCommands) == kCommandCount);

// Moves, stretches or aligns the area, or changes how it is moved. False, and nothing happens, for other commands.
bool ChangeArea(CLxCalTestFrame& frame, int command);

// Gives keys to somebody who never had any.
void SupplyKeys(HotKeys& keys);

}  // namespace calibration
