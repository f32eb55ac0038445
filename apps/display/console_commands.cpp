#include "apps/display/console_commands.h"

#include <algorithm>
#include <iterator>

namespace display {

namespace {

struct CommandPlace {
    int command;
    unsigned modes;
};

constexpr unsigned kDisplay = kFiles | kSchedules;
constexpr unsigned kPages = kCells | kScripts;

// Those that are not everywhere.
constexpr CommandPlace kPlaces[] = {
    {kPlay, kDisplay},
    {kStop, kDisplay | kCells},
    {kBlank, kDisplay | kCells},
    {kEndSchedule, kSchedules},
    {kNext, kCells},
    {kClearQueue, kCells},
    {kShowFrame, kFiles | kCells},
    {kPreviousFrame, kFiles | kCells},
    {kNextFrame, kFiles | kCells},
    {kStep, kFiles | kCells},
    {kSetDefault, kFiles | kCells},
    {kPreview, kFiles | kCells},
    {kEdit, kDisplay},
    {kIconView, kDisplay},
    {kDetailsView, kDisplay},
    {kRefresh, kDisplay},
    {kEndScript, kScripts},
    {kEditScript, kScripts},
    {kImmediate, kCells},
    {kEditCell, kPages},
    {kCategory, kPages},
    {kCutCell, kPages},
    {kCopyCell, kPages},
    {kPasteCell, kPages},
    {kClearCell, kPages},
    {kVerifyPage, kCells},
    {kEditScriptFile, kScripts},
};

struct HotKey {
    platform::KeyCode key;  // see platform/window/keys.cpp
    unsigned modes;
    int command;
};

constexpr platform::KeyCode kEnter = 13, kSpace = 32, kF11 = 122, kF12 = 123;

constexpr HotKey kHotKeys[] = {
    {kEnter, kDisplay, kPlay},
    {kEnter, kPages, kActivateCell},
    {'P', kDisplay, kPlay},
    {'P', kScripts, kPlayScript},
    {'S', kDisplay | kCells, kStop},
    {'B', kDisplay | kCells, kBlank},
    {'E', kSchedules, kEndSchedule},
    {'E', kScripts, kEndScript},
    {'N', kCells, kNext},
    {'C', kCells, kClearQueue},
    {'D', kScripts, kEditScript},
    {kSpace, kFiles | kCells, kStep},
    {kF11, kFiles | kCells, kPreviousFrame},
    {kF12, kFiles | kCells, kNextFrame},
};

}  // namespace

bool IsIn(int command, PageMode mode) {
    const auto* place = std::ranges::find(kPlaces, command, &CommandPlace::command);
    return place == std::end(kPlaces) || (place->modes & mode);
}

int CommandOf(platform::KeyCode key, PageMode mode) {
    const auto* found = std::ranges::find_if(
        kHotKeys, [=](const HotKey& row) { return row.key == (key & 0xFFFF) && (row.modes & mode); });
    return found == std::end(kHotKeys) ? 0 : found->command;
}

}  // namespace display
