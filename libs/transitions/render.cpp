/*
 * Decides what one step of an entry or exit effect comes to and has it drawn on every plane. Step
 * number and size are first checked against the length of the effect, then the step is drawn plane
 * by plane, and a gradient brings in its levels over all planes afterwards. A packed picture takes
 * the same path as a single plane.
 */
#include "libs/transitions/render.h"

#include <algorithm>
#include <cstring>

#include "common/bulb_layout.h"
#include "libs/transitions/bulb_effects.h"
#include "libs/transitions/effect_step.h"
#include "libs/transitions/effects.h"

namespace {

// What a step comes to. Past the end of its effect it shows the next picture; Blank has no end.
EffectStep Plan(uint32_t rows, uint32_t cols, int32_t effect, uint32_t step, uint32_t stepSize) {
    const uint32_t count = TransGetStepCount(effect, rows, cols);
    // In 64 bits even the largest step and size cannot wrap round to a valid step.
    const uint64_t size = std::max(stepSize, 1u);
    // Step 0 of size 8 on 7 rows would end at 8 > 7 and becomes Change.
    if (size * (uint64_t{step} + 1) > count) return {effect == kTransBlank ? kTransBlank : kTransChange, 0, 1, 1};
    return {effect, static_cast<int>(step), static_cast<int>(size), static_cast<int>(count)};
}

// A missing work buffer must stay null, or it would look like a buffer once the offset is added.
// The levels are not passed on, as they belong to no single plane.
TransPictures PlaneAt(size_t offset, const TransPictures& pictures) {
    return {.previous = static_cast<const uint8_t*>(pictures.previous) + offset,
            .output = static_cast<uint8_t*>(pictures.output) + offset,
            .next = static_cast<const uint8_t*>(pictures.next) + offset,
            .work = pictures.work ? static_cast<uint8_t*>(pictures.work) + offset : nullptr};
}

void Render(const PictureLayout& layout, uint32_t cols, uint32_t planes, size_t planeBytes, EffectStep step,
            const TransPictures& pictures) {
    if (step.effect == kTransGradient && pictures.gradient == nullptr) step.effect = kTransChange;
    for (size_t plane = 0; plane < planes; ++plane) step.Draw(layout, PlaneAt(plane * planeBytes, pictures));
    if (step.effect != kTransGradient) return;

    // Level 0 comes first, then as many levels at once as the step is large. Level 255 is left for the held picture.
    const int high = step.index * step.size;
    // With size 4, step 0 shows level 0, step 1 levels 1 to 4 and step 62, the last one, 245 to
    // 248.
    const int low = std::max(0, high - step.size + 1);
    ShowLevels(layout, cols, planes, planeBytes, pictures.gradient, static_cast<uint8_t>(low),
               static_cast<uint8_t>(high), pictures.next, pictures.output);
}

}  // namespace

void TransPlaneRenderEffectPlanes(uint32_t rows, uint32_t cols, uint32_t planes, int32_t effect, uint32_t step,
                                  uint32_t stepSize, const TransPictures& pictures) {
    Render(PictureLayout::Plane(rows, cols), cols, planes, PlaneBytes(rows, cols),
           Plan(rows, cols, effect, step, stepSize), pictures);
}

void TransGdiRenderEffect(uint32_t rows, uint32_t cols, uint32_t bits, int32_t effect, uint32_t step, uint32_t stepSize,
                          const TransPictures& pictures) {
    Render(PictureLayout::Packed(rows, cols, bits), cols, 1, 0, Plan(rows, cols, effect, step, stepSize), pictures);
}
