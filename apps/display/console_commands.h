// What the operator can do, where, and with which keys.
#pragma once

#include <map>
#include <string>

#include "platform/window/keys.h"

namespace display {

// What the window works with decides which commands, buttons and keys there are.
enum PageMode : unsigned {
    kFiles = 1,       // sequences and videos of the file servers
    kSchedules = 2,   // their schedules
    kCells = 4,       // a page whose cells play sequences
    kScripts = 8,     // a page whose cells run scripts
    kInterface = 16,  // the same, with data for signs
};

enum ConsoleCommand {
    kAcceptFields = 1079,
    kShowFrame = 1012,
    kEndSchedule = 1014,
    kEndScript = 1023,
    kPlay = 32771,
    kPreview,
    kSetDefault,
    kAlwaysOnTop,
    kMonitor,
    kRavex,
    kNext,
    kStop,
    kClearQueue,
    kBlank,
    kConfigurePages = 32782,
    kConfigureCategories,
    kCategory = 32785,
    kClearCell,
    kCopyCell,
    kWindowControl = 32790,
    kIconView,
    kDetailsView,
    kEdit = 32794,
    kCutCell = 32796,
    kPasteCell,
    kVerifyPage,
    kImmediate = 32800,
    kEditCell = 32802,
    kDimming = 32804,
    kPlayScript,
    kRefresh = 32810,
    kEditScript = 32813,
    kRemoteConnections,
    kEditScriptFile,
    kProperties = 32817,
    kEnablePreview = 32819,
    kDisplayStatic,
    kDisplayLive,
    kServiceOfGroups = 32825,
    kEditGroups,
    kGroupDownload,
    kGroupService,
    kConnectGroup,
    kDisconnectGroup,
    kEditGroup,
    kPreviousFrame = 40000,
    kNextFrame,
    kStep,
    kActivateCell,
};

bool IsIn(int command, PageMode mode);

// Plain keys count, and with Alt. 0 where the key means nothing.
int CommandOf(platform::KeyCode key, PageMode mode);

std::map<int, std::string> KeysOfCommands();  // by name: "Enter, P"

}  // namespace display
