#include "platform/service/service_record.h"

#include <filesystem>

#include <fcntl.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/store/settings.h"

namespace platform {
namespace {

constexpr char kServices[] = "SYSTEM\\CurrentControlSet\\Services";

std::filesystem::path RecordOf(std::string_view name) {
    return RootFolder("services") / FileNameFor(Lower(name));
}

}  // namespace

std::string ServiceKey(std::string_view name) {
    return std::string(kServices).append("\\").append(name);
}

std::optional<ServiceEntry> ReadServiceEntry(std::string_view name) {
    auto key = SettingsKey::Open(Hive::Machine, ServiceKey(name));
    auto program = key ? key->GetText("ImagePath") : std::nullopt;
    if (!program) return std::nullopt;

    ServiceEntry entry;
    entry.name = name;
    entry.program = ToUtf8(*program);
    entry.displayName = key->GetText("DisplayName").value_or("");
    entry.automatic = key->GetNumber("Start") == 2u;
    std::string names = key->Get("DependOnService").value_or(Setting{}).data;
    for (size_t at = 0; at < names.size() && names[at];) {
        entry.dependsOn.emplace_back(names.c_str() + at);
        at += entry.dependsOn.back().size() + 1;
    }
    return entry;
}

std::string FailureHead(std::string_view name, Error error) {
    return Format("%s error: %u", std::string(name).c_str(), uint32_t{error});
}

std::vector<ServiceEntry> AllServiceEntries() {
    std::vector<ServiceEntry> entries;
    auto services = SettingsKey::Open(Hive::Machine, kServices);
    if (!services) return entries;
    for (const std::string& name : services->SubKeys())
        if (auto entry = ReadServiceEntry(name)) entries.push_back(std::move(*entry));
    return entries;
}

Error WriteServiceEntry(const ServiceEntry& entry) {
    std::string names;
    for (const std::string& name : entry.dependsOn) names.append(name).push_back('\0');
    names.push_back('\0');
    std::vector<Setting> values = {Setting::Text("DisplayName", entry.displayName),
                                   Setting::Number("Start", entry.automatic ? 2 : 3),
                                   {"DependOnService", SettingType::MultiText, names},
                                   Setting::Text("ImagePath", FromUtf8(entry.program))};
    if (!entry.account.empty()) values.push_back(Setting::Text("ObjectName", entry.account));
    auto key = SettingsKey::Create(Hive::Machine, ServiceKey(entry.name));
    if (!key) return kErrorAccessDenied;
    if (entry.account.empty()) std::ignore = key->DeleteValue("ObjectName");
    return key->Set(values);
}

ServiceStatus ServiceRun::Read(std::string_view name) {
    ServiceStatus status;
    status.state = ServiceState::Stopped;
    const OwnedFd file = OpenRootFile(RecordOf(name), O_RDWR);
    if (!file) return status;
    const bool isHeld = LockBytes(*file, F_OFD_GETLK, F_WRLCK, kWholeFile);
    if (pread(*file, &status, sizeof status, 0) != sizeof status) return {ServiceState::Stopped};
    const bool isStopped = status.state == ServiceState::Stopped;
    if (isHeld && isStopped) return {ServiceState::StopPending};  // whoever reads "stopped" can start it again
    if (isHeld || isStopped) return status;
    return {ServiceState::Stopped, 0, 0, kErrorProcessAborted};
}

std::optional<ServiceRun> ServiceRun::Begin(std::string_view name) {
    OwnedFd file = OpenLockFile(RecordOf(name));
    if (!file || !LockBytes(*file, F_OFD_SETLK, F_WRLCK, kWholeFile)) return std::nullopt;
    return ServiceRun(std::move(file));
}

void ServiceRun::Write(const ServiceStatus& status) {
    [[maybe_unused]] ssize_t written = pwrite(*m_file, &status, sizeof status, 0);
}

void ServiceRun::End() {
    LockBytes(*m_file, F_OFD_SETLK, F_UNLCK, kWholeFile);
}

std::string ControlEndpoint(std::string_view name) {
    return "service " + Lower(name);
}

}  // namespace platform
