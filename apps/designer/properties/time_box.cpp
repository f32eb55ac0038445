#include "apps/designer/properties/time_box.h"

#include "libs/commondlg/choice_box.h"

namespace designer {

QComboBox* MakeTimeBox(int number, std::initializer_list<const char*> usual) {
    QComboBox* box = MakeChoice(number, usual);
    box->setEditable(true);
    box->setCompleter(nullptr);  // it would make "1/30" out of "1"
    box->setInsertPolicy(QComboBox::NoInsert);
    return box;
}

}  // namespace designer
