// What the operator can do, where, and with which keys.
#pragma once

#include "platform/window/keys.h"

namespace display {

// What the window works with decides which commands, buttons and keys there are.
enum PageMode : unsigned {
    kFiles = 1,      // sequences and videos of the file servers
    kSchedules = 2,  // their schedules
};

enum ConsoleCommand {
    kShowFrame = 1012,
    kEndSchedule = 1014,
    kPlay = 32771,
    kPreview,
    kSetDefault,
    kAlwaysOnTop,
    kMonitor,
    kNext = 32777,
    kStop,
    kClearQueue,
    kBlank,
    kIconView = 32791,
    kDetailsView,
    kEdit = 32794,
    kRefresh = 32810,
    kPreviousFrame = 40000,
    kNextFrame,
    kStep,
};

bool IsIn(int command, PageMode mode);

// Keys count with and without Shift, Ctrl and Alt. 0 where the key means nothing.
int CommandOf(platform::KeyCode key, PageMode mode);

}  // namespace display
