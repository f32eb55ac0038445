/*
 * Shows the window and opens the files given at the start; if one does not open, the program ends
 * with 1 and never enters its event loop.
 */
#include "platform/window/example/holidays.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "Holidays", "Holidays");
    HolidayWindow window;
    window.show();
    return window.OpenGivenFiles() ? program.Run() : 1;
}
