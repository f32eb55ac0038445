// The signals that ask a process to end: by a key, by somebody, by the end of its console.
#pragma once

#include <array>

#include <signal.h>

#include "platform/time/event.h"

namespace platform {

// While it exists, they set its event, so that the process can end in order. A second one ends it at once.
class EndSignals {
public:
    EndSignals();
    ~EndSignals();
    EndSignals(const EndSignals&) = delete;
    EndSignals& operator=(const EndSignals&) = delete;

    Event& Came() { return m_came; }
    int Descriptor() const;  // can be read from then on

private:
    std::array<struct sigaction, 3> m_former{};
    DescriptorEvent m_came;
};

}  // namespace platform
