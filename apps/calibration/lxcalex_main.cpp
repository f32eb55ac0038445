/*
 * Shows the calibration window and runs the program until it ends. The exact word /edit, at any
 * place among the arguments, switches on edit mode.
 */
#include <algorithm>

#include "apps/calibration/main_window.h"
#include "platform/window/program.h"

// LxCalEx [/edit]
int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LxCalEx", "Orvid Calibration");
    const bool isEditMode = std::any_of(argv + 1, argv + argc, [](std::string_view word) { return word == "/edit"; });
    calibration::CLxCalExDlg window(isEditMode);
    window.show();
    return program.Run();
}
