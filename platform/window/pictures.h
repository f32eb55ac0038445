// Pictures of the suite in windows.
#pragma once

#include <QImage>

#include "platform/picture/bitmap.h"

namespace platform {

QImage ToQt(const Bitmap& bitmap);  // a copy, in its own depth

}  // namespace platform
