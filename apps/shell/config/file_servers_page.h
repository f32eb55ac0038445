// The folders, also on other machines, in which programs look for the suite's files.
#pragma once

#include "apps/shell/config/config_page.h"

namespace shell {

class FileServersPage : public ConfigListPage {
public:
    enum { kServers = 1001, kAdd, kEdit, kDelete };

    FileServersPage();

private:
    std::optional<std::string> AskForServer(std::string_view caption, const std::string& former);
    void ShowServers();
    void Store(const std::string& former, const std::string& server);  // in its place; either may be empty

    platform::List<std::string>* m_list;
};

}  // namespace shell
