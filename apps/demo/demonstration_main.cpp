// demonstration PICTURE             puts a picture of the sign into a file
// demonstration --watch PROGRAM...  plays until the windows of the programs are closed
// demonstration --worn PROGRAM...   the same on a sign whose lamps have aged
#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "apps/demo/demonstration.h"

int main(int count, char** arguments) {
    const std::string_view option = count > 2 ? arguments[1] : "";
    if (option == "--watch" || option == "--worn") {
        const demo::Lamps lamps = option == "--worn" ? demo::Lamps::Worn : demo::Lamps::New;
        return demo::WatchDemonstration({arguments + 2, arguments + count}, lamps) ? EXIT_SUCCESS : EXIT_FAILURE;
    }
    const char* picture = count > 1 ? arguments[1] : "sign.png";
    if (!demo::PictureDemonstration(picture)) return EXIT_FAILURE;
    std::printf("%s shows the sign.\n", picture);
    return EXIT_SUCCESS;
}
