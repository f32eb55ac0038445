/*
 * Starts the designer, opens the files the program was given, and ends with 1 if one does not
 * open.
 */
#include "apps/designer/main_frame.h"
#include "libs/datafile/first_start.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "Lxedit", "Lxedit");
    MakeSuiteFolders();
    designer::CMainFrame window;
    window.show();
    for (const std::string& file : program.Files())
        if (!window.OpenDocument(file)) return 1;
    return program.Run();
}
