/*
 * Runs the remote service and returns its result as exit code.
 */
#include "services/remote/remote_service.h"

int main(int argc, char** argv) {
    return remoteservice::RemoteService().Main(argc, argv);
}
