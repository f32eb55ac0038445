// How a sign looks to those who stand before it.
#pragma once

#include "platform/picture/bitmap.h"

namespace demo {

// A picture with a pixel for each lamp becomes one that shows the lamps: round, glowing, on a dark board.
platform::Bitmap DrawLamps(const platform::Bitmap& picture);

}  // namespace demo
