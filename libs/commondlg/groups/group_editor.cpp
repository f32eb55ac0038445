/*
 * Loads, nests and edits the groups of the database that a GroupEditor holds. Groups() first reads
 * the stored groups into a flat map and then builds the tree from copies, so its result stays
 * valid after later edits. Edits run the other way: the database is changed first, then
 * m_hasChanged is set where it applies, and Tell calls back last. GroupArrival sits on top of
 * AddMember and carries one decision from record to record, whether the arrival has ended.
 */
#include "libs/commondlg/groups/group_editor.h"

#include <algorithm>
#include <map>

#include "libs/commondlg/warn.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"

using platform::Ask;
using platform::Format;

namespace {

using Group = GroupEditor::Group;

struct StoredGroup {
    CLxFileGroup::GroupInfo info;
    std::vector<int32_t> groups;  // that are its members
};

// A damaged database may have a group within itself; it is shown once there.
std::vector<Group> Nest(const std::map<int32_t, StoredGroup>& stored, const std::vector<int32_t>& ids,
                        std::vector<int32_t>& above) {
    // `above` is the path from the top down to the group being nested, not a list of groups seen
    // so far. With 1 holding 2 and 2 holding 1, the row of 1 gets 2 below it and stops there,
    // while a group held by two others still appears under both.
    std::vector<Group> groups;
    for (int32_t id : ids) {
        const auto found = stored.find(id);
        if (found == stored.end() || std::ranges::find(above, id) != above.end()) continue;
        above.push_back(id);
        groups.push_back({found->second.info, id, Nest(stored, found->second.groups, above)});
        // Restores the path for the next sibling; left in, this id would be missing from the
        // branches beside it.
        above.pop_back();
    }
    std::ranges::sort(groups,
                      [](const Group& a, const Group& b) { return platform::CompareNoCase(a.name, b.name) < 0; });
    return groups;
}

}  // namespace

std::vector<Group> GroupEditor::Groups() {
    std::map<int32_t, StoredGroup> stored;
    std::vector<int32_t> ids, above;
    const CLxFileGroup::Reading reading(m_database);
    for (int32_t id = m_database.GetFirstGroupID(); id >= 0; id = m_database.GetNextGroupID()) {
        StoredGroup group;
        // A group that can't be loaded stays out of `stored`, so Nest also skips it wherever
        // another group lists it.
        if (!m_database.GetGroupInfo(id, group.info)) {
            Ask({Format("Could not load group ID = %d!", id)});
            continue;
        }
        for (const GroupMember& member : Members(id))
            if (member.type == LX_MEMBER_GROUP) group.groups.push_back(member.id);
        stored.emplace(id, std::move(group));
        // Takes in nested groups too: with Hall in Lobby, Hall is shown at the top and again below
        // Lobby.
        ids.push_back(id);
    }
    return Nest(stored, ids, above);
}

std::vector<GroupMember> GroupEditor::Members(int32_t group) {
    std::vector<GroupMember> members;
    // Zero means that no search was opened; the list is then empty and there is nothing to close.
    const uint32_t search = m_database.FindMemberOpen(group);
    for (GroupMember member; search && m_database.FindNextMember(search, member);) members.push_back(member);
    if (search) m_database.FindMemberClose(search);
    return members;
}

std::optional<CLxFileGroup::GroupInfo> GroupEditor::Info(int32_t group) {
    CLxFileGroup::GroupInfo info;
    return group >= 0 && m_database.GetGroupInfo(group, info) ? std::optional(info) : std::nullopt;
}

bool GroupEditor::Tell(bool isChanged) {
    if (isChanged) m_changed();
    return isChanged;
}

bool GroupEditor::AddGroup(const CLxFileGroup::GroupInfo& group, int32_t* id) {
    if (!m_database.IsValidGroupName(group.name)) {
        Warn(Format("A group with the name %s already exists!", group.name.c_str()));
        return false;
    }
    return Tell(m_database.AddGroup(group, id));
}

bool GroupEditor::DeleteGroup(int32_t group) {
    const bool isDeleted = m_database.DeleteGroup(group, true);
    // Set before Tell, so that a callback asking HasChanged() gets the new answer. Once true it
    // stays so.
    m_hasChanged |= isDeleted;
    return Tell(isDeleted);
}

bool GroupEditor::FindSign(GroupMember& member) {
    // Looked up by its settings; the number that came in the record is ignored and overwritten.
    const CLxFileGroup::SignInfo sign{std::string(FieldText(member.name)),
                                      std::string(FieldText(member.machine)),
                                      std::string(FieldText(member.address)),
                                      member.rows,
                                      member.columns,
                                      member.color};
    return m_database.GetSignInfo(sign, member.id) || m_database.AddSign(sign, &member.id);
}

bool GroupEditor::FindGroup(GroupMember& member, bool makesGroups) {
    const CLxFileGroup::GroupInfo group{std::string(FieldText(member.name)), member.rows, member.columns, member.color};
    // Goes to the database directly rather than through AddGroup, so a group made on the way is
    // not told separately.
    return m_database.GetGroupInfo(group, member.id) || (makesGroups && m_database.AddGroup(group, &member.id));
}

bool GroupEditor::AddMember(int32_t group, GroupMember& member, bool makesGroups) {
    // Comes before the lookup, which could otherwise store a new sign for a group that doesn't
    // exist.
    if (group < 0) return false;
    const bool isKnown = member.type == LX_MEMBER_GROUP ? FindGroup(member, makesGroups) : FindSign(member);
    const bool isAdded = isKnown && m_database.AddMember(group, member.id, member.type);
    m_hasChanged |= isAdded;
    return Tell(isAdded);
}

bool GroupEditor::RemoveMember(int32_t group, const GroupMember& member) {
    const bool isRemoved = m_database.DeleteMember(group, member.id, member.type);
    m_hasChanged |= isRemoved;
    return Tell(isRemoved);
}

bool GroupArrival::Add(GroupMember& member) {
    // Also the case from the start when the group could not be read. A member refused as a
    // duplicate leaves m_info alone, so the ones after it still get their turn.
    if (!m_info) return false;
    if (IsOfKind(member, *m_info)) return m_editor.AddMember(m_group, member, m_makesGroups);
    m_info.reset();
    Warn(Format(m_refusal, std::string(FieldText(member.name)).c_str()));
    return false;
}
