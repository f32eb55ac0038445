/*
 * Works out a sign's brightness from its dimming mode and sends it to the card without waiting for
 * the end. The owner calls SendDimming at the moment that it gave last, after SetChanged, or when
 * Ended is set. Each call first collects a finished request and then sends if something has
 * changed or the repeat is due. TakeResult marks a failed value as changed, so another attempt
 * takes the same path.
 */
#include "services/sign/card/card_dimming.h"

#include <algorithm>
#include <array>
#include <string>

#include "driver/card/card_interface.h"
#include "platform/time/blocking.h"
#include "services/sign/card/card_control.h"
#include "services/sign/devices/video_link.h"
#include "services/sign/events.h"
#include "services/sign/sign_base.h"

namespace signservice {

using platform::Error;
using platform::kErrorIoPending;

namespace {

constexpr int64_t kTryAgainIn = platform::kTicksPerSecond;
constexpr int64_t kRepeatIn = 60 * platform::kTicksPerSecond;

// What a card is told for each eighth of the way from dark to bright.
constexpr std::array<int32_t, 8> kSteps = {10, 9, 8, 7, 6, 5, 4, 3};

// Signs without levels are either bright or dim.
bool HasLevels(const SignConfig& config) {
    return config.pixelTech == LX_LED || config.dodeType == 3;
}

int32_t ByLevel(uint8_t level, const SignConfig& config) {
    // The upper three bits pick the step: level 255 gives index 7 and step 3, level 0 gives step
    // 10.
    if (HasLevels(config)) return kSteps[level >> 5];
    return level >= 128 ? 0 : 1;
}

// An eighth as one of 256 levels that are spread evenly.
uint8_t LevelOf(uint32_t eighth) {
    // Repeats the three bits to fill the byte: 5, or 101, becomes 10110110, which is 182. So 0
    // stays 0, 7 becomes 255, and level >> 5 gives the eighth back.
    return static_cast<uint8_t>((eighth << 3 | eighth) << 2 | eighth >> 1);
}

}  // namespace

int32_t UpdateDimming(SignDimState& state, const SignConfig& config) {
    const auto set = [&](int32_t value, uint8_t level) {
        state.effective = static_cast<uint32_t>(value);
        state.level = level;
        return value;
    };
    switch (state.mode) {
        case LX_DIM_MANUAL_BRIGHT:
            return set(0, 255);
        case LX_DIM_PHOTOCELL: {
            // The reading is capped before the offset is added: 300 with an offset of -64 gives
            // 63, which is eighth 3 and step 7.
            const int32_t light = std::min<int32_t>(static_cast<int32_t>(state.photocell), 127) + state.offset;
            const uint32_t eighth = static_cast<uint32_t>(std::clamp(light, 0, 127)) >> 4;
            if (HasLevels(config)) return set(kSteps[eighth], LevelOf(eighth));
            return eighth >= 4 ? set(0, 255) : set(1, 127);
        }
        case LX_DIM_REMOTE_PHOTOCELL:
            return set(2, state.level);
        case LX_DIM_SCHEDULED: {
            const uint8_t level = state.scheduled.value_or(state.level);
            return set(ByLevel(level, config), level);
        }
        case LX_DIM_MANUAL_LEVEL:
            return set(ByLevel(state.level, config), state.level);
        default:
            return set(1, 127);
    }
}

int64_t DimmingSender::SendDimming(platform::Device card) {
    if (m_isUnderWay && m_request.Done().IsSet()) {
        m_isUnderWay = false;
        TakeResult(m_request.Result(), card);
    }
    // A request under way needs no moment, as Ended wakes the caller.
    if (m_isUnderWay || !m_isOn) return platform::kNever;
    if (!m_isChanged && platform::Ticks() < m_repeatAt) return m_repeatAt;
    if (platform::Ticks() < m_notBefore) return m_notBefore;

    // Cleared before the request, because TakeResult may set it again further down.
    m_isChanged = false;
    m_repeatAt = platform::Ticks() + kRepeatIn;
    int32_t value;
    uint8_t level;
    {
        const auto state = m_state.Hold();
        value = UpdateDimming(*state, m_sign.Config());
        level = state->level;
    }
    if (m_isForVideoLink) m_videoLink.PostDimming(level / 2);
    m_isForVideoLink = false;
    // Without a card no repeat is planned; the next SetChanged gets things going again.
    if (!card.IsOpen()) return m_repeatAt = platform::kNever;
    const Error error = card.Control(kCardSetDimming, std::as_bytes(std::span(&value, 1)), 0, m_request);
    m_isUnderWay = error == kErrorIoPending;
    if (!m_isUnderWay) TakeResult(error, card);
    return m_isChanged ? m_notBefore : m_repeatAt;
}

void DimmingSender::TakeResult(Error error, const platform::Device& card) {
    if (error) {
        m_isChanged = true;
        // An aborted request is sent again at once and not reported; other errors wait a second.
        m_notBefore = platform::Ticks() + (error == platform::kErrorOperationAborted ? 0 : kTryAgainIn);
    }
    // A card that refuses every second with the same error is reported once.
    if (error && error != m_error && error != platform::kErrorOperationAborted) {
        m_sign.Log().Report(
            platform::EventType::Error, kDimmingNotWritten,
            {m_sign.Config().device, m_sign.Name(), std::to_string(error), std::to_string(LastReply(card))});
    }
    if (!error && m_error) m_sign.Log().EndFault(m_sign.Name(), SignFault::Dimming);
    m_error = error;
}

}  // namespace signservice
