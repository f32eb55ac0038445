// How the operator has a file played, and what the sign service is asked for then.
#pragma once

#include <array>
#include <cstdint>

#include "common/sign_types.h"

namespace display {

// The order is that of kDisplayModeNames and of the list in the cell dialog, where the value
// serves as an index.
enum class DisplayMode { Continuous, OneTime, NumTimes, SingleStep, SelFrame };
inline constexpr std::array kDisplayModeNames = {"Continuous", "One Time", "# Times", "Single Step", "Sel Frame"};

struct PlayOrder {
    tag_LX_PLAY_SEQ_MODE mode = LX_PLAY_CONTINUOUS;
    int32_t count = 0;
};

// times and frame count for one mode each: NumTimes with 7 gives {LX_PLAY_NUM_TIMES, 7}, while
// OneTime asks for a fixed 1.
constexpr PlayOrder OrderOf(DisplayMode mode, int32_t times, int32_t frame) {
    switch (mode) {
        case DisplayMode::Continuous:
            break;
        case DisplayMode::OneTime:
            return {LX_PLAY_NUM_TIMES, 1};
        case DisplayMode::NumTimes:
            return {LX_PLAY_NUM_TIMES, times};
        case DisplayMode::SingleStep:
            return {LX_PLAY_SINGLE_STEP, 1};
        case DisplayMode::SelFrame:
            return {LX_PLAY_SEL_FRAME, frame};
    }
    return {LX_PLAY_CONTINUOUS, 0};
}

// What a sign does already.
constexpr DisplayMode DisplayModeOf(tag_LX_PLAY_SEQ_MODE mode) {
    // Not the full reverse of OrderOf: OneTime is sent as LX_PLAY_NUM_TIMES with count 1 and comes
    // back as NumTimes, since the count is not seen here.
    switch (mode) {
        case LX_PLAY_SINGLE_STEP:
            return DisplayMode::SingleStep;
        case LX_PLAY_SEL_FRAME:
            return DisplayMode::SelFrame;
        case LX_PLAY_NUM_TIMES:
            return DisplayMode::NumTimes;
        default:
            return DisplayMode::Continuous;
    }
}

}  // namespace display
