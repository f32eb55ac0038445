/*
 * Keeps a tree whose rows are read when they are opened and filled when the answer comes.
 * Expanding a row leads to Read, which calls the reader of the level below and later passes the
 * result to Fill or FillUnknown. Between the two a row is known by its way, the names from the
 * root down, because it may be deleted while the read runs. Fill changes the existing rows in
 * place, so selection and open branches survive a new read. A row with an empty name is a note,
 * such as "Reading...", and stands alone below its parent.
 */
#include "libs/commondlg/branch_tree.h"

#include <QTreeWidgetItemIterator>
#include <algorithm>

#include "platform/base/text.h"
#include "platform/window/controls.h"
#include "platform/window/trees.h"

using platform::EqualNoCase;

namespace {

constexpr std::string_view kReading = "Reading...";
// The three leading spaces also mark where the addition begins: FillUnknown cuts a title there
// before adding it again.
constexpr std::string_view kAway = "   Not available";  // of rows that nobody has heard of since

std::string NameOf(const QTreeWidgetItem& row) {
    return platform::RecordOf<std::string>(row);
}

// Compares without regard to case and gives the first match, or null.
QTreeWidgetItem* FindBelow(const QTreeWidgetItem& parent, const std::string& name) {
    for (int i = 0; i < parent.childCount(); ++i) {
        if (EqualNoCase(NameOf(*parent.child(i)), name)) return parent.child(i);
    }
    return nullptr;
}

// The only row below it, which cannot be selected. One that says so already is left alone: trees with many are laid out
// slowly.
void SetNote(QTreeWidgetItem& row, std::string_view text, std::string_view tip = {}) {
    // A new note has an empty record, by which the other methods tell it from a branch. Where
    // there are children the first one is rewritten, so callers must see to it that no named rows
    // are left.
    if (!row.childCount()) platform::AddRow(row, {text}, std::string())->setFlags(Qt::NoItemFlags);
    platform::SetTexts(*row.child(0), {text});
    row.child(0)->setToolTip(0, platform::ToQt(tip));
}

}  // namespace

ReadBranches Aside(std::function<FoundBranches(const TreeWay& above)> read) {
    return [read = std::move(read)](const platform::Listener& tree, const TreeWay& above, ShowBranches show) {
        // The work outlives this call, so the inner lambda takes copies of `read` and `above`.
        platform::InBackground(
            tree, [=] { return read(above); }, std::move(show));
    };
}

BranchTree::BranchTree(int number) {
    platform::SetNumber(*this, number);
    setHeaderHidden(true);
    setUniformRowHeights(true);
    connect(this, &QTreeWidget::itemExpanded, this, [this](QTreeWidgetItem* row) {
        // SetBranch sets this indicator just on rows that have a level below them. Without the
        // check Read would look for a level past the end of the vector.
        if (row->childIndicatorPolicy() == QTreeWidgetItem::ShowIndicator) Read(*row);
    });
    connect(this, &QTreeWidget::itemCollapsed, this, [this](QTreeWidgetItem* row) {
        // A selected row would vanish inside the closed branch, so the selection moves up to the
        // row that was closed.
        if (IsSelectedIn(*row)) setCurrentItem(row);
    });
}

void BranchTree::Show(std::vector<TreeLevel> levels, const std::vector<Branch>& roots, bool areAll,
                      const TreeWay& place) {
    // The levels must be in place before the first row is, because SetBranch takes its icon from
    // them. Ways still being read belong to the former rows; left in m_beingRead, they would make
    // OpenRows pass over new rows of the same names.
    m_levels = std::move(levels);
    m_rows.Change();
    m_beingRead.clear();
    clear();
    // An empty list is shown as "none" only if it is known to be complete. Otherwise the tree says
    // "Reading..." until SetRoots is called.
    if (areAll || !roots.empty()) SetRoots(roots);
    GoTo(place, !areAll);
    if (!topLevelItemCount()) SetNote(*invisibleRootItem(), kReading);
}

