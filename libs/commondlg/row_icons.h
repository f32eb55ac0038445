// The icons of the commands that change the rows of a table.
#pragma once

#include "platform/window/commands.h"
#include "platform/window/icons.h"

inline void SetRowIcons(platform::Commands& commands, int edit, int add, int insert, int remove) {
    using platform::LineIcon;
    commands.SetIcon(edit, LineIcon("<path d='M2.5 13.5l1-3.5 7.5-7.5 2.5 2.5-7.5 7.5z'/>"));
    commands.SetIcon(add, LineIcon("<path d='M2.5 3.5h11M2.5 6.5h11M8 9v6M5 12h6'/>"));
    commands.SetIcon(insert, LineIcon("<path d='M2.5 12.5h11M2.5 9.5h11M8 1v6M5 4h6'/>"));
    commands.SetIcon(remove, LineIcon("<path d='M3.5 3.5l9 9M12.5 3.5l-9 9'/>"));
}
