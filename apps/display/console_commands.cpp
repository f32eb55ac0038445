#include "apps/display/console_commands.h"

#include <algorithm>
#include <iterator>

namespace display {

namespace {

struct CommandPlace {
    int command;
    unsigned modes;
};

// Those that are not everywhere.
constexpr CommandPlace kPlaces[] = {
    {kEndSchedule, kSchedules}, {kPreview, kFiles},   {kSetDefault, kFiles}, {kShowFrame, kFiles}, {kStep, kFiles},
    {kPreviousFrame, kFiles},   {kNextFrame, kFiles},
};

struct HotKey {
    platform::KeyCode key;  // see platform/window/keys.cpp
    unsigned modes;
    int command;
};

constexpr platform::KeyCode kEnter = 13, kSpace = 32, kF11 = 122, kF12 = 123;

constexpr HotKey kHotKeys[] = {
    {kEnter, kFiles | kSchedules, kPlay}, {'P', kFiles | kSchedules, kPlay}, {'S', kFiles | kSchedules, kStop},
    {'B', kFiles | kSchedules, kBlank},   {'E', kSchedules, kEndSchedule},   {kSpace, kFiles, kStep},
    {kF11, kFiles, kPreviousFrame},       {kF12, kFiles, kNextFrame},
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
