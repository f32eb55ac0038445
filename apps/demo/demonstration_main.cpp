/*
 * Chooses between watching and taking a picture by the first argument, and turns the outcome into
 * the exit code.
 */
#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "apps/demo/demonstration.h"

constexpr char kUsage[] =
    "demonstration [PICTURE]           puts a picture of the sign into a file, \"sign.png\" without a name\n"
    "demonstration --watch PROGRAM...  plays until the windows of the programs are closed\n"
    "demonstration --worn PROGRAM...   the same on a sign whose lamps have aged\n";

int main(int count, char** arguments) {
    const std::string_view first = count > 1 ? arguments[1] : "sign.png";
    // Needs at least one program. A lone "--watch" falls through to the usage text and fails.
    if (count > 2 && (first == "--watch" || first == "--worn")) {
        const demo::Lamps lamps = first == "--worn" ? demo::Lamps::Worn : demo::Lamps::New;
        return demo::WatchDemonstration({arguments + 2, arguments + count}, lamps) ? EXIT_SUCCESS : EXIT_FAILURE;
    }
    // Keeps a mistyped option from becoming the name of a picture file.
    if (first.starts_with('-')) {
        const bool isAskedFor = first == "--help" || first == "-h";
        std::fputs(kUsage, isAskedFor ? stdout : stderr);
        return isAskedFor ? EXIT_SUCCESS : EXIT_FAILURE;
    }
    if (!demo::PictureDemonstration(first)) return EXIT_FAILURE;
    // data() ends with a zero here, because the view covers a whole argument or the literal.
    std::printf("%s shows the sign.\n", first.data());
    return EXIT_SUCCESS;
}
