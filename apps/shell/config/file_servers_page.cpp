#include "apps/shell/config/file_servers_page.h"

#include "apps/shell/config/name_dialog.h"
#include "libs/datafile/registry.h"

namespace shell {

FileServersPage::FileServersPage()
    : ConfigListPage(113),
      m_list(new platform::List<std::string>(
          kServers, {{"File Server", [](const std::string& server) -> const std::string& { return server; }}})) {
    const auto add = [this] {
        const auto server = AskForServer("Add File Server", {});
        if (!server) return;
        Store({}, *server);
        m_list->SelectRow(m_list->RowCount() - 1);
    };
    const auto edit = [this] {
        const std::string former = *m_list->Selected();
        if (const auto server = AskForServer("Edit File Server", former)) Store(former, *server);
    };
    const auto remove = [this] {
        const std::string former = *m_list->Selected();
        if (platform::SaysYes("Are you sure you want to delete this server?", "Delete Server")) Store(former, {});
    };
    SetList(*m_list,
            {{kAdd, "&Add Server", add, Qt::Key_Insert},
             {kEdit, "&Edit Server", edit, Qt::Key_Return, HasRow()},
             {kDelete, "&Delete Server", remove, Qt::Key_Delete, HasRow()}},
            [this] { ShowServers(); });
}

std::optional<std::string> FileServersPage::AskForServer(std::string_view caption, const std::string& former) {
    std::optional<std::string> server = former;
    do server = AskForName({caption, "Enter File Server path:", *server, true}, this);
    while (server && *server != former && !MayUse("file server", *server, S_IROTH));
    return server;
}

void FileServersPage::ShowServers() {
    std::vector<std::string> servers;
    CLxRegistry::GetRegistryServers(servers);
    ShowRows(*m_list, std::move(servers));
}

void FileServersPage::Store(const std::string& former, const std::string& server) {
    std::vector<std::string> servers;
    CLxRegistry::GetRegistryServers(servers);
    auto place = std::ranges::find(servers, former);
    if (place != servers.end()) place = servers.erase(place);
    if (!server.empty()) servers.insert(place, server);
    ReportWriting(CLxRegistry::SetRegistryServers(std::span<const std::string>(servers)), "Sign Control");
    ShowServers();
}

}  // namespace shell
