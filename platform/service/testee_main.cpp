// A service for tests. It goes by the name under which it was started, and its first argument tells how it behaves.
#include <filesystem>

#include <unistd.h>

#include "platform/service/service_host.h"
#include "platform/time/clock.h"

namespace {

using namespace platform;

constexpr EventText kEvents[] = {{0x40000101, "The service is started with \"%1\".\n"}};

class Testee : public ServiceHost {
public:
    explicit Testee(const std::string& name)
        : ServiceHost({.name = name,
                       .displayName = "Orvid " + name,
                       .banner = "TESTEE",
                       .runLock = name + "_RUN",
                       .events = kEvents}) {}

private:
    void ServiceStart(const std::vector<std::string>& arguments) override {
        // The last argument counts, and a single one is not taken for it: then the service just
        // starts, waits for its stop and ends.
        const std::string how = arguments.size() > 1 ? arguments.back() : "";
        if (how == "fails") return ReportFailure(kErrorNotReady, "There is no card.");
        // Ends the process with no status reported and no destructors run, as a crash would.
        if (how == "dies") _exit(1);
        // Holds back Running until a stop is asked for, so the service stays in its start.
        if (how == "starts") StopEvent().Wait();
        ReportEvent(EventType::Information, 0x40000101, {how});
        ReportStatus(ServiceState::Running);
        StopEvent().Wait();
        ReportStatus(ServiceState::StopPending, 50);
        // StopPending is already reported here, but the method does not return.
        if (how == "hangs") Event().Wait();
    }
};

}  // namespace

int main(int argc, char** argv) {
    return Testee(std::filesystem::path(argv[0]).filename()).Main(argc, argv);
}
