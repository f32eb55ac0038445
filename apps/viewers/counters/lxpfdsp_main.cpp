/*
 * Starts the program with the counters dialog as its one window.
 */
#include "apps/viewers/counters/counters_dialog.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "LxPfDsp", "LxPfDsp");
    counters::CountersDialog dialog;
    dialog.show();
    return program.Run();
}
