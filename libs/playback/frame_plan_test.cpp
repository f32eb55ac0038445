/*
 * Runs PlanFrame over tables of frame headers and compares the steps, step sizes and times that
 * come out, first for the entry and exit effects, then for the hold. A last test checks how a
 * frame rate becomes a period. Times in the tables are clock ticks, while delays and hold times go
 * in as ticks of the frame's record.
 */
#include "libs/playback/frame_plan.h"

#include <gtest/gtest.h>

#include "libs/transitions/effects.h"
#include "platform/time/clock.h"

namespace {

constexpr int64_t kSecond = platform::kTicksPerSecond;
// Cut to a whole number, so multiples of it fall a little below what the plan computes in one
// division; the comparisons of times allow for that.
constexpr int64_t kTick = kSecond / kFrameTicksPerSecond;  // of a frame's record
constexpr int64_t kPeriod = kSecond / 30;

// 16 rows by 96 columns: a scroll to the left by 16 columns a step takes 6 steps, a roll upwards
// by 2 rows takes 8.
PlanSettings Settings(tag_LX_SIGN_COLOR color = LX_MONO1) {
    return {.sign = {16, 96, color}};
}

// A delay of 116 gives 116 + 4 = 120 record ticks, one second. With a multiplier of 16 the entry
// is divided by 8, into steps of 2 columns every 1/8 second, 96 / 2 = 48 of them; the exit is
// never smoothed and keeps 96 / 16 = 6. A multiplier of 3 can only be divided by 3. Delays are
// capped at 255, so the largest gives 259 ticks, and those of -4 or less give no time at all.
TEST(FramePlan, EffectsAreCutIntoStepsThatTheSignCanShow) {
    struct {
        const char* what;
        int32_t effect, delay;
        uint16_t multiplier;
        tag_LX_SIGN_COLOR color;
        uint32_t entrySteps, entrySize;
        int64_t entryTime;
        uint32_t exitSteps, exitSize;
        int64_t exitTime;
    } cases[] = {
        {"as fast as the sign", kTransScrollLeft, 0, 16, LX_MONO1, 6, 16, 4 * kTick, 6, 16, 4 * kTick},
        {"an entry moves smoothly", kTransScrollLeft, 116, 16, LX_MONO1, 48, 2, kSecond / 8, 6, 16, kSecond},
        {"but not in parts of a bulb", kTransScrollLeft, 116, 3, LX_MONO1, 96, 1, kSecond / 3, 32, 3, kSecond},
        {"nothing moves by nothing", kTransScrollLeft, 0, 0, LX_MONO1, 96, 1, 4 * kTick, 96, 1, 4 * kTick},
        {"quads move two by two", kTransRollUp, 0, 1, LX_QUAD16, 8, 2, 8 * kTick, 8, 2, 8 * kTick},
        {"and are not cut", kTransRollUp, 116, 8, LX_QUAD16, 2, 8, kSecond, 2, 8, kSecond},
        {"unless nothing moves", kTransWandUp, 0, 1, LX_QUAD16, 16, 1, 4 * kTick, 16, 1, 4 * kTick},
        {"fades take two levels", kTransFade, 0, 1, LX_RGB16MB, 127, 2, 8 * kTick, 127, 2, 8 * kTick},
        {"a step beyond the end", kTransWandUp, 0, 17, LX_MONO1, 1, 17, 4 * kTick, 1, 17, 4 * kTick},
        {"done at once", kTransBlank, 0, 1, LX_MONO1, 1, 1, 4 * kTick, 1, 1, 4 * kTick},
        {"as quick as can be", kTransWandUp, -4, 8, LX_MONO1, 2, 8, 0, 2, 8, 0},
        {"no time before that", kTransWandUp, INT32_MIN, 8, LX_MONO1, 2, 8, 0, 2, 8, 0},
        {"not for days", kTransWandUp, INT32_MAX, 8, LX_MONO1, 16, 1, 259 * kSecond / 960, 2, 8, 259 * kSecond / 120},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        tag_LX_GRP_HDR header{};
        header.entryEffect = header.exitEffect = c.effect;
        header.entryDelay = header.exitDelay = c.delay;
        header.entryMultiplier = header.exitMultiplier = c.multiplier;
        // The hold fields stay zero here, and the sign's color decides whether steps are smoothed
        // or, for quads, doubled.
        const FramePlan plan = PlanFrame(header, false, Settings(c.color));
        EXPECT_EQ(plan.entry.steps, c.entrySteps);
        EXPECT_EQ(plan.entry.stepSize, c.entrySize);
        EXPECT_NEAR(plan.entry.stepTime, c.entryTime, 8);
        EXPECT_EQ(plan.exit.steps, c.exitSteps);
        EXPECT_EQ(plan.exit.stepSize, c.exitSize);
        EXPECT_NEAR(plan.exit.stepTime, c.exitTime, 8);
    }
}

// With a hold of 240 ticks and an effect delay of 20, a step takes 24 ticks and (240 - 4) / 24
// gives 9 steps; the time left after them belongs to the steady picture. Live data without an
// effect is drawn once a period: 10 seconds make 299 steps and the last picture. For a hold
// shorter than a period that count is negative and is clamped to 0.
TEST(FramePlan, AHoldEndsWithASteadyPicture) {
    struct {
        const char* what;
        uint32_t time;
        int32_t effect, delay;
        bool isDataFrame, hasExit, isSingleStep;
        int64_t holdTime;
        uint32_t steps;
        int64_t stepTime;
    } cases[] = {
        {"steady", 240, 0, 0, false, false, false, 2 * kSecond, 0, 0},
        {"at least one picture", 0, 0, 0, false, false, false, kPeriod, 0, 0},
        {"unless an effect shows it", 0, 0, 0, false, true, false, 0, 0, 0},
        {"effect", 240, kHoldTwinkle, 20, false, false, false, 2 * kSecond, 9, kSecond / 5},
        {"too short for the effect", 10, kHoldTwinkle, 20, false, false, false, 10 * kTick, 0, kSecond / 5},
        {"effect without time", 240, kHoldTwinkle, -4, false, false, false, 2 * kSecond, 0, 0},
        {"live data", 1200, 0, 0, true, false, false, 10 * kSecond, 299, kPeriod},
        {"live data for less than a picture", 1, 0, 0, true, true, false, kTick, 0, kTick},
        {"live data without time", 0, 0, 0, true, true, false, 0, 0, 0},
        {"for ever", 240, 0, 0, false, true, true, kStaysForEver, 0, 0},
        {"for ever after its effect", 2, kHoldTwinkle, 20, false, false, true, kStaysForEver, 0, kSecond / 5},
        {"live data for ever, with its effect", 240, kHoldTwinkle, 20, true, false, true, kStaysForEver,
         kStaysForEver / (kSecond / 5), kSecond / 5},
        {"the longest", UINT32_MAX, 0, 0, false, false, false, UINT32_MAX * kSecond / 120, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        tag_LX_GRP_HDR header{};
        header.holdTime = c.time;
        header.holdEffect = c.effect;
        header.holdDelay = c.delay;
        // Without an entry or exit effect a hold of no time is stretched to one period, as the
        // frame would otherwise not be seen; an exit effect lifts that rule.
        header.exitEffect = c.hasExit ? kTransWandUp : 0;
        PlanSettings settings = Settings();
        settings.isSingleStep = c.isSingleStep;
        const FramePlan plan = PlanFrame(header, c.isDataFrame, settings);
        EXPECT_NEAR(plan.holdTime, c.holdTime, 240);
        EXPECT_EQ(plan.hold.steps, c.steps);
        EXPECT_NEAR(plan.hold.stepTime, c.stepTime, 1);
        // The player gives the last picture the hold time less all the steps, which must not
        // become negative.
        EXPECT_GE(plan.holdTime, plan.hold.steps * plan.hold.stepTime);
    }
}

TEST(FramePlan, TheFrameRateIsTheSigns) {
    const auto periods = [](uint32_t rate) {
        const PlanSettings settings{.maxFrameRate = rate};
        return std::pair(settings.FramePeriod(), settings.RoundedFramePeriod());
    };
    // 10,000,000 / 60 is 166,666.67, cut by the one and rounded by the other. A rate beyond the
    // clock's would give 0, but both stop at 1, which keeps the division by the step time in
    // PlanFrame valid.
    EXPECT_EQ(periods(60), std::pair(int64_t{166'666}, int64_t{166'667}));
    EXPECT_EQ(periods(0), periods(30));
    EXPECT_EQ(periods(UINT32_MAX), std::pair(int64_t{1}, int64_t{1}));
}

}  // namespace
