/*
 * Turns method calls into procedures of the group service and takes its replies apart. Calls go
 * through Ask, which connects and repeats the call once if there was no valid binding, so callers
 * needn't connect first. Lists travel as text, with tabs between fields and line feeds between
 * records. The connection belongs to the process and not to an object, so disconnecting in one
 * place affects all users.
 */
#include "libs/facades/group_service.h"

#include "common/sign_groups.h"
#include "platform/base/text.h"

using namespace groupclient;

namespace {

// Every name is followed by a tab, the last one too: two files A and B become "A\tB\t", and no
// files an empty text.
std::string ListOf(const std::vector<std::string>& files) {
    std::string list;
    for (const std::string& file : files) list += file + '\t';
    return list;
}

// What a sign service said stands between parentheses, and wider blanks before the file that it was about.
std::string ReasonOf(std::string_view text) {
    // For "err ( disk  full ) A.SQX" start is 4 and end is 16, which leaves the ten characters
    // "disk  full" and in the end "disk full". Without both parentheses the whole text is taken.
    const size_t start = text.find("( "), end = text.rfind(" )");
    if (start < end && end != text.npos) text = text.substr(start + 2, end - start - 2);
    std::string reason;
    for (std::string_view word : platform::Split(text, " ")) reason += (reason.empty() ? "" : " ") + std::string(word);
    return reason;
}

// The names end in their fields, whatever came.
bool ReadMember(const OutBytes& record, tag_LX_GRP_MEMBER_DATA& member) {
    if (!record.GetRecord(member)) return false;
    member.name[sizeof member.name - 1] = member.machine[sizeof member.machine - 1] = '\0';
    member.address[sizeof member.address - 1] = '\0';
    return true;
}

}  // namespace

// The ping comes first so that a connection other threads may be using is left as it is.
bool CLxCmnGS::ConnectService() {
    return IsConnected() || lxgsConnect(".") == 0;
}

bool CLxCmnGS::IsConnected() {
    return lxgsPing() == 0;
}

void CLxCmnGS::DisconnectService() {
    lxgsDisconnect();
}

bool CLxCmnGS::TestService(std::string& text) {
    OutBytes reply;
    const bool isDone = Ask(lxgsTestService, reply);
    text = reply.Text();
    return isDone;
}

bool CLxCmnGS::IsGroupConnected(int32_t group) {
    Long isConnected = 0;
    return Ask(lxgsIsGroupConnected, group, isConnected) && isConnected;
}

int32_t CLxCmnGS::GetConnectedGroupCount() {
    Long count = 0;
    return Ask(lxgsGetConnectedGroupCount, count) ? count : 0;
}

// The first and the next group differ only in the procedure. A count of zero or less means there
// is no further group; `mode` and `signs` then keep their values, but `port` and `group` went
// straight to the procedure and may have changed.
template <class Procedure>
bool CLxCmnGS::AskStatus(const Procedure& procedure, int32_t& port, int32_t& group, LX_GROUP_MODE& mode, Texts& signs) {
    Long modeNumber = 0, found = 0;
    OutBytes names;
    if (!Ask(procedure, port, group, modeNumber, names, found) || found <= 0) return false;
    mode = static_cast<LX_GROUP_MODE>(modeNumber);
    signs.clear();
    for (Text name : platform::SplitFields(names.Text(), '\t')) signs.emplace_back(name);
    return true;
}

bool CLxCmnGS::GetFirstConnectedGroupStatus(int32_t& port, int32_t& group, LX_GROUP_MODE& mode, Texts& signs) {
    return AskStatus(lxgsGetFirstConnectedGroupStatus, port, group, mode, signs);
}

bool CLxCmnGS::GetNextConnectedGroupStatus(int32_t& port, int32_t& group, LX_GROUP_MODE& mode, Texts& signs) {
    return AskStatus(lxgsGetNextConnectedGroupStatus, port, group, mode, signs);
}

// A failed call leaves `lines` untouched, while a successful one without any computers empties it.
// Both return false.
bool CLxCmnGS::GetAvailableSignList(int32_t rows, int32_t columns, tag_LX_SIGN_COLOR color, Texts& lines) {
    OutBytes computers;
    if (!Ask(lxgsEnumSigns, rows, columns, color, computers)) return false;
    lines.clear();
    for (Text line : platform::SplitFields(computers.Text(), '\n')) lines.emplace_back(line);
    return !lines.empty();
}

