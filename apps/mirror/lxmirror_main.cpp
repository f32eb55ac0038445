/*
 * Takes /auto out of the arguments, lowers its own priority and runs the main window.
 */
#include <algorithm>
#include <string_view>

#include <sys/resource.h>

#include "apps/mirror/main_frame.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    // remove closes the gap, so argc has to shrink with it.
    char** const end = std::remove(argv + 1, argv + argc, std::string_view("/auto"));
    const bool startsMirrors = end != argv + argc;
    argc = static_cast<int>(end - argv);
    setpriority(PRIO_PROCESS, 0, 19);  // signs go first
    platform::Program program(argc, argv, "LxMirror", "LxMirror");
    mirror::CMainFrame window(startsMirrors);
    window.ShowAtStart();
    // Ends with 1 when no file is awaited and the given ones can't be opened.
    return window.WaitsForFile(platform::Program::Files()) || window.OpenGivenFiles() ? program.Run() : 1;
}
