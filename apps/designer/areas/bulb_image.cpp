/*
 * Makes a picture of what ShownBulbs() gives for the bulbs.
 */
#include "apps/designer/areas/bulb_image.h"

#include "libs/bulbview/bulb_view.h"

namespace designer {

QImage ImageOf(const ConstBulbView& bulbs) {
    return ToImage(ShownBulbs(bulbs));
}

}  // namespace designer
