#include "apps/designer/properties/page_table.h"

#include "libs/datafile/data_frame.h"

namespace designer {

std::vector<FramePageType> PagesFor(const CLxFrame&) {
    return {};
}

}  // namespace designer
