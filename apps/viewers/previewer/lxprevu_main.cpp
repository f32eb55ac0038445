/*
 * Shows the previewer's window, opens the first file the program was given, if any, and handles
 * events until the end.
 */
#include "apps/viewers/previewer/main_frame.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LxPrevu", "LxPrevu");
    previewer::CMainFrame window;
    window.show();
    if (const auto files = program.Files(); !files.empty()) window.Open(files.front());
    return program.Run();
}
