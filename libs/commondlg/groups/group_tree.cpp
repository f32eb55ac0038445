/*
 * Shows the groups as a tree and turns menu commands, pastes and drops into calls of the
 * GroupEditor. Rows carry a copy of their group without its children, and the tree is rebuilt as a
 * whole by Refresh, so pointers to rows don't outlive it. As one group can appear in several
 * places, Refresh recognizes rows by their way, the ids from the top down to them, and not by the
 * id alone.
 */
#include "libs/commondlg/groups/group_tree.h"

#include <QMimeData>
#include <QSignalBlocker>
#include <QTreeWidgetItemIterator>
#include <memory>
#include <set>

#include "libs/commondlg/groups/add_dialogs.h"
#include "libs/commondlg/groups/group_branches.h"
#include "libs/commondlg/pane_menu.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/window/trees.h"

using platform::Ask;
using platform::EnabledIf;

namespace {

// The names after kPaste count on from 1097, so kRefresh is 1100; one put in between shifts those
// behind it.
enum Command { kCopy = 1095, kPaste = 1097, kDelete, kAddGroup, kRefresh };

// Without those below it.
GroupEditor::Group GroupOf(const QTreeWidgetItem& row) {
    return platform::RecordOf<GroupEditor::Group>(row);
}

// Looks at direct children alone and gives null when none has the id.
QTreeWidgetItem* FindBelow(const QTreeWidgetItem& parent, int32_t group) {
    for (int i = 0; i < parent.childCount(); ++i)
        if (GroupOf(*parent.child(i)).id == group) return parent.child(i);
    return nullptr;
}

}  // namespace

GroupTree::GroupTree(int number, GroupEditor& editor) : m_editor(editor), m_commands(*this) {
    platform::SetNumber(*this, number);
    setHeaderHidden(true);
    setUniformRowHeights(true);
    setDragDropMode(DropOnly);
    setDragDropOverwriteMode(true);  // on groups, not between them
    // Without this flag on the root, a drop beside the rows would count as one at the top level,
    // where there is no group to take it.
    invisibleRootItem()->setFlags(invisibleRootItem()->flags() & ~Qt::ItemIsDropEnabled);
    AddCommands();
}

void GroupTree::AddCommands() {
    // The copy command uses currentItem() unchecked and relies on this condition.
    const auto hasGroup = EnabledIf([this] { return SelectedGroup() >= 0; });
    m_commands.Add({
        {kCopy, "&Copy", "Ctrl+C", "",
         [this] {
             const GroupEditor::Group group = GroupOf(*currentItem());
             GroupMember member{.type = LX_MEMBER_GROUP,
                                .id = group.id,
                                .rows = group.rows,
                                .columns = group.columns,
                                .color = group.color};
             SetFieldText(member.name, group.name);
             CopyMembers({member});
         },
         hasGroup},
        {kPaste, "&Paste", "Ctrl+V", "", [this] { AddMembers(SelectedGroup(), CopiedMembers()); },
         EnabledIf([this] { return CanPaste(); })},
        {kDelete, "&Delete", "Del", "", [this] { DeleteSelected(); }, hasGroup},
        {kAddGroup, "&Add Group...", "Ins", "", [this] { AddGroup(); }},
        {kRefresh, "&Refresh", "F5", "", [this] { Refresh(); }},
    });
    SetPaneMenu(*this, m_commands, {kCopy, kPaste, kDelete, 0, kAddGroup, 0, kRefresh});
}

void GroupTree::Refresh() {
    // Both the selection and the open rows have to be noted before clear(), which deletes the
    // rows.
    const Way selected = WayTo(currentItem());
    std::set<Way> open;
    for (QTreeWidgetItemIterator row(this); *row; ++row)
        if ((*row)->isExpanded()) open.insert(WayTo(*row));
    {
        // Keeps listeners from hearing of selections in a half-filled tree. The block ends before
        // the signal below, so they hear once, when all is in place.
        const QSignalBlocker quiet(this);
        clear();
        Fill(*invisibleRootItem(), m_editor.Groups());
        for (QTreeWidgetItemIterator row(this); *row; ++row) {
            const Way way = WayTo(*row);
            (*row)->setExpanded(open.contains(way));
            // An empty way, from no selection, matches no row, and neither does the way of a group
            // that has gone. The first row is then taken, if there is one.
            if (way == selected) setCurrentItem(*row);
        }
        if (!currentItem()) setCurrentItem(topLevelItem(0));
    }
    // Sent even when the same row is selected again, as what stands in it may have changed.
    Q_EMIT itemSelectionChanged();
}

