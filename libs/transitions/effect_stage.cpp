/*
 * Plays effects on one buffer that holds what the sign shows: each step is drawn from it into a
 * second buffer and the two are swapped, so every step starts from the result of the one before.
 */
#include "libs/transitions/effect_stage.h"

#include <algorithm>
#include <cstring>

#include "common/bulb_layout.h"
#include "libs/transitions/render.h"

EffectStage::EffectStage(uint32_t rows, uint32_t cols, tag_LX_SIGN_COLOR color)
    : m_rows(rows),
      m_cols(cols),
      m_color(color),
      m_shown(BulbBytes(rows, cols, color)),
      m_drawn(m_shown.size()),
      m_work(m_shown.size()),
      m_dark(m_shown.size()) {}

void EffectStage::Show(const void* picture) {
    std::memcpy(m_shown.data(), picture ? picture : m_dark.data(), m_shown.size());
}

void EffectStage::Step(int32_t effect, uint32_t step, uint32_t stepSize, const void* next, const uint8_t* gradient) {
    const auto render = IsPacked(m_color) ? TransGdiRenderEffect : TransPlaneRenderEffectPlanes;
    // The work buffer must last from step to step: the slot machine saves the former picture there
    // at step 0, because m_shown changes with each swap.
    render(m_rows, m_cols, PlanesOf(m_color), effect, step, stepSize,
           {.previous = m_shown.data(),
            .output = m_drawn.data(),
            .next = next ? next : m_dark.data(),
            .work = m_work.data(),
            .gradient = gradient});
    // A pointer taken from Picture() before this now points to the buffer that the next step draws
    // over.
    m_shown.swap(m_drawn);
}

void EffectStage::Hold(int32_t hold, uint32_t step, const void* held) {
    const auto render = IsPacked(m_color) ? TransGdiRenderHold : TransPlaneRenderHoldPlanes;
    render(m_rows, m_cols, PlanesOf(m_color), hold, step, held, m_shown.data());
}
