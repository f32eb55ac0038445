/*
 * Fills a tree with servers, sign folders and libraries, and translates between its selection and
 * a FilePlace. The local servers are there at once; the constructor asks a service for the dialled
 * ones, whose answer goes into m_dialled and, if rows are on show, into the roots through
 * Servers(). Show hands BranchTree the levels and a way of server, sign type and library, and
 * Selected reads the parts back in that order.
 */
#include "libs/commondlg/files/server_tree.h"

#include <algorithm>

#include "libs/asking/ask_service.h"
#include "libs/commondlg/icons.h"
#include "platform/base/text.h"

ServerTree::ServerTree(int number) : BranchTree(number) {
    const auto show = [this](const std::vector<std::string>& phoneEntries) {
        // A failure arrives as an empty list, so m_dialled gets a value either way and the waiting
        // ends.
        m_dialled = DialledServers(phoneEntries);
        if (topLevelItemCount()) SetRoots(Servers());  // else it isn't shown yet
    };
    AskService(
        this,
        [](CLxCmnRS& remote, std::vector<std::string>& entries) { return remote.GetConnectedPhoneEntries(entries); },
        show, [show](const std::string&) { show({}); });
}

void ServerTree::Show(const View& view, const FilePlace& place) {
    std::vector<TreeLevel> levels = {{"No Servers", Always(FileIcon::Server)}};
    if (!view.onlyServers) {
        auto folders = [filter = view.filter](const TreeWay& above) { return SignFolders(above[0], filter); };
        auto libraries = [](const TreeWay& above) { return Libraries(above[0], above[1]); };
        levels.push_back({"No signs", Always(FileIcon::SignFolder), Aside(folders)});
        levels.push_back({"No Libraries", Always(FileIcon::Library), Aside(libraries)});
    }
    TreeWay way = {place.server, place.signType, place.library};
    // The way ends at its first empty part: a server and a library without a sign type give 1, the
    // server alone.
    way.resize(std::min<size_t>(levels.size(), std::ranges::find(way, "") - way.begin()));
    BranchTree::Show(std::move(levels), Servers(), m_dialled.has_value(), way);
    if (way.empty() && topLevelItemCount() == 1 && !view.onlyServers) setCurrentItem(topLevelItem(0));
    if (currentItem()) currentItem()->setExpanded(true);
}

void ServerTree::GoOn(QTreeWidgetItem& only) {
    BranchTree::GoOn(only);
    // A selection made elsewhere in the meantime stays.
    if (only.parent()->isSelected()) setCurrentItem(&only);
}

std::vector<Branch> ServerTree::Servers() const {
    std::vector<Branch> servers;
    auto add = [&](const std::vector<std::string>& names) {
        for (const std::string& name : names) {
            auto isSame = [&](const Branch& server) { return platform::EqualNoCase(server.name, name); };
            // The first spelling wins, so a local server keeps its name when it is dialled too.
            if (std::ranges::none_of(servers, isSame)) servers.push_back({name, name});
        }
    };
    add(LocalServers());
    if (m_dialled) add(*m_dialled);
    return servers;
}

FilePlace ServerTree::Selected() const {
    TreeWay way = BranchTree::Selected();
    // A shorter way is filled up with empty strings, so that three parts can be read.
    way.resize(3);
    return {.server = way[0], .signType = way[1], .library = way[2]};
}

void ServerTree::SelectParent() {
    const auto selected = selectedItems();
    if (!selected.empty() && selected.constFirst()->parent()) setCurrentItem(selected.constFirst()->parent());
}
