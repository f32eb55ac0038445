// What the system has to know of the suite's services, in files of its own:
//
//     /etc/polkit-1/rules.d/50-orvid.rules   operators start and stop the services without a password
//     /etc/tmpfiles.d/orvid.conf             folders in memory for what belongs to running programs
//     /etc/systemd/system/run-orvid.mount    the memory for these
//     /etc/systemd/system/LxSign.service     one for each service
#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "platform/service/service_manager.h"

namespace platform {

struct SystemFile {
    std::filesystem::path path;
    std::string text;
};

std::vector<SystemFile> SystemFilesOf(const ServiceEntry& entry);

// The account that they name, as systemd-sysusers makes it, with a group of that name where the network has none. A
// file would make that group again at each start of the computer, before the network is there.
inline constexpr char kAccountLine[] = "u orvid - \"Orvid sign services\" /var/lib/orvid";

inline constexpr char kFoldersFile[] = "/etc/tmpfiles.d/orvid.conf";  // by which the system makes folders in memory
inline constexpr char kRunMount[] = "run-orvid.mount";                // which most of them are in

std::string UnitOf(std::string_view service);
std::filesystem::path UnitFile(std::string_view service);

// Opens to all operators what one of them copies into the data folder.
inline constexpr char kShareService[] = "LxShare";

// Desktops let a computer fall asleep that nobody has touched for minutes, and its signs would go dark.
inline constexpr char kAwakeService[] = "LxAwake";

}  // namespace platform
