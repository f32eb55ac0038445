/*
 * Starts the program with the frame of the group monitor as its window.
 */
#include "apps/viewers/groups/main_frame.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LxGrpMtr", "Orvid Group Monitor");
    groupmonitor::CMainFrame window;
    window.show();
    return program.Run();
}
