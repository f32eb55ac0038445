// The services of the suite on this computer, as a person sees and switches them.
#pragma once

#include <array>
#include <string_view>

#include "platform/service/service_manager.h"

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

// Whether the person agrees that the service stops, and others that need it. A stopped one needs no question.
bool AgreesToStop(const SuiteService& service);

}  // namespace shell
