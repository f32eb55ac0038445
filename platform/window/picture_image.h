// Pictures of the suite as Qt paints them.
#pragma once

#include <QImage>

#include "platform/picture/bitmap.h"

namespace platform {

// Copies the picture into an image of 32 bits, which paints quickest. An image of that size keeps its memory.
void CopyPicture(const Bitmap& picture, QImage& image);

}  // namespace platform
