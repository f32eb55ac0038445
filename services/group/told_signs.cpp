/*
 * Keeps for each sign the commands that still count and the answers still awaited. Tell adds a
 * command to both lists, TakeAnswer works out which awaited answer has come and marks its command,
 * and TellAgain gathers what members missed, for the caller to send. A command has one place for
 * all signs it went to, and places rise with each Tell, which gives the order. KeepIn reads
 * commands back after a restart, and Save writes them while anything is undone. The lists are
 * shared under one lock.
 */
#include "services/group/told_signs.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "common/sign_groups.h"
#include "platform/base/text.h"
#include "platform/time/clock.h"
#include "services/group/command_effects.h"

namespace groupservice {

namespace {

// The network gives a computer up sooner, and whoever waits for its sign service.
constexpr int64_t kTimeToAnswer = 12 * platform::kTicksPerSecond;
// For each sign. Some answers never come, so the oldest gives way to the newest.
constexpr size_t kMostAwaited = 100;
constexpr int64_t kStepOfAnswers = platform::kTicksPerSecond / 2;  // as packets tell them, there and back

// Nobody expects an older order to be carried out because a computer is switched on.
constexpr int64_t kTimeToOutlastRestart = 24 * 3600 * platform::kTicksPerSecond;

}  // namespace

// Signs are found by host, so their hosts have to be brought up to date before new ones are
// compared with them.
void ToldSigns::FindComputers() {
    for (Sign& sign : m_signs) sign.sign.host = m_network.ComputerAt(sign.sign.host);
}

ToldSigns::Sign* ToldSigns::Find(uint32_t host, std::string_view sign) {
    const auto found = std::ranges::find_if(m_signs, [&](const Sign& known) {
        return known.sign.host == host && platform::EqualNoCase(known.sign.name, sign);
    });
    return found == m_signs.end() ? nullptr : &*found;
}

// Copies the command's `told`, by which TakeAnswer recognises it later, so that moment must be set
// before.
void ToldSigns::Await(Sign& sign, const Command& command) {
    const CGsFramePacket frame = command.Frame();
    sign.awaited.push_back({command.place, command.group, frame.command, HasEnd(frame), command.asked, command.told});
    if (sign.awaited.size() > kMostAwaited) sign.awaited.pop_front();
}

uint16_t ToldSigns::Tell(int32_t group, const std::vector<GroupSign>& signs, const CGsFramePacket& frame) {
    platform::Guard guard(m_lock);
    FindComputers();
    const Command command{.place = ++m_count,
                          .group = group,
                          .message = frame.Write(),
                          .asked = platform::Ticks(),
                          .told = platform::Ticks()};
    for (const GroupSign& to : signs) {
        Sign* sign = Find(to.host, to.name);
        if (!sign) sign = &m_signs.emplace_back(to);
        // Goes by what the commands do and not by their group, so a command of one group can
        // remove that of another.
        std::erase_if(sign->commands, [&](const Command& older) { return LeavesNothingOf(frame, older.Frame()); });
        sign->commands.push_back(command);
        Await(*sign, command);
    }
    m_file.Change();
    // Taken under the lock, so that of two calls the one with the later place gets the later
    // number, too. It wraps from 65535 to 0.
    return m_messageCount++;
}

void ToldSigns::TakeAnswer(int32_t group, uint32_t host, std::string_view name, uint8_t command, uint32_t status,
                           int64_t asked) {
    platform::Guard guard(m_lock);
    Sign* const sign = Find(host, name);
    if (!sign) return;
    // Such an answer may be followed by a second one, when the sign has done the command. It
    // therefore never matches an entry that is postponed already.
    const bool isForLater = status == LX_GROUP_NO_SIGN_SERVICE;
    const auto find = [&](const auto& isIt) {
        return std::ranges::find_if(sign->awaited, [&](const Answer& each) {
            // With an answer to what was asked at 10.0 s, an entry of 10.4 s still fits, but one
            // of 10.5 s is a later command.
            const bool isAskedLater = each.asked >= asked + kStepOfAnswers;  // than what the answer is to
            return each.group == group && each.command == command && !isAskedLater &&
                   !(isForLater && each.isPostponed) && isIt(each);
        });
    };
    const auto isOfMoment = [=](const Answer& each) { return std::abs(each.asked - asked) < kStepOfAnswers; };
    const auto isExpected = [now = platform::Ticks()](const Answer& each) {  // otherwise the command may be lost
        return each.isPostponed || now - each.told <= kTimeToAnswer;
    };
    // From the surest match to the vaguest: the right moment and still expected, then the right
    // moment though overdue, then any earlier one still expected. Within each, the oldest entry
    // wins.
    auto answer = find([&](const Answer& each) { return isOfMoment(each) && isExpected(each); });
    if (answer == sign->awaited.end()) answer = find(isOfMoment);
    if (answer == sign->awaited.end()) answer = find(isExpected);
    if (answer == sign->awaited.end()) return;
    m_file.Change();
    // What ends by itself is not worth doing later, so it counts as done even though the sign
    // could not do it.
    const bool isPostponed = isForLater && !answer->hasEnd;
    // May find nothing, when a later command has replaced this one or it was told again since.
    // Then only the awaited answer is settled. Any status but a postponing one makes the command
    // Done, so a failure is not told again.
    const auto answered = std::ranges::find_if(sign->commands, [&](const Command& command) {
        return command.place == answer->place && command.told == answer->told;  // it may have been told again
    });
    if (answered != sign->commands.end()) {
        answered->state = isPostponed ? Command::Postponed : Command::Done;
        // With a sequence playing, older commands that only emptied the sign no longer matter. The
        // erasure makes `answered` invalid, so its state is set before; `answer` is in another
        // list and stays valid.
        if (status == LX_GROUP_SUCCESS && command == kPlaySequence)
            sign->commands.erase(std::remove_if(sign->commands.begin(), answered,
                                                [](const Command& older) { return IsEmptying(older.Frame()); }),
                                 answered);
    }
    if (isPostponed)
        answer->isPostponed = true;
    else
        sign->awaited.erase(answer);
}

// Commands that are done count as well, since they stay in the list until something replaces them.
bool ToldSigns::Counts(int32_t group, const GroupSign& to, uint8_t command) {
    platform::Guard guard(m_lock);
    const Sign* const sign = Find(to.host, to.name);
    return sign && std::ranges::any_of(sign->commands, [&](const Command& known) {
               return known.group == group && known.Frame().command == command;
           });
}

std::vector<ToldSigns::Message> ToldSigns::TellAgain(const Members& members) {
    platform::Guard guard(m_lock);
    FindComputers();
    const int64_t now = platform::Ticks();
    const auto isMissed = [&](const Command& command, int64_t joined) {
        // Something told at 100 s without an answer is missed from 112 s on. Once told again, or
        // postponed, it is missed only if the computer has joined since, and again not before 12 s
        // have passed.
        const bool mayBeLost = command.state == Command::Told || joined > command.told;
        return command.state != Command::Done && mayBeLost && now - command.told >= kTimeToAnswer;
    };
    struct Told {
        std::vector<std::pair<Sign*, Command*>> commands = {};  // the same one, to each sign of its group there
        bool isMissed = false;
    };
    // Sorted by computer and then by place, so the loop below meets each computer's commands in
    // the order in which they were told. The pointers hold because no list of signs or commands
    // changes size until the end.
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
        // If place 5 was missed and place 6 done, sending 5 now may undo 6, so 6 follows it once
        // more. Only messages already gathered for the same computer matter, and these are all
        // older.
        const bool isUndone = std::ranges::any_of(messages, [&, host = to.first](const Message& late) {
            return late.host == host && MayUndo(*CGsFramePacket::Read(late.bytes), frame);
        });
        if (!told.isMissed && !isUndone) continue;
        m_file.Change();
        // Marked as done without being sent, and before it gets into `messages`, so it does not
        // cause later commands to be repeated.
        if (HasEnd(frame)) {
            for (const auto& [sign, command] : told.commands) command->state = Command::Done;
            continue;
        }
        // One message for all signs of the computer, with a new number but the old moment of
        // asking, by which answers are matched.
        messages.push_back({first.group, to.first, first.message, m_messageCount++, first.asked});
        for (const auto& [sign, command] : told.commands) {
            // Told before the computer joined again, so no answer to it will come. Those told
            // since then may still be answered and stay.
            const auto isLost = [&, joined = members.at({command->group, to.first})](const Answer& answer) {
                return answer.place == command->place && answer.told < joined;
            };
            std::erase_if(sign->awaited, isLost);
            // Has to precede Await, which copies it. A command that was done is awaited anew, too.
            command->told = now;
            command->state = Command::ToldAgain;
            Await(*sign, *command);
        }
    }
    return messages;
}

