// Makes the pictures of one frame after another, as its plan tells: entry, hold, exit.
//
//     FramePlayer player(sign);
//     player.Begin(plan, picture, nullptr);
//     while (auto step = player.Next(shown, out)) { … show `out` for step->time; shown = out … }
//
// It takes all its memory at the start and none while it plays. Time is the caller's business.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "libs/playback/frame_plan.h"

// The live contents of a data frame.
class FieldPainter {
public:
    virtual ~FieldPainter() = default;

    // Draws the fields that changed, or all, into the picture; true when there were any. `background` is the frame's
    // picture without its fields.
    virtual bool DrawFields(std::span<std::byte> picture, std::span<const std::byte> background, bool all) = 0;
};

struct PictureStep {
    enum State : uint32_t { Entry = 1, Hold = 2, Exit = 3 };

    State state = Hold;
    int64_t time = 0;       // for which the picture stays
    bool isChanged = true;  // false: nothing was drawn, the picture before stays that much longer
};

class FramePlayer {
public:
    explicit FramePlayer(const SignSize& sign);

    size_t FrameBytes() const { return m_frame.size(); }

    // Goes over to the next frame, from wherever the one before is. `gradient` serves the Gradient Transition, see
    // LoadGradient; without it the frame comes at once. It and the fields stay with the caller until the next Begin.
    void Begin(const FramePlan& plan, std::span<const std::byte> picture, FieldPainter* fields,
               const uint8_t* gradient = nullptr);

    // Makes the next picture out of the one that is shown, in a buffer of its own. Nothing after the last, and `out` is
    // left alone.
    std::optional<PictureStep> Next(std::span<const std::byte> shown, std::span<std::byte> out);

    // The state of the next step; nothing when the frame is over.
    std::optional<PictureStep::State> State() const { return m_state; }
    bool HasFields() const { return m_fields != nullptr; }

    // Another frame is wanted, so this one is not held any longer. It still comes in to the end, and leaves with its
    // effect or, unless that has begun, without it. Gives whether the picture on show may go at once.
    enum class Exit { AsPlanned, None };
    bool EndHold(Exit exit);

private:
    void GoTo(std::optional<PictureStep::State> state);
    PictureStep EffectStep(const EffectPlan& effect, std::span<const std::byte> shown, std::span<std::byte> out);
    PictureStep HoldStep(std::span<std::byte> out);
    bool DrawFields(bool all);

    const SignSize m_sign;
    FramePlan m_plan;
    FieldPainter* m_fields = nullptr;
    const uint8_t* m_gradient = nullptr;
    std::optional<PictureStep::State> m_state;
    uint32_t m_step = 0;                  // of the state
    std::vector<std::byte> m_frame;       // with its fields; dark at exit
    std::vector<std::byte> m_background;  // without
    std::vector<std::byte> m_work;        // of the effects
};
