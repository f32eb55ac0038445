/*
 * Builds a tree of servers, sign folders and libraries bit by bit, as background reads answer.
 * Opening a row starts a read, and its answer is merged into the row found again by its names,
 * because the item itself may be gone by then. The place to go to is kept as a list of names:
 * whenever rows have been added, the tree goes as far along it as it can, and opening the row it
 * reaches starts the next read. Selecting a row off that way gives the way up.
 */
#include "libs/commondlg/server_tree.h"

#include <algorithm>

#include "libs/commondlg/icons.h"
#include "platform/base/text.h"
#include "platform/window/lists.h"
#include "platform/window/posted_calls.h"

using platform::EqualNoCase;
using platform::RecordOf;

namespace {

// Kept with each item as its record. Rows are compared by this name, not by the text shown, which
// may be a longer title. A note such as "Reading..." has an empty name.
struct Row {
    std::string name;
    bool isRead = false;  // its branches are those of the disk
};

std::string NameOf(const QTreeWidgetItem& row) {
    return RecordOf<Row>(row).name;
}

// From the server down.
std::vector<std::string> WayTo(const QTreeWidgetItem* row) {
    std::vector<std::string> way;
    for (; row; row = row->parent()) way.insert(way.begin(), NameOf(*row));
    return way;
}

// Ignores case. An empty name finds the note, if there is one.
QTreeWidgetItem* FindBelow(QTreeWidgetItem& parent, const std::string& name) {
    for (int i = 0; i < parent.childCount(); ++i) {
        if (EqualNoCase(NameOf(*parent.child(i)), name)) return parent.child(i);
    }
    return nullptr;
}

// A row that opens shows its arrow before it has any children; otherwise nobody could open it, and
// opening is what starts the read.
void SetOpens(QTreeWidgetItem& row, bool opens) {
    if (opens) {
        row.setChildIndicatorPolicy(QTreeWidgetItem::ShowIndicator);
    } else {
        row.setFlags(row.flags() | Qt::ItemNeverHasChildren);
    }
}

// Cannot be chosen.
void SetNote(QTreeWidgetItem& parent, std::string_view text) {
    qDeleteAll(parent.takeChildren());
    platform::AddRow(parent, {text}, Row())->setFlags(Qt::NoItemFlags);
}

}  // namespace

ServerTree::ServerTree(int number) {
    platform::SetNumber(*this, number);
    setHeaderHidden(true);
    setUniformRowHeights(true);
    connect(this, &QTreeWidget::itemExpanded, this, [this](QTreeWidgetItem* row) { Read(*row); });
    // Closing a branch would hide a selection inside it, so the selection moves up to the closed
    // row.
    connect(this, &QTreeWidget::itemCollapsed, this, [this](QTreeWidgetItem* row) {
        if (IsSelectedIn(*row)) Select(*row);
    });
    connect(this, &QTreeWidget::itemSelectionChanged, this, [this] {
        const auto selected = selectedItems();
        // No selection counts as still on the way, since rebuilding the tree also empties it. With
        // the way {North, Mono}, selecting North keeps it and selecting South drops it. The sizes
        // are compared first so that std::equal cannot run past the end of m_way.
        const auto way = selected.empty() ? m_way : WayTo(selected.constFirst());
        const bool isOnWay =
            way.size() <= m_way.size() && std::equal(way.begin(), way.end(), m_way.begin(), EqualNoCase);
        if (!isOnWay) m_way.clear();
    });
    platform::InBackground(this, DialledServers, [this](std::vector<std::string> servers) {
        m_dialled = std::move(servers);
        AddServers(m_dialled);
    });
}

void ServerTree::Show(const View& view, const FilePlace& place) {
    m_view = view;
    ++m_round;
    m_way.clear();
    clear();
    if (!place.server.empty()) m_way.push_back(place.server);
    if (!place.signType.empty() && !view.onlyServers) m_way.push_back(place.signType);
    // A library counts only behind both a server and a sign type, so the way has no gap before it.
    if (!place.library.empty() && m_way.size() == 2) m_way.push_back(place.library);

    AddServers(LocalServers());
    AddServers(m_dialled);
}

void ServerTree::AddServers(const std::vector<std::string>& servers) {
    QTreeWidgetItem& root = *invisibleRootItem();
    for (const std::string& server : servers) {
        // A server that is in both lists, or was added before, keeps its one row.
        if (FindBelow(root, server)) continue;
        if (QTreeWidgetItem* note = FindBelow(root, {})) delete note;
        QTreeWidgetItem* row = platform::AddRow(root, {server}, Row{server});
        row->setIcon(0, IconOf(FileIcon::Server));
        SetOpens(*row, !m_view.onlyServers);
    }
    if (!root.childCount()) SetNote(root, "No Servers");
    GoOn();
}

