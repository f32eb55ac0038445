/*
 * Makes the boxes in which a sign's size, colour and pixels are entered. A size box steps from
 * multiple to multiple within its limits, but a typed number is rounded only when the box is left,
 * which RoundWhenLeft arranges.
 */
#include "libs/commondlg/signs/sign_controls.h"

#include <algorithm>

#include "libs/commondlg/choice_box.h"
#include "libs/commondlg/files/sign_folders.h"

using platform::SpinBox;

namespace {

SpinBox* MakeSizeBox(int number, int low, int high, std::vector<SpinBox::Acceleration> steps) {
    auto* box = platform::Make<SpinBox>(number);
    box->SetStepRange(low, high);
    box->SetAcceleration(std::move(steps));
    box->SetStepHook(
        [=](int value, int step) { return std::clamp(NextMultiple(std::clamp(value, low, high), step), low, high); });
    return box;
}

}  // namespace

SpinBox* MakeRowsBox(int number) {
    return MakeSizeBox(number, kLeastRows, kMostRows, {{0, 8}, {2, 64}, {4, 128}});
}

SpinBox* MakeColumnsBox(int number) {
    return MakeSizeBox(number, kLeastColumns, kMostColumns, {{0, 16}, {2, 128}, {4, 256}});
}

void RoundWhenLeft(platform::DataExchange& dialog, int rows, int columns) {
    // Both boxes have to be in the dialog already, since they are looked up here and kept as
    // pointers.
    auto* rowsBox = dialog.Control<SpinBox>(rows);
    auto* columnsBox = dialog.Control<SpinBox>(columns);
    dialog.OnLeft(rows, [=] { rowsBox->setValue(NearestRows(rowsBox->value())); });
    dialog.OnLeft(columns, [=] { columnsBox->setValue(NearestColumns(columnsBox->value())); });
}

QComboBox* MakeColorBox(int number) {
    return MakeChoice(number, kSignColorTitles);
}

QComboBox* MakePixelBox(int number) {
    return MakeChoice(number, kPixelTechNames, LX_INCANDESCENT);
}
