/*
 * Runs the group service; what its Main returns becomes the exit code.
 */
#include "services/group/group_service.h"

int main(int argc, char** argv) {
    return groupservice::GroupService().Main(argc, argv);
}
