#include "apps/shell/launcher.h"
#include "libs/datafile/first_start.h"
#include "platform/base/prompt.h"
#include "platform/store/settings.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LXSHELL", "Orvid Shell");
    if (const std::string refusal = platform::SettingsRefusal(); !refusal.empty())
        platform::Ask({refusal, {}, platform::PromptIcon::Error});  // else the computer would look like an empty one
    MakeSuiteFolders();
    shell::Launcher launcher;
    launcher.show();
    return program.Run();
}
