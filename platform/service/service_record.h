// What services and those who control them share: the entry of each in the machine's settings,
//
//     SYSTEM\CurrentControlSet\Services\LxSign    DisplayName, ImagePath, Start (2 with the computer, 3 on demand),
//                                                 DependOnService
//
// and the record of each run, a file that its process holds locked.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/descriptor.h"
#include "platform/link/calls.h"
#include "platform/service/service_manager.h"

namespace platform {

std::string ServiceKey(std::string_view name);
std::optional<ServiceEntry> ReadServiceEntry(std::string_view name);
std::vector<ServiceEntry> AllServiceEntries();
Error WriteServiceEntry(const ServiceEntry& entry);

class ServiceRun {
public:
    // Stopped unless somebody holds the record.
    static ServiceStatus Read(std::string_view name);

    // None when somebody else holds it.
    static std::optional<ServiceRun> Begin(std::string_view name);
    explicit ServiceRun(OwnedFd file) : m_file(std::move(file)) {}

    void Write(const ServiceStatus& status);
    void End();                                 // gives up the record, also for those who inherited it
    int Descriptor() const { return *m_file; }  // whoever inherits it holds the record, too

private:
    OwnedFd m_file;
};

// How the entry of the event log begins that tells why a service has ended.
std::string FailureHead(std::string_view name, Error error);

// A process that was started as a service finds the descriptor of its record in this variable of its environment.
inline constexpr char kServiceRecordVariable[] = "ORVID_SERVICE_RECORD";
inline constexpr char kRecordOfSystem[] = "own";  // in its place for one that the system started

// How a service is told to stop.
inline Binding g_serviceControl;
inline constexpr Interface kServiceControl{"", 0, g_serviceControl};
ORVID_CALL(kServiceControl, 0, RequestStop, (), kErrorServiceCannotAcceptControl);

std::string ControlEndpoint(std::string_view name);

}  // namespace platform
