#include <algorithm>
#include <string_view>

#include "apps/converter/convert_dialog.h"
#include "libs/datafile/first_start.h"
#include "platform/window/program.h"

int main(int argc, char** argv) {
    // With folders for both ("-sC:\In -dC:\Out") somebody wants no window, and nothing is converted without one.
    const auto isGiven = [&](std::string_view lower, std::string_view upper) {
        return std::any_of(argv + 1, argv + argc, [&](std::string_view argument) {
            return argument.starts_with(lower) || argument.starts_with(upper);
        });
    };
    if (isGiven("-s", "-S") && isGiven("-d", "-D")) return 0;
    platform::Program program(argc, argv, "LXCONVRT", "Orvid Converter");
    MakeSuiteFolders();
    converter::CConvertDialog window;
    window.show();
    return program.Run();
}
