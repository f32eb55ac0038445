/*
 * Builds a combo box from a list of usual times and lets people type others into it.
 */
#include "apps/designer/properties/time_box.h"

#include "libs/commondlg/choice_box.h"
#include "platform/window/controls.h"

namespace designer {

QComboBox* MakeTimeBox(int number, std::initializer_list<const char*> usual) {
    QComboBox* box = MakeChoice(number, usual);
    platform::TakeTyped(*box);
    return box;
}

}  // namespace designer
