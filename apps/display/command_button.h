// Buttons that do what commands do.
#pragma once

#include <QAbstractButton>

#include "platform/window/commands.h"

namespace display {

// The button is enabled and checked as the command is. Without a text of its own it has the command's.
void BindToCommand(QAbstractButton& button, platform::Commands& commands, int command);

}  // namespace display
