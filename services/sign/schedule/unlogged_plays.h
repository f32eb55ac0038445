// Plays that are missing in the run-time log, and so in the bills. It is a fault of their sign that they wait for it,
// and one for good when they are lost. How many wait stands in a file: when the service ends, those are lost.
#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "platform/base/descriptor.h"
#include "platform/time/guarded.h"

namespace signservice {

class SignEventLog;

struct WaitingPlays {
    uint32_t count = 0;
    std::string why = {};  // for people
};

class UnloggedPlays {
public:
    explicit UnloggedPlays(SignEventLog& events) : m_events(events) {}

    void Start();                                                       // tells what was lost when the service ended
    void SetWaiting(const std::map<std::string, WaitingPlays>& plays);  // of each sign
    void AddLost(const std::string& sign, uint32_t plays);              // any thread

private:
    void Store();

    SignEventLog& m_events;
    platform::OwnedFd m_file;
    std::map<std::string, uint32_t> m_waiting;  // of each sign with this fault
    platform::Guarded<std::map<std::string, uint32_t>> m_lost;
};

}  // namespace signservice
