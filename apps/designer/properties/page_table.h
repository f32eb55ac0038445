// Which pages the properties sheet has for a frame.
#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "apps/designer/properties/frame_page.h"

namespace designer {

struct FramePageType {
    std::string_view title;
    std::function<FramePage*(CLxeditView& view, CLxFrame& frame)> make;
};

std::vector<FramePageType> PagesFor(const CLxFrame& frame);

}  // namespace designer
