/*
 * Brings groups of signs together over the network and takes them apart again, both as their
 * server and as a member. StartGroup asks for used ports, chooses one, clears it of former groups
 * and invites the computers of the signs; StopGroup and End tell them that it is over. Do takes in
 * what others send. Tell and Ask send and then wait for events that TakeResponse and TakeAnswer
 * set from there, and m_lock guards what both sides share. Tell holds m_telling and Ask m_asking,
 * so that answers are gathered for one command at a time.
 */
#include "services/group/control_channel.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <set>

#include "common/record_text.h"
#include "common/sign_groups.h"
#include "platform/base/text.h"
#include "platform/service/console.h"
#include "services/group/group_computer.h"
#include "services/group/group_manager.h"

namespace groupservice {

namespace {

constexpr uint16_t kFirstPort = 7000;
constexpr uint16_t kLastPort = 9999;
constexpr int kConsoleRow = 2;

// Milliseconds
constexpr int kQuietOfSigns = 3000;
constexpr int kQuietOfPorts = 500;  // a group whose port somebody named too late moves, see GroupCare
constexpr int kLongestAsking = 30'000;
constexpr int kPauseOfQuestion = 50;  // until it is repeated
// Tell thus waits 200, 400 and 800 ms, at most 1.4 s in all, before it calls a computer silent.
constexpr int kTimeToObey = 200;      // the first time, then twice as long each time
constexpr int kLongestTimeToObey = 800;
constexpr int kPauseBeforeEnd = 100;  // for what is still on its way

constexpr int kQuestions = 3;  // one may be lost
constexpr size_t kMostAnswers = 10'000;
constexpr size_t kFullInvitation = 300;  // bytes
constexpr size_t kMostInvited = 100;     // signs at once

// LogCommand takes the number of the command as the index, so the order here must be that of the
// numbers. Do returns on responses and unknown commands before it logs, so they need no text.
constexpr std::array<const char*, 6> kConsoleTexts = {
    "Control : JOIN GROUP          ", "Control : TERMINATE GROUP        ", "Control : QUERY PORT              ",
    "Control : PORT LIST           ", "Control : QUERY MACHINE          ", "Control : MACHINE INFO         "};

void Show(const char* text) {
    platform::ConsoleStatus(0, kConsoleRow, text);
}

}  // namespace

CGsControlChannel::CGsControlChannel(GroupComputer& computer, CGsGroupManager& groups,
                                     std::unique_ptr<GroupSocket> socket)
    : CGsStack(computer, computer.controlPort, std::move(socket), CGsTransport::WithoutAcknowledgements, kConsoleRow),
      m_groups(groups) {
    Show("Control : Waiting for commands...");
    Start("control");
}

void CGsControlChannel::LogCommand(uint8_t command, uint32_t sender, int port) {
    std::string text = std::string(ControlCommandName(command)) + "  received from address " + HostText(sender);
    if (port >= 0) text += "  for port " + std::to_string(port);
    m_computer.log.AppendGroupLog(GroupLog::Control, {text});
    Show(kConsoleTexts[command]);
}

// ---- Groups of this computer

std::optional<std::vector<GroupSign>> CGsControlChannel::ReadSigns(int32_t group) {
    std::vector<GroupSign> signs;
    const auto read = [&](CLxFileGroup& database) {
        CLxFileGroup::GroupInfo info;
        if (!database.GetGroupInfo(group, info)) return false;
        const uint32_t search = database.FindMemberOpen(group);
        for (tag_LX_GRP_MEMBER_DATA member; database.FindNextSignMember(search, member);)
            signs.push_back({kNoHost, std::string(FieldText(member.machine)), std::string(FieldText(member.name)),
                             std::string(FieldText(member.address))});
        return database.FindMemberClose(search);
    };
    if (!m_computer.database.Ask(false, read)) return std::nullopt;
    for (GroupSign& sign : signs) {
        // A sign with an unusable address stays in the list, with kNoHost. So the group still
        // knows of it, while InvitationsTo and TellEnd pass over that host.
        if (platform::ParseHost(sign.address, sign.host) && IsOneHost(sign.host)) continue;
        sign.host = kNoHost;
        m_computer.log.AppendGroupLog(GroupLog::Group, {std::to_string(group), "Invalid address \"" + sign.address +
                                                                                   "\" of sign \"" + sign.name + "\""});
    }
    FindOwnSigns(signs);
    return signs;
}

// Without a network the computer doesn't know its address there, and goes by its name, unless others have that, too.
void CGsControlChannel::FindOwnSigns(std::vector<GroupSign>& signs) const {
    const uint32_t own = m_computer.network.OwnHost();
    if (!IsLoopback(own)) return;
    // Signs at one address make one entry, and all of them get the own address. Two entries mean
    // that another computer has the same name, and then nothing is changed, as when no sign has
    // it.
    std::map<uint32_t, std::vector<GroupSign*>> named;  // like this computer, by address
    for (GroupSign& sign : signs)
        if (platform::EqualNoCase(sign.computer, m_computer.network.HostName())) named[sign.host].push_back(&sign);
    if (named.size() != 1) return;
    for (GroupSign* sign : named.begin()->second) sign->host = own;
}

// One for each sign. Those that follow it on its computer stand behind it, as far as there is room: some may be lost,
// and who has got one belongs to the group.
CGsControlChannel::Payloads CGsControlChannel::InvitationsTo(const CGsGroup& group,
                                                             const std::set<uint32_t>& hosts) const {
    Payloads invitations;
    for (const uint32_t host : hosts) {
        if (host == kNoHost) continue;
        std::vector<GroupSign> signs = group.Signs().SignsOf({host});
        // Each turn begins with another sign: A, B and C give the orders ABC, BCA and CAB, so
        // three invitations go out, and each names all three if there is room. One that arrives is
        // then enough for the computer to learn of all its signs.
        for (size_t i = 0; i < signs.size(); ++i, std::ranges::rotate(signs, signs.begin() + 1)) {
            platform::ByteWriter payload;
            payload.Write(group.GetPort());
            WriteTexts(payload, {HostText(m_computer.multicast), signs[0].name});
            for (size_t next = 1; next < signs.size() && payload.Data().size() < kFullInvitation; ++next)
                payload.Bytes("\t" + signs[next].name);
            invitations.emplace(host, payload.Data());
        }
    }
    return invitations;
}

// Computers may still be in a group that this one had at the port, before it lost its power or while they were away.
bool CGsControlChannel::Connect(int32_t id) {
    // Held from the choice of the port until the group stands there, or two groups begun at once
    // could choose the same one.
    platform::Guard guard(m_starting);
    if (m_groups.IsGroupConnected(id)) return true;
    auto signs = ReadSigns(id);
    const uint16_t port = signs ? FindFreePort(id) : 0;
    if (port == 0) return false;
    std::set<uint32_t> hosts;
    for (GroupSign& sign : *signs) hosts.insert(sign.host = m_computer.network.ComputerAt(sign.host));
    const std::set<uint32_t> silent = TellEnd(port, hosts);
    // Whoever was silent is not invited and waited for a second time now. It is noted in ended,
    // and Invite sends it away from the port before it invites it later.
    for (uint32_t host : silent) hosts.erase(host);
    m_computer.ended.Add(port, silent, EndedGroups::MayBe);

    const GroupOrigin origin{m_computer.network.OwnHost(), m_computer.multicast, id, *signs};
    // The group has to stand before anybody is invited: TakeResponse looks it up to add members,
    // and TakeInvitation refuses this computer's own invitation without it.
    if (!m_groups.AddGroup(LX_GROUP_SERVER, port, {}, origin)) return false;
    const GroupPointer group = m_groups.FindServedGroupByPort(port);
    if (!group) return false;
    Tell(kJoinGroup, InvitationsTo(*group, hosts));
    group->SetInvited();
    group->Probe();
    group->LogMissing("Connected");
    // Asked anew, as End does not take m_starting and may have removed the group while Tell
    // waited.
    return m_groups.IsGroupConnected(id);
}

bool CGsControlChannel::StartGroup(int32_t id) {
    // Asking waits for half a second of quiet, which a connected group can do without. Connect by
    // itself goes by the list of the last time.
    if (!m_groups.IsGroupConnected(id)) AskForPorts();
    if (!Connect(id)) return false;
    m_computer.connected.Add(id);
    return true;
}

void CGsControlChannel::StopGroup(int32_t id) {
    m_computer.connected.Remove(id);
    if (const uint16_t port = m_groups.GetPortOfGroup(id)) End(port);
    m_computer.told.EndGroup(id);
}

void CGsControlChannel::End(uint16_t port) {
    std::set<uint32_t> hosts;
    if (const auto group = m_groups.FindGroupByPort(port)) {
        hosts = group->Signs().Hosts();
        hosts.merge(group->Members());
    }
    std::set<uint32_t> silent;
    {
        // Tell takes m_telling once more, so one thread must be able to hold it twice. Held around
        // both changes of m_ending, it keeps every other Tell out while TakeEnd may remove the
        // group that is served at this port.
        platform::Guard telling(m_telling);
        m_ending = port;
        silent = TellEnd(port, hosts);
        m_ending = 0;
    }
    m_groups.RemoveGroup(port);  // where the network did not bring the word back
    m_computer.ended.Add(port, silent, EndedGroups::Was);
}

// Who has still to hear of an earlier end hears of this one with all others, and is not waited for: there may be many
// groups.
std::set<uint32_t> CGsControlChannel::TellEnd(uint16_t port, std::set<uint32_t> hosts) {
    hosts.erase(kNoHost);
    std::set<uint32_t> silent;
    for (const auto& [host, ended] : m_computer.ended.All())
        if (hosts.erase(host)) silent.insert(host);
    // This computer is told like the rest, and TakeEnd removes its group when the word comes back.
    // It also keeps the payloads from being empty, when Tell would send nothing at all, not even
    // the broadcast.
    hosts.insert(m_computer.network.OwnHost());
    platform::ByteWriter payload;
    payload.Write(port);
    Payloads ends;
    for (uint32_t host : hosts) ends.emplace(host, payload.Data());
    silent.merge(Tell(kTerminateGroup, std::move(ends), ToAll));
    return silent;
}

std::set<uint32_t> CGsControlChannel::Tell(ControlCommand command, Payloads payloads, FirstTime firstTime) {
    platform::Guard telling(m_telling);
    for (int time = kTimeToObey; time <= kLongestTimeToObey && !payloads.empty(); time *= 2) {
        {
            platform::Guard guard(m_lock);
            m_told = command;
            m_unanswered.clear();
            // A computer with three invitations owes three answers. If one is missing, all three
            // go out again in the next round, and the count begins at three anew.
            for (const auto& [host, payload] : payloads) ++m_unanswered[host];
            m_obeyed.Reset();
        }
        // One payload goes to everybody here, so with ToAll they all have to be equal, as TellEnd
        // makes them. Later rounds go to those that still owe an answer.
        if (firstTime == ToAll && time == kTimeToObey) {
            SendTo(platform::kBroadcast, command, payloads.begin()->second);
        } else {
            for (const auto& [host, payload] : payloads) SendTo(host, command, payload);
        }
        // 0 is StopEvent: the service is ending, and nobody is called silent for answers that were
        // not awaited.
        if (platform::WaitAny({&StopEvent(), &m_obeyed}, time) == 0) return {};
        platform::Guard guard(m_lock);
        FindComputers();
        std::erase_if(payloads, [this](const auto& told) {
            return !m_unanswered.contains(m_computer.network.ComputerAt(told.first));
        });
    }
    std::set<uint32_t> silent;
    for (const auto& [host, payload] : payloads) silent.insert(host);
    return silent;
}

// ---- Who does not take part as it should

// Who may still be in a former group of that port leaves that first, or its signs there would be in this one, too.
void CGsControlChannel::Invite(CGsGroup& group, const std::set<uint32_t>& hosts) {
    for (const auto& [host, port] : m_computer.ended.All())
        if (port == group.GetPort() && hosts.contains(host)) SendAway(port, {host});
    // Nothing is waited for here. Answers reach TakeResponse, which makes the sender a member even
    // when no Tell is under way.
    for (const auto& [host, payload] : InvitationsTo(group, hosts)) SendTo(host, kJoinGroup, payload);
}

void CGsControlChannel::SendAway(uint16_t port, const std::set<uint32_t>& hosts) {
    platform::ByteWriter payload;
    payload.Write(port);
    for (uint32_t host : hosts) SendTo(host, kTerminateGroup, payload.Data());
}

// Whoever is under way to some address may have turned out to be known by another one. Under the lock.
void CGsControlChannel::FindComputers() {
    // The map is emptied first and filled anew, so the counts of two addresses that belong to one
    // computer add up: 2 and 1 become 3.
    for (const auto& [host, times] : std::exchange(m_unanswered, {}))
        m_unanswered[m_computer.network.ComputerAt(host)] += times;
}

void CGsControlChannel::RemindOfEnds() {
    for (const auto& [host, port] : m_computer.ended.All()) SendAway(port, {host});
}

void CGsControlChannel::Announce() {
    // Servers that hear it invite the signs of this computer, see TellPorts. Their lists of ports
    // are dropped in TakeAnswer unless an Ask is running.
    SendTo(platform::kBroadcast, kQueryPort, {});
}

// ---- Questions to all computers

std::vector<CGsControlChannel::Answer> CGsControlChannel::Ask(ControlCommand command, std::string_view payload,
                                                              int quiet) {
    platform::Guard asking(m_asking);
    {
        platform::Guard guard(m_lock);
        m_answers.emplace();
    }
    for (int i = 0; i < kQuestions; ++i) {
        SendTo(platform::kBroadcast, command, payload);
        StopEvent().Wait(kPauseOfQuestion);
    }
    const int64_t end = platform::Ticks() + kLongestAsking * platform::kTicksPerMillisecond;
    // Each new answer begins the quiet time again, so with kQuietOfSigns the end comes 3 s after
    // the last one. Once 30 s are over no further wait begins, though the last one may still run
    // out.
    while (platform::WaitAny({&StopEvent(), &m_answered}, quiet) == 1 && platform::Ticks() < end) {
    }
    platform::Guard guard(m_lock);
    std::vector<Answer> answers;
    for (Answer& answer : *m_answers) {  // some may have turned out to be of one computer
        answer.first = m_computer.network.ComputerAt(answer.first);
        if (std::ranges::find(answers, answer) == answers.end()) answers.push_back(std::move(answer));
    }
    m_answers.reset();
    return answers;
}

void CGsControlChannel::TakeAnswer(uint32_t sender, std::string_view text) {
    platform::Guard guard(m_lock);
    Answer answer(sender, text);
    if (!m_answers || m_answers->size() >= kMostAnswers) return;
    // The question goes out three times, and a repeated answer must not begin the quiet time
    // again.
    if (std::ranges::find(*m_answers, answer) != m_answers->end()) return;
    m_answers->push_back(std::move(answer));
    m_answered.Set();
}

void CGsControlChannel::AskForPorts() {
    Show("Control : Waiting for list of used ports...");
    std::set<uint16_t> used;
    for (const auto& [host, ports] : Ask(kQueryPort, {}, kQuietOfPorts))
        for (platform::ByteReader from(ports); from.Left() >= sizeof(uint16_t);) used.insert(from.Read<uint16_t>());
    Show("Control : Port list complete.              ");
    platform::Guard guard(m_lock);
    m_usedPorts = std::move(used);
}

// Each group of each server begins to look at a port of its own. Servers can't hear from behind a router which ones
// others have taken. And after a power failure members may still be in former groups of this one, at their ports.
uint16_t CGsControlChannel::FindFreePort(int32_t group) {
    constexpr uint32_t kPorts = kLastPort - kFirstPort + 1;
    platform::Guard guard(m_lock);
    std::set<uint16_t> used = m_usedPorts;
    used.insert(GetPort());
    for (const auto& [host, port] : m_computer.ended.All()) used.insert(port);
    // With 2999 from the name and group 5, i begins at 3004, and 3004 % 3000 leads to port 7004.
    // The loop then tries each of the 3000 ports once, going round at the end.
    const size_t own = std::hash<std::string>()(m_computer.network.HostName()) % kPorts + static_cast<uint32_t>(group);
    for (size_t i = own; i < own + kPorts; ++i) {
        const auto port = static_cast<uint16_t>(kFirstPort + i % kPorts);
        if (!used.contains(port) && !m_groups.FindGroupByPort(port)) return port;
    }
    return 0;
}

std::string CGsControlChannel::EnumSigns(uint32_t rows, uint32_t columns, uint32_t color, size_t room) {
    Show("Control : Waiting for list of signs...");
    platform::ByteWriter payload;
    for (uint32_t number : {rows, columns, color}) payload.Write(number);
    std::string lines;
    for (const auto& [host, computer] : Ask(kQueryMachine, payload.Data(), kQuietOfSigns)) {
        std::string line = HostText(m_computer.network.AddressOf(host)) + "\t" + computer;
        std::ranges::replace(line, '\n', ' ');
        // With 60 bytes in lines and a room of 100, a line of 38 still fits and one of 39 does
        // not, as the line break and one spare byte count, too. A line that is too long is left
        // out, but shorter ones after it may still get in.
        if (lines.size() + line.size() + 1 < room) lines.append(lines.empty() ? "" : "\n").append(line);
    }
    Show("Control : Sign list complete.         ");
    return lines;
}

// ---- What others ask

void CGsControlChannel::Do(const CGsFramePacket& frame, const IncomingMessage& message) {
    platform::ByteReader payload(frame.payload);
    const uint32_t sender = message.sender;
    // Cases that return see to their own log entry and answer, if any. The others end in a log
    // entry and a plain success. A response is not answered, or two computers would answer each
    // other without end.
    switch (frame.command) {
        case kJoinGroup:
            return TakeInvitation(sender, payload);
        case kTerminateGroup:
            return TakeEnd(sender, payload);
        case kQueryPort:
            TellPorts(sender);
            break;
        case kPortList:
        case kMachineInfo:
            TakeAnswer(sender, frame.payload);
            break;
        case kQueryMachine:
            TellSigns(sender, payload);
            break;
        case kControlResponse:
            return TakeResponse(sender, payload);
        default:
            return;
    }
    LogCommand(frame.command, sender);
    Respond(sender, frame.command, 0, LX_GROUP_SUCCESS);
}

void CGsControlChannel::Respond(uint32_t host, uint8_t command, uint32_t number, uint32_t status) {
    platform::ByteWriter payload;
    payload.Write(command);
    payload.Write(number);
    payload.Write(status);
    WriteTexts(payload, {m_computer.network.HostName()});
    SendTo(host, kControlResponse, payload.Data());
}

// A group that this computer serves is nobody else's, whatever ports others have agreed on. A server that misses the
// answers of a member invites it again.
void CGsControlChannel::TakeInvitation(uint32_t sender, platform::ByteReader& payload) {
    const auto port = payload.Read<uint16_t>();
    const std::vector<std::string> texts = ReadTexts(payload, 1 + kMostInvited);
    if (!payload.Ok()) return;
    const GroupPointer known = m_groups.FindGroupByPort(port);
    if (known && known->Server() == sender && known->HasSign(texts[1]))
        return Respond(sender, kJoinGroup, port, LX_GROUP_SUCCESS);

    const bool isOwn = sender == m_computer.network.OwnHost();
    const bool isServed = known && known->IsServer();
    uint32_t multicast = 0;
    // Own and served must agree: this computer's own invitation counts only while it serves the
    // group, and another's only where it does not. AddGroup comes last, so no group is added
    // unless all else holds.
    const bool isJoined = isOwn == isServed && port != GetPort() && platform::ParseHost(texts[0], multicast) &&
                          IsMulticast(multicast) &&
                          m_groups.AddGroup(isOwn ? LX_GROUP_SERVER_AND_CLIENT : LX_GROUP_CLIENT, port, texts[1],
                                            {.server = sender, .multicast = multicast});
    if (const auto group = m_groups.FindGroupByPort(port); group && isJoined) {
        for (size_t i = 2; i < texts.size(); ++i) group->AddSign(texts[i]);
        group->AddMember(sender);
    }
    LogCommand(kJoinGroup, sender, port);
    Respond(sender, kJoinGroup, port, isJoined ? LX_GROUP_SUCCESS : LX_GROUP_PORT_NOT_OPENED);
}

// Only its server ends a group, and one that this computer serves is stopped here.
void CGsControlChannel::TakeEnd(uint32_t sender, platform::ByteReader& payload) {
    const auto port = payload.Read<uint16_t>();
    if (!payload.Ok()) return;
    const GroupPointer group = m_groups.FindGroupByPort(port);
    // m_ending is this port only while End tells of it. At other times a word of the end, such as
    // RemindOfEnds sends for a former group, leaves a group that is served here alone.
    const bool mayEnd = group && group->Server() == sender && (!group->IsServer() || port == m_ending);
    if (mayEnd) StopEvent().Wait(kPauseBeforeEnd);
    const bool isRemoved = mayEnd && m_groups.RemoveGroup(port);
    LogCommand(kTerminateGroup, sender, port);
    // That there is no such group is an answer, too: TakeResponse strikes the open end off
    // whatever the status.
    Respond(sender, kTerminateGroup, port, isRemoved ? LX_GROUP_SUCCESS : LX_GROUP_NOT_CONNECTED);
}

void CGsControlChannel::TellPorts(uint32_t sender) {
    platform::ByteWriter ports;
    for (uint16_t port : m_groups.GetServedPorts()) ports.Write(port);
    if (!ports.Data().empty()) SendTo(sender, kPortList, ports.Data());
    for (const GroupPointer& group : m_groups.GetServedGroups()) {  // it may have just started
        group->AwaitMember(sender);
        Invite(*group, {sender});
    }
}

void CGsControlChannel::TellSigns(uint32_t sender, platform::ByteReader& payload) {
    // Each of these is a declaration of its own, so the reads run from left to right, in the order
    // in which EnumSigns writes.
    const auto rows = payload.Read<int32_t>(), columns = payload.Read<int32_t>(), color = payload.Read<int32_t>();
    std::vector<std::string> signs;
    m_service.GetSignList(".", signs);
    std::string text = m_computer.network.HostName() + "\t";
    for (const std::string& sign : signs) {
        SignSetup setup;
        if (!m_service.GetSignConfig(".", sign, setup)) continue;
        if (setup.rows != rows || setup.columns != columns || setup.color != color) continue;
        // The tab after the computer's name serves the first sign, so A and B give name, tab, A,
        // tab, B. If no sign matches, name and tab are sent all the same.
        if (!text.ends_with('\t')) text += '\t';
        text += sign;
    }
    SendTo(sender, kMachineInfo, text);
}

void CGsControlChannel::TakeResponse(uint32_t sender, platform::ByteReader& payload) {
    const auto command = payload.Read<uint8_t>();
    const auto number = payload.Read<uint32_t>();
    const auto status = payload.Read<uint32_t>();
    const std::vector<std::string> texts = ReadTexts(payload, 1);
    if (!payload.Ok()) return;
    const auto group = m_groups.FindServedGroupByPort(static_cast<uint16_t>(number));
    const bool isComing = command == kJoinGroup && status == LX_GROUP_SUCCESS && group && group->HasSignsAt(sender);
    bool isNews = isComing && group->AddMember(sender);
    {
        platform::Guard guard(m_lock);
        FindComputers();
        // An answer to another command than the one Tell is waiting on takes nothing off the
        // count.
        const auto unanswered = command == m_told ? m_unanswered.find(sender) : m_unanswered.end();
        if (unanswered != m_unanswered.end()) {
            isNews = true;
            if (--unanswered->second == 0) m_unanswered.erase(unanswered);
        }
        if (m_unanswered.empty()) m_obeyed.Set();
    }
    // Whoever has joined the present group at the port, or has answered the end in any way, need
    // not be told of the former end again.
    if (isComing || command == kTerminateGroup) m_computer.ended.Remove(sender, static_cast<uint16_t>(number));
    // What is asked again and again, or of everybody to be sure, is told only where it changed something.
    if (command == kTerminateGroup) isNews = status == LX_GROUP_SUCCESS || m_ending;
    if (!isNews && (command == kJoinGroup || command == kTerminateGroup)) return;
    m_computer.log.AppendGroupLog(GroupLog::ControlAnswer,
                                  {ControlCommandName(command), std::to_string(number), std::to_string(status),
                                   StatusText(status), texts[0], HostText(sender)});
}

}  // namespace groupservice
