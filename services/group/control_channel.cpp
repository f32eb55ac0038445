#include "services/group/control_channel.h"

#include <algorithm>
#include <array>
#include <set>

#include "common/record_text.h"
#include "common/sign_groups.h"
#include "platform/base/text.h"
#include "platform/service/console.h"
#include "services/group/group_computer.h"
#include "services/group/group_manager.h"

namespace groupservice {

namespace {

constexpr uint32_t kSuccess = 0, kNotConnected = 4, kPortNotOpened = 6;  // of kGroupStatusTexts

constexpr uint16_t kFirstPort = 7000;
constexpr uint16_t kLastPort = 9999;
constexpr int kConsoleRow = 2;

// Milliseconds
constexpr int kQuiet = 3000;  // after the last answer
constexpr int kLongestAsking = 30'000;
constexpr int kPauseOfQuestion = 50;  // until it is repeated
constexpr int kTimeToObey = 200;      // the first time, then twice as long each time
constexpr int kLongestTimeToObey = 800;
constexpr int kPauseBeforeEnd = 100;  // for what is still on its way

constexpr int kQuestions = 3;  // one may be lost
constexpr size_t kMostAnswers = 10'000;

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

CGsControlChannel::~CGsControlChannel() {
    Stop();
}

void CGsControlChannel::LogCommand(uint8_t command, uint32_t sender, int port) {
    std::string text = std::string(ControlCommandName(command)) + "  received from address " + HostText(sender);
    if (port >= 0) text += "  for port " + std::to_string(port);
    m_computer.log.AppendGroupLog(0, {text});
    Show(kConsoleTexts[command]);
}

// ---- Groups of this computer

bool CGsControlChannel::StartGroup(int32_t group) {
    platform::Guard guard(m_starting);
    if (m_groups.IsGroupConnected(group)) return true;
    const uint32_t search = m_groups.FindMemberOpen(group);
    if (search == 0) return false;

    const uint16_t port = FindFreePort();
    const std::string multicast = HostText(m_computer.multicast);
    const bool isStarted = port != 0 && m_groups.AddGroup(LX_GROUP_SERVER, port, {}, m_computer.multicast, group);
    Payloads invitations;
    for (tag_LX_GRP_MEMBER_DATA member; isStarted && m_groups.FindNextSignMember(search, member);) {
        const std::string_view sign = FieldText(member.name), address = FieldText(member.address);
        uint32_t host = 0;
        if (!platform::ParseHost(address, host) || !IsOneHost(host)) {
            m_computer.log.AppendGroupLog(
                1, {std::to_string(group), platform::Format("Invalid address \"%s\" of sign \"%s\"",
                                                            std::string(address).c_str(), std::string(sign).c_str())});
            continue;
        }
        platform::ByteWriter payload;
        payload.Write(port);
        WriteTexts(payload, {multicast, sign});
        invitations.emplace(host, payload.Data());
    }
    m_groups.FindMemberClose(search);
    Tell(kJoinGroup, std::move(invitations));
    return m_groups.IsGroupConnected(group);
}

void CGsControlChannel::StopGroup(uint16_t port) {
    platform::Guard telling(m_telling);
    m_ending = port;
    platform::ByteWriter payload;
    payload.Write(port);
    Payloads ends{{m_computer.network.OwnHost(), payload.Data()}};
    if (const auto group = m_groups.FindGroupByPort(port))
        for (uint32_t host : group->Members())
            if (!ends.contains(host)) ends.emplace(host, payload.Data());
    Tell(kTerminateGroup, std::move(ends), ToAll);
    m_ending = 0;
    m_groups.RemoveGroup(port);  // where the network did not bring the word back
}

void CGsControlChannel::Tell(ControlCommand command, Payloads payloads, FirstTime firstTime) {
    platform::Guard telling(m_telling);
    for (int time = kTimeToObey; time <= kLongestTimeToObey && !payloads.empty(); time *= 2) {
        {
            platform::Guard guard(m_lock);
            m_told = command;
            m_unanswered.clear();
            for (const auto& [host, payload] : payloads) ++m_unanswered[host];
            m_obeyed.Reset();
        }
        if (firstTime == ToAll && time == kTimeToObey) {
            SendTo(platform::kBroadcast, command, payloads.begin()->second);
        } else {
            for (const auto& [host, payload] : payloads) SendTo(host, command, payload);
        }
        if (platform::WaitAny({&StopEvent(), &m_obeyed}, time) == 0) return;
        platform::Guard guard(m_lock);
        std::erase_if(payloads, [this](const auto& told) { return !m_unanswered.contains(told.first); });
    }
}

// ---- Questions to all computers

std::vector<std::string> CGsControlChannel::Ask(ControlCommand command, std::string_view payload) {
    platform::Guard asking(m_asking);
    {
        platform::Guard guard(m_lock);
        m_answers = {.areAwaited = true, .texts = {}};
    }
    for (int i = 0; i < kQuestions; ++i) {
        SendTo(platform::kBroadcast, command, payload);
        StopEvent().Wait(kPauseOfQuestion);
    }
    const int64_t end = platform::Ticks() + kLongestAsking * platform::kTicksPerMillisecond;
    while (platform::WaitAny({&StopEvent(), &m_answered}, kQuiet) == 1 && platform::Ticks() < end) {
    }
    platform::Guard guard(m_lock);
    m_answers.areAwaited = false;
    return std::move(m_answers.texts);
}

void CGsControlChannel::TakeAnswer(std::string text) {
    platform::Guard guard(m_lock);
    if (!m_answers.areAwaited || m_answers.texts.size() >= kMostAnswers) return;
    if (std::ranges::find(m_answers.texts, text) != m_answers.texts.end()) return;
    m_answers.texts.push_back(std::move(text));
    m_answered.Set();
}

uint16_t CGsControlChannel::FindFreePort() {
    Show("Control : Waiting for list of used ports...");
    std::set<uint16_t> used = {GetPort()};
    for (const std::string& ports : Ask(kQueryPort, {}))
        for (platform::ByteReader from(ports); from.Left() >= sizeof(uint16_t);) used.insert(from.Read<uint16_t>());
    Show("Control : Port list complete.              ");
    uint16_t port = kFirstPort;
    while (port <= kLastPort && (used.contains(port) || m_groups.FindGroupByPort(port))) ++port;
    return port <= kLastPort ? port : 0;
}

std::string CGsControlChannel::EnumSigns(uint32_t rows, uint32_t columns, uint32_t color, size_t room) {
    Show("Control : Waiting for list of signs...");
    platform::ByteWriter payload;
    for (uint32_t number : {rows, columns, color}) payload.Write(number);
    std::string lines;
    for (const std::string& line : Ask(kQueryMachine, payload.Data()))
        if (lines.size() + line.size() + 1 < room) lines.append(lines.empty() ? "" : "\n").append(line);
    Show("Control : Sign list complete.         ");
    return lines;
}

// ---- What others ask

void CGsControlChannel::Do(const CGsFramePacket& frame, const IncomingMessage& message) {
    platform::ByteReader payload(frame.payload);
    const uint32_t sender = message.sender;
    switch (frame.command) {
        case kJoinGroup:
            return TakeInvitation(sender, payload);
        case kTerminateGroup:
            return TakeEnd(sender, payload);
        case kQueryPort:
            TellPorts(sender);
            break;
        case kPortList:
            TakeAnswer(std::string(frame.payload));
            break;
        case kQueryMachine:
            TellSigns(sender, payload);
            break;
        case kMachineInfo: {
            std::string text = HostText(sender) + "\t" + std::string(frame.payload);
            std::ranges::replace(text, '\n', ' ');
            TakeAnswer(std::move(text));
            break;
        }
        case kControlResponse:
            return TakeResponse(sender, payload);
        default:
            return;
    }
    LogCommand(frame.command, sender);
    Respond(sender, frame.command, 0, kSuccess);
}

void CGsControlChannel::Respond(uint32_t host, uint8_t command, uint32_t number, uint32_t status) {
    platform::ByteWriter payload;
    payload.Write(command);
    payload.Write(number);
    payload.Write(status);
    WriteTexts(payload, {m_computer.network.HostName()});
    SendTo(host, kControlResponse, payload.Data());
}

// A group that this computer serves is nobody else's, whatever ports others have agreed on.
void CGsControlChannel::TakeInvitation(uint32_t sender, platform::ByteReader& payload) {
    const auto port = payload.Read<uint16_t>();
    const std::vector<std::string> texts = ReadTexts(payload, 2);
    if (!payload.Ok()) return;
    const bool isOwn = sender == m_computer.network.OwnHost();
    uint32_t multicast = 0;
    const bool isJoined = (isOwn || !m_groups.FindServedGroupByPort(port)) && port != GetPort() &&
                          platform::ParseHost(texts[0], multicast) && IsMulticast(multicast) &&
                          m_groups.AddGroup(isOwn ? LX_GROUP_SERVER_AND_CLIENT : LX_GROUP_CLIENT, port, texts[1],
                                            multicast, CGsGroup::kNoId);
    if (const auto group = m_groups.FindGroupByPort(port); group && isJoined) group->AddMember(sender);
    LogCommand(kJoinGroup, sender, port);
    Respond(sender, kJoinGroup, port, isJoined ? kSuccess : kPortNotOpened);
}

// A group that this computer serves is stopped here alone. Busy computers may not have heard of it in time, and have
// taken its port for a group of theirs.
void CGsControlChannel::TakeEnd(uint32_t sender, platform::ByteReader& payload) {
    const auto port = payload.Read<uint16_t>();
    if (!payload.Ok()) return;
    const bool mayEnd = port == m_ending || !m_groups.FindServedGroupByPort(port);
    if (mayEnd) StopEvent().Wait(kPauseBeforeEnd);
    const bool isRemoved = mayEnd && m_groups.RemoveGroup(port);
    LogCommand(kTerminateGroup, sender, port);
    Respond(sender, kTerminateGroup, 0, isRemoved ? kSuccess : kNotConnected);
}

void CGsControlChannel::TellPorts(uint32_t sender) {
    platform::ByteWriter ports;
    for (uint16_t port : m_groups.GetServedPorts()) ports.Write(port);
    if (!ports.Data().empty()) SendTo(sender, kPortList, ports.Data());
}

void CGsControlChannel::TellSigns(uint32_t sender, platform::ByteReader& payload) {
    const auto rows = payload.Read<int32_t>(), columns = payload.Read<int32_t>(), color = payload.Read<int32_t>();
    std::vector<std::string> signs;
    m_service.GetSignList(".", signs);
    std::string text = m_computer.network.HostName() + "\t";
    for (const std::string& sign : signs) {
        SignSetup setup;
        if (!m_service.GetSignConfig(".", sign, setup)) continue;
        if (setup.rows != rows || setup.columns != columns || setup.color != color) continue;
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
    if (command == kJoinGroup && status == kSuccess) {
        if (const auto group = m_groups.FindServedGroupByPort(static_cast<uint16_t>(number))) group->AddMember(sender);
    }
    {
        platform::Guard guard(m_lock);
        const auto unanswered = command == m_told ? m_unanswered.find(sender) : m_unanswered.end();
        if (unanswered != m_unanswered.end() && --unanswered->second == 0) m_unanswered.erase(unanswered);
        if (m_unanswered.empty()) m_obeyed.Set();
    }
    m_computer.log.AppendGroupLog(2, {ControlCommandName(command), std::to_string(number), std::to_string(status),
                                      StatusText(status), texts[0], HostText(sender)});
}

}  // namespace groupservice
