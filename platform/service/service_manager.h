// The services of this computer: their entries, and starting, stopping and asking them. There is no process that
// watches over them: each is a process of its own that holds a lock as long as it lives, so one that was killed reads
// as stopped at once. Nothing here waits for a service; every question is a matter of microseconds.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"

namespace platform {

enum class ServiceState : uint32_t {
    NotInstalled = 0,
    Stopped = 1,
    StartPending = 2,
    StopPending = 3,
    Running = 4,
    ContinuePending = 5,
    PausePending = 6,
    Paused = 7,
};

struct ServiceEntry {
    std::string name;         // "LxSign"
    std::string displayName;  // "Orvid Sign"
    std::string program;      // native path
    std::vector<std::string> dependsOn;
    bool automatic = false;  // to be started with the computer
    // Not read back:
    std::string account = {};  // in which the system runs it; empty for one that runs for whoever starts it
    bool setsClock = false;    // needs the right to do so
};

struct ServiceStatus {
    ServiceState state = ServiceState::NotInstalled;
    uint32_t checkpoint = 0;  // grows while a start or stop goes on
    uint32_t waitHint = 0;    // milliseconds until the next checkpoint
    Error exitCode = 0;       // of the last run, once stopped
};

class ServiceManager {
public:
    static Error Install(const ServiceEntry& entry);  // renews one that is installed; what runs goes on as it was
    static Error Remove(std::string_view name);       // 1060 when it is not; one that runs goes on until it stops

    static ServiceState State(std::string_view name);
    static ServiceStatus Status(std::string_view name);
    static std::string DisplayName(std::string_view name);  // empty when not installed

    // Services that need this one and are not stopped, those that others of them need last.
    static std::vector<ServiceEntry> ActiveDependents(std::string_view name);

    // Starts the service's process, after the services it depends on; it waits itself until they run. 1056 when it runs
    // already. Where operators share the root, the system does it, whatever the entry says, and takes no arguments.
    static Error Start(std::string_view name, const std::vector<std::string>& arguments = {});

    // Asks it to stop. 1062 when it does not run, 1061 while it starts, 1051 while others need it.
    static Error Stop(std::string_view name);
};

}  // namespace platform
