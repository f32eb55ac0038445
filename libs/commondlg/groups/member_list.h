// The members of one group, signs and groups. They come and go by menu, clipboard and dragging.
#pragma once

#include <functional>
#include <optional>
#include <set>
#include <utility>

#include "libs/commondlg/groups/group_editor.h"
#include "platform/window/commands.h"
#include "platform/window/lists.h"

class MemberList : public platform::List<GroupMember> {
public:
    // `open` is called for a group among the members that a person wants to see.
    MemberList(int number, GroupEditor& editor, std::function<void(int32_t group)> open);

    int32_t Group() const { return m_group; }
    void Show(int32_t group);  // -1 for none
    void Refresh();            // members that came in since the last time are selected

    void AddMember();  // the person says which
    void AddMembers(std::vector<GroupMember> signs);
    void DeleteSelected(bool asks);
    void DeleteAll();

protected:
    void startDrag(Qt::DropActions actions) override;

private:
    void AddCommands();
    void Open();
    void Cut();
    void PasteMembers();
    bool Join(GroupMember& member);
    bool HasGroupSelected() const;

    GroupEditor& m_editor;
    const std::function<void(int32_t)> m_open;
    platform::Commands m_commands;
    int32_t m_group = -1;
    std::optional<CLxFileGroup::GroupInfo> m_info;  // of that group
    bool m_isDragging = false;
    const char* m_refusal;
    std::optional<GroupArrival> m_arrival;
    std::set<std::pair<LxMemberType, int32_t>> m_added;
};
