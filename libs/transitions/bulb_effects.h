// The two effects that treat every bulb by itself.
#pragma once

#include <cstddef>
#include <cstdint>

#include "libs/transitions/bulb_blocks.h"

// Turns the bulbs of `output` into those of `next` wherever a level from `low` to `high` lies on them. `levels` has one
// byte for each of the `cols` bulbs of a row; all planes of a picture are done together, `planeBytes` apart.
void ShowLevels(const PictureLayout& layout, uint32_t cols, uint32_t planes, size_t planeBytes, const uint8_t* levels,
                uint8_t low, uint8_t high, const void* next, void* output);

// One step of 255 from a packed picture towards the next, `size` at once. What is left of the way is divided evenly
// among the steps that are left, so the last one arrives.
void Fade(const PictureLayout& layout, int index, int size, const void* previous, const void* next, void* output);
