/*
 * Follows each start or stop request to ServiceManager with a polling wait, which ends when the
 * state is reached or the service goes quiet. Stopping and restarting with dependents are built
 * from these steps. Afterwards the exit code and the event log tell why a service ended.
 */
#include "platform/service/switch_services.h"

#include <utility>
#include <vector>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/service/event_log.h"
#include "platform/service/service_manager.h"
#include "platform/service/service_record.h"
#include "platform/time/blocking.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

constexpr int kPatience = 10'000;  // milliseconds without a sign that the service goes on
constexpr int kPeriod = 20;

// The end of many groups takes its time, for one.
template <class Condition>
bool Await(std::string_view name, Condition isReached) {
    int64_t end = After(kPatience);
    for (uint32_t checkpoint = 0;; Sleep(kPeriod)) {
        const ServiceStatus status = ServiceManager::Status(name);
        if (isReached(status.state)) return true;
        // Each change of the checkpoint grants ten more seconds, so the whole wait has no upper
        // limit: a service that moves it every 8 seconds may take a minute, while one stuck at 3
        // is given up ten seconds after the 3 was seen.
        if (std::exchange(checkpoint, status.checkpoint) != status.checkpoint) end = After(kPatience);
        if (Ticks() >= end) return false;
    }
}

bool StopServiceAndWait(std::string_view name) {
    return ServiceManager::State(name) == ServiceState::Stopped ||
           (ServiceManager::Stop(name) == 0 &&
            Await(name, [](ServiceState state) { return state == ServiceState::Stopped; }));
}

}  // namespace

bool StartServiceAndWait(std::string_view name) {
    // A service that falls from its start straight to Stopped gives true as well.
    return ServiceManager::Start(name) == 0 &&
           Await(name, [](ServiceState state) { return state != ServiceState::StartPending; });
}

bool StopServiceWithDependents(std::string_view name) {
    for (const ServiceEntry& entry : ServiceManager::ActiveDependents(name)) StopServiceAndWait(entry.name);
    return StopServiceAndWait(name);
}

bool RestartServiceWithDependents(std::string_view name) {
    if (ServiceManager::State(name) != ServiceState::Running) return false;
    // Taken before the stop, as the list holds active services only. If it is C, B, they stop in
    // that order and start again as B, C.
    const std::vector<ServiceEntry> others = ServiceManager::ActiveDependents(name);
    StopServiceWithDependents(name);
    const bool isRestarted = StartServiceAndWait(name);
    for (auto entry = others.rbegin(); entry != others.rend(); ++entry) StartServiceAndWait(entry->name);
    return isRestarted;
}

std::string WhyServiceEnded(std::string_view name) {
    const Error error = ServiceManager::Status(name).exitCode;
    if (!error) return {};
    const std::string head = '\t' + FailureHead(name, error) + ' ';
    const std::string log = ReadRootFile(EventLogFile());
    std::string why;
    // The last line that matches wins, as each match replaces the one before.
    for (const std::string_view line : Split(log, "\n"))
        if (const size_t at = line.find(head); at != line.npos) why = FromUtf8(line.substr(at + head.size()));
    return why.empty() ? ErrorSentence(error) : why;
}

}  // namespace platform
