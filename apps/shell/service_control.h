// The services of the suite on this computer, as a person sees and switches them.
#pragma once

#include <array>
#include <string_view>

#include "platform/service/service_manager.h"

class QWidget;

namespace shell {

struct SuiteService {
    std::string_view name;          // "LxSign"
    std::string_view label;         // "LXSS"
    std::string_view stopQuestion;  // says what ends with it
};

inline constexpr std::array<SuiteService, 4> kServices = {{
    {"LxSign", "LXSS", "Any signs running will stop.  Stop Sign Service?"},
    {"LxRemote", "LXRS", "Stop Remote Service?"},
    {"LxCRtdS", "LxCRtdS", "All Custom RTD communications will be terminated.  Stop CRTD Service?"},
    {"LxGroup", "LXGS", "All connected groups will be terminated.  Stop Grouping Service?"},
}};
inline constexpr const SuiteService& kSignService = kServices[0];
inline constexpr const SuiteService& kRemoteService = kServices[1];

std::string_view GetServiceStateText(platform::ServiceState state);

// Whether the person agrees that the service stops, and others that need it. A stopped one needs no question.
bool AgreesToStop(const SuiteService& service);

// These wait for the services, ten seconds for each at most, so windows leave them to SwitchService.
bool StartServiceAndWait(std::string_view name);           // true when it has left the start behind
bool StopServiceWithDependents(std::string_view name);     // true when it stands still
bool RestartServiceWithDependents(std::string_view name);  // what ran before runs again; false when the service did not

// Does one of them for a window, which cannot be used meanwhile.
void SwitchService(QWidget* window, const SuiteService& service, bool (*change)(std::string_view name));

}  // namespace shell
