// File servers that stand for the drive letters in older files.
#pragma once

#include <array>
#include <string>

#include "apps/shell/config/config_page.h"

namespace shell {

struct DriveRow {
    char letter;
    std::string server;
};

class DriveConversionsPage : public ConfigListPage {
public:
    enum { kDrives = 1001, kAdd, kEdit, kDelete };
    enum { kLetter = 1001, kServer };

    DriveConversionsPage();

private:
    using Servers = std::array<std::string, 26>;  // of the letters A to Z, empty for none

    void AddDrive();
    void EditDrive();
    void DeleteDrive();
    void ShowDrives();
    void Store(char letter, const std::string& server);

    Servers m_servers;
    platform::List<DriveRow>* m_list;
};

}  // namespace shell
