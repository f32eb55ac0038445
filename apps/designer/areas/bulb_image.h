// Bulbs as people see them, a pixel for each.
#pragma once

#include <QImage>

#include "libs/bulbdraw/bulb_picture.h"

namespace designer {

QImage ImageOf(const ConstBulbView& bulbs);

}  // namespace designer
