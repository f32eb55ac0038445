/*
 * Opens the launcher, unless Program::Files() names files: then each is restored as a backup of
 * the configuration, and the program ends without a window.
 */
#include "apps/shell/config/config_files.h"
#include "apps/shell/launcher.h"
#include "libs/datafile/first_start.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LXSHELL", "Orvid Shell");
    MakeSuiteFolders();
    if (const auto backups = platform::Program::Files(); !backups.empty()) {
        for (const std::string& file : backups) shell::RestoreConfiguration(file);
        return 0;
    }
    shell::Launcher launcher;
    launcher.show();
    return program.Run();
}
