/*
 * Answers the calls that clients make through the group client library, by handing each to a
 * group, the control channel or the grouping database. AnswerGroupCalls is the entry point and
 * registers the handlers with the call server. They keep references to the computer and the group
 * manager, so both must outlive the handlers. Commands find their group by id through
 * AwaitServedGroup, and success means at most that the message could be sent. Whether the signs
 * obeyed is learned from lxgsGetFailedSigns.
 */
#include "services/group/group_calls.h"

#include <algorithm>

#include "libs/groupclient/groupclient.h"
#include "platform/link/call_server.h"
#include "services/group/group_computer.h"
#include "services/group/group_manager.h"

namespace groupservice {

namespace {

using namespace groupclient;
using platform::CallServer;
using platform::kErrorInvalidParameter;

// Caps what a caller may ask for, so that one call cannot hold its handler for as long as it
// likes.
constexpr Long kLongestWait = 10'000;  // milliseconds
constexpr std::string_view kTestText = "0123456789 LXGS.EXE TEST SUCCESSFUL";

void AnswerCommands(CallServer& server, CGsGroupManager& groups) {
    // Wraps a command in the lookup of its group. No group and a command that returns false give
    // the same error, so the caller can't tell them apart. The command is copied into the handler,
    // because this function returns before any call comes.
    const auto forGroup = [&](const auto& procedure, auto command) {
        server.Answer(procedure, [&groups, command](Long id, auto... values) -> Error {
            const GroupPointer group = groups.AwaitServedGroup(id);
            return group && command(*group, values...) ? 0 : kErrorNotConnected;
        });
    };
    forGroup(lxgsBlankSign, [](CGsGroup& group) { return group.BlankSign(); });
    forGroup(lxgsStopSequence, [](CGsGroup& group) { return group.StopSequence(); });
    forGroup(lxgsDimSign, [](CGsGroup& group, Long mode, Long level) { return group.DimSign(mode, level); });
    forGroup(lxgsPlaySequence, [](CGsGroup& group, Long mode, Long count, Text library, Text file) {
        return group.PlaySequence(mode, count, library, file);
    });
    forGroup(lxgsSelectFrame, [](CGsGroup& group, Long frame) { return group.SelectFrame(frame); });
    forGroup(lxgsPlaySchedule,
             [](CGsGroup& group, Text library, Text file) { return group.PlaySchedule(library, file); });
    forGroup(lxgsEndSchedule, [](CGsGroup& group) { return group.EndSchedule(); });
    forGroup(lxgsSetWindowState, [](CGsGroup& group, Long window, Long open, Long row, Long column) {
        return group.SetWindowState(window, open, row, column);
    });
    // Empty data counts as done, and nothing is sent for it.
    forGroup(lxgsSendRTD, [](CGsGroup& group, Long input, Bytes data, Long offset) {
        return data.empty() || group.SendRealTimeData(input, data, offset);
    });
    // Each part is cut to 16 bits, as the array holds them.
    forGroup(lxgsSetSystemTime,
             [](CGsGroup& group, auto... parts) { return group.SetSystemTime({static_cast<uint16_t>(parts)...}); });
    // Succeeds even if no slot was taken. A negative result leaves the caller's slot as it was,
    // which is the only sign of it here.
    forGroup(lxgsSendFile, [](CGsGroup& group, Text files, Long flags, InOut<Long> slot) {
        const int32_t taken = group.SendFiles(files, flags);
        if (taken >= 0) *slot = taken;
        return true;
    });
    // The result of cancelling is dropped, so the call fails only where the group is not there.
    forGroup(lxgsCancelSendFile, [](CGsGroup& group, Long slot, Long) {
        group.CancelSendFiles(slot);
        return true;
    });
    server.Answer(lxgsGetFailedSigns, [&groups](Long id, Long milliseconds, OutBytes& signs) -> Error {
        const GroupPointer group = groups.AwaitServedGroup(id);
        if (!group) return kErrorNotConnected;
        std::string lines;
        // A wait of 60000 becomes 10000, and -1 becomes 0.
        for (const Roster::Failure& failure : group->Failures(std::clamp(milliseconds, 0, kLongestWait))) {
            std::string line = std::to_string(failure.status) + "\t" + failure.sign.name + "\t" +
                               failure.sign.computer + "\t" + failure.text;
            // A line break within the text would split one failure into two lines.
            std::ranges::replace(line, '\n', ' ');
            // Whole lines only, with a byte of the room left over. With room for 100 and 60 used,
            // a line of 38 fits (99) and one of 39 does not (100). A shorter one after it may
            // still get in.
            if (lines.size() + line.size() + 1 < signs.Room()) lines += line + "\n";
        }
        return signs.SetText(lines) ? 0 : kErrorInvalidParameter;
    });
    server.Answer(lxgsGetFileStatus, [&groups](Long id, Text files, Long flags, OutBytes& lines, Long& found) {
        const GroupPointer group = groups.AwaitServedGroup(id);
        // Tells a missing group from one that has nothing to say, as both may give empty text.
        found = group != nullptr;
        lines.SetText(group ? group->GetFileStatus(files, flags, lines.Room()) : "");
    });
}

// Having no group is no error: the call succeeds with found at -1, which ends the caller's loop,
// and the other values stay untouched.
Error TellStatus(const GroupPointer& group, Long& port, Long& id, Long& mode, OutBytes& signs, Long& found) {
    found = group ? 1 : -1;
    if (!group) return 0;
    // Ports above 32767 come out negative, 40000 as -25536. Callers get the port back by taking
    // the low 16 bits.
    port = static_cast<int16_t>(group->GetPort());
    id = group->GetGroupId();
    mode = group->GetMode();
    std::string names;
    for (const std::string& sign : group->GetSignList()) names += (names.empty() ? "" : "\t") + sign;
    signs.SetText(names);
    return 0;
}

void AnswerConnections(CallServer& server, CGsGroupManager& groups) {
    server.Answer(lxgsConnectGroup,
                  [&](Long id) { return groups.GetControlStack() && groups.GetControlStack()->StartGroup(id); });
    server.Answer(lxgsDisconnectGroup, [&](Long id) {
        if (groups.GetControlStack()) groups.GetControlStack()->StopGroup(id);
    });
    // Uses the same lookup as the commands, so the answer fits what they would find.
    server.Answer(lxgsIsGroupConnected,
                  [&](Long id, Long& isConnected) { isConnected = groups.AwaitServedGroup(id) != nullptr; });
    server.Answer(lxgsGetConnectedGroupCount, [&](Long& count) { count = groups.GetGroupCount(); });
    server.Answer(lxgsGetFirstConnectedGroupStatus,
                  [&](Long& port, Long& id, Long& mode, OutBytes& signs, Long& found) {
                      return TellStatus(groups.GetFirstGroup(), port, id, mode, signs, found);
                  });
    // The call carries no position. It goes on from where the manager stands, so
    // lxgsGetFirstConnectedGroupStatus comes first.
    server.Answer(lxgsGetNextConnectedGroupStatus, [&](Long& port, Long& id, Long& mode, OutBytes& signs, Long& found) {
        return TellStatus(groups.GetNextGroup(), port, id, mode, signs, found);
    });
    server.Answer(lxgsEnumSigns, [&](Long rows, Long columns, Long color, OutBytes& computers) {
        CGsControlChannel* control = groups.GetControlStack();
        computers.SetText(control ? control->EnumSigns(rows, columns, color, computers.Room()) : "");
    });
}

// Group 0 stands for the control channel.
void AnswerPipes(CallServer& server, CGsGroupManager& groups) {
    // Id 0 is never looked up as a group, even when there is no control channel. The action may
    // thus not run at all, and nothing reports that. Handlers copy this lambda, as it is gone once
    // the function returns.
    const auto withPipes = [&groups](Long id, auto action) {
        if (id == 0 && groups.GetControlStack()) action(*groups.GetControlStack());
        if (id == 0) return;
        if (const GroupPointer group = groups.AwaitServedGroup(id)) action(*group);
    };
    server.Answer(lxgsSetUpPipeMessaging, [withPipes](Long id, Text name, Long& pipe) {
        // Set beforehand, as it remains the answer when the action doesn't run.
        pipe = -1;
        withPipes(id, [&](ProgressPipes& pipes) { pipe = pipes.SetUpPipeMessaging(name); });
    });
    server.Answer(lxgsClosePipeMessaging, [withPipes](Long id, Long pipe) {
        withPipes(id, [&](ProgressPipes& pipes) { pipes.ClosePipeMessaging(pipe); });
    });
}

void AnswerDatabase(CallServer& server, GroupingDatabase& database) {
    // Makes the handlers for both searches, which differ only in the member function they ask.
    const auto next = [&database](auto find) {
        return [&database, find](Long search, OutBytes& data) {
            tag_LX_GRP_MEMBER_DATA member;
            // The record is not initialised, so its bytes may go out only after Ask has returned
            // true. They go as they lie in memory, so the client needs the same layout.
            return database.Ask(false, find, search, member) && data.SetBytes({&member, sizeof member});
        };
    };
    server.Answer(lxgsFindMemberOpen, [&](Long id, Long& search) {
        search = static_cast<Long>(database.Ask(0u, &CLxFileGroup::FindMemberOpen, id));
    });
    server.Answer(lxgsFindNextSignMember, next(&CLxFileGroup::FindNextSignMember));
    server.Answer(lxgsFindNextMember, next(&CLxFileGroup::FindNextMember));
    server.Answer(lxgsFindMemberClose,
                  [&](Long search) { return database.Ask(false, &CLxFileGroup::FindMemberClose, search); });
    server.Answer(lxgsGetFirstGroupID, [&](Long& id) { id = database.Ask(-1, &CLxFileGroup::GetFirstGroupID); });
    server.Answer(lxgsGetNextGroupID, [&](Long& id) { id = database.Ask(-1, &CLxFileGroup::GetNextGroupID); });
}

}  // namespace

void AnswerGroupCalls(CallServer& server, GroupComputer& computer, CGsGroupManager& groups) {
    server.Answer(lxgsPing, [] {});
    // Cuts the text to the room less one: room for 11 gives the ten digits. Zero is refused first,
    // since subtracting one from it would wrap around and cut nothing.
    server.Answer(lxgsTestService,
                  [](OutBytes& text) { return text.Room() > 0 && text.SetText(kTestText.substr(0, text.Room() - 1)); });
    server.Answer(lxgsClearGroupLogMMF, [&computer] { computer.log.ClearGroupLog(); });
    AnswerConnections(server, groups);
    AnswerCommands(server, groups);
    AnswerPipes(server, groups);
    AnswerDatabase(server, computer.database);
}

}  // namespace groupservice
