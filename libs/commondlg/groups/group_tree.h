// All groups, and below each those that are its members. Members of other groups and signs can be dropped and pasted
// into them.
#pragma once

#include <QTreeWidget>
#include <optional>
#include <vector>

#include "libs/commondlg/groups/group_editor.h"
#include "platform/window/commands.h"

class GroupTree : public QTreeWidget {
public:
    GroupTree(int number, GroupEditor& editor);

    void Refresh();                   // what is selected and open stays so
    void SelectGroup(int32_t group);  // -1 for the first one
    void OpenBelow(int32_t group);    // one of the selected group's own
    int32_t SelectedGroup() const;    // -1 when there is none

    void AddGroup();        // the person says which
    void DeleteSelected();  // below another group it only leaves that one

protected:
    QStringList mimeTypes() const override;
    Qt::DropActions supportedDropActions() const override { return Qt::MoveAction | Qt::CopyAction; }
    bool dropMimeData(QTreeWidgetItem* row, int index, const QMimeData* data, Qt::DropAction action) override;

private:
    using Way = std::vector<int32_t>;  // from the root

    void AddCommands();
    void Fill(QTreeWidgetItem& parent, const std::vector<GroupEditor::Group>& groups);
    Way WayTo(const QTreeWidgetItem* row) const;
    bool CanPaste() const;
    bool AddMembers(int32_t group, std::vector<GroupMember> members);

    GroupEditor& m_editor;
    platform::Commands m_commands;
};
