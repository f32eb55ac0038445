/*
 * Turns a command number into a change of the capture area, and hands out a first set of hot keys.
 * Both jobs work from a constant table that pairs a command with what belongs to it, so a change
 * is made in a row and not in a branch. ChangeArea answers whether the command was one of its own,
 * so a caller can try it with a number it has not sorted yet. SupplyKeys fills the HotKeys it is
 * given and saves them, unless the user's registry already has a place for them.
 */
#include "apps/calibration/commands.h"

#include "libs/datafile/registry_key.h"

namespace calibration {

bool ChangeArea(CLxCalTestFrame& frame, int command) {
    using Frame = CLxCalTestFrame;
    // The lambdas capture nothing, so they convert to plain function pointers and the table can be
    // constexpr. Reverse stretches pass the opposite sign of normal ones, as their origin is the
    // bottom right corner: kReverseLeft passes 1 where kStretchLeft passes -1.
    static constexpr struct {
        Command command;
        void (*run)(Frame& frame);
    } changes[] = {
        {kMoveLeft, [](Frame& frame) { frame.MoveArea(-1, 0); }},
        {kMoveRight, [](Frame& frame) { frame.MoveArea(1, 0); }},
        {kMoveUp, [](Frame& frame) { frame.MoveArea(0, -1); }},
        {kMoveDown, [](Frame& frame) { frame.MoveArea(0, 1); }},
        {kAlignLeft, [](Frame& frame) { frame.AlignAreaLeft(); }},
        {kAlignRight, [](Frame& frame) { frame.AlignAreaRight(); }},
        {kAlignTop, [](Frame& frame) { frame.AlignAreaTop(); }},
        {kAlignBottom, [](Frame& frame) { frame.AlignAreaBottom(); }},
        {kCenterHorz, [](Frame& frame) { frame.CenterAreaHorz(); }},
        {kCenterVert, [](Frame& frame) { frame.CenterAreaVert(); }},
        {kStretchLeft, [](Frame& frame) { frame.StretchArea(-1, 0); }},
        {kStretchRight, [](Frame& frame) { frame.StretchArea(1, 0); }},
        {kStretchUp, [](Frame& frame) { frame.StretchArea(0, -1); }},
        {kStretchDown, [](Frame& frame) { frame.StretchArea(0, 1); }},
        {kReverseLeft, [](Frame& frame) { frame.StretchAreaReverse(1, 0); }},
        {kReverseRight, [](Frame& frame) { frame.StretchAreaReverse(-1, 0); }},
        {kReverseUp, [](Frame& frame) { frame.StretchAreaReverse(0, 1); }},
        {kReverseDown, [](Frame& frame) { frame.StretchAreaReverse(0, -1); }},
        {kModeFree, [](Frame& frame) { frame.SetAreaMode(kFree); }},
        {kModeSingle, [](Frame& frame) { frame.SetAreaMode(kSingleModule); }},
        {kModeGroup, [](Frame& frame) { frame.SetAreaMode(kModuleGroup); }},
    };
    // The comma runs the change first and then yields true. Commands without a row, such as kMark,
    // fall through to false.
    for (const auto& change : changes)
        if (change.command == command) return change.run(frame), true;
    return false;
}

// Arrows are for the area. Under the left hand each colour has a column: up in the upper row, down in the lower one.
void SupplyKeys(HotKeys& keys) {
    using platform::kWithCtrl;
    using platform::kWithShift;
    // The flag is set before the additions, so it carries over: up is 38 with kExtendedKey, home
    // is 36 with it.
    constexpr platform::KeyCode left = 37 | platform::kExtendedKey, up = left + 1, right = left + 2, down = left + 3;
    constexpr platform::KeyCode home = left - 1, end = left - 2, remove = 46 | platform::kExtendedKey, f2 = 113;
    // Each row names its command, so the order here need not follow the enum.
    static constexpr struct {
        Command command;
        platform::KeyCode key;
    } presets[] = {
        {kMoveLeft, left},
        {kMoveRight, right},
        {kMoveUp, up},
        {kMoveDown, down},
        {kAlignLeft, left | kWithCtrl},
        {kAlignRight, right | kWithCtrl},
        {kAlignTop, up | kWithCtrl},
        {kAlignBottom, down | kWithCtrl},
        {kStretchLeft, left | kWithShift},
        {kStretchRight, right | kWithShift},
        {kStretchUp, up | kWithShift},
        {kStretchDown, down | kWithShift},
        {kReverseLeft, left | kWithShift | kWithCtrl},
        {kReverseRight, right | kWithShift | kWithCtrl},
        {kReverseUp, up | kWithShift | kWithCtrl},
        {kReverseDown, down | kWithShift | kWithCtrl},
        {kCenterHorz, home},
        {kCenterVert, end},
        {kModeFree, f2},
        {kModeSingle, f2 + 1},
        {kModeGroup, f2 + 2},
        {kMark, 'M'},
        {kRemoveMark, 'M' | kWithShift},
        {kRemoveAllMarks, remove | kWithShift},
        {kSwap, 'X'},
        {kCopy, 'C'},
        {kClear, remove},
        {kReload, 'L'},
        {kRedUp, 'Q'},
        {kRedDown, 'A'},
        {kGreenUp, 'W'},
        {kGreenDown, 'S'},
        {kBlueUp, 'E'},
        {kBlueDown, 'D'},
        {kToggleOutline, 'O'},
        {kToggleCross, 'H'},
        {kShowRed, '1'},
        {kShowGreen, '2'},
        {kShowBlue, '3'},
        {kShowWhite, '4'},
        {kShowAmber, '5'},
        {kShowCustom, '6'},
        {kToggleFullSign, 'F'},
    };
    // Catches a command added without a preset, but not one listed twice in place of another.
    static_assert(std::size(presets) == kCommandCount);
    // It is enough that the key exists: a person who took keys away on purpose does not get them
    // back.
    if (CLxRegistryKey().OpenUserRegistryKey("LxCalEx", "HotKeys")) return;
    for (const auto& [command, key] : presets) keys.SetKey(command, key);
    // A failed save is passed over, since the presets are already set in `keys`.
    std::ignore = keys.Save();
}

}  // namespace calibration
