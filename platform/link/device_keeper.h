// Keeps a device open that may be switched on last, go away and come back: a serial line, a card, a loudspeaker. Its
// owner's thread looks after it between everything else:
//
//     DeviceKeeper keeper({.open = …, .isThere = …, .close = …, .tell = …});
//     for (;;) switch (WaitAnyUntil(events, keeper.Look())) …
#pragma once

#include <cstdint>
#include <functional>
#include <utility>

#include "platform/base/error.h"

namespace platform {

class DeviceKeeper {
public:
    struct Device {
        std::function<Error()> open;
        std::function<bool()> isThere;  // asked while it is open
        std::function<void()> close;
        std::function<void(Error)> tell;  // once for each change: why it is not open, then 0 when it is again
        int pause = 1000;                 // milliseconds between looks
    };
    explicit DeviceKeeper(Device device) : m_device(std::move(device)) {}

    // Opens it as soon as it is there, and closes it as soon as it is gone. Gives the moment of the clock's counter at
    // which to look again.
    int64_t Look();
    bool LookNow();  // for whoever needs it at once; whether it is open
    void Close();    // until the next look: it failed, or it is time to end

    bool IsOpen() const { return m_isOpen; }

private:
    const Device m_device;
    int64_t m_nextLook = 0;
    bool m_isOpen = false;
    bool m_isMissed = false;
};

}  // namespace platform
