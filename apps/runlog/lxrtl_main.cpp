/*
 * Starts the run-time log tool: folders and the billing report are prepared before the window
 * shows, and the database is asked for 250 milliseconds later, within the event loop.
 */
#include "apps/runlog/main_frame.h"
#include "apps/runlog/report.h"
#include "libs/datafile/first_start.h"
#include "libs/datafile/registry.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LXRTL", "LXRTL");
    MakeSuiteFolders();
    std::string folder = "C:\\ORVID";
    CLxRegistry::GetDataPath(folder);
    runlog::MakeBillingReport(folder);
    runlog::CMainFrame window;
    window.show();
    platform::WindowTimer start([&] { window.OpenDatabase(); });
    start.StartOnce(250);
    return program.Run();
}
