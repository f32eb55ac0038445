#include "apps/rtdtest/main_frame.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LxRtdTest", "LxRtdTest");
    rtdtest::CMainFrame window;
    window.show();
    return window.OpenGivenFiles() ? program.Run() : 1;
}
