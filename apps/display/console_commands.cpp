/*
 * Answers from two tables which commands and keys count in a mode. A row holds the modes as bits,
 * and a lookup tests the present mode against them. IsIn reads the places of commands, while
 * CommandOf and KeysOfCommands read the keys. The tables don't know of each other, so a command
 * with a key and limited modes needs a row in both.
 */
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
constexpr unsigned kScriptPages = kScripts | kInterface;
constexpr unsigned kPages = kCells | kScriptPages;

// Those that are not everywhere.
constexpr CommandPlace kPlaces[] = {
    {kPlay, kDisplay},
    {kStop, kDisplay | kCells},
    {kBlank, kDisplay | kCells},
    {kEndSchedule, kDisplay},
    {kNext, kCells},
    {kClearQueue, kCells},
    {kShowFrame, kFiles | kCells},
    {kPreviousFrame, kFiles | kCells},
    {kNextFrame, kFiles | kCells},
    {kStep, kFiles | kCells},
    {kSetDefault, kFiles | kCells},
    {kWindowControl, kDisplay | kCells},
    {kDimming, kDisplay | kCells},
    {kProperties, kFiles | kCells},
    {kRemoteConnections, kDisplay},
    {kEditGroups, kDisplay},
    {kGroupDownload, kDisplay},
    {kGroupService, kDisplay},
    {kConnectGroup, kDisplay},
    {kDisconnectGroup, kDisplay},
    {kPreview, kFiles | kCells},
    {kEdit, kDisplay},
    {kIconView, kDisplay},
    {kDetailsView, kDisplay},
    {kRefresh, kDisplay | kInterface},
    {kImmediate, kCells},
    {kEditCell, kPages},
    {kCategory, kPages},
    {kCutCell, kPages},
    {kCopyCell, kPages},
    {kPasteCell, kPages},
    {kClearCell, kPages},
    {kVerifyPage, kCells},
    {kEditScriptFile, kScriptPages},
    {kAcceptFields, kInterface},
    {kEnablePreview, kInterface},
    {kDisplayStatic, kInterface},
    {kDisplayLive, kInterface},
};

struct HotKey {
    platform::KeyCode key;  // see platform/window/keys.cpp
    unsigned modes;
    int command;
};

constexpr platform::KeyCode kEnter = 13, kSpace = 32, kF11 = 122, kF12 = 123;

// A key may have several rows if their modes don't overlap, since CommandOf takes the first that
// fits. 'E' ends a schedule in kSchedules (2) and a script in kInterface (16, part of 8 | 16), and
// means nothing in kCells (4).
constexpr HotKey kHotKeys[] = {
    {kEnter, kDisplay, kPlay},
    {kEnter, kPages, kActivateCell},
    {'P', kDisplay, kPlay},
    {'P', kScriptPages, kPlayScript},
    {'S', kDisplay | kCells, kStop},
    {'B', kDisplay | kCells, kBlank},
    {'E', kSchedules, kEndSchedule},
    {'E', kScriptPages, kEndScript},
    {'N', kCells, kNext},
    {'C', kCells, kClearQueue},
    {'D', kScriptPages, kEditScript},
    {kSpace, kFiles | kCells, kStep},
    {kF11, kFiles | kCells, kPreviousFrame},
    {kF12, kFiles | kCells, kNextFrame},
};

}  // namespace

bool IsIn(int command, PageMode mode) {
    const auto* place = std::ranges::find(kPlaces, command, &CommandPlace::command);
    // A command without a row is available in all modes, so a forgotten row shows it everywhere.
    return place == std::end(kPlaces) || (place->modes & mode);
}

int CommandOf(platform::KeyCode key, PageMode mode) {
    if (key & (platform::kWithShift | platform::kWithCtrl)) return 0;
    // The mask leaves the key itself and drops the flags above it.
    const auto* found = std::ranges::find_if(
        kHotKeys, [=](const HotKey& row) { return row.key == (key & 0xFFFF) && (row.modes & mode); });
    return found == std::end(kHotKeys) ? 0 : found->command;
}

std::map<int, std::string> KeysOfCommands() {
    std::map<int, std::string> keys;
    for (const HotKey& row : kHotKeys) {
        // The first use makes an empty text, and further keys are added in the order of the table.
        // Commands without a key get no entry.
        std::string& names = keys[row.command];
        names += (names.empty() ? "" : ", ") + platform::KeyName(row.key);
    }
    return keys;
}

}  // namespace display
