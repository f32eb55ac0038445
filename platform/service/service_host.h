// What a service runs in: its command line (-install, -remove, -debug, or started by the service manager), its state as
// others see it, and its end. A service derives from it, and its main is one line:
//
//     int main(int argc, char** argv) { return SignService().Main(argc, argv); }
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/service/console.h"
#include "platform/service/event_log.h"
#include "platform/service/service_manager.h"
#include "platform/time/event.h"

namespace platform {

struct ServiceDescription {
    std::string name;         // "LxSign"
    std::string displayName;  // "Orvid Sign"
    std::string banner;       // the program's name in its usage lines: "LXSS"
    std::string runLock;      // held by the one instance that runs: "LXSS_RUN"
    std::vector<std::string> dependsOn = {};
    bool automatic = false;
    bool setsClock = false;     // of the computer
    bool tellsAccount = false;  // names the account when it is installed
    bool logsEvents = true;     // registers as a source of the event log when it is installed
    std::span<const EventText> events = {};
    ConsoleColor color = ConsoleColor::Blue;
};

// Whether one of the arguments behind the program's name is "-NAME" or "/NAME".
bool HasOption(const std::vector<std::string>& arguments, std::string_view name);

class ServiceHost {
public:
    // A service that the manager started goes on in another process from here, so nothing may be open yet.
    explicit ServiceHost(ServiceDescription description);
    virtual ~ServiceHost();
    ServiceHost(const ServiceHost&) = delete;
    ServiceHost& operator=(const ServiceHost&) = delete;

    int Main(int argc, char** argv);

    // Tells others how far a start or stop is. In debug mode it tells nobody and is true.
    bool ReportStatus(ServiceState state, uint32_t waitHint = 0);

    // An entry of the event log with this service as its source.
    void ReportEvent(EventType type, uint32_t id, const std::vector<std::string>& strings = {});

    // Records a failure of the service as a whole; its number becomes the service's exit code.
    void ReportFailure(Error error, std::string_view text);

protected:
    // The service from its start to its end; a second instance never gets here. `arguments` begin with the program's
    // name. Reports Running itself, waits for StopEvent, and returns when the service has stopped.
    virtual void ServiceStart(const std::vector<std::string>& arguments) = 0;

    // Asks ServiceStart to return. Comes from any thread, and perhaps before ServiceStart began.
    virtual void ServiceStop() { StopEvent().Set(); }
    Event& StopEvent();

    // After "-install": makes what the service needs beside its program.
    virtual void Installed() {}

private:
    struct State;
    std::unique_ptr<State> m_state;
};

}  // namespace platform
