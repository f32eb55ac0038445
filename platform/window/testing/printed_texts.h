// For tests of what is printed: the texts that stand on paper.
#pragma once

#include <QPageLayout>
#include <string>
#include <vector>

#include "platform/window/printing.h"

namespace platform {

// All that is written on the pages, in the order in which it was. A text that reaches over an edge of its page is
// marked with "...", as one is that was cut to its place.
std::vector<std::string> PrintedTexts(const Printout& printout, QPageSize::PageSizeId size = QPageSize::Letter,
                                      QPageLayout::Orientation orientation = QPageLayout::Portrait);

}  // namespace platform
