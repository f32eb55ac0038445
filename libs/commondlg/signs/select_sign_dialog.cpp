/*
 * Lets a person choose in a tree and translates between the tree's path of names and the dialog's
 * strings. ShowData makes a path from the strings to select a row, and SaveData takes the selected
 * path apart again. Levels sets the depth: two for a sign, all four for a folder, whose dialog
 * adds only the lower two names.
 */
#include "libs/commondlg/signs/select_sign_dialog.h"

namespace {

constexpr int kTree = 1068;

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
    std::vector<TreeLevel> levels = SignLevels(m_source);
    levels.resize(2);
    return levels;
}

void CLxCmnDlgSelectSign::ShowData() {
    TreeWay place;
    if (!m_strService.empty()) place.push_back(m_strService);
    // A sign counts only below a service; alone it would be taken for a service's name.
    if (!place.empty() && !m_strSign.empty()) place.push_back(m_strSign);
    const std::vector<Branch> services = SignServices(m_source);
    m_tree->Show(Levels(), services, !m_dialUp, place);
    QTreeWidgetItem* row = m_tree->currentItem() ? m_tree->currentItem() : m_tree->topLevelItem(0);
    // Opens a service's row, the first one if nothing is selected; a selected sign stays closed.
    if (row && !row->parent()) row->setExpanded(true);
    if (!m_dialUp) return;
    FindSignServices(this, m_source, [this](const std::vector<Branch>& all) { m_tree->SetRoots(all); });
}

bool CLxCmnDlgSelectSign::SaveData() {
    TreeWay chosen = m_tree->Selected();
    // Has to precede the resize, which pads the path: {"North"} becomes {"North", ""}, and no
    // selection becomes two empty strings.
    m_bServiceOnly = chosen.size() == 1;
    chosen.resize(2);
    m_strService = chosen[0];
    m_strSign = chosen[1];
    return true;
}

CLxCmnDlgSelectSignFolder::CLxCmnDlgSelectSignFolder(QWidget* parent, bool dialUp, bool askService)
    : CLxCmnDlgSelectSign(parent, dialUp, askService) {
    setWindowTitle(platform::ToQt("Select Sign Folder"));
    m_tree->setExpandsOnDoubleClick(true);
}

std::vector<TreeLevel> CLxCmnDlgSelectSignFolder::Levels() const {
    return SignLevels(m_source);
}

bool CLxCmnDlgSelectSignFolder::SaveData() {
    TreeWay chosen = m_tree->Selected();
    chosen.resize(4);
    m_strServer = chosen[2];
    m_strLibrary = chosen[3];
    return CLxCmnDlgSelectSign::SaveData();
}

void CLxCmnDlgSelectSignFolder::DoubleClicked() {
    // Only a library is four names deep; a double click further up just opens the row.
    if (m_tree->Selected().size() == 4) accept();
}
