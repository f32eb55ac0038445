// demonstration PICTURE             puts a picture of the sign into a file
// demonstration --watch PROGRAM...  plays until the windows of the programs are closed
#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "apps/demo/demonstration.h"

int main(int count, char** arguments) {
    if (count > 2 && std::string_view(arguments[1]) == "--watch")
        return demo::WatchDemonstration({arguments + 2, arguments + count}) ? EXIT_SUCCESS : EXIT_FAILURE;
    const char* picture = count > 1 ? arguments[1] : "sign.png";
    if (!demo::PictureDemonstration(picture)) return EXIT_FAILURE;
    std::printf("%s shows the sign.\n", picture);
    return EXIT_SUCCESS;
}
