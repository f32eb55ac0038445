/*
 * Shows the main window and opens the given files; if that fails, ends with 1 without running.
 */
#include "apps/templates/main_frame.h"
#include "libs/datafile/first_start.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LxTplEdt", "LxTplEdt");
    MakeSuiteFolders();
    templates::CMainFrame window;
    window.show();
    return window.OpenGivenFiles() ? program.Run() : 1;
}
