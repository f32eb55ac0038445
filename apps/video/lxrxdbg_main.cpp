/*
 * Runs LxRxDbg: the program object comes first, then the suite's folders, then the debugger
 * window.
 */
#include "apps/video/debugger_dialog.h"
#include "libs/datafile/first_start.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LxRxDbg", "LxRxDbg");
    MakeSuiteFolders();
    video::CRxDebuggerDlg debugger;
    debugger.show();
    return program.Run();
}
