/*
 * Turns members into the bytes of the shared format and back, and moves them through the
 * clipboard. Records pass CopyOf in both directions, so what is sent carries no leftovers and what
 * is received has ended texts. The clipboard functions add nothing to the format; they go through
 * WriteMembers and ReadMembers.
 */
#include "libs/commondlg/groups/group_members.h"

#include <QClipboard>
#include <QGuiApplication>
#include <cstring>

#include "platform/base/bytes.h"
#include "platform/window/formats.h"

namespace {

// Its texts end within their fields, and only signs have a machine.
GroupMember CopyOf(const GroupMember& member) {
    // Filled field by field from a fresh record, because a plain copy would take along whatever
    // stands behind the end of a text.
    GroupMember copy;
    SetFieldText(copy.name, FieldText(member.name));
    // A type that is neither becomes a sign, so callers have just two cases to handle.
    copy.type = member.type == LX_MEMBER_GROUP ? LX_MEMBER_GROUP : LX_MEMBER_SIGN;
    copy.id = member.id;
    copy.rows = member.rows;
    copy.columns = member.columns;
    copy.color = member.color;
    if (copy.type == LX_MEMBER_GROUP) return copy;
    SetFieldText(copy.machine, FieldText(member.machine));
    SetFieldText(copy.address, FieldText(member.address));
    return copy;
}

}  // namespace

std::string WriteMembers(const std::vector<GroupMember>& members) {
    platform::ByteWriter bytes;
    bytes.Write(static_cast<int32_t>(members.size()));
    for (const GroupMember& member : members) bytes.Write(CopyOf(member));
    return std::string(bytes.Data());
}

std::vector<GroupMember> ReadMembers(std::string_view bytes) {
    platform::ByteReader reader(bytes);
    const auto count = reader.Read<int32_t>();
    // Divides instead of multiplying, since a huge count times the record size could overflow. The
    // cast is sound because counts below one are gone by then. Bytes after the last record are
    // ignored.
    if (count <= 0 || reader.Left() / sizeof(GroupMember) < static_cast<size_t>(count)) return {};
    std::vector<GroupMember> members;
    for (int32_t i = 0; i < count; ++i) members.push_back(CopyOf(reader.Read<GroupMember>()));
    return members;
}

QMimeData* DataOfMembers(const std::vector<GroupMember>& members) {
    auto* data = new QMimeData;
    platform::AddFormat(*data, kMemberFormat, WriteMembers(members));
    return data;
}

std::vector<GroupMember> MembersIn(const QMimeData* data) {
    return ReadMembers(platform::ReadFormat(data, kMemberFormat).value_or(""));
}

void CopyMembers(const std::vector<GroupMember>& members) {
    // An empty list leaves the clipboard as it was. The clipboard takes over the data, so it is
    // not deleted here.
    if (!members.empty()) QGuiApplication::clipboard()->setMimeData(DataOfMembers(members));
}

std::vector<GroupMember> CopiedMembers() {
    return MembersIn(QGuiApplication::clipboard()->mimeData());
}

void ForgetCopiedMembers() {
    QClipboard& clipboard = *QGuiApplication::clipboard();
    if (platform::HasFormat(clipboard.mimeData(), kMemberFormat)) clipboard.clear();
}
