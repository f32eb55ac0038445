#include <cstdio>
#include <cstdlib>

#include "apps/demo/demonstration.h"

int main(int count, char** arguments) {
    const char* picture = count > 1 ? arguments[1] : "sign.png";
    if (!RunDemonstration(picture)) return EXIT_FAILURE;
    std::printf("%s shows the sign.\n", picture);
    return EXIT_SUCCESS;
}
