#include "apps/designer/view_part.h"

#include "apps/designer/frame_view.h"

namespace designer {

std::vector<std::unique_ptr<ViewPart>> MakeViewParts(CLxeditView&) {
    std::vector<std::unique_ptr<ViewPart>> parts;
    return parts;
}

}  // namespace designer
