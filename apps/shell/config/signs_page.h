// The signs of this computer.
#pragma once

#include "apps/shell/config/config_page.h"

namespace shell {

class SignsPage : public ConfigListPage {
public:
    enum { kSigns = 1001, kAdd, kEdit, kDelete };

    SignsPage();

private:
    void AddSign();
    void EditSign();
    void DeleteSign();
    void ShowSigns(std::string_view selected);

    // Made in the constructor and handed to SetList; holds the names as last read, so it can lag
    // behind the registry.
    platform::List<std::string>* m_list;
};

}  // namespace shell
