#include "platform/service/service_installer.h"

#include <filesystem>

#include <unistd.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/service/console.h"
#include "platform/service/opening_notes.h"
#include "platform/service/service_host.h"
#include "platform/service/switch_services.h"
#include "platform/service/system_services.h"
#include "platform/store/settings.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

std::string Failure(const std::string& step, Error error) {
    return step + " - " + ErrorSentence(error) + Format(" (0x%x)", uint32_t{error});
}

// On an installed computer services run for everybody, so nobody but the administrator says which.
constexpr char kOnlyAdministrator[] = "Only the administrator installs and removes services on this computer.";
bool MayInstall() {
    return !IsRootShared() || InstallsForSystem();
}

void AddEventSource(const std::string& source, const std::string& program, const char* log) {
    PrintToConsole("Added " + source + " to registry for event logging with file " + program + ".\n");
    auto key = SettingsKey::Create(
        Hive::Machine, "SYSTEM\\CurrentControlSet\\Services\\EventLog\\" + std::string(log) + "\\" + source);
    if (!key || key->Set("EventMessageFile", SettingType::ExpandText, program + '\0') ||
        key->SetNumber("TypesSupported", 7))
        PrintToConsole("Added logging key to registry failed!\n");
}

// Prints a dot each second. False when the service did not stop, or gave no sign for twice as long as it had told.
bool AwaitStop(const std::string& name) {
    ServiceStatus last;
    int64_t lastSign = Ticks(), nextDot = lastSign + kTicksPerSecond;
    for (;; Sleep(20)) {
        const ServiceStatus status = ServiceManager::Status(name);
        if (status.state != ServiceState::StopPending) return status.state == ServiceState::Stopped;
        const int64_t now = Ticks();
        if (status.checkpoint != last.checkpoint) lastSign = now;
        if (now - lastSign > 2 * status.waitHint * kTicksPerMillisecond) return false;
        last = status;
        if (now < nextDot) continue;
        PrintToConsole(".");
        nextDot += kTicksPerSecond;
    }
}

}  // namespace

std::string InstallService(const ServiceDescription& service, const std::function<void()>& installed) {
    if (!MayInstall()) return kOnlyAdministrator;
    std::error_code error;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe", error);
    if (error) return Failure("Unable to install " + service.displayName, ErrorFromErrno(error.value()));
    if (InstallsForSystem() && !IsAdministratorsOwn(program))
        return "Others than the administrator can replace \"" + FromUtf8(program) +
               "\". Install the programs first, and run " + service.banner + " from where they are then.";

    if (service.logsEvents) {
        AddEventSource(service.name, FromUtf8(program), "Application");
        AddEventSource("Orvid", FromUtf8(program), "System");
    }
    const bool isRunning = ServiceManager::State(service.name) == ServiceState::Running;
    const std::string account = InstallsForSystem() ? kServiceAccount : "";
    if (Error failure = ServiceManager::Install({service.name, service.displayName, program, service.dependsOn,
                                                 service.automatic, account, service.setsClock}))
        return Failure("CreateService failed", failure);
    const std::string whose = " under user account " + (account.empty() ? FromUtf8(NameOfUser(geteuid())) : account);
    PrintToConsole(service.displayName + " installed" + (service.tellsAccount ? whose : "") + ".\n");
    installed();
    if (!isRunning && account.empty()) PrintToConsole("It starts with the computer only when root installs it.\n");
    if (!isRunning) return {};
    if (!RestartServiceWithDependents(service.name)) return service.displayName + " failed to restart.";
    PrintToConsole(service.displayName + " restarted.\n");
    return {};
}

std::string RemoveService(const ServiceDescription& service) {
    const std::string &name = service.name, &title = service.displayName;
    if (!MayInstall()) return kOnlyAdministrator;
    if (ServiceManager::State(name) == ServiceState::NotInstalled)
        return Failure("OpenService failed", kErrorServiceDoesNotExist);
    if (const auto others = ServiceManager::ActiveDependents(name); !others.empty()) {
        std::string names;
        for (const ServiceEntry& other : others) names += (names.empty() ? "" : ", ") + other.displayName;
        return title + " was not removed, since others that run need it: " + names + ".";
    }
    if (ServiceManager::Stop(name) == 0) {
        PrintToConsole("\rStopping " + title + ".");
        PrintToConsole("\n" + title + (AwaitStop(name) ? " stopped.\n" : " failed to stop.\n"));
    }
    if (Error error = ServiceManager::Remove(name)) return Failure("DeleteService failed", error);
    PrintToConsole(title + " removed.\n");
    return {};
}

}  // namespace platform
