// What the main window holds for all sequences that are open in it.
#pragma once

#include <functional>

#include "apps/designer/choice.h"
#include "apps/designer/colors/palette.h"
#include "apps/designer/drawing/text_style.h"
#include "apps/designer/settings.h"
#include "apps/designer/tools/tool_choice.h"

namespace designer {

class CLxPSFrameParams;

struct Workbench {
    Workbench() = default;
    Workbench(const Workbench&) = delete;
    Workbench& operator=(const Workbench&) = delete;

    void ChooseTool(uint32_t tool) {
        tools.tool = tool;
        toolChanged();
    }

    EditorSettings settings;
    bool hasGrid = false;
    ToolChoice tools;
    Palette palette{[this](Choice what) { choiceChanged(what); }};
    TextStyle text{settings.font};
    CLxPSFrameParams* properties = nullptr;  // the open sheet, for one window at a time

    std::function<void()> toolChanged = [] {};
    std::function<void(Choice what)> choiceChanged = [](Choice) {};
    std::function<void()> textStyleChanged = [] {};

    // Called by a view that shows another frame, or has the pointer over another bulb.
    std::function<void()> viewChanged = [] {};

    // Called when something was chosen on the bars: what is typed next is for the picture.
    std::function<void()> takeKeys = [] {};

    // What the bars do for the keys of a view.
    std::function<void(int option)> chooseOption = [](int) {};
    std::function<bool()> showsOwnColors = [] { return false; };
};

}  // namespace designer
