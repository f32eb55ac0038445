// A tree whose branches may take long to read, or for ever: they are read aside, and anew each time one is opened.
#pragma once

#include <QIcon>
#include <QTreeWidget>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "libs/commondlg/branch.h"
#include "platform/window/posted_calls.h"

using TreeWay = std::vector<std::string>;  // the names of a row and of those above it, from the root down

// The rows below one, or nothing when nobody knows them, and then why that is.
struct FoundBranches : std::optional<std::vector<Branch>> {
    using optional::optional;
    explicit FoundBranches(std::string why) : failure(std::move(why)) {}

    std::string failure;
};

// Looks for them in the background, and tells the tree.
using ShowBranches = std::function<void(FoundBranches branches)>;
using ReadBranches = std::function<void(const platform::Listener& tree, const TreeWay& above, ShowBranches show)>;

// For files and settings: `read` runs in another thread.
ReadBranches Aside(std::function<FoundBranches(const TreeWay& above)> read);

// What the rows at one depth have in common.
struct TreeLevel {
    std::string_view none;  // "No Signs", shown where there are none
    std::function<QIcon(const Branch& branch)> icon;
    ReadBranches read = {};  // not for the roots

    // "Not available", shown while nobody knows what there is, with the reason as its tip; rows that were there stay,
    // and have both behind them. Without it they go.
    std::string_view unknown = {};

    std::string_view missing = {};  // what there would have to be: the tip of "No Signs"
};

class BranchTree : public QTreeWidget {
public:
    explicit BranchTree(int number);

    // Builds the tree anew. The place is selected at once; what turns out not to be there goes again. Unless these are
    // all the roots, SetRoots follows.
    void Show(std::vector<TreeLevel> levels, const std::vector<Branch>& roots, bool areAll, const TreeWay& place);
    void SetRoots(const std::vector<Branch>& roots) { Fill(*invisibleRootItem(), roots); }

    // Before it is shown: a root whose rows are of other kinds. Its own level comes first.
    void SetLevelsOf(const std::string& root, std::vector<TreeLevel> levels) { m_levelsOf[root] = std::move(levels); }

    void ReadAgain(const TreeWay& way);  // what lies below that row, where it is open

    // Rows that are open with nothing below them, unless that is still being looked for; and all open roots.
    enum class Open { Empty, EmptyAndRoots };
    std::vector<TreeWay> OpenRows(Open which) const;

    TreeWay Selected() const;

protected:
    // A branch was opened that leads to this row alone.
    virtual void GoOn(QTreeWidgetItem& only) { only.setExpanded(true); }

    // A click beside the rows leaves the selection.
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& row, const QEvent* event) const override;

private:
    void GoTo(const TreeWay& place, bool mayAddRoot);
    void Read(QTreeWidgetItem& row);
    void Fill(QTreeWidgetItem& row, const std::vector<Branch>& branches);
    void FillUnknown(QTreeWidgetItem& row, const std::string& why);
    void SetBranch(QTreeWidgetItem& row, const Branch& branch);  // of a row that is in the tree
    void Remove(QTreeWidgetItem* row);

    const std::vector<TreeLevel>& LevelsAt(const TreeWay& way) const;
    QTreeWidgetItem* Find(const TreeWay& way);
    TreeWay WayTo(const QTreeWidgetItem& row) const;
    bool IsSelectedIn(const QTreeWidgetItem& row) const;

    std::vector<TreeLevel> m_levels;
    std::map<std::string, std::vector<TreeLevel>> m_levelsOf;
    std::set<TreeWay> m_beingRead;
    platform::Topic m_rows{this};  // of which kinds they are
};
