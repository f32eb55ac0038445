// What new frames get without being asked: the default times and effects, or an effect chosen by chance.
#pragma once

#include <cstdint>

#include "common/frame_records.h"
#include "common/sign_types.h"

class CLxGphFrame;

namespace designer {

// An entry effect by chance, of those that need no settings. Reflective signs turn their bulbs too slowly for effects
// that move the picture.
int32_t RandomTransition(tag_LX_PIXEL_TECH pixelTech);

// All of the header but what belongs to the frame's own place and picture.
void SetHeader(CLxGphFrame& frame, tag_LX_GRP_HDR header);

}  // namespace designer
