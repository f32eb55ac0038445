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

std::string Reason(Error error) {
    return Format("%s (0x%x)", ErrorSentence(error).c_str(), uint32_t{error});
}

// On an installed computer services run for everybody, so nobody but the administrator says which.
constexpr char kOnlyAdministrator[] = "Only the administrator installs and removes services on this computer.";
bool MayInstall() {
    return !IsRootShared() || InstallsForSystem();
}

void AddEventSource(const std::string& source, const std::string& program, const char* log) {
    PrintToConsole(Format("Added %s to registry for event logging with file %s.\n", source.c_str(), program.c_str()));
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
    const char* const title = service.displayName.c_str();
    std::error_code error;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe", error);
    if (error) return Format("Unable to install %s - %s", title, Reason(ErrorFromErrno(error.value())).c_str());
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
        return Format("CreateService failed - %s", Reason(failure).c_str());
    const std::string user = account.empty() ? FromUtf8(NameOfUser(geteuid())) : account;
    PrintToConsole(service.tellsAccount ? Format("%s installed under user account %s.\n", title, user.c_str())
                                        : Format("%s installed.\n", title));
    installed();
    if (!isRunning && account.empty())
        PrintToConsole("It starts with the computer only when root installs it on the running system.\n");
    if (!isRunning) return {};
    if (!RestartServiceWithDependents(service.name)) return Format("%s failed to restart.", title);
    PrintToConsole(Format("%s restarted.\n", title));
    return {};
}

std::string RemoveService(const ServiceDescription& service) {
    const std::string& name = service.name;
    const char* const title = service.displayName.c_str();
    if (!MayInstall()) return kOnlyAdministrator;
    if (ServiceManager::State(name) == ServiceState::NotInstalled)
        return Format("OpenService failed - %s", Reason(kErrorServiceDoesNotExist).c_str());
    if (const auto others = ServiceManager::ActiveDependents(name); !others.empty()) {
        std::string names;
        for (const ServiceEntry& other : others) names += (names.empty() ? "" : ", ") + other.displayName;
        return Format("%s was not removed, since others that run need it: %s.", title, names.c_str());
    }
    if (ServiceManager::Stop(name) == 0) {
        PrintToConsole(Format("\rStopping %s.", title));
        PrintToConsole(Format(AwaitStop(name) ? "\n%s stopped.\n" : "\n%s failed to stop.\n", title));
    }
    if (Error error = ServiceManager::Remove(name)) return Format("DeleteService failed - %s", Reason(error).c_str());
    PrintToConsole(Format("%s removed.\n", title));
    return {};
}

}  // namespace platform
