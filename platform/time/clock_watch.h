// Learns that somebody has set the clock of the computer, a person or a time server: what was to happen at a time of
// day is due at another moment then.
#pragma once

#include <cstdint>
#include <memory>

#include "platform/time/event.h"

namespace platform {

class ClockWatch {
public:
    ClockWatch();
    ~ClockWatch();

    Event& WasSet();  // until Arm
    void Arm();

private:
    struct State;
    std::unique_ptr<State> m_state;
};

// Sets the clock of a test that has a DrivenClock.
void SetDrivenClock(int64_t fileTime);

}  // namespace platform
