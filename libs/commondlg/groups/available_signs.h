// The signs of one kind that the group services of all computers tell of. They can be dragged and copied into groups.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/commondlg/groups/group_members.h"
#include "platform/window/commands.h"
#include "platform/window/lists.h"

class AvailableSigns : public platform::List<GroupMember> {
public:
    explicit AvailableSigns(int number);

    // Looking for them takes seconds, so they are looked for when the kind has changed, and to refresh them.
    void Show(const CLxFileGroup::GroupInfo& kind);
    void Refresh();

    void AddCommands(std::function<void()> add);  // to its menu: `add` puts the selected signs into a group

    std::vector<GroupMember> SelectedSigns() const;
    std::vector<GroupMember> AllSigns() const;

protected:
    void startDrag(Qt::DropActions actions) override;  // they stay here

private:
    void Ask();
    void Hear(const std::vector<std::string>& computers);
    void ShowNote(std::string_view text);

    CLxFileGroup::GroupInfo m_kind;   // that is wanted
    CLxFileGroup::GroupInfo m_asked;  // that was asked for last
    platform::Commands m_commands;
};
