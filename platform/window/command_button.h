// Buttons that do what commands do, where they stand elsewhere than in a bar.
#pragma once

#include <QPushButton>
#include <QToolButton>
#include <functional>

#include "platform/window/commands.h"

namespace platform {

// The button is enabled and checked as the command is. Without a text of its own it has the command's.
void BindToCommand(QAbstractButton& button, Commands& commands, int command);

// With the command's icon, as in a bar: keys stay with what has the focus.
QToolButton* MakeToolButton(Commands& commands, int command);

// One of several beside each other that each do something else: Enter in a field presses none of them, unless one
// becomes the default.
QPushButton* MakeActionButton(int number, std::string_view text, std::function<void()> act);

}  // namespace platform
