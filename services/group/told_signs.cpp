#include "services/group/told_signs.h"

#include <algorithm>
#include <iterator>

#include "common/sign_groups.h"
#include "platform/base/text.h"
#include "platform/time/clock.h"
#include "services/group/command_effects.h"

namespace groupservice {

namespace {

// The network gives a computer up sooner, and whoever waits for its sign service.
constexpr int64_t kTimeToAnswer = 12 * platform::kTicksPerSecond;
constexpr size_t kMostAwaited = 100;

}  // namespace

void ToldSigns::FindComputers() {
    for (Sign& sign : m_signs) sign.sign.host = m_network.ComputerAt(sign.sign.host);
}

ToldSigns::Sign* ToldSigns::Find(uint32_t host, std::string_view sign) {
    const auto found = std::ranges::find_if(m_signs, [&](const Sign& known) {
        return known.sign.host == host && platform::EqualNoCase(known.sign.name, sign);
    });
    return found == m_signs.end() ? nullptr : &*found;
}

void ToldSigns::Await(Sign& sign, const Command& command) {
    const CGsFramePacket frame = command.Frame();
    sign.awaited.push_back({command.place, command.group, frame.command, HasEnd(frame), command.told});
    if (sign.awaited.size() > kMostAwaited) sign.awaited.pop_front();
}

uint16_t ToldSigns::Tell(int32_t group, const std::vector<GroupSign>& signs, const CGsFramePacket& frame) {
    platform::Guard guard(m_lock);
    FindComputers();
    const Command command{.place = ++m_count, .group = group, .message = frame.Write(), .told = platform::Ticks()};
    for (const GroupSign& to : signs) {
        Sign* sign = Find(to.host, to.name);
        if (!sign) sign = &m_signs.emplace_back(to);
        std::erase_if(sign->commands, [&](const Command& older) { return LeavesNothingOf(frame, older.Frame()); });
        sign->commands.push_back(command);
        Await(*sign, command);
    }
    return m_messageCount++;
}

void ToldSigns::TakeAnswer(int32_t group, uint32_t host, std::string_view name, uint8_t command, uint32_t status) {
    platform::Guard guard(m_lock);
    Sign* const sign = Find(host, name);
    if (!sign) return;
    std::erase_if(sign->awaited, [now = platform::Ticks()](const Answer& each) {
        return !each.isSecond && now - each.told > kTimeToAnswer;  // the command was lost
    });

    const bool isFirst = status == LX_GROUP_NO_SIGN_SERVICE;
    const auto answer = std::ranges::find_if(sign->awaited, [&](const Answer& each) {
        return each.group == group && each.command == command && !(isFirst && each.isSecond);
    });
    if (answer == sign->awaited.end()) return;
    const bool isPostponed = isFirst && !answer->hasEnd;
    const auto answered = std::ranges::find(sign->commands, answer->place, &Command::place);
    if (answered != sign->commands.end()) {
        answered->state = isPostponed ? Command::Postponed : Command::Done;
        if (status == LX_GROUP_SUCCESS && command == kPlaySequence)
            sign->commands.erase(std::remove_if(sign->commands.begin(), answered,
                                                [](const Command& older) { return IsEmptying(older.Frame()); }),
                                 answered);
    }
    if (isPostponed)
        answer->isSecond = true;
    else
        sign->awaited.erase(answer);
}

std::vector<ToldSigns::Message> ToldSigns::TellAgain(const Members& members) {
    platform::Guard guard(m_lock);
    FindComputers();
    const int64_t now = platform::Ticks();
    const auto isMissed = [&](const Command& command, int64_t joined) {
        const bool mayBeLost = command.state == Command::Told || joined > command.told;
        return command.state != Command::Done && mayBeLost && now - command.told >= kTimeToAnswer;
    };
    struct Told {
        std::vector<std::pair<Sign*, Command*>> commands = {};  // the same one, to each sign of its group there
        bool isMissed = false;
    };
    std::map<std::pair<uint32_t, int64_t>, Told> all;  // by computer and place
    for (Sign& sign : m_signs)
        for (Command& command : sign.commands) {
            const auto member = members.find({command.group, sign.sign.host});
            if (member == members.end()) continue;
            Told& told = all[{sign.sign.host, command.place}];
            told.commands.emplace_back(&sign, &command);
            told.isMissed |= isMissed(command, member->second);
        }

    std::vector<Message> messages;
    for (const auto& [to, told] : all) {
        const Command& first = *told.commands[0].second;
        const CGsFramePacket frame = first.Frame();
        const bool isUndone = std::ranges::any_of(messages, [&, host = to.first](const Message& late) {
            return late.host == host && MayUndo(*CGsFramePacket::Read(late.bytes), frame);
        });
        if (!told.isMissed && !isUndone) continue;
        if (HasEnd(frame)) {
            for (const auto& [sign, command] : told.commands) command->state = Command::Done;
            continue;
        }
        messages.push_back({first.group, to.first, first.message, m_messageCount++});
        ++m_count;
        for (const auto& [sign, command] : told.commands) {
            command->place = m_count;
            command->told = now;
            command->state = Command::ToldAgain;
            Await(*sign, *command);
        }
    }
    return messages;
}

void ToldSigns::EndGroup(int32_t group) {
    platform::Guard guard(m_lock);
    for (Sign& sign : m_signs) {
        std::erase_if(sign.commands, [group](const Command& command) { return command.group == group; });
        std::erase_if(sign.awaited, [group](const Answer& answer) { return answer.group == group; });
    }
    std::erase_if(m_signs, [](const Sign& sign) { return sign.commands.empty(); });
}

}  // namespace groupservice
