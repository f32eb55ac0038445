// Members of groups as the windows of all programs hand them to each other, by clipboard and by dragging, in the format
// "CF_LXGROUPINFO":
//
//     offset  size
//          0     4  how many there are
//          4   568  the first one, a tag_LX_GRP_MEMBER_DATA; others follow
#pragma once

#include <QMimeData>
#include <string>
#include <string_view>
#include <vector>

#include "common/sign_groups.h"
#include "libs/datafile/group_database.h"

using GroupMember = tag_LX_GRP_MEMBER_DATA;

inline constexpr char kMemberFormat[] = "CF_LXGROUPINFO";

std::string WriteMembers(const std::vector<GroupMember>& members);
std::vector<GroupMember> ReadMembers(std::string_view bytes);  // none when it isn't all there

QMimeData* DataOfMembers(const std::vector<GroupMember>& members);  // the caller's
std::vector<GroupMember> MembersIn(const QMimeData* data);

void CopyMembers(const std::vector<GroupMember>& members);
std::vector<GroupMember> CopiedMembers();
void ForgetCopiedMembers();  // and nothing else that a person has copied

// Only signs and groups of a group's own kind fit it.
template <class Member>
bool IsOfKind(const Member& member, const CLxFileGroup::GroupInfo& group) {
    return member.rows == group.rows && member.columns == group.columns && member.color == group.color;
}
