#include <filesystem>

#include "apps/viewers/previewer/main_frame.h"
#include "platform/files/path.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LxPrevu", "LxPrevu");
    previewer::CMainFrame window;
    window.show();
    if (argc > 1) {
        // Other programs give the suite's own form, shells and file managers that of the machine.
        const std::string_view argument = argv[1];
        const bool isStored = argument.find('\\') != std::string_view::npos;
        const auto path = isStored ? std::nullopt : platform::StoredPath(std::filesystem::absolute(argument));
        window.Open(path.value_or(std::string(argument)));
    }
    return program.Run();
}
