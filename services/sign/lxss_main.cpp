/*
 * Hands the command line to the service and exits with its result.
 */
#include "services/sign/sign_service.h"

int main(int argc, char** argv) {
    return signservice::SignService().Main(argc, argv);
}
