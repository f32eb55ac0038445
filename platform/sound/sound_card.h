// The sound card of the machine.
#pragma once

#include <memory>

#include "platform/sound/sound_device.h"

namespace platform {

// Null when there is none.
std::shared_ptr<SoundDevice> OpenSoundCard();

}  // namespace platform
