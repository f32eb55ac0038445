/*
 * Shows the port dialog and runs the program's event loop until it ends.
 */
#include "apps/video/port_dialog.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "RxPort", "RxPort");
    video::CRxPortDlg port;
    port.show();
    return program.Run();
}
