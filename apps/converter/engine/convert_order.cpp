#include "apps/converter/engine/convert_order.h"

namespace converter {

CaptureArea AreaFor(const ConvertSettings& settings, const CaptureBounds& bounds) {
    const CaptureArea& area = settings.capture.area;
    if (!settings.keepsArea) return SignSized(area, bounds);
    return area.autoCenter ? WithAutoCenter(area, true, bounds) : area;
}

}  // namespace converter
