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
    void AddDrive();
    void EditDrive();
    void DeleteDrive();
    void ShowDrives();
    void Change(char letter, const std::function<bool(std::string& server)>& edit);

    platform::List<DriveRow>* m_list;
};

}  // namespace shell
