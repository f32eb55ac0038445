// A tree whose branches may take long to read, or for ever: they are read aside, and anew each time one is opened.
#pragma once

#include <QIcon>
#include <QTreeWidget>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "libs/commondlg/branch.h"

using TreeWay = std::vector<std::string>;  // the names of a row and of those above it, from the root down

// What the rows at one depth have in common.
struct TreeLevel {
    std::string_view none;  // "No Signs", shown where there are none
    std::function<QIcon(const std::string& name)> icon;
    std::function<std::vector<Branch>(const TreeWay& above)> read;  // in another thread
};

class BranchTree : public QTreeWidget {
public:
    explicit BranchTree(int number);

    void AddLevel(TreeLevel level) { m_levels.push_back(std::move(level)); }  // below those added before

    // Builds the tree anew. Begins with the rows at the root that are known already; if there may be more, all of them
    // are read. The place is selected at once, and what turns out not to be there goes again.
    void Show(const std::vector<Branch>& known, bool mayHaveMore, const TreeWay& place);

    TreeWay Selected() const;

private:
    void Read(QTreeWidgetItem& row);
    void Fill(QTreeWidgetItem& row, const std::vector<Branch>& branches);
    void Insert(QTreeWidgetItem& parent, int index, const std::string& name);
    void Remove(QTreeWidgetItem* row);
    void SetNote(QTreeWidgetItem& row, std::string_view text);
    void GoTo(const TreeWay& place, bool mayAddRoot);
    QTreeWidgetItem* Find(const TreeWay& way);
    TreeWay WayTo(const QTreeWidgetItem& row) const;
    bool IsSelectedIn(const QTreeWidgetItem& row) const;

    std::vector<TreeLevel> m_levels;
    int m_round = 0;  // what was read for a former tree is of no use
};
