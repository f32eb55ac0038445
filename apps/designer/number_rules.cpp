/*
 * Makes number boxes that take more than their arrows reach, and judges what was typed by rules
 * that the dialog hands over.
 */
#include "apps/designer/number_rules.h"

#include <algorithm>

#include "libs/commondlg/warn.h"
#include "platform/window/controls.h"

namespace designer {

using namespace platform;

SpinBox* NumberBox(int number, int low, int high) {
    auto* box = Make<SpinBox>(number);
    box->setRange(0, 99999);
    box->SetStepRange(low, high);
    return box;
}

bool AreKept(std::initializer_list<NumberRule> rules, const QWidget& dialog, std::string_view caption) {
    // The order of the rules counts: with two broken, only the first is told.
    const auto* broken = std::ranges::find(rules, true, &NumberRule::isBroken);
    if (broken == rules.end()) return true;
    Warn(broken->text, std::string(caption));
    FocusAndSelect(*Control<SpinBox>(dialog, broken->control));
    return false;
}

}  // namespace designer
