// The pictures of the demonstration, for a sign of 64 x 256 lamps in full colour.
#pragma once

#include "platform/picture/bitmap.h"

namespace demo {

inline constexpr int kDemoRows = 64;
inline constexpr int kDemoColumns = 256;

platform::Bitmap DrawWelcome();
platform::Bitmap DrawSunset();  // with room for the time on its left
platform::Bitmap DrawCoffee();
platform::Bitmap DrawRoad();
platform::Bitmap DrawColors();

}  // namespace demo
