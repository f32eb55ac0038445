// Buttons that do what commands do, where they stand elsewhere than in a bar.
#pragma once

#include <QToolButton>

#include "platform/window/commands.h"

namespace platform {

// The button is enabled and checked as the command is. Without a text of its own it has the command's.
void BindToCommand(QAbstractButton& button, Commands& commands, int command);

// With the command's icon, as in a bar: keys stay with what has the focus.
QToolButton* MakeToolButton(Commands& commands, int command);

}  // namespace platform