void BranchTree::GoTo(const TreeWay& place, bool mayAddRoot) {
    QTreeWidgetItem* row = invisibleRootItem();
    for (const std::string& name : place) {
        QTreeWidgetItem* next = FindBelow(*row, name);
        if (!next) {
            if (row == invisibleRootItem() && !mayAddRoot) return;
            next = new QTreeWidgetItem(row);
            // Until the row is read, the part of the name before a line break serves as its title;
            // without a break that is the whole name.
            SetBranch(*next, {name, name.substr(0, name.find('\n'))});
        }
        // Done after the child was added: expanding starts a read, and Read puts in its
        // "Reading..." note only where there are no children.
        if (row != invisibleRootItem()) row->setExpanded(true);
        row = next;
    }
    if (row != invisibleRootItem()) setCurrentItem(row);
}

void BranchTree::Read(QTreeWidgetItem& row) {
    const TreeWay way = WayTo(row);
    if (!row.childCount()) SetNote(row, kReading);
    // Entered before the read starts, so an answer that comes at once finds it to erase.
    m_beingRead.insert(way);
    // A way of n names leads to a row at level n - 1, so index n is the level of its children: for
    // a root, with one name, that is level 1.
    LevelsAt(way)[way.size()].read(m_rows, way, [this, way](const auto& branches) {
        m_beingRead.erase(way);
        QTreeWidgetItem* row = Find(way);
        if (row) branches ? Fill(*row, *branches) : FillUnknown(*row, branches.failure);
    });
}

// Rows that stay keep their selection and what is open below them.
void BranchTree::Fill(QTreeWidgetItem& parent, const std::vector<Branch>& branches) {
    // Rows and branches are walked side by side. With rows A, B, D and branches A, C, D, row A is
    // kept, B is removed, C is inserted before D, and D is kept. A row survives only if the order
    // is the same too: rows B, A and branches A, B give A a new row, and its old one goes.
    auto stays = [&](const QTreeWidgetItem& row) {
        return std::ranges::any_of(branches, [&](const Branch& b) { return EqualNoCase(b.name, NameOf(row)); });
    };
    // Noted before the rows change, since the note that tells it is removed below.
    const bool isNew = parent.childCount() && NameOf(*parent.child(0)).empty();
    int i = 0;
    for (const Branch& branch : branches) {
        while (parent.child(i) && !stays(*parent.child(i))) Remove(parent.child(i));
        if (!parent.child(i) || !EqualNoCase(NameOf(*parent.child(i)), branch.name))
            parent.insertChild(i, new QTreeWidgetItem);
        // The row must already be in the tree, because SetBranch finds its level through its
        // parents.
        SetBranch(*parent.child(i), branch);
        ++i;
    }
    while (parent.child(i)) Remove(parent.child(i));
    const TreeWay way = WayTo(parent);
    const TreeLevel& level = LevelsAt(way)[way.size()];
    if (branches.empty()) SetNote(parent, level.none, level.missing);
    // A lone child is followed only on the first reading, when a note stood here. A later read
    // does not reopen what someone has closed.
    if (isNew && &parent != invisibleRootItem() && branches.size() == 1) GoOn(*parent.child(0));
}

// Rows that stay are connected no more, and say so.
void BranchTree::FillUnknown(QTreeWidgetItem& parent, const std::string& why) {
    const TreeWay way = WayTo(parent);
    const TreeLevel& level = LevelsAt(way)[way.size()];
    if (level.unknown.empty()) {
        // Filling with nothing leaves one note as child 0, whose tip then gives the reason instead
        // of what is missing.
        Fill(parent, {});
        return parent.child(0)->setToolTip(0, platform::ToQt(why));
    }
    if (parent.childCount() && !NameOf(*parent.child(0)).empty()) {
        for (int i = 0; i < parent.childCount(); ++i) {
            const std::string title = platform::FromQt(parent.child(i)->text(0));
            // "North" becomes "North   Not available", and a second failure cuts it back to
            // "North" first, so the words do not pile up. isConnected is left at false, which the
            // icon can show.
            SetBranch(*parent.child(i), {.name = NameOf(*parent.child(i)),
                                         .title = title.substr(0, title.find("   ")) + std::string(kAway),
                                         .tip = why});
        }
        return;
    }
    SetNote(parent, level.unknown, why);
}

