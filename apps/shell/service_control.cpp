#include "apps/shell/service_control.h"

#include <string>
#include <vector>

#include "platform/base/prompt.h"
#include "platform/time/clock.h"
#include "platform/window/progress.h"

namespace shell {

using platform::ServiceEntry;
using platform::ServiceManager;
using platform::ServiceState;

namespace {

constexpr int kPatience = 10'000;  // milliseconds for one service
constexpr int kPeriod = 20;

template <class Condition>
bool WaitUntil(Condition isTrue) {
    const int64_t end = platform::Ticks() + kPatience * platform::kTicksPerMillisecond;
    while (!isTrue() && platform::Ticks() < end) platform::Sleep(kPeriod);
    return isTrue();
}

bool StopServiceAndWait(std::string_view name) {
    const auto hasStopped = [&] { return ServiceManager::State(name) == ServiceState::Stopped; };
    return hasStopped() || (ServiceManager::Stop(name) == 0 && WaitUntil(hasStopped));
}

bool SaysYes(std::string text) {
    return platform::Ask({std::move(text), "", platform::PromptIcon::Question, platform::PromptButtons::YesNoCancel,
                          platform::PromptAnswer::Yes}) == platform::PromptAnswer::Yes;
}

}  // namespace

std::string_view GetServiceStateText(ServiceState state) {
    constexpr std::string_view kTexts[] = {"Not Installed", "Stopped",    "Starting", "Stopping",
                                           "Running",       "Restarting", "Pausing",  "Paused"};
    const auto index = static_cast<size_t>(state);
    return index < std::size(kTexts) ? kTexts[index] : std::string_view();
}

bool AgreesToStop(const SuiteService& service) {
    if (ServiceManager::State(service.name) == ServiceState::Stopped) return true;
    if (!SaysYes(std::string(service.stopQuestion))) return false;
    std::string others;
    for (const ServiceEntry& entry : ServiceManager::ActiveDependents(service.name)) others += entry.displayName + '\n';
    return others.empty() ||
           SaysYes("The following services will also be stopped:\n\n" + others + "\nDo you wish to continue?");
}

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
    StartServiceAndWait(name);
    for (auto entry = others.rbegin(); entry != others.rend(); ++entry) StartServiceAndWait(entry->name);
    return true;
}

void SwitchService(QWidget* window, const SuiteService& service, bool (*change)(std::string_view name)) {
    const std::string title = ServiceManager::DisplayName(service.name);
    platform::RunWithProgress(window, title, [=](platform::Progress& progress) {
        progress.Report(0, 0, title);
        return change(service.name);
    });
}

}  // namespace shell
