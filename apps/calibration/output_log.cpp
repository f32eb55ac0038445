/*
 * Puts areas and corrections into words for the log, in one form for all messages.
 */
#include "apps/calibration/output_log.h"

#include "platform/base/text.h"

namespace calibration {

using platform::Format;

std::string DescribeArea(const BulbRect& area) {
    // Areas count from 0 and people from 1: top 0 and left 8 read as row=1, col=9.
    return Format("row=%d, col=%d, (%d x %d)", area.top + 1, area.left + 1, area.Height(), area.Width());
}

std::string DescribeChange(const char* what, const BulbRect& area, PixelCorrection value) {
    return Format("%s pixel data at %s -- data : R=%d, G=%d, B=%d", what, DescribeArea(area).c_str(), value.red,
                  value.green, value.blue);
}

}  // namespace calibration
