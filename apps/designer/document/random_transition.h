#pragma once

#include <cstdint>

#include "common/sign_types.h"

namespace designer {

// An entry effect by chance, of those that need no settings. Reflective signs turn their bulbs too slowly for effects
// that move the picture.
int32_t RandomTransition(tag_LX_PIXEL_TECH pixelTech);

}  // namespace designer
