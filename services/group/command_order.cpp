#include "services/group/command_order.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <numeric>
#include <utility>

#include "platform/time/clock.h"
#include "services/group/command_effects.h"
#include "services/group/kept_file.h"

namespace groupservice {

namespace {

// A sequence with an end begins anew when something late has cut it off, unless people have seen too much of it.
constexpr int64_t kTimeOfBegin = platform::kTicksPerSecond;
constexpr int kMostBehind = 1000;  // messages; who counts lower has begun anew
constexpr size_t kMostKept = 100;
constexpr size_t kMostBytesKept = 10'000'000;

}  // namespace

// Commands stand in the order of time, those that a computer asks for in the same moment in that of their numbers.
// Older services tell neither times nor, with short messages, numbers: theirs stand as they come. Only commands that
// have to do with each other are in order: some are told again, and others are not.
//
// Whoever has told this computer something before it restarted tells it something newer now. The clock may say
// otherwise: in many an old computer it stands still while the power is off.
void CommandOrder::Take(const IncomingMessage& message, uint16_t group) {
    const auto isNewer = [&](const Command& other) {
        if (other.isKept && other.sender == message.sender) return false;
        const bool isSameMoment = std::abs(other.asked - message.asked) < kStepOfMoments;
        if (other.sender != message.sender || !isSameMoment) return other.asked > message.asked;
        const int behind = static_cast<int16_t>(other.number - message.number);
        return behind > 0 && behind < kMostBehind;
    };
    const auto isSame = [&](const Command& other) {
        return other.sender == message.sender && other.number == message.number;
    };
    const auto isRelated = [frame = *CGsFramePacket::Read(message.bytes)](const Command& other) {
        return frame.command == other.Frame().command || MayUndo(frame, other.Frame());
    };
    const auto isOlder = [&](const Command& other) { return isRelated(other) && !isNewer(other); };
    const auto older = std::find_if(m_commands.rbegin(), m_commands.rend(), isOlder).base();
    const auto place = std::find_if(older, m_commands.end(), isRelated);
    if (place != m_commands.end() && std::ranges::any_of(m_commands, isSame)) return;
    m_commands.insert(place, {.message = message.bytes,
                              .sender = message.sender,
                              .number = message.number,
                              .group = group,
                              .came = message.came,
                              .asked = message.asked});
    const auto size = [this] {
        return std::accumulate(m_commands.begin(), m_commands.end(), size_t{0},
                               [](size_t sum, const Command& command) { return sum + command.message.size(); });
    };
    while (m_commands.size() > kMostKept || (m_commands.size() > 1 && size() > kMostBytesKept)) m_commands.pop_front();
}

// Doing it after the newer one would be wrong, or in vain.
bool CommandOrder::IsReplaced(Commands::const_iterator at) const {
    const CGsFramePacket frame = at->Frame();
    return std::any_of(std::next(at), m_commands.end(), [&](const Command& newer) {
        return (newer.state != Command::Failed && LeavesNothingOf(newer.Frame(), frame)) ||
               (newer.state == Command::Done && IsEmptying(frame) && HasEnd(newer.Frame()));
    });
}

CommandOrder::Command* CommandOrder::Next(const std::function<bool(const Command& command)>& canBeDone) {
    for (auto at = m_commands.begin(); at != m_commands.end(); ++at)
        if (at->state == Command::Waits && !IsReplaced(at) && canBeDone(*at)) return &*at;
    return nullptr;
}

void CommandOrder::NoteEnd(Command& command, bool isDone) {
    command.state = isDone ? Command::Done : Command::Failed;
    command.isAnswered = true;
    if (!isDone) return;
    const auto isUndone = [&](const Command& newer) {
        const bool isSeen = HasEnd(newer.Frame()) && command.came - newer.came >= kTimeOfBegin;
        return newer.state == Command::Done && !isSeen && MayUndo(command.Frame(), newer.Frame());
    };
    const auto wasTooEarly = [&](const Command& newer) {  // there was no sequence to select a frame of
        return newer.state == Command::Failed && newer.Frame().command == kSelectFrame &&
               command.Frame().command == kPlaySequence;
    };
    const auto hasGivenWay = [&](const Command& newer) {  // to what a schedule showed that ran too long
        const uint8_t late = command.Frame().command;
        return newer.state == Command::Failed && (late == kPlaySchedule || late == kEndSchedule) &&
               IsAboutPlaying(newer.Frame()) && !HasEnd(newer.Frame());
    };
    auto newer = std::ranges::find(m_commands, &command, [](const Command& each) { return &each; });
    while (++newer != m_commands.end()) {
        if (wasTooEarly(*newer)) newer->isAnswered = false;
        if (wasTooEarly(*newer) || isUndone(*newer) || hasGivenWay(*newer)) newer->state = Command::Waits;
    }
}

void CommandOrder::TryAgain(const std::function<bool(const Command& command)>& canBeDone) {
    for (Command& command : m_commands) {
        if (command.state != Command::Failed || HasEnd(command.Frame()) || !canBeDone(command)) continue;
        command.state = Command::Waits;
        command.isAnswered = false;
    }
}

std::vector<CommandOrder::Command> CommandOrder::TakeReplaced() {
    std::vector<Command> replaced;
    for (auto at = m_commands.begin(); at != m_commands.end();) {
        const auto next = std::next(at);
        if (IsReplaced(at)) {
            if (!at->isAnswered) replaced.push_back(std::move(*at));
            m_commands.erase(at);
        }
        at = next;
    }
    return replaced;
}

std::vector<CommandOrder::Command> CommandOrder::Postpone() {
    std::vector<Command> postponed;
    for (Command& command : m_commands) {
        if (command.state != Command::Waits) continue;
        if (!command.isAnswered && !std::exchange(command.isPostponed, true)) postponed.push_back(command);
        if (!HasEnd(command.Frame())) continue;
        command.state = Command::Missed;
        command.isAnswered = true;
    }
    return postponed;
}

void CommandOrder::EndGroup(uint16_t group) {
    m_commands.remove_if(
        [group](const Command& command) { return command.group == group && command.state == Command::Waits; });
}

bool CommandOrder::IsWaiting() const {
    return std::ranges::any_of(m_commands, [](const Command& command) { return command.state == Command::Waits; });
}

void CommandOrder::Write(platform::ByteWriter& to) const {
    const auto isDone = [](const Command& command) { return command.state == Command::Done; };
    to.Write(static_cast<uint32_t>(std::ranges::count_if(m_commands, isDone)));
    for (const Command& command : m_commands) {
        if (!isDone(command)) continue;
        to.Write(command.sender);
        to.Write(command.number);
        WriteMoment(to, command.asked);
        WriteText(to, command.message);
    }
}

bool CommandOrder::Read(platform::ByteReader& from) {
    for (auto left = from.Read<uint32_t>(); from.Ok() && left > 0; --left) {
        Command command{.sender = from.Read<uint32_t>(), .number = from.Read<uint16_t>()};
        command.came = command.asked = ReadMoment(from);
        command.message = ReadText(from);
        command.state = Command::Done;
        command.isAnswered = command.isKept = true;
        if (!from.Ok() || !CGsFramePacket::Read(command.message)) return false;
        m_commands.push_back(std::move(command));
    }
    return from.Ok();
}

}  // namespace groupservice
