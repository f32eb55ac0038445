#include "platform/service/switch_services.h"

#include <fstream>
#include <vector>

#include "platform/base/text.h"
#include "platform/service/event_log.h"
#include "platform/service/service_manager.h"
#include "platform/service/service_record.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

constexpr int kPatience = 10'000;  // milliseconds for one service
constexpr int kPeriod = 20;

template <class Condition>
bool WaitUntil(Condition isTrue) {
    const int64_t end = Ticks() + kPatience * kTicksPerMillisecond;
    while (!isTrue() && Ticks() < end) Sleep(kPeriod);
    return isTrue();
}

bool StopServiceAndWait(std::string_view name) {
    const auto hasStopped = [&] { return ServiceManager::State(name) == ServiceState::Stopped; };
    return hasStopped() || (ServiceManager::Stop(name) == 0 && WaitUntil(hasStopped));
}

}  // namespace

bool StartServiceAndWait(std::string_view name) {
    return ServiceManager::Start(name) == 0 &&
           WaitUntil([&] { return ServiceManager::State(name) != ServiceState::StartPending; });
}

bool StopServiceWithDependents(std::string_view name) {
    for (const ServiceEntry& entry : ServiceManager::ActiveDependents(name)) StopServiceAndWait(entry.name);
    return StopServiceAndWait(name);
}

bool RestartServiceWithDependents(std::string_view name) {
    if (ServiceManager::State(name) != ServiceState::Running) return false;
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
    std::ifstream log(EventLogFile());
    std::string why;
    for (std::string line; std::getline(log, line);)
        if (const size_t at = line.find(head); at != line.npos) why = FromUtf8(line.substr(at + head.size()));
    return why.empty() ? std::string(Trim(ErrorText(error))) : why;
}

}  // namespace platform