void BranchTree::SetBranch(QTreeWidgetItem& row, const Branch& branch) {
    platform::SetRecord(row, branch.name);
    platform::SetTexts(row, {branch.title});
    row.setToolTip(0, platform::ToQt(branch.tip));
    if (branch.name.empty()) return row.setFlags(Qt::NoItemFlags);
    const TreeWay way = WayTo(row);
    const std::vector<TreeLevel>& levels = LevelsAt(way);
    row.setIcon(0, levels[way.size() - 1].icon(branch));
    // With three levels, rows with ways of one or two names can be opened; those with three
    // cannot.
    if (way.size() < levels.size()) row.setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
}

void BranchTree::ReadAgain(const TreeWay& way) {
    QTreeWidgetItem* row = Find(way);
    // A closed row needs nothing, since opening it reads it anyway.
    if (row && row->isExpanded()) Read(*row);
}

std::vector<TreeWay> BranchTree::OpenRows(Open which) const {
    std::vector<TreeWay> ways;
    for (QTreeWidgetItemIterator at(const_cast<BranchTree*>(this)); *at; ++at) {
        const QTreeWidgetItem& row = **at;
        const bool isEmpty = row.childCount() && NameOf(*row.child(0)).empty();
        const bool isWanted = isEmpty || (which == Open::EmptyAndRoots && !row.parent());
        if (const TreeWay way = WayTo(row); row.isExpanded() && isWanted && !m_beingRead.contains(way))
            ways.push_back(way);
    }
    return ways;
}

// What was selected there is so no more; the row above is.
void BranchTree::Remove(QTreeWidgetItem* row) {
    // Must come before the delete, while the row still has its parent.
    if (IsSelectedIn(*row)) setCurrentItem(row->parent());
    delete row;
}

const std::vector<TreeLevel>& BranchTree::LevelsAt(const TreeWay& way) const {
    // This lookup heeds case, unlike FindBelow, so SetLevelsOf needs the root's name exactly as
    // its branch gives it.
    const auto own = way.empty() ? m_levelsOf.end() : m_levelsOf.find(way[0]);
    return own == m_levelsOf.end() ? m_levels : own->second;
}

// An empty way gives the invisible root; a name that is not found makes the result null.
QTreeWidgetItem* BranchTree::Find(const TreeWay& way) {
    QTreeWidgetItem* row = invisibleRootItem();
    for (const std::string& name : way) row = row ? FindBelow(*row, name) : nullptr;
    return row;
}

TreeWay BranchTree::WayTo(const QTreeWidgetItem& row) const {
    TreeWay way;
    for (const QTreeWidgetItem* at = &row; at && at != invisibleRootItem(); at = at->parent()) {
        way.insert(way.begin(), NameOf(*at));
    }
    return way;
}

// The row, or one below it.
bool BranchTree::IsSelectedIn(const QTreeWidgetItem& row) const {
    const auto selected = selectedItems();
    const QTreeWidgetItem* at = selected.empty() ? nullptr : selected.constFirst();
    while (at && at != &row) at = at->parent();
    // Climbing from the selected row ends at `row`, or at null if it lies elsewhere or nothing is
    // selected.
    return at;
}

TreeWay BranchTree::Selected() const {
    const auto selected = selectedItems();
    return selected.empty() ? TreeWay() : WayTo(*selected.constFirst());
}

QItemSelectionModel::SelectionFlags BranchTree::selectionCommand(const QModelIndex& row, const QEvent* event) const {
    return row.flags() & Qt::ItemIsSelectable ? QTreeWidget::selectionCommand(row, event)
                                              : QItemSelectionModel::NoUpdate;
}
