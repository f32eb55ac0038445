// How a frame comes onto a sign, stays and goes: its effects cut into steps, each with the time for which its picture
// stays. The sign service plays by this plan and every preview shows by it, so that a preview is what the sign shows.
#pragma once

#include <cstdint>

#include "common/bulb_layout.h"
#include "common/frame_records.h"
#include "platform/base/file_time.h"

// What the plan depends on besides the frame. Times are ticks of the clock, 10 million a second.
struct PlanSettings {
    SignSize sign = {};
    uint32_t maxFrameRate = 30;    // 0 counts as 30
    uint32_t minimumFadeStep = 2;  // larger on slow machines with large signs
    bool isSingleStep = false;     // the frame stays until the next is asked for

    int64_t FramePeriod() const;         // the shortest time for which a picture stays
    int64_t RoundedFramePeriod() const;  // the same, rounded to the nearest tick
};

// A stay without an end: until something else is asked for. Some signs run for years.
inline constexpr int64_t kStaysForEver = platform::kTicksPerSecond * 3600 * 24 * 365 * 20;

// The smallest step of a fade that this processor draws in time for a sign of that size.
uint32_t MinimumFadeStep(const SignSize& sign);

struct EffectPlan {
    int32_t effect = 0;
    uint32_t steps = 0;
    uint32_t stepSize = 1;
    int64_t stepTime = 0;
};

struct FramePlan {
    EffectPlan entry;
    EffectPlan hold;  // the last step of a hold is a steady picture for the rest of the time
    EffectPlan exit;
    int64_t holdTime = 0;

    bool IsPlain() const { return entry.effect == 0 && hold.effect == 0 && exit.effect == 0; }
};

FramePlan PlanFrame(const tag_LX_GRP_HDR& header, bool isDataFrame, const PlanSettings& settings);
