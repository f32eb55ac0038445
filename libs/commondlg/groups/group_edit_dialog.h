// The editor of the groups of signs that this computer knows: groups, their members, and the signs that could join.
#pragma once

#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/groups/available_signs.h"
#include "libs/commondlg/groups/group_editor.h"
#include "libs/commondlg/groups/group_tree.h"
#include "libs/commondlg/groups/member_list.h"
#include "platform/window/commands.h"

class CLxCmnDlgGroupEdit : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgGroupEdit(QWidget* parent = nullptr, int32_t group = -1);  // -1 for the first one
    ~CLxCmnDlgGroupEdit() override;

    int DoEditGroups() { return exec(); }

    void accept() override;
    void reject() override { accept(); }

private:
    void AddCommands();
    QLayout* MakeContents();
    void ShowGroup();
    void GroupsChanged();
    void Refresh();
    void Add(std::vector<GroupMember> signs);
    void Maintain(const char* question, bool (*work)(), const char* success);

    GroupEditor m_editor;
    GroupTree* m_groups;
    MemberList* m_members;
    AvailableSigns* m_available;
    platform::Commands m_commands;
    bool m_isOutdated = false;
};

// Unless the folder of the groups doesn't answer: then the person reads so.
void OpenGroupEditor(QWidget* parent, int32_t group = -1);
