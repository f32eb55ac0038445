// What the main window holds for all sequences that are open in it.
#pragma once

#include <functional>

#include "apps/designer/settings.h"

namespace designer {

struct Workbench {
    EditorSettings settings;
    bool hasGrid = false;

    // Called by a view that shows another frame, or has the pointer over another bulb.
    std::function<void()> viewChanged = [] {};
};

}  // namespace designer
