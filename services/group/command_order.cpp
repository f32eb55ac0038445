#include "services/group/command_order.h"

#include <algorithm>
#include <iterator>

#include "common/sign_types.h"
#include "platform/base/bytes.h"
#include "platform/time/clock.h"

namespace groupservice {

namespace {

using platform::kTicksPerMillisecond;

// What is lost comes again for so long. Without having been lost, packets overtake each other by little.
constexpr int64_t kTimeOfSender = 30'000 * kTicksPerMillisecond;
constexpr int64_t kTimeOfNetwork = 100 * kTicksPerMillisecond;
constexpr int kMostBehind = 1000;  // messages; who counts lower has begun anew
constexpr size_t kMostKept = 100;

struct LiveData {
    explicit LiveData(std::string_view payload) {
        platform::ByteReader from(payload);
        input = from.Read<uint8_t>();
        start = from.Read<int32_t>();
        length = from.Read<uint32_t>();
        from.Skip(sizeof(uint16_t));
        lengthHere = from.Read<uint32_t>();
    }
    int64_t End() const { return start + int64_t{length}; }

    uint8_t input;
    int32_t start;
    uint32_t length;
    uint32_t lengthHere;  // less when there are more pieces
};

bool AreForOneInput(const CGsFramePacket& one, const CGsFramePacket& other) {
    return one.command == kSendRtd && other.command == kSendRtd &&
           LiveData(one.payload).input == LiveData(other.payload).input;
}

bool IsLevelGiven(const CGsFramePacket& dimming) {
    return platform::ByteReader(dimming.payload).Read<int32_t>() == LX_DIM_MANUAL_LEVEL;
}

// A window that is opened or closed may stay where it is.
bool LeavesNothingOfWindow(const CGsFramePacket& newer, const CGsFramePacket& older) {
    struct Window {
        int32_t number, open, row, column;
        bool IsMoved() const { return row && column; }
    };
    const auto now = platform::ByteReader(newer.payload).Read<Window>();
    const auto before = platform::ByteReader(older.payload).Read<Window>();
    return now.number == before.number && (now.IsMoved() || !before.IsMoved());
}

bool LeavesNothingOf(const CGsFramePacket& newer, const CGsFramePacket& older) {
    const auto isOlder = [&](std::initializer_list<GroupCommand> commands) {
        return std::ranges::find(commands, older.command) != commands.end();
    };
    switch (newer.command) {
        case kPlaySequence:
            return isOlder({kPlaySequence, kSelectFrame});
        case kBlankSign:
            return isOlder({kPlaySequence, kSelectFrame, kStopSequence, kBlankSign});
        case kEndSchedule:
            return isOlder({kPlaySequence, kSelectFrame, kStopSequence, kBlankSign, kPlaySchedule, kEndSchedule});
        case kDimSign:
            return isOlder({kDimSign}) && IsLevelGiven(newer) == IsLevelGiven(older);
        case kSetWindow:
            return isOlder({kSetWindow}) && LeavesNothingOfWindow(newer, older);
        case kSendRtd:
            return AreForOneInput(newer, older) && LiveData(newer.payload).start <= LiveData(older.payload).start &&
                   LiveData(newer.payload).End() >= LiveData(older.payload).End();
        case kPlaySchedule:
            return false;  // what the older one has begun plays until something is due
        default:
            return newer.command == older.command;
    }
}

// Clocks go on by themselves, and live data stands apart from what plays.
bool MayUndo(const CGsFramePacket& late, const CGsFramePacket& newer) {
    if (late.command == kSetSystemTime || newer.command == kSetSystemTime) return false;
    return late.command == kSendRtd || newer.command == kSendRtd ? AreForOneInput(late, newer) : true;
}

}  // namespace

bool CommandOrder::Command::IsNewerThan(const Command& other) const {
    return static_cast<int16_t>(number - other.number) > 0;
}

CGsFramePacket CommandOrder::FrameOf(const Command& command) {
    return *CGsFramePacket::Read(command.message);
}

bool CommandOrder::IsFor(const CGsFramePacket& frame) {
    if (frame.command != kSendRtd) return frame.command < kSendRtd || frame.command == kSetSystemTime;
    const LiveData data(frame.payload);
    return data.lengthHere == data.length;
}

// Older services number their long messages only: then the number says nothing, and no command counts as late.
bool CommandOrder::IsLate(const IncomingMessage& message) const {
    const int behind = static_cast<int16_t>(m_newest - message.number);
    const int64_t time = message.isRepeated ? kTimeOfSender : kTimeOfNetwork;
    return !m_commands.empty() && behind > 0 && behind < kMostBehind && message.came - m_came < time;
}

void CommandOrder::ForgetUndone() {
    if (m_commands.empty()) return;
    if (!m_commands[m_last].hasFailed) {
        const CGsFramePacket last = FrameOf(m_commands[m_last]);
        const auto end = m_commands.begin() + static_cast<ptrdiff_t>(m_last);
        const auto undone = std::remove_if(
            m_commands.begin(), end, [&](const Command& before) { return LeavesNothingOf(last, FrameOf(before)); });
        m_last = static_cast<size_t>(undone - m_commands.begin());
        m_commands.erase(undone, end);
    }
    if (m_commands.size() < kMostKept || m_last == 0) return;
    m_commands.pop_front();
    --m_last;
}

std::vector<std::string> CommandOrder::Take(const IncomingMessage& message) {
    if (message.sender != m_sender) *this = {};
    m_sender = message.sender;
    ForgetUndone();
    Command command{message.bytes, message.number};
    const CGsFramePacket frame = FrameOf(command);
    std::vector<std::string> commands = {message.bytes};
    auto place = m_commands.end();
    if (IsLate(message)) {
        place = std::ranges::find_if(m_commands, [&](const Command& other) { return other.IsNewerThan(command); });
        if (place != m_commands.begin() && std::prev(place)->number == command.number) return {};  // it came before
        for (auto newer = place; newer != m_commands.end(); ++newer) {
            if (!newer->hasFailed && LeavesNothingOf(FrameOf(*newer), frame)) return {};
            if (MayUndo(frame, FrameOf(*newer))) commands.push_back(newer->message);
        }
    } else {
        if (!m_commands.empty() && m_commands.back().IsNewerThan(command)) m_commands.clear();  // it counts anew
        place = m_commands.end();
        m_newest = message.number;
        m_came = message.came;
    }
    place = m_commands.insert(place, std::move(command));
    m_last = static_cast<size_t>(place - m_commands.begin());
    return commands;
}

std::vector<std::string> CommandOrder::WhatIsLeft() {
    ForgetUndone();
    std::vector<std::string> messages;
    for (const Command& command : m_commands) messages.push_back(command.message);
    return messages;
}

void CommandOrder::NoteFailure() {
    m_commands[m_last].hasFailed = true;
}

}  // namespace groupservice
