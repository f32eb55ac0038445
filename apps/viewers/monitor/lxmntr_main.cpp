/*
 * Runs the monitor's one window; the program object comes first and outlives it.
 */
#include "apps/viewers/monitor/main_frame.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "Orvid Monitor Program", "Orvid Monitor");
    monitor::CMainFrame window;
    window.show();
    return program.Run();
}
