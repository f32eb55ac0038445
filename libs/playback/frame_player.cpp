/*
 * Steps through a frame's plan one picture per call. Begin copies the picture and picks the first
 * part that takes time; Next draws one step of the current part and moves on through GoTo once its
 * steps are used up. An empty state means that the frame is over. The step counter belongs to the
 * current part, so each change of part goes through GoTo, which resets it.
 */
#include "libs/playback/frame_player.h"

#include <algorithm>

#include "common/bulb_layout.h"
#include "libs/transitions/effects.h"
#include "libs/transitions/render.h"

// The other two buffers take their size from m_frame, so it has to stay declared before them.
FramePlayer::FramePlayer(const SignSize& sign)
    : m_sign(sign), m_frame(sign.FrameBytes()), m_background(m_frame.size()), m_work(m_frame.size()) {}

void FramePlayer::Begin(const FramePlan& plan, std::span<const std::byte> picture, FieldPainter* fields,
                        const uint8_t* gradient) {
    m_plan = plan;
    m_fields = fields;
    m_gradient = gradient;
    // An entry without its levels becomes a plain change. The hold then lasts at least one entry
    // step, so that a frame without a hold time is still shown.
    if (plan.entry.effect == kTransGradient && gradient == nullptr) {
        m_plan.entry.effect = kTransChange;
        m_plan.holdTime = std::max(plan.holdTime, plan.entry.stepTime);
    }

    // A picture that is too short is filled up with dark, one that is too long is cut.
    const auto end = std::copy_n(picture.begin(), std::min(picture.size(), m_frame.size()), m_frame.begin());
    std::fill(end, m_frame.end(), std::byte{0});
    if (m_fields) std::copy(m_frame.begin(), m_frame.end(), m_background.begin());

    GoTo(m_plan.entry.effect != kTransChange ? PictureStep::Entry
         : m_plan.holdTime != 0              ? PictureStep::Hold
                                             : PictureStep::Exit);
}

std::optional<PictureStep> FramePlayer::Next(std::span<const std::byte> shown, std::span<std::byte> out) {
    if (!m_state) return std::nullopt;
    switch (*m_state) {
        case PictureStep::Entry: {
            if (m_step == 0) DrawFields(true);
            const PictureStep step = EffectStep(m_plan.entry, shown, out);
            // EffectStep has already counted this step. The hold time is looked at only now, so an
            // EndHold during the entry still takes effect.
            if (m_step >= m_plan.entry.steps) GoTo(m_plan.holdTime != 0 ? PictureStep::Hold : PictureStep::Exit);
            return step;
        }
        case PictureStep::Hold:
            return HoldStep(out);
        default: {
            // An exit is an effect towards a dark picture.
            if (m_step == 0) std::fill(m_frame.begin(), m_frame.end(), std::byte{0});
            const PictureStep step = EffectStep(m_plan.exit, shown, out);
            if (m_step >= m_plan.exit.steps) GoTo({});
            return step;
        }
    }
}

bool FramePlayer::EndHold(Exit exit) {
    if (!m_state) return true;
    // An exit that has begun runs to its end, even for Exit::None.
    if (m_state == PictureStep::Exit && m_step > 0) return false;
    if (exit == Exit::None) m_plan.exit.effect = kTransChange;
    m_plan.holdTime = 0;
    if (m_state == PictureStep::Entry) return false;
    GoTo(PictureStep::Exit);
    return true;
}

void FramePlayer::GoTo(std::optional<PictureStep::State> state) {
    // An exit by plain change has no picture of its own, so the frame is over at once.
    m_state = state == PictureStep::Exit && m_plan.exit.effect == kTransChange ? std::nullopt : state;
    m_step = 0;
}

PictureStep FramePlayer::EffectStep(const EffectPlan& effect, std::span<const std::byte> shown,
                                    std::span<std::byte> out) {
    const auto render = IsPacked(m_sign.color) ? TransGdiRenderEffect : TransPlaneRenderEffectPlanes;
    render(m_sign.rows, m_sign.columns, PlanesOf(m_sign.color), effect.effect, m_step++, effect.stepSize,
           {.previous = shown.data(),
            .output = out.data(),
            .next = m_frame.data(),
            .work = m_work.data(),
            .gradient = m_state == PictureStep::Entry ? m_gradient : nullptr});
    return {*m_state, effect.stepTime};
}

// The steps of a hold effect, or of live fields, and then a steady picture for the rest of the time.
PictureStep FramePlayer::HoldStep(std::span<std::byte> out) {
    const EffectPlan& hold = m_plan.hold;
    const bool isFirst = m_step == 0;
    const bool isLast = m_step >= hold.steps;
    // DrawFields stands first because || would otherwise skip it on the first and last steps, and
    // the picture would miss its fields.
    const bool isChanged = DrawFields(isFirst) || isFirst || isLast || hold.effect != 0;

    if (isLast) {
        std::copy(m_frame.begin(), m_frame.end(), out.begin());
    } else if (isChanged) {
        const auto render = IsPacked(m_sign.color) ? TransGdiRenderHold : TransPlaneRenderHoldPlanes;
        render(m_sign.rows, m_sign.columns, PlanesOf(m_sign.color), hold.effect, m_step, m_frame.data(), out.data());
    }
    ++m_step;
    if (!isLast) return {PictureStep::Hold, hold.stepTime, isChanged};
    GoTo(PictureStep::Exit);
    // GoTo has changed m_state, so the state is named here. With 7 steps of 10 in a hold of 75,
    // this picture gets 5.
    return {PictureStep::Hold, m_plan.holdTime - hold.steps * hold.stepTime};
}

bool FramePlayer::DrawFields(bool all) {
    return m_fields && m_fields->DrawFields(m_frame, m_background, all);
}
