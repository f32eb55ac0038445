/*
 * Lets a person choose a sign in a tree of services, or go on to a server and a library in the
 * folder dialog. Levels describes what each depth of the tree shows, ShowData fills it and marks
 * the earlier choice, and SaveData takes the selected way apart into names. With dial-up, the
 * known services are shown at once and those of connected phone entries follow when the answer
 * arrives.
 */
#include "libs/commondlg/select_sign_dialog.h"

#include <algorithm>
#include <iterator>

#include "libs/asking/ask_service.h"
#include "libs/commondlg/icons.h"
#include "platform/window/icons.h"

namespace {

constexpr int kTree = 1068;

QIcon ServiceIcon(const std::string& service) {
    // A service counts as dialled when its name contains a phone entry.
    const bool isDialled = !GetPhoneEntry(service).empty();
    return platform::LineIcon(
        isDialled
            ? "<path d='M5 2.5L3 3c-1 5 4.5 11 10 10l.5-2-3-2-1.5 1.5C7 9.5 6 8 5.5 7L7 5.5zM9.5 2.5a4 4 0 0 1 4 4'/>"
            : "<rect x='1.5' y='2.5' width='13' height='8.5' rx='1'/><path d='M8 11v2.5M5 13.5h6'/>");
}

}  // namespace

CLxCmnDlgSelectSign::CLxCmnDlgSelectSign(QWidget* parent, bool dialUp, bool askService)
    : CLxCmnDlgDllBase(140, "Select Sign", parent),
      m_source(askService ? SignSource::Services : SignSource::Settings),
      m_tree(new BranchTree(kTree)),
      m_dialUp(dialUp) {
    m_tree->setExpandsOnDoubleClick(false);
    connect(m_tree, &QTreeWidget::itemDoubleClicked, this, [this] { DoubleClicked(); });
    SetContents(platform::Column({m_tree}));
    resize(360, 420);
}

std::vector<TreeLevel> CLxCmnDlgSelectSign::Levels() const {
    return {{"No Services", ServiceIcon}, {"No Signs", Always(FileIcon::SignFolder), SignsOfService(m_source)}};
}

void CLxCmnDlgSelectSign::ShowData() {
    TreeWay place;
    // The way goes only as deep as the names are known; a sign without a service is ignored.
    if (!m_strService.empty()) place.push_back(m_strService);
    if (!place.empty() && !m_strSign.empty()) place.push_back(m_strSign);
    const std::vector<Branch> services = SignServices(m_source);
    m_tree->Show(Levels(), services, !m_dialUp, place);
    QTreeWidgetItem* row = m_tree->currentItem() ? m_tree->currentItem() : m_tree->topLevelItem(0);
    // Opens a service to show its signs. A row further down already has a parent and is left as it
    // is.
    if (row && !row->parent()) row->setExpanded(true);
    if (!m_dialUp) return;
    AskService(
        this,
        [](CLxCmnRS& remote, std::vector<std::string>& entries) { return remote.GetConnectedPhoneEntries(entries); },
        [=, this](const std::vector<std::string>& entries) {
            std::vector<Branch> all = services;
            for (const std::string& entry : entries)
                std::ranges::copy(SignServices(m_source, entry), std::back_inserter(all));
            m_tree->SetRoots(all);
        },
        [=, this](const std::string&) { m_tree->SetRoots(services); });
}

bool CLxCmnDlgSelectSign::SaveData() {
    TreeWay chosen = m_tree->Selected();
    // Must come before the resize, which hides how deep the choice was. {"Local"} sets it and
    // gives an empty sign; {"Local", "Annex"} does not. With nothing selected it is false and both
    // names are empty.
    m_bServiceOnly = chosen.size() == 1;
    chosen.resize(2);
    m_strService = chosen[0];
    m_strSign = chosen[1];
    return true;
}

CLxCmnDlgSelectSignFolder::CLxCmnDlgSelectSignFolder(QWidget* parent, bool dialUp, bool askService)
    : CLxCmnDlgSelectSign(parent, dialUp, askService) {
    setWindowTitle(platform::ToQt("Select Sign Folder"));
    // Here a double click on an upper row opens it, and DoubleClicked accepts only a way of all
    // four levels.
    m_tree->setExpandsOnDoubleClick(true);
}

std::vector<TreeLevel> CLxCmnDlgSelectSignFolder::Levels() const {
    std::vector<TreeLevel> levels = CLxCmnDlgSelectSign::Levels();
    levels.push_back({"No Servers", Always(FileIcon::Server), ServersOfSign()});
    levels.push_back({"No Libraries", Always(FileIcon::Library), LibrariesOfSign(m_source)});
    return levels;
}

bool CLxCmnDlgSelectSignFolder::SaveData() {
    TreeWay chosen = m_tree->Selected();
    // Levels that were not chosen become empty names. The base class reads the selection again for
    // the first two.
    chosen.resize(4);
    m_strServer = chosen[2];
    m_strLibrary = chosen[3];
    return CLxCmnDlgSelectSign::SaveData();
}

void CLxCmnDlgSelectSignFolder::DoubleClicked() {
    if (m_tree->Selected().size() == 4) accept();
}
