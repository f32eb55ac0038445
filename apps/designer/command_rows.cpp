/*
 * Turns each table row into a command, and adds a bar tip or an icon only where the row's text for
 * it is not empty.
 */
#include "apps/designer/command_rows.h"

#include "platform/window/icons.h"

namespace designer {

void AddRows(platform::Commands& commands, std::span<const CommandRow> rows) {
    for (const CommandRow& row : rows) {
        commands.Add({{row.number, row.text, row.key, row.tip}});
        if (*row.barTip) commands.Action(row.number)->setToolTip(platform::ToQt(row.barTip));
        if (*row.icon) commands.SetIcon(row.number, platform::LineIcon(row.icon));
    }
}

}  // namespace designer
