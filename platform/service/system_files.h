// What the system has to know of the suite's services, in files of its own:
//
//     /etc/sysusers.d/orvid.conf             the account and the group
//     /etc/polkit-1/rules.d/50-orvid.rules   operators start and stop the services without a password
//     /etc/tmpfiles.d/orvid.conf             folders in memory for what belongs to running programs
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

SystemFile AccountsFile();  // whose accounts the others name
std::vector<SystemFile> SystemFilesOf(const ServiceEntry& entry);

inline constexpr char kFoldersFile[] = "/etc/tmpfiles.d/orvid.conf";  // by which the system makes folders in memory

std::string UnitOf(std::string_view service);
std::filesystem::path UnitFile(std::string_view service);

// Opens to all operators what one of them copies into the data folder.
inline constexpr char kShareService[] = "LxShare";

// Desktops let a computer fall asleep that nobody has touched for minutes, and its signs would go dark.
inline constexpr char kAwakeService[] = "LxAwake";

}  // namespace platform
