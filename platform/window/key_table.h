// The keys of the program's commands, out of its menus, for its help.
#pragma once

#include <QString>

namespace platform {

QString KeyTable();  // in Markdown; empty when no command has a key

}  // namespace platform
