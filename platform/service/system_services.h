// Services that the system itself runs: they start with the computer, and again after a crash, in an account of their
// own. A computer with such services is an installed one. Its root belongs to everybody who operates signs on it: to
// the members of the group "orvid".
//
//     /etc/sysusers.d/orvid.conf             the account and the group
//     /etc/polkit-1/rules.d/50-orvid.rules   operators start and stop the services without a password
//     /etc/systemd/system/LxSign.service     one for each service
#pragma once

#include <string_view>

#include "platform/service/service_manager.h"

namespace platform {

inline constexpr char kServiceAccount[] = "orvid";  // also the name of the operators' group

// Whether services are to be installed for the system: an administrator asks, systemd runs the computer, and the root
// is the computer's own.
bool InstallsForSystem();

Error AddSystemService(const ServiceEntry& entry);
Error RemoveSystemService(std::string_view name);  // the account and all that is stored stay
Error StartSystemService(std::string_view name);

// Tells systemd how the service that this process runs as stands: "READY=1". Nothing happens in other processes.
void TellSystem(std::string_view news);

}  // namespace platform
