/*
 * Chooses what sounds are played on: a device that was set comes first, then the card unless the
 * clock is driven, and the silent device when there is no card.
 */
#include "platform/sound/sound_device.h"

#include <utility>

#include "platform/sound/silent_device.h"
#include "platform/sound/sound_card.h"
#include "platform/time/lock.h"

namespace platform {
namespace {

struct Replacement {
    Lock lock;
    std::shared_ptr<SoundDevice> device;
};

Replacement& TheReplacement() {
    static Replacement replacement;
    return replacement;
}

}  // namespace

std::shared_ptr<SoundDevice> OpenSoundDevice() {
    {
        const Guard guard(TheReplacement().lock);
        if (TheReplacement().device) return TheReplacement().device;
    }
    // The lock is free again here, so SetSoundDevice does not wait while a card is looked for.
    if (!DrivenClock::Exists())
        if (auto card = OpenSoundCard()) return card;
    return std::make_shared<SilentDevice>();
}

void SetSoundDevice(std::shared_ptr<SoundDevice> device) {
    const Guard guard(TheReplacement().lock);
    TheReplacement().device = std::move(device);
}

}  // namespace platform
