#include "libs/playback/frame_plan.h"

#include <algorithm>
#include <thread>

#include "common/bulb_formats.h"
#include "libs/transitions/effects.h"
#include "platform/base/processor.h"
#include "platform/time/clock.h"

namespace {

// Longer than any frame stays, and short enough to be added to any moment.
constexpr int64_t kMostTicks = int64_t{UINT32_MAX} + 4;

// Of the steps of an effect: the designer sets at most 116, older sequences have a byte for it. By a damaged one the
// picture would come for days.
constexpr int32_t kMostDelay = 255;

int64_t Time(int64_t frameTicks) {
    return std::clamp<int64_t>(frameTicks, 0, kMostTicks) * platform::kTicksPerSecond / kFrameTicksPerSecond;
}

uint32_t Count(int64_t steps) {
    return static_cast<uint32_t>(std::clamp<int64_t>(steps, 0, UINT32_MAX));
}

// Effects that shift bulbs: those of a quad lie side by side, so they go two by two.
bool ShiftsBulbs(int32_t effect) {
    return (effect >= kTransRollLeft && effect <= kTransScrollDown) ||
           (effect >= kTransUnveilLeft && effect <= kTransSlotMachine);
}

// Long steps that are rarely seen become short ones that are seen more often: the picture moves as fast, but smoothly.
void Smooth(EffectPlan& plan, int64_t framePeriod) {
    for (const uint32_t divisor : {8u, 4u, 3u, 2u}) {
        if (plan.stepSize < divisor || plan.stepTime < divisor * framePeriod) continue;
        plan.stepSize /= divisor;
        plan.stepTime /= divisor;
        return;
    }
}

EffectPlan PlanEffect(int32_t effect, int32_t delay, uint32_t multiplier, bool isEntry, const PlanSettings& settings) {
    EffectPlan plan{
        .effect = effect, .stepSize = multiplier, .stepTime = Time(int64_t{std::min(delay, kMostDelay)} + 4)};
    if (effect == kTransChange) return plan;

    const bool isQuad = KindOf(settings.sign.color) == BulbKind::Quad;
    if (isEntry && !isQuad) Smooth(plan, settings.FramePeriod());
    plan.stepSize = std::max(plan.stepSize, 1u);
    if (isQuad && plan.stepSize < 2 && ShiftsBulbs(effect)) {
        plan.stepSize = 2;
        plan.stepTime *= 2;
    }
    const uint32_t minimumFadeStep = std::min(settings.minimumFadeStep, TransGetStepCount(kTransFade, 0, 0));
    while (effect == kTransFade && plan.stepSize < minimumFadeStep) {
        plan.stepSize *= 2;
        plan.stepTime *= 2;
    }
    plan.steps = TransDisplayedSteps(effect, settings.sign.rows, settings.sign.columns, plan.stepSize);
    return plan;
}

}  // namespace

int64_t PlanSettings::FramePeriod() const {
    return std::max<int64_t>(platform::kTicksPerSecond / (maxFrameRate ? maxFrameRate : 30), 1);
}

int64_t PlanSettings::RoundedFramePeriod() const {
    const int64_t rate = maxFrameRate ? maxFrameRate : 30;
    return std::max<int64_t>((platform::kTicksPerSecond + rate / 2) / rate, 1);
}

uint32_t MinimumFadeStep(const SignSize& sign) {
    uint32_t megahertz = platform::ProcessorMegahertz();
    if (std::thread::hardware_concurrency() > 1) megahertz += megahertz / 10;
    return megahertz ? 1 + sign.rows * sign.columns * 25 / 1024 / megahertz : 2;
}

FramePlan PlanFrame(const tag_LX_GRP_HDR& header, bool isDataFrame, const PlanSettings& settings) {
    FramePlan plan;
    plan.entry = PlanEffect(header.entryEffect, header.entryDelay, header.entryMultiplier, true, settings);
    plan.exit = PlanEffect(header.exitEffect, header.exitDelay, header.exitMultiplier, false, settings);

    const int64_t framePeriod = settings.FramePeriod();
    plan.holdTime = Time(header.holdTime);
    if (plan.entry.effect == kTransChange && plan.exit.effect == kTransChange)
        plan.holdTime = std::max(plan.holdTime, framePeriod);
    if (settings.isSingleStep) plan.holdTime = kStaysForEver;

    plan.hold.effect = header.holdEffect;
    if (header.holdEffect != 0) {
        const int64_t step = int64_t{header.holdDelay} + 4;
        plan.hold.stepTime = Time(step);
        if (plan.hold.stepTime > 0 && plan.holdTime >= std::max(framePeriod, plan.hold.stepTime))
            plan.hold.steps = isDataFrame && settings.isSingleStep ? Count(plan.holdTime / plan.hold.stepTime)
                                                                   : Count((int64_t{header.holdTime} - 4) / step);
    } else if (isDataFrame && plan.holdTime > 0) {
        plan.hold.stepTime = std::min(settings.RoundedFramePeriod(), plan.holdTime);
        plan.hold.steps = Count((plan.holdTime - framePeriod) / plan.hold.stepTime);
    }
    return plan;
}
