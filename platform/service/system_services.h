// Services that the system itself runs: they start with the computer, and again after a crash, in an account of their
// own. A computer with such services is an installed one. Its root is shared by everybody who operates signs on it: by
// the members of the group "orvid". They write the settings, too, so nothing that these say is run there: the system
// starts the services, and only from its own units, which are in system_files.h.
#pragma once

#include <filesystem>
#include <string_view>

#include "platform/service/service_manager.h"

namespace platform {

inline constexpr char kServiceAccount[] = "orvid";      // also the name of the operators' group
inline constexpr char kAdministratorsGroup[] = "sudo";  // of this system

// Whether whoever runs this process sets up signs, cards and services here: the administrator, members of that group,
// and everybody with a root folder of his own.
bool IsAdministrator();

// Whether services are to be installed for the system: an administrator asks, systemd runs the computer, and the root
// is the computer's own.
bool InstallsForSystem();

// Whether only the administrator can change the program, or put another one in its place.
bool IsAdministratorsOwn(const std::filesystem::path& program);

Error AddSystemService(const ServiceEntry& entry);
Error RemoveSystemService(std::string_view name);  // the account and all that is stored stay
Error StartSystemService(std::string_view name);   // 1060 for one that is not of the suite
Error StopSystemService(std::string_view name);

// Tells systemd how the service that this process runs as stands: "READY=1". Nothing happens in other processes.
void TellSystem(std::string_view news);

}  // namespace platform
