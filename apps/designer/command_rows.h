// Commands in tables, as people see them.
#pragma once

#include <span>

#include "platform/window/commands.h"

namespace designer {

struct CommandRow {  // standard commands have texts, keys and icons of their own
    int number;
    const char* text = "";
    const char* key = "";
    const char* tip = "";     // in the status bar
    const char* barTip = "";  // on the bars, with the key
    const char* icon = "";    // the shapes of a LineIcon
};

void AddRows(platform::Commands& commands, std::span<const CommandRow> rows);

}  // namespace designer