// The commands stay, so TellAgain can still find them when members have joined again.
void ToldSigns::EndAnswers(int32_t group) {
    platform::Guard guard(m_lock);
    for (Sign& sign : m_signs)
        std::erase_if(sign.awaited, [group](const Answer& answer) { return answer.group == group; });
}

void ToldSigns::EndGroup(int32_t group) {
    platform::Guard guard(m_lock);
    EndAnswers(group);
    for (Sign& sign : m_signs)
        std::erase_if(sign.commands, [group](const Command& command) { return command.group == group; });
    std::erase_if(m_signs, [](const Sign& sign) { return sign.commands.empty(); });
    m_file.Change();
}

// ---- The file

void ToldSigns::KeepIn(const std::string& path, const KeptFile::Tell& tell) {
    platform::Guard guard(m_lock);
    const std::string bytes =
        m_file.Open(path, "Signs that were away may miss what their groups were told before a restart", tell);
    for (platform::ByteReader from(bytes); from.Left() > 0;) {
        // Braces evaluate their contents from left to right, so the fields are read in the order
        // in which Save writes them.
        const GroupSign to{from.Read<uint32_t>(), ReadText(from), ReadText(from)};
        Command command{.place = from.Read<int64_t>(), .group = from.Read<int32_t>()};
        command.state = from.Read<uint8_t>() ? Command::Done : Command::Told;
        command.asked = command.told = ReadMoment(from);
        command.message = ReadText(from);
        // Frame() relies on a message that can be read, so none other may get into the list. A
        // broken record ends the reading, and those before it are kept.
        if (!from.Ok() || !CGsFramePacket::Read(command.message)) break;
        // Only after the whole record has been read, so that the next one begins at the right
        // byte.
        if (platform::Ticks() - command.asked > kTimeToOutlastRestart) continue;
        Sign* sign = Find(to.host, to.name);
        if (!sign) sign = &m_signs.emplace_back(to);
        // New commands must come after those from the file: if it has places 7 and 9, the next is
        // 10.
        m_count = std::max(m_count, command.place);
        sign->commands.push_back(std::move(command));
    }
    m_hasMissed = !m_signs.empty();
}

