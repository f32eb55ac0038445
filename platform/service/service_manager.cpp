#include "platform/service/service_manager.h"

#include <algorithm>
#include <cerrno>
#include <utility>

#include <sys/wait.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/base/spawn.h"
#include "platform/base/text.h"
#include "platform/service/service_record.h"
#include "platform/service/system_services.h"
#include "platform/store/settings.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

constexpr int kRecord = 3;  // the descriptor under which a service finds its record

// The process that is started here hands over to one of its own that belongs to nobody, and ends at once.
Error SpawnService(const ServiceEntry& entry, const std::vector<std::string>& arguments, int record) {
    std::vector<std::string> command = {entry.program};
    command.insert(command.end(), arguments.begin(), arguments.end());
    std::vector<std::string> variables = {"ORVID_ROOT=" + RootFolder().string(),
                                          Format("%s=%d", kServiceRecordVariable, kRecord)};
    for (char** variable = environ; *variable; ++variable)
        if (!std::string_view(*variable).starts_with("ORVID_ROOT=")) variables.emplace_back(*variable);

    pid_t process = 0;
    if (Error error = Spawn(std::move(command), {{record, kRecord}}, process, std::move(variables))) return error;
    int result = 0;
    OutsideWait outside;
    while (waitpid(process, &result, 0) < 0 && errno == EINTR) {
    }
    return result == 0 ? 0 : kErrorProcessAborted;
}

// Each is looked at once: operators write the entries, which may need each other in a circle.
void AddDependents(std::string_view name, std::vector<ServiceEntry>& left, std::vector<ServiceEntry>& found) {
    const auto isIt = [name](const std::string& other) { return EqualNoCase(other, name); };
    const auto needsIt = [&](const ServiceEntry& entry) { return std::ranges::any_of(entry.dependsOn, isIt); };
    for (auto at = left.begin(); (at = std::ranges::find_if(left, needsIt)) != left.end();) {
        const ServiceEntry entry = std::move(*at);
        left.erase(at);
        if (ServiceRun::Read(entry.name).state == ServiceState::Stopped) continue;
        AddDependents(entry.name, left, found);
        found.push_back(entry);
    }
}

// Starts or stops a service. Until the system gets there, it reads as before.
Error LetSystem(Error (*act)(std::string_view name), std::string_view name) {
    constexpr int kPatience = 5'000;  // milliseconds
    const ServiceState former = ServiceRun::Read(name).state;
    if (Error error = act(name)) return error;
    const int64_t until = Ticks() + kPatience * kTicksPerMillisecond;
    while (ServiceRun::Read(name).state == former && Ticks() < until) Sleep(5);
    return 0;
}

}  // namespace

Error ServiceManager::Install(const ServiceEntry& entry) {
    // On a full disk nothing changes.
    if (Error error = WriteSettings(Hive::Machine, ServiceKey(entry.name), {})) return error;
    if (!entry.account.empty())
        if (Error error = AddSystemService(entry)) return error;
    return WriteServiceEntry(entry);
}

Error ServiceManager::Remove(std::string_view name) {
    const auto entry = ReadServiceEntry(name);
    if (!entry) return kErrorServiceDoesNotExist;
    if (IsRootShared())
        if (Error error = RemoveSystemService(entry->name)) return error;
    return SettingsKey::Open(Hive::Machine, ServiceKey(name))->DeleteTree();
}

ServiceStatus ServiceManager::Status(std::string_view name) {
    return ReadServiceEntry(name) ? ServiceRun::Read(name) : ServiceStatus();
}

ServiceState ServiceManager::State(std::string_view name) {
    return Status(name).state;
}

std::string ServiceManager::DisplayName(std::string_view name) {
    auto entry = ReadServiceEntry(name);
    return entry ? entry->displayName : std::string();
}

std::vector<ServiceEntry> ServiceManager::ActiveDependents(std::string_view name) {
    std::vector<ServiceEntry> others = AllServiceEntries(), found;
    std::erase_if(others, [name](const ServiceEntry& entry) { return EqualNoCase(entry.name, name); });
    AddDependents(name, others, found);
    return found;
}

Error ServiceManager::Start(std::string_view name, const std::vector<std::string>& arguments) {
    auto entry = ReadServiceEntry(name);
    if (!entry) return kErrorServiceDoesNotExist;
    if (IsRootShared()) {
        if (!arguments.empty()) return kErrorInvalidParameter;
        const bool isStopped = ServiceRun::Read(name).state == ServiceState::Stopped;
        return isStopped ? LetSystem(StartSystemService, name) : kErrorServiceAlreadyRunning;
    }
    auto run = ServiceRun::Begin(name);
    if (!run) return kErrorServiceAlreadyRunning;
    run->Write({ServiceState::StartPending, 1, 3000});
    Error error = 0;
    for (const std::string& other : entry->dependsOn) {
        Error failure = Start(other);
        if (failure && failure != kErrorServiceAlreadyRunning) error = kErrorServiceDependencyFailed;
    }
    if (!error) error = SpawnService(*entry, arguments, run->Descriptor());
    if (error) run->Write({ServiceState::Stopped, 0, 0, error});
    return error;
}

Error ServiceManager::Stop(std::string_view name) {
    switch (State(name)) {
        case ServiceState::NotInstalled:
            return kErrorServiceDoesNotExist;
        case ServiceState::Stopped:
            return kErrorServiceNotActive;
        case ServiceState::StartPending:
        case ServiceState::StopPending:
            return kErrorServiceCannotAcceptControl;
        default:
            break;
    }
    if (!ActiveDependents(name).empty()) return kErrorDependentServicesRunning;
    // Whoever shares the root can put another socket in the place of the service's, which never answers.
    if (IsRootShared()) return LetSystem(StopSystemService, name);
    Binding binding;
    const std::string endpoint = ControlEndpoint(name);
    binding.Bind(".", {endpoint.c_str(), 0, binding});
    return RequestStop(binding);
}

}  // namespace platform
