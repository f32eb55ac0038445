// Numbers in dialogs.
#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "libs/commondlg/fields.h"

namespace designer {

// Its arrows keep to the range; what is typed may be any number, and rules with messages of their own judge it.
platform::SpinBox* NumberBox(int number, int low, int high);

struct NumberRule {
    bool isBroken;
    int control;
    std::string text;
};

// Says which rule is broken first, and gives the focus to its control. True when none is.
bool AreKept(std::initializer_list<NumberRule> rules, const QWidget& dialog, std::string_view caption);

}  // namespace designer