// Nobody who tells signs something waits for the disk.
void ToldSigns::Save() {
    platform::ByteWriter to;
    {
        platform::Guard guard(m_lock);
        if (!m_file.TakeChanges()) return;
        const auto isDone = [](const Command& command) { return command.state == Command::Done; };
        for (const Sign& sign : m_signs) {
            // If anything is undone, the done commands are saved with it, since TellAgain may have
            // to repeat them after it.
            if (std::ranges::all_of(sign.commands, isDone)) continue;
            for (const Command& command : sign.commands) {
                to.Write(sign.sign.host);
                WriteText(to, sign.sign.computer);
                WriteText(to, sign.sign.name);
                to.Write(command.place);
                to.Write(command.group);
                // Postponed and told again both become 0, which KeepIn reads as Told, so they are
                // missed again after a restart.
                to.Write(static_cast<uint8_t>(isDone(command)));
                WriteMoment(to, command.asked);
                WriteText(to, command.message);
            }
        }
    }
    const bool hasMissed = !to.Data().empty();
    // When nothing is missed any more, the file is emptied once and then left alone. The flag
    // changes only if the writing succeeds.
    if ((m_hasMissed || hasMissed) && m_file.Write(to.Data())) m_hasMissed = hasMissed;
}

}  // namespace groupservice
