/*
 * Makes the suite's folders, shows the window and runs the program, or returns 1 when
 * OpenGivenFiles fails.
 */
#include "apps/capture/main_frame.h"
#include "libs/datafile/first_start.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LxCRtd", "LxCRtd");
    MakeSuiteFolders();
    captureeditor::CMainFrame window;
    window.show();
    return window.OpenGivenFiles() ? program.Run() : 1;
}
