// A film for the sign of the demonstration: fireworks over a town.
#pragma once

#include <vector>

#include "platform/picture/bitmap.h"

namespace demo {

inline constexpr int kFilmPicturesPerSecond = 30;

std::vector<platform::Bitmap> DrawFireworks();

}  // namespace demo
