/*
 * Makes the suite's folders before the window, whose constructor already reads settings and pages,
 * and then runs it.
 */
#include "apps/display/main_frame.h"
#include "libs/datafile/first_start.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LxDsply", "Orvid Display Control");
    MakeSuiteFolders();
    display::CMainFrame window;
    window.show();
    return program.Run();
}
