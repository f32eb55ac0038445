// The phone book tells where the lines to other sites lead: the file "phonebook" of the root, in UTF-8, which
// administrators write.
//
//     [Stadium]
//     Machine=North 192.168.7.2           a computer there, and its address
//     Folder=\\North\Data /mnt/stadium    a share there, and the folder of this computer in which it is found
//     Modem=Stadium                       the connection of NetworkManager that dials; without one the line just stands
//     Passwords=/etc/orvid/stadium        what dialling needs, as "nmcli connection up … passwd-file" takes it
//     Speed=3000                          bytes per second; makes a line without a modem as slow as one with it
//
// There may be several machines and folders.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"

namespace platform {

struct PhoneEntry {
    std::string name;
    std::vector<std::string> lines = {};  // "key=value"

    std::vector<std::string> All(std::string_view key) const;
    std::string Get(std::string_view key) const;  // the first; empty when there is none
    void Set(std::string_view key, const std::vector<std::string>& values);
};

std::filesystem::path PhoneBook();

// Also of other files that are like it.
std::vector<PhoneEntry> ReadPhoneEntries(const std::filesystem::path& file = PhoneBook());
std::optional<PhoneEntry> FindPhoneEntry(std::string_view name, const std::filesystem::path& file = PhoneBook());

Error KeepPhoneEntry(const PhoneEntry& entry);  // in the phone book, in place of one of that name

}  // namespace platform
