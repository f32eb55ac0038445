#include "services/capture/capture_service.h"

int main(int argc, char** argv) {
    return captureservice::CaptureService().Main(argc, argv);
}
