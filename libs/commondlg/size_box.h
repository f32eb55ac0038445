// Spin boxes for the rows and columns of signs, which come in steps.
#pragma once

#include <algorithm>
#include <utility>
#include <vector>

#include "libs/commondlg/sign_folders.h"
#include "platform/window/controls.h"
#include "platform/window/spin_box.h"

// The arrows go from multiple to multiple of the steps, and grow quicker as they say.
inline platform::SpinBox* MakeSizeBox(int number, int low, int high,
                                      std::vector<platform::SpinBox::Acceleration> steps) {
    auto* box = platform::Make<platform::SpinBox>(number);
    box->SetStepRange(low, high);
    box->SetAcceleration(std::move(steps));
    box->SetStepHook(
        [=](int value, int step) { return std::clamp(NextMultiple(std::clamp(value, low, high), step), low, high); });
    return box;
}
