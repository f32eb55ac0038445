// The groups of signs as a person edits them. Each change is stored at once, and told to whoever shows the groups.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "libs/commondlg/groups/group_members.h"
#include "libs/datafile/group_database.h"

class GroupEditor {
public:
    explicit GroupEditor(std::function<void()> changed) : m_changed(std::move(changed)) {}

    struct Group : CLxFileGroup::GroupInfo {
        int32_t id = -1;
        std::vector<Group> groups = {};  // that are its members
    };
    std::vector<Group> Groups();
    std::vector<GroupMember> Members(int32_t group);
    std::optional<CLxFileGroup::GroupInfo> Info(int32_t group);

    bool HasChanged() const { return m_hasChanged; }  // members of groups that were there

    // The name must be a new one.
    bool AddGroup(const CLxFileGroup::GroupInfo& group, int32_t* id = nullptr);
    bool DeleteGroup(int32_t group);

    // Signs that are not known yet become so, and groups where `makesGroups` says so. The record gets its number. False
    // also when it is a member already.
    bool AddMember(int32_t group, GroupMember& member, bool makesGroups);
    bool RemoveMember(int32_t group, const GroupMember& member);

private:
    bool FindSign(GroupMember& member);
    bool FindGroup(GroupMember& member, bool makesGroups);
    bool Tell(bool isChanged);

    const std::function<void()> m_changed;
    CLxFileGroup m_database{false};
    bool m_hasChanged = false;
};

// Members that come in together, by clipboard or by dragging. The first one of another kind of sign ends it, and the
// person reads so: "Could not paste %s!  Invalid data."
class GroupArrival {
public:
    GroupArrival(GroupEditor& editor, int32_t group, const char* refusal, bool makesGroups)
        : m_editor(editor),
          m_group(group),
          m_info(editor.Info(group)),
          m_refusal(refusal),
          m_makesGroups(makesGroups) {}

    bool Add(GroupMember& member);

private:
    GroupEditor& m_editor;
    int32_t m_group;
    std::optional<CLxFileGroup::GroupInfo> m_info;  // nothing once it has ended
    const char* m_refusal;
    bool m_makesGroups;
};
