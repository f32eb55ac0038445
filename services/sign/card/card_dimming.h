// What a card is told of the brightness of its sign.
#pragma once

#include <cstdint>

#include "platform/link/device.h"
#include "platform/time/event.h"

namespace signservice {

class CSign;
struct SignConfig;
struct SignDimState;

// Works out the brightness from what decides it, and notes it in the state. Gives it as cards count it, from 0 bright
// to 10 dim.
int32_t UpdateDimming(SignDimState& state, const SignConfig& config);

// Sends it. A card has it behind the pictures that it was sent before, so nobody waits for the end.
class DimmingSender {
public:
    explicit DimmingSender(CSign& sign) : m_sign(sign) {}

    void SetChanged() { m_isChanged = m_isForVideoLink = true; }
    void Repeat() { m_isChanged = true; }  // for a card that has missed it

    // Sends what has changed, and again what the card refused, once a second. Gives the moment at which to call again.
    int64_t SendDimming(platform::Device card);
    platform::Event* Ended() { return m_isUnderWay ? &m_request.Done() : nullptr; }

private:
    void TakeResult(platform::Error error, const platform::Device& card);

    CSign& m_sign;
    platform::DeviceRequest m_request;
    bool m_isChanged = false;
    bool m_isForVideoLink = false;
    bool m_isUnderWay = false;
    int64_t m_notBefore = 0;
    platform::Error m_error = 0;  // of the last time
};

}  // namespace signservice
