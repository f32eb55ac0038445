// One step of an entry or exit effect on one bit plane or one packed picture.
#pragma once

#include <cstdint>

#include "libs/transitions/bulb_blocks.h"
#include "libs/transitions/render.h"

struct EffectStep {
    int32_t effect;
    int index;  // from 0
    int size;   // at least 1
    int count;  // steps of the whole effect at size 1; this one does not pass it

    // Of a Gradient Transition this is the former picture; its levels bring in the next one for all planes together.
    void Draw(const PictureLayout& layout, const TransPictures& pictures) const;
};