void ServerTree::Read(QTreeWidgetItem& row) {
    const auto way = WayTo(&row);
    // Marks the row as unread again, so that GoOn() does not take the old branches for the final
    // answer.
    platform::SetRecord(row, Row{way.back()});
    // Branches from an earlier read stay visible until the new ones come.
    if (!row.childCount()) SetNote(row, "Reading...");
    // Works on copies of the names and the filter, as rows and m_view may change meanwhile. One
    // name means a server, two a sign folder.
    auto read = [way, filter = m_view.filter] {
        return way.size() == 1 ? SignFolders(way[0], filter) : Libraries(way[0], way[1]);
    };
    platform::InBackground(this, read, [this, way, round = m_round](const std::vector<Branch>& branches) {
        // An answer from before the last Show() has another round and finds no row, even if a
        // server of the same name is there again.
        QTreeWidgetItem* row = round == m_round ? invisibleRootItem() : nullptr;
        for (const std::string& name : way) row = row ? FindBelow(*row, name) : nullptr;
        if (row) Fill(*row, branches);
    });
}

// Both lists are sorted alike. Rows that stay keep their selection and what is open below them.
void ServerTree::Fill(QTreeWidgetItem& row, const std::vector<Branch>& branches) {
    const bool isServer = !row.parent();
    // Merges in one pass, with i at the row to compare. Rows A, C and branches A, B: A stays, B is
    // inserted before C, and C is removed at the end. A note's empty name sorts before the others,
    // so it goes first. A name that differs only in case gets a new row, and the old one is
    // removed after it.
    int i = 0;
    auto removeHere = [&] {
        // Done while the row still exists: a selection inside it moves to the parent instead of
        // being lost.
        if (IsSelectedIn(*row.child(i))) Select(row);
        delete row.child(i);
    };
    for (const Branch& branch : branches) {
        while (row.child(i) && platform::CompareNoCase(NameOf(*row.child(i)), branch.name) < 0) removeHere();
        if (!row.child(i) || NameOf(*row.child(i)) != branch.name) {
            auto* child = new QTreeWidgetItem;
            platform::SetRecord(*child, Row{branch.name});
            child->setIcon(0, IconOf(isServer ? FileIcon::SignFolder : FileIcon::Library));
            SetOpens(*child, isServer);
            row.insertChild(i, child);
        }
        row.child(i++)->setText(0, platform::ToQt(branch.title));
    }
    while (row.child(i)) removeHere();
    if (branches.empty()) SetNote(row, isServer ? "No signs" : "No Libraries");
    // Must come before GoOn(), which asks whether this row has been read.
    platform::SetRecord(row, Row{NameOf(row), true});
    GoOn();
}

void ServerTree::GoOn() {
    QTreeWidgetItem* row = invisibleRootItem();
    for (const std::string& name : std::vector(m_way)) {
        QTreeWidgetItem* next = FindBelow(*row, name);
        if (!next) break;
        row = next;
    }
    // When not even the server is there, the way is kept: the dialled servers may still bring it.
    if (m_way.empty() || row == invisibleRootItem()) return;
    // The journey ends at the last name, or at a row that has been read and lacks the next one.
    // For {North, Mono, Ads}, an unread North is only a stop: it is opened, and Fill() leads here
    // again.
    const bool isArrival = WayTo(row).size() == m_way.size() || RecordOf<Row>(*row).isRead;
    if (isArrival) m_way.clear();
    Select(*row);
    // Opening a closed row emits itemExpanded and so starts Read(). A row that is open already
    // emits nothing, which keeps Fill() and GoOn() from reading in a circle.
    row->setExpanded(true);
}

// The row, or one below it.
bool ServerTree::IsSelectedIn(const QTreeWidgetItem& row) const {
    const auto selected = selectedItems();
    const QTreeWidgetItem* at = selected.empty() ? nullptr : selected.constFirst();
    while (at && at != &row) at = at->parent();
    return at;
}

void ServerTree::Select(QTreeWidgetItem& row) {
    setCurrentItem(&row);
    scrollToItem(&row);
}

FilePlace ServerTree::Selected() const {
    const auto selected = selectedItems();
    auto way = selected.empty() ? std::vector<std::string>() : WayTo(selected.constFirst());
    // Pads the missing levels with empty names: {North} becomes {North, "", ""}.
    way.resize(3);
    return {.server = way[0], .signType = way[1], .library = way[2]};
}

void ServerTree::SelectParent() {
    const auto selected = selectedItems();
    if (!selected.empty() && selected.constFirst()->parent()) Select(*selected.constFirst()->parent());
}
