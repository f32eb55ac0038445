/*
 * Runs LXRXR: the program object comes first, then the suite's folders, then the controller
 * window.
 */
#include "apps/video/controller_dialog.h"
#include "libs/datafile/first_start.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LXRXR", "LXRXR");
    MakeSuiteFolders();
    video::CRxControllerDlg controller;
    controller.show();
    return program.Run();
}
