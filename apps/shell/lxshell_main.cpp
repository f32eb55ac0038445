#include "apps/shell/launcher.h"
#include "libs/datafile/first_start.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LXSHELL", "Orvid Shell");
    MakeSuiteFolders();
    shell::Launcher launcher;
    launcher.show();
    return program.Run();
}
