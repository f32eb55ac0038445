/*
 * Keeps a service installed and running for as long as the object lives. The constructor clears
 * away an earlier instance, installs the entry and starts it; the destructor stops it but leaves
 * it installed. Results of the single steps are ignored, so callers have to ask Runs.
 */
#include "apps/demo/running_service.h"

#include <string>
#include <vector>

#include "platform/time/clock.h"

namespace demo {

using platform::ServiceManager;
using platform::ServiceState;

namespace {

constexpr int kPatience = 30'000;  // milliseconds

// Returns when the state has changed or after 30 seconds, without telling which.
void Leave(const std::string& service, ServiceState state) {
    const int64_t until = platform::Ticks() + kPatience * platform::kTicksPerMillisecond;
    while (ServiceManager::State(service) == state && platform::Ticks() < until) platform::Sleep(10);
}

}  // namespace

RunningService::RunningService(const platform::ServiceEntry& entry) : m_name(entry.name) {
    // An instance left running has to stop before its entry can be replaced.
    Stop();
    std::ignore = ServiceManager::Remove(m_name);
    std::ignore = ServiceManager::Install(entry);
    std::ignore = ServiceManager::Start(m_name);
    Leave(m_name, ServiceState::StartPending);
}

RunningService::~RunningService() {
    Stop();
}

bool RunningService::Runs() const {
    return ServiceManager::State(m_name) == ServiceState::Running;
}

// Those that need it stop first.
void RunningService::Stop() const {
    std::vector<std::string> names;
    for (const platform::ServiceEntry& entry : ServiceManager::ActiveDependents(m_name)) names.push_back(entry.name);
    names.push_back(m_name);
    for (const std::string& name : names) {
        // A service still starting is given time to finish before it is asked to stop.
        Leave(name, ServiceState::StartPending);
        std::ignore = ServiceManager::Stop(name);
        Leave(name, ServiceState::StopPending);
    }
}

}  // namespace demo