void GroupTree::Fill(QTreeWidgetItem& parent, const std::vector<GroupEditor::Group>& groups) {
    for (const GroupEditor::Group& group : groups) {
        const std::string text = group.name + "   " + SignTypeText(group.rows, group.columns, group.color);
        // Takes just the GroupInfo part of `group`, so the row's record has an empty list and the
        // branches aren't copied at every level.
        QTreeWidgetItem* row = platform::AddRow(parent, {text}, GroupEditor::Group{group, group.id});
        row->setIcon(0, GroupIcon());
        Fill(*row, group.groups);
    }
}

GroupTree::Way GroupTree::WayTo(const QTreeWidgetItem* row) const {
    Way way;
    // Hall with id 2 inside Lobby with id 1 gives {1, 2}, while its row at the top gives {2}; the
    // two can be open or closed independently.
    for (; row; row = row->parent()) way.insert(way.begin(), GroupOf(*row).id);
    return way;
}

void GroupTree::SelectGroup(int32_t group) {
    // Searching the top level is enough, because Groups() lists nested groups there as well. An
    // unknown id leaves no row current.
    setCurrentItem(group < 0 ? topLevelItem(0) : FindBelow(*invisibleRootItem(), group));
}

void GroupTree::OpenBelow(int32_t group) {
    if (!currentItem()) return;
    currentItem()->setExpanded(true);
    // If the group isn't below the current row, that row stays selected, now open.
    if (QTreeWidgetItem* row = FindBelow(*currentItem(), group)) setCurrentItem(row);
}

int32_t GroupTree::SelectedGroup() const {
    return currentItem() ? GroupOf(*currentItem()).id : kNoGroup;
}

// Most groups are of signs like the first of this computer.
void GroupTree::AddGroup() {
    CLxCmnDlgGroupAdd dialog(this);
    std::vector<std::string> signs;
    SignSettings sign;
    // The check for an empty list must come before signs[0]. If any of the three fails, the dialog
    // keeps its own values.
    if (CLxRegistry::GetLocalSignList(signs) && !signs.empty() && CLxRegistry::GetSignConfig(signs[0], sign))
        dialog.m_group = {"", sign.rows, sign.columns, sign.color};
    int32_t added = kNoGroup;
    if (dialog.exec() != QDialog::Accepted || !m_editor.AddGroup(dialog.m_group, &added)) return;
    // Needed before SelectGroup, which can find the new group only once it has a row.
    Refresh();
    SelectGroup(added);  // its members come next
}

void GroupTree::DeleteSelected() {
    if (!currentItem()) {
        Ask({"Must select group to delete!"});
        return;
    }
    // The record and the id above are copied out before the question, so nothing after it depends
    // on rows that a Refresh would delete.
    const GroupEditor::Group group = GroupOf(*currentItem());
    const QTreeWidgetItem* parent = currentItem()->parent();
    const int32_t above = parent ? GroupOf(*parent).id : kNoGroup;
    if (!SaysYes("Are you sure you want to delete " + group.name + "?", "Delete Group", platform::PromptIcon::Question,
                 platform::PromptAnswer::No))
        return;
    // At the top the group itself is deleted. Below another one it just leaves that group: Hall
    // removed under Lobby keeps its own row at the top.
    if (above == kNoGroup)
        m_editor.DeleteGroup(group.id);
    else
        m_editor.RemoveMember(above, {.type = LX_MEMBER_GROUP, .id = group.id});
}

// ---- Members for the groups

bool GroupTree::CanPaste() const {
    const std::vector<GroupMember> copied = CopiedMembers();
    // Looks at the first member alone, enough to enable the command; GroupArrival checks every one
    // when they are pasted.
    return currentItem() && !copied.empty() && IsOfKind(copied.front(), GroupOf(*currentItem()));
}

// False unless all have come in: then they may leave where they were.
bool GroupTree::AddMembers(int32_t group, std::vector<GroupMember> members) {
    GroupArrival arrival(m_editor, group, "Could not paste %s!  Invalid data.", false);
    bool haveAll = !members.empty();
    // `&=` calls Add for every member, even after a refusal. With A, A, B the second A makes the
    // result false and B still comes in; && would stop there.
    for (GroupMember& member : members) haveAll &= arrival.Add(member);
    return haveAll;
}

QStringList GroupTree::mimeTypes() const {
    // Asks a throwaway object for its formats, so the names accepted for drops are those that
    // DataOfMembers really produces. The pointer deletes it, as it belongs to the caller.
    return std::unique_ptr<QMimeData>(DataOfMembers({}))->formats();
}

bool GroupTree::dropMimeData(QTreeWidgetItem* row, int, const QMimeData* data, Qt::DropAction) {
    // Without a row there is no group to add to. Members taken before a refusal stay in the group
    // although the result is false.
    return row && AddMembers(GroupOf(*row).id, MembersIn(data));
}
