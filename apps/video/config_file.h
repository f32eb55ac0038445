// The configuration of a video unit as a file: the commands that bring it about, one in each line.
#pragma once

#include "apps/video/sign_box.h"
#include "platform/window/posted_calls.h"

namespace video {

// Reads it from the unit, and asks for the file while the window listens.
void SaveConfig(const UnitSign& of, const platform::Listener& listener, QWidget* window);

// Asks for the file, and shows what the unit has answered.
void SendConfig(const UnitSign& to, QWidget* window);

}  // namespace video
