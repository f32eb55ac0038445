/*
 * Shows servers, sign folders and libraries as a tree and turns the selected row into a FilePlace.
 * ShowData opens the tree at m_place, and SaveData writes the selection back to it.
 */
#include "libs/commondlg/files/search_root_dialog.h"

#include <algorithm>

#include "libs/commondlg/files/file_branches.h"
#include "libs/commondlg/icons.h"

namespace {

constexpr int kTree = 1001;
constexpr char kAllServers[] = "File Servers";

std::vector<Branch> Servers() {
    std::vector<Branch> servers;
    for (const std::string& server : LocalServers()) servers.push_back({server, server});
    return servers;
}

}  // namespace

CLxCmnDlgFindTree::CLxCmnDlgFindTree(QWidget* parent)
    : CLxCmnDlgDllBase(148, "Select Directory To Search", parent), m_tree(new BranchTree(kTree)) {
    m_tree->setExpandsOnDoubleClick(false);
    connect(m_tree, &QTreeWidget::itemDoubleClicked, this, [this] { accept(); });
    SetContents(platform::Column({m_tree}), {{1, "O&K"}, {2, "&Cancel"}});
    resize(360, 420);
}

void CLxCmnDlgFindTree::ShowData() {
    // One entry per depth of the tree. `above` holds the names on the way down, the top row being
    // 0, so above[1] is the server and above[2] the sign type.
    const std::vector<TreeLevel> levels = {
        {"", Always(FileIcon::Server)},
        {"No Servers", Always(FileIcon::Server), Aside([](const TreeWay&) { return Servers(); })},
        {"No signs", Always(FileIcon::SignFolder),
         Aside([](const TreeWay& above) { return AllSignFolders(above[1]); })},
        {"No Libraries", Always(FileIcon::Library),
         Aside([](const TreeWay& above) { return Libraries(above[1], above[2]); })},
    };
    TreeWay way = {kAllServers, m_place.server, m_place.signType, m_place.library};
    // Ends the way at the first part that is empty: a place with just a server selects the
    // server's row.
    way.erase(std::ranges::find(way, ""), way.end());
    m_tree->Show(levels, {{kAllServers, kAllServers}}, true, way);
    m_tree->topLevelItem(0)->setExpanded(true);
}

bool CLxCmnDlgFindTree::SaveData() {
    TreeWay way = m_tree->Selected();
    // A higher row gives a shorter way. The missing parts become empty, which means no limit in a
    // FilePlace; the top row leaves all three empty.
    way.resize(4);
    m_place = {.server = way[1], .signType = way[2], .library = way[3]};
    return true;
}
