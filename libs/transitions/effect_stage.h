// What a sign shows while effects bring frames onto it, animate them there and take them off again.
//
//     EffectStage stage(rows, cols, color);
//     const uint32_t steps = TransDisplayedSteps(effect, rows, cols, stepSize);
//     for (uint32_t step = 0; step < steps; ++step) {
//         stage.Step(effect, step, stepSize, picture);
//         … stage.Picture() …
//     }
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "common/sign_types.h"

// All memory is taken at the start, and none while effects play. Pictures are raw bulb data of the sign, as
// common/bulb_layout.h tells, and stay with the caller. The next picture of an effect must not change before its last
// step; a held one may change at any time.
class EffectStage {
public:
    EffectStage(uint32_t rows, uint32_t cols, tag_LX_SIGN_COLOR color);  // dark

    const uint8_t* Picture() const { return m_shown.data(); }
    size_t Size() const { return m_shown.size(); }

    // At once; without a picture the sign gets dark.
    void Show(const void* picture);

    // The next step of an entry effect on the way to `next`, or of an exit effect, which has no next picture. It goes
    // on from what is shown, so call it for the steps 0, 1, 2, … in turn. `gradient` serves the Gradient Transition: a
    // level for each bulb, rows x cols, top row first; without it that effect is done at once.
    void Step(int32_t effect, uint32_t step, uint32_t stepSize, const void* next, const uint8_t* gradient = nullptr);

    // Any step of a hold effect, drawn afresh from the held picture. Hold effects have no end.
    void Hold(int32_t hold, uint32_t step, const void* held);

private:
    using Buffer = std::vector<uint8_t>;

    uint32_t m_rows, m_cols;
    tag_LX_SIGN_COLOR m_color;
    Buffer m_shown, m_drawn, m_work, m_dark;
};
