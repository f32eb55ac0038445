// Computes the single steps of entry, exit and hold effects. One engine draws all of them, so that an effect moves
// alike on every sign, in the service and in every preview.
#pragma once

#include <cstdint>

// The pictures of one step, as raw bulb data of the sign, each in a buffer of its own.
struct TransPictures {
    const void* previous;               // what the step before put out; at step 0 the outgoing picture
    void* output;                       // the caller hands it back as `previous` of the next step
    const void* next;                   // the incoming picture; a dark one at exit
    void* work = nullptr;               // Slot Machine keeps the outgoing picture here from step 0 to its end
    const uint8_t* gradient = nullptr;  // Gradient Transition: a level for each bulb, rows x cols, top row first
};

// Draw step 0, 1, 2, … of an effect, the first one for the formats of bit planes, the second for packed pixels of 16 or
// 24 bits. An effect has TransGetStepCount / stepSize steps, but never less than one. A step that would pass its end,
// an unknown effect and a Gradient Transition without levels show the next picture.
void TransPlaneRenderEffectPlanes(uint32_t rows, uint32_t cols, uint32_t planes, int32_t effect, uint32_t step,
                                  uint32_t stepSize, const TransPictures& pictures);
void TransGdiRenderEffect(uint32_t rows, uint32_t cols, uint32_t bits, int32_t effect, uint32_t step, uint32_t stepSize,
                          const TransPictures& pictures);

// Draw a step of a hold effect, each afresh from the held picture. They have no end.
void TransPlaneRenderHoldPlanes(uint32_t rows, uint32_t cols, uint32_t planes, int32_t hold, uint32_t step,
                                const void* held, void* output);
void TransGdiRenderHold(uint32_t rows, uint32_t cols, uint32_t bits, int32_t hold, uint32_t step, const void* held,
                        void* output);
