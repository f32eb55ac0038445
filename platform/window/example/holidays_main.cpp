#include "platform/window/example/holidays.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    platform::Program program(argc, argv, "Holidays", "Holidays");
    HolidayWindow window;
    window.show();
    for (const std::string& file : program.Files()) window.OpenDocument(file);
    return program.Run();
}
