// What a card is told of the brightness of its sign.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "platform/link/device.h"
#include "platform/time/blocking.h"
#include "platform/time/event.h"
#include "platform/time/guarded.h"
#include "services/sign/sign_base.h"

namespace signservice {

class CRavexLink;

struct SignDimState {
    uint32_t mode = 0;  // tag_LX_SIGN_DIM_MODE
    uint8_t level = 255;
    int32_t offset = 0;                  // from -64 to 64
    uint32_t effective = 1;              // as last sent to the card: 0 bright to 10 dim
    uint32_t photocell = 0;              // average, 0 to 127
    std::optional<uint8_t> scheduled{};  // what the schedule asked for last; holds in its own mode only
    std::string triedBy{};               // the program that holds the sign; what was stored comes back after it
};

// Works out the brightness from what decides it, and notes it in the state. Gives it as cards count it, from 0 bright
// to 10 dim.
int32_t UpdateDimming(SignDimState& state, const SignConfig& config);

// Sends it to a card and to the video unit beside it. A card has it behind the pictures that it was sent before, so
// nobody waits for the end.
class DimmingSender {
public:
    DimmingSender(const SignBase& sign, CRavexLink& videoLink, platform::Guarded<SignDimState>& state, bool isOn)
        : m_sign(sign), m_videoLink(videoLink), m_state(state), m_isOn(isOn && !sign.IsPreview()) {}

    void SetChanged() { m_isChanged = m_isForVideoLink = true; }

    // Sends what has changed, again what the card refused, once a second, and all of it once a minute, as a card may
    // miss it without a word. Gives the moment at which to call again.
    int64_t SendDimming(platform::Device card);
    platform::Event* Ended() { return m_isUnderWay ? &m_request.Done() : nullptr; }

private:
    void TakeResult(platform::Error error, const platform::Device& card);

    const SignBase& m_sign;
    CRavexLink& m_videoLink;
    platform::Guarded<SignDimState>& m_state;
    const bool m_isOn;
    platform::DeviceRequest m_request;
    bool m_isChanged = false;
    bool m_isForVideoLink = false;
    bool m_isUnderWay = false;
    int64_t m_notBefore = 0;
    int64_t m_repeatAt = platform::kNever;
    platform::Error m_error = 0;  // of the last time
};

}  // namespace signservice
