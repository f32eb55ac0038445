#include "apps/designer/areas/bulb_image.h"

#include "libs/bulbconv/bulbconv.h"
#include "libs/bulbview/bulb_view.h"

namespace designer {

QImage ImageOf(const ConstBulbView& bulbs) {
    const SLxBulbLayout& sign = bulbs.layout;
    platform::Bitmap picture(static_cast<int>(sign.columns), static_cast<int>(sign.rows),
                             static_cast<int>(CalcBulbDIBSize(sign.rows, sign.columns, sign.color).bits));
    Bulb2DIB(bulbs.bulbs, sign.size, sign.rows, sign.columns, sign.color, picture.Info(), picture.Data(),
             picture.Size());
    return ToImage(picture);
}

}  // namespace designer
