#include "apps/converter/engine/convert_order.h"

namespace converter {

CaptureArea AreaFor(const ConvertSettings& settings, const CaptureBounds& bounds) {
    CaptureArea area = settings.capture.area;
    if (!settings.keepsArea) return SignSized(area, bounds);
    // Chosen on a picture of another shape, it would have another one here.
    if (area.mode == SizeMode::Percent && area.keepAspect &&
        WithHeight(area, area.height, bounds).width != area.width) {
        area = WithWidth(area, area.width, bounds);
        if (area.constrain && area.height > 100) area = WithHeight(area, 100, bounds);
    }
    if (area.autoCenter) return WithAutoCenter(area, true, bounds);
    // It was chosen on a larger picture.
    if (area.x > bounds.width) area.x = 0;
    if (area.y > bounds.height) area.y = 0;
    return area;
}

}  // namespace converter
