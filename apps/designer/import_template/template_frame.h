// The frame that a template makes of its pictures.
#pragma once

#include <cstddef>
#include <functional>
#include <string>
#include <vector>

#include "apps/designer/import_template/template_file.h"
#include "common/bulb_layout.h"

namespace designer {

// Later pictures lie over earlier ones. Notes in the entries how large the pictures are. Without bulbs it was cancelled
// (`goesOn` gave false), or `problem` tells which picture cannot be read, or that none is to be seen. It also tells of
// single ones that cannot be seen. From whatever thread.
std::vector<std::byte> MakeTemplateFrame(std::vector<CLxTemplateEntry>& entries, const SignSize& sign,
                                         const std::function<bool(int done)>& goesOn, std::string& problem);

}  // namespace designer