// The address stands before the machine. Missing fields leave the caller's values as they were,
// and signs are added to those already in the list, so a caller that reuses its variables has to
// clear them.
void CLxCmnGS::ParseMachineListing(Text line, std::string& machine, std::string& address, Texts& signs) {
    const auto fields = platform::SplitFields(line, '\t');
    if (fields.size() > 0) address = fields[0];
    if (fields.size() > 1) machine = fields[1];
    for (size_t i = 2; i < fields.size(); ++i) signs.emplace_back(fields[i]);
}

// std::tm counts years from 1900 and months from 0, so 101 and 4 go out as 2001 and 5. The weekday
// needs no change.
bool CLxCmnGS::SetSystemTime(int32_t group, const std::tm& universal, int milliseconds) {
    return Ask(lxgsSetSystemTime, group, universal.tm_year + 1900, universal.tm_mon + 1, universal.tm_wday,
               universal.tm_mday, universal.tm_hour, universal.tm_min, universal.tm_sec, milliseconds);
}

bool CLxCmnGS::GetFailedSigns(int32_t group, int32_t milliseconds, std::vector<FailedGroupSign>& signs) {
    OutBytes lines;
    if (!Ask(lxgsGetFailedSigns, group, milliseconds, lines)) return false;
    signs.clear();
    for (Text line : platform::Split(lines.Text(), "\n")) {
        auto fields = platform::SplitFields(line, '\t');
        // Pads short lines with empty fields, so that the four can be read without checking each.
        fields.resize(4);
        const bool isMissing = platform::LeadingInt(fields[0]) == int32_t{LX_GROUP_NOT_CONNECTED};
        signs.push_back({std::string(fields[1]), std::string(fields[2]), isMissing,
                         isMissing ? "did not answer" : ReasonOf(fields[3])});
    }
    return true;
}

bool CLxCmnGS::GetFileStatus(int32_t group, const Texts& files, int32_t flags,
                             std::vector<tag_LX_GRP_FILE_STATUS>& records) {
    OutBytes lines;
    Long found = 0;
    if (!Ask(lxgsGetFileStatus, group, ListOf(files), flags, lines, found)) return false;
    records.clear();
    // The call succeeded but there is nothing to tell, so the result is true with no records.
    if (!found) return true;
    for (Text line : platform::Split(lines.Text(), "\n")) {
        auto fields = platform::Split(line, "\t");
        fields.resize(6);
        records.push_back({static_cast<uint32_t>(platform::LeadingInt(fields[0])), std::string(fields[1]),
                           std::string(fields[2]), std::string(fields[3]), std::string(fields[4]),
                           fields[5].find("( ") == Text::npos ? "" : ReasonOf(fields[5])});
    }
    return true;
}

// Slot 0 is a valid one, so failure has to be -1. The service may also leave the -1 it was given,
// which then reaches the caller although the call itself succeeded.
int32_t CLxCmnGS::SendFile(int32_t group, const Texts& files, int32_t flags) {
    Long slot = -1;
    return Ask(lxgsSendFile, group, ListOf(files), flags, slot) ? slot : -1;
}

bool CLxCmnGS::CancelSendFile(int32_t group, int32_t slot) {
    return Ask(lxgsCancelSendFile, group, slot, 0);
}

// The condition covers both ways to fail, a failed call and a pipe of -1, and makes 0 of them.
int32_t CLxCmnGS::SetUpPipeMessaging(int32_t group, Text name) {
    Long pipe = 0;
    return Ask(lxgsSetUpPipeMessaging, group, name, pipe) && pipe != -1 ? pipe : 0;
}

// The service marks the end with a negative number in a call that succeeds, so `group` can be
// negative when this returns false.
bool CLxCmnGS::GetFirstGroupID(int32_t& group) {
    return Ask(lxgsGetFirstGroupID, group) && group >= 0;
}

bool CLxCmnGS::GetNextGroupID(int32_t& group) {
    return Ask(lxgsGetNextGroupID, group) && group >= 0;
}

// The number returned goes to FindNextMember or FindNextSignMember, and to FindMemberClose at the
// end.
int32_t CLxCmnGS::FindMemberOpen(int32_t group) {
    Long search = 0;
    return Ask(lxgsFindMemberOpen, group, search) ? search : 0;
}

bool CLxCmnGS::FindNextMember(int32_t search, tag_LX_GRP_MEMBER_DATA& member) {
    OutBytes record;
    return Ask(lxgsFindNextMember, search, record) && ReadMember(record, member);
}

bool CLxCmnGS::FindNextSignMember(int32_t search, tag_LX_GRP_MEMBER_DATA& member) {
    OutBytes record;
    return Ask(lxgsFindNextSignMember, search, record) && ReadMember(record, member);
}
