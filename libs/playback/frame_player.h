// Makes the pictures of one frame after another, as its plan tells: entry, hold, exit.
//
//     FramePlayer player(rows, columns, color);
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
    FramePlayer(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color);
    ~FramePlayer();

    size_t FrameBytes() const { return m_frame.size(); }

    // Goes over to the next frame, from wherever the one before is. `gradient` serves the Gradient Transition, see
    // LoadGradient; it and the fields stay with the caller until the next Begin.
    void Begin(const FramePlan& plan, std::span<const std::byte> picture, FieldPainter* fields,
               const uint8_t* gradient = nullptr);

    // Makes the next picture out of the one that is shown. Nothing after the last, and `out` is left alone.
    std::optional<PictureStep> Next(std::span<const std::byte> shown, std::span<std::byte> out);

    // The state of the next step; nothing when the frame is over.
    std::optional<PictureStep::State> State() const;
    bool HasFields() const { return m_fields != nullptr; }

    void EndHold();  // goes on to the frame's end: another one was selected

private:
    void GoTo(int state);

    const uint32_t m_rows;
    const uint32_t m_columns;
    const tag_LX_SIGN_COLOR m_color;
    FramePlan m_plan;
    FieldPainter* m_fields = nullptr;
    const uint8_t* m_gradient = nullptr;
    int m_state = 0;
    uint32_t m_step = 0;
    std::vector<std::byte> m_frame;       // with its fields
    std::vector<std::byte> m_background;  // without
    std::vector<std::byte> m_work;        // of the effects
};
