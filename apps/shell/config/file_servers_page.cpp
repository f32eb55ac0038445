#include "apps/shell/config/file_servers_page.h"

#include "apps/shell/config/name_dialog.h"
#include "libs/datafile/registry.h"

namespace shell {

namespace {

std::optional<std::string> AskForServer(std::string_view caption, std::string server, QWidget* parent) {
    return AskForName({caption, "Enter File Server path:", std::move(server), true}, parent);
}

}  // namespace

FileServersPage::FileServersPage()
    : ConfigListPage(113),
      m_list(new platform::List<std::string>(
          kServers, {{"File Server", [](const std::string& server) -> const std::string& { return server; }}})) {
    const auto add = [this] {
        const auto server = AskForServer("Add File Server", {}, this);
        if (!server) return;
        std::vector<std::string> servers = m_list->Rows();
        servers.push_back(*server);
        Store(std::move(servers));
        m_list->SelectRow(m_list->RowCount() - 1);
    };
    const auto edit = [this] {
        const auto server = AskForServer("Edit File Server", *m_list->Selected(), this);
        if (!server) return;
        std::vector<std::string> servers = m_list->Rows();
        servers[m_list->SelectedRow()] = *server;
        Store(std::move(servers));
    };
    const auto remove = [this] {
        if (!platform::SaysYes("Are you sure you want to delete this server?", "Delete Server")) return;
        std::vector<std::string> servers = m_list->Rows();
        servers.erase(servers.begin() + m_list->SelectedRow());
        Store(std::move(servers));
    };
    SetList(*m_list, {{kAdd, "&Add Server", add, Qt::Key_Insert},
                      {kEdit, "&Edit Server", edit, Qt::Key_Return, HasRow()},
                      {kDelete, "&Delete Server", remove, Qt::Key_Delete, HasRow()}});
    ShowServers();
}

void FileServersPage::ShowServers() {
    std::vector<std::string> servers;
    CLxRegistry::GetRegistryServers(servers);
    ShowRows(*m_list, std::move(servers));
}

void FileServersPage::Store(std::vector<std::string> servers) {
    ReportWriting(CLxRegistry::SetRegistryServers(std::span<const std::string>(servers)), "Sign Control");
    ShowServers();
}

}  // namespace shell
