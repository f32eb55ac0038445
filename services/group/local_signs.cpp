/*
 * Does on this computer's signs what groups ask for, and collects the answers for them. Tell puts
 * a command into the order of its sign, or into that of the clock. Obey works through these,
 * passes over what something newer has overtaken, hands the rest to the sign service and leaves
 * answers until TakeAnswers fetches them by group. One lock guards orders, answers and the start
 * of waiting; the private methods count on their caller to hold it. KeepIn fills the orders from a
 * file, and Save writes them back.
 */
#include "services/group/local_signs.h"

#include <algorithm>
#include <ctime>
#include <utility>

#include "common/sign_groups.h"
#include "libs/schedulefile/forecast.h"
#include "libs/schedulefile/schedule_reader.h"
#include "platform/base/file_time.h"
#include "platform/files/slow_folders.h"
#include "platform/time/clock.h"
#include "services/group/command_effects.h"
#include "services/group/files/incoming_files.h"
#include "services/group/group_log.h"
#include "services/group/local_files.h"

namespace groupservice {

namespace {

constexpr int64_t kPatience = 10 * platform::kTicksPerSecond;
constexpr int64_t kLate = platform::kTicksPerSecond / 10;  // the steps in which ages are told

// Within a tenth of a second ages are too coarse to tell which of two things came first, so a
// command that young is never compared with others.
bool IsLate(const CommandOrder::Command& command) {
    return platform::Ticks() - command.asked >= kLate;
}

// What a schedule shows takes over from what was played before, and leaves the sign dark.
bool HasShownSince(const std::string& path, const CommandOrder::Command& command) {
    const auto schedule = ReadScheduleInTime(path);
    // The counter's moment becomes a time of day by way of its age: asked for 90 seconds ago, at
    // 12:00:00 now, gives 11:58:30.
    const std::tm asked = platform::LocalTimeOf(platform::FileTimeNow() - (platform::Ticks() - command.asked));
    return schedule &&
           TracesOf(*schedule, asked, platform::LocalTimeNow(), ReadFurther()).shownAt > ClockMinutes(asked);
}

// Nothing where the parts make no time.
std::optional<int64_t> FileTimeOf(const std::array<uint16_t, 8>& parts) {
    constexpr uint16_t kLastYear = 30'827;  // of file times
    std::tm universal{};
    universal.tm_year = parts[0] - 1900;
    universal.tm_mon = parts[1] - 1;
    universal.tm_mday = parts[3];
    universal.tm_hour = parts[4];
    universal.tm_min = parts[5];
    universal.tm_sec = parts[6];
    // timegm puts its argument in order, so 31 April comes back as 1 May. The copy keeps what was
    // asked for, and the comparison below finds the difference. Seconds need none of their own: 60
    // or more of them change the minute or the hour.
    const std::tm asked = universal;
    const timespec seconds = {timegm(&universal), parts[7] * 1'000'000L};
    const bool isTime = universal.tm_mon == asked.tm_mon && universal.tm_mday == asked.tm_mday &&
                        universal.tm_hour == asked.tm_hour && universal.tm_min == asked.tm_min && parts[7] < 1000 &&
                        parts[0] <= kLastYear;
    return isTime ? std::optional(platform::FileTimeOf(seconds)) : std::nullopt;
}

}  // namespace

Outcome OutcomeOf(uint32_t status) {
    return {status, StatusText(status)};
}

Outcome FailureOf(const CLxCmnSS& signService) {
    return {LX_GROUP_SIGN_SERVICE_FAILED,
            std::string(StatusText(LX_GROUP_SIGN_SERVICE_FAILED)) + "  ( " + signService.GetLastError() + " )"};
}

void LocalSigns::KeepIn(const std::string& path, const KeptFile::Tell& tell) {
    platform::Guard guard(m_lock);
    const std::string bytes = m_file.Open(path, "Signs may show again what they were told before a restart", tell);
    platform::ByteReader from(bytes);
    // Names and orders follow each other in pairs. The first order that can't be read ends this,
    // and the signs before it keep theirs.
    while (from.Left() > 0)
        if (!m_orders[ReadText(from)].Read(from)) break;
}

// No sign waits for the disk. Live data come anew.
void LocalSigns::Save() {
    platform::ByteWriter to;
    {
        platform::Guard guard(m_lock);
        // The mark is taken under the same lock under which Obey sets it. What changes while the
        // file is being written sets it again, for the next Save.
        if (!m_file.TakeChanges()) return;
        for (const auto& [sign, order] : m_orders) {
            if (sign.empty()) continue;
            WriteText(to, sign);
            order.Write(to);
        }
    }
    m_file.Write(to.Data());
}

void LocalSigns::Tell(const std::string& sign, const IncomingMessage& command, uint16_t group) {
    platform::Guard guard(m_lock);
    // The clock has an order of its own because setting it needs no sign service, and so goes on
    // while that is away. Names that differ only in case share one order.
    const bool isForClock = CGsFramePacket::CommandOf(command.bytes) == kSetSystemTime;
    (isForClock ? m_clock : m_orders[sign]).Take(command, group);
}

std::vector<LocalSigns::Answer> LocalSigns::TakeAnswers(uint16_t group) {
    platform::Guard guard(m_lock);
    std::vector<Answer> answers;
    // Each answer is handed out once. Those of other groups stay, in their order.
    std::erase_if(m_answers, [&](Answer& answer) {
        if (answer.group != group) return false;
        answers.push_back(std::move(answer));
        return true;
    });
    return answers;
}

void LocalSigns::EndGroup(uint16_t group) {
    platform::Guard guard(m_lock);
    std::erase_if(m_answers, [group](const Answer& answer) { return answer.group == group; });
    for (auto& [sign, order] : m_orders) order.EndGroup(group);
}

bool LocalSigns::IsWaiting(uint16_t group) {
    platform::Guard guard(m_lock);
    // A sign that waits counts for every group, whichever of them sent the command; answers count
    // only for their own.
    return IsAnyWaiting() || std::ranges::find(m_answers, group, &Answer::group) != m_answers.end();
}

bool LocalSigns::IsAnyWaiting() const {
    return std::ranges::any_of(m_orders, [](const auto& entry) { return entry.second.IsWaiting(); });
}

void LocalSigns::Obey() {
    platform::Guard guard(m_lock);
    // The clock goes first, so the signs' late commands are already judged by the new time. After
    // that, the first sign that lacks the service ends the round, as the others would lack it too.
    Obey({}, m_clock);
    for (auto& [sign, order] : m_orders)
        if (!Obey(sign, order)) break;
    Postpone();
}

bool LocalSigns::Obey(const std::string& sign, CommandOrder& order) {
    const auto canBeDone = [&](const Command& command) { return !AwaitsFile(sign, command); };
    while (Command* const command = order.Next(canBeDone)) {
        // An outdated command doesn't touch the sign, yet its sender hears of success: the sign is
        // where later orders put it.
        const bool isOutdated = IsOutdated(sign, *command);
        Outcome outcome = isOutdated ? OutcomeOf(LX_GROUP_SUCCESS) : Do(sign, *command);
        if (outcome.status != LX_GROUP_SUCCESS && &order != &m_clock) {
            // After a failure this tells a missing service from a refusal. Without the service the
            // command stays unanswered and its end is not noted. With it there is one second try,
            // whose outcome stands.
            if (!CLxCmnSS().ConnectService(".")) return false;
            outcome = Do(sign, *command);  // it may have just started
        }
        if (!command->isAnswered) AnswerTo(*command, sign, outcome);
        // Only what was really done on the sign is noted as done; outdated and failed commands are
        // not.
        order.NoteEnd(*command, !isOutdated && outcome.status == LX_GROUP_SUCCESS);
        if (!sign.empty()) m_file.Change();
    }
    for (const Command& command : order.TakeReplaced()) AnswerTo(command, sign, OutcomeOf(LX_GROUP_SUCCESS));
    return true;
}

bool LocalSigns::IsOutdated(const std::string& sign, const Command& command) {
    // The order without a name holds live data, which have no ages to compare, so they are never
    // outdated.
    if (sign.empty() || !IsLate(command)) return false;
    const CGsFramePacket frame = command.Frame();
    if (frame.command == kDimSign) return IsToldSince(sign, Dimming, command);
    // A schedule takes over from what somebody plays, and its end leaves that on the sign.
    if (frame.command == kPlaySchedule || frame.command == kEndSchedule) return IsToldSince(sign, Schedule, command);
    return IsAboutPlaying(frame) && (IsToldSince(sign, Playing, command) || HasScheduleShownSince(sign, command));
}

bool LocalSigns::IsToldSince(const std::string& sign, Matter matter, const Command& command) {
    // The enum's values are the places in this array, so its order must fit the arguments below.
    // Ages are milliseconds, moments are ticks: a command asked for 5 seconds ago, with a dimming
    // 3000 ms old, gives 3000 < 5000, so somebody dimmed since. When the service gives no ages the
    // command counts as the newest.
    std::array<int32_t, 3> ages{};
    return IsLate(command) && m_service.GetOrderAges(".", sign, ages[Playing], ages[Schedule], ages[Dimming]) &&
           ages[matter] < (platform::Ticks() - command.asked) / platform::kTicksPerMillisecond;
}

bool LocalSigns::HasScheduleShownSince(const std::string& sign, const Command& command) {
    std::string running, playing;
    int32_t lastFrame = 0;
    return m_service.GetSignSchedSeq(".", sign, running, playing, lastFrame) && !running.empty() &&
           HasShownSince(running, command);
}

std::optional<std::string> LocalSigns::FileToPlay(const std::string& sign, const Command& command) {
    const CGsFramePacket frame = command.Frame();
    if (frame.command != kPlaySequence && frame.command != kPlaySchedule) return std::nullopt;
    platform::ByteReader payload(frame.payload);
    // A sequence has its mode and count before the two names, a schedule has not. This must skip
    // just what Do reads before it calls Play.
    if (frame.command == kPlaySequence) payload.Skip(sizeof(uint8_t) + sizeof(uint16_t));
    const std::vector<std::string> names = ReadTexts(payload, 2);
    return PathInLibrary(m_service, sign, names[0], names[1]);
}

// Commands overtake files, the longer those are and the slower the line.
bool LocalSigns::AwaitsFile(const std::string& sign, const Command& command) {
    // A command without a path doesn't wait. It goes on to Do, which gives the reason when it
    // fails.
    const auto path = FileToPlay(sign, command);
    return path && m_files.IsComing(*path);
}

// Who was away may hear of the command before it hears of the file.
void LocalSigns::TakeFile(const std::string& path, int64_t asked) {
    platform::Guard guard(m_lock);
    for (auto& [sign, order] : m_orders)
        order.TryAgain([&, &name = sign](const Command& command) {
            // Moments are compared with one step of tolerance, so a command slightly older than
            // the request for the file still counts as told since.
            const bool isToldSince = command.asked + kStepOfMoments > asked;
            return isToldSince && platform::EqualNoCase(FileToPlay(name, command).value_or(""), path);
        });
}

// Nobody waits again for what has been awaited for so long.
void LocalSigns::Postpone() {
    const int64_t now = platform::Ticks();
    // The first run with something waiting sets the moment, and later ones leave it: with runs at
    // 0, 4 and 11 seconds, the last one postpones. When nothing waits, the end of this method sets
    // it back to 0. All signs share it, so a command that joins others already waiting can be
    // postponed sooner than after ten seconds.
    if (m_waitingSince == 0) m_waitingSince = now;
    if (now - m_waitingSince >= kPatience) {
        for (auto& [sign, order] : m_orders)
            for (const Command& command : order.Postpone()) {
                Outcome outcome = OutcomeOf(LX_GROUP_NO_SIGN_SERVICE);
                if (AwaitsFile(sign, command)) outcome.text = "The file is still coming.";
                AnswerTo(command, sign, std::move(outcome));
            }
    }
    if (!IsAnyWaiting()) m_waitingSince = 0;
}

void LocalSigns::AnswerTo(const Command& command, const std::string& sign, Outcome outcome) {
    m_answers.push_back(
        {command.group, command.sender, command.Frame().command, sign, std::move(outcome), command.asked});
}

Outcome LocalSigns::Do(const std::string& sign, const Command& command) {
    const CGsFramePacket frame = command.Frame();
    platform::ByteReader payload(frame.payload);
    // Callers read their fields first and pass the operation after that, so a payload that is too
    // short is noticed before the service is called at all.
    const auto with = [&](const auto& operation) {
        if (!payload.Ok()) return OutcomeOf(LX_GROUP_INVALID_PARAMETER);
        return operation() ? OutcomeOf(LX_GROUP_SUCCESS) : FailureOf(m_service);
    };
    switch (frame.command) {
        case kBlankSign:
            return with([&] { return m_service.BlankSign(".", sign); });
        case kStopSequence:
            return with([&] { return m_service.StopSequence(".", sign); });
        case kDimSign: {
            const auto mode = payload.Read<tag_LX_SIGN_DIM_MODE>();
            const auto level = payload.Read<int32_t>();
            return with([&] { return m_service.SetDimming(".", sign, mode, level); });
        }
        case kPlaySequence: {
            const auto mode = payload.Read<uint8_t>();
            const auto count = payload.Read<uint16_t>();
            return Play(sign, payload,
                        [&](auto& path) { return m_service.PlaySequence(".", sign, path, mode, count); });
        }
        case kSelectFrame: {
            const auto number = payload.Read<int32_t>();
            return with([&] { return m_service.SelectFrame(".", sign, number); });
        }
        case kPlaySchedule:
            return Play(sign, payload, [&](auto& path) {
                // Had this schedule come in time, it would have replaced what was playing and left
                // the sign dark after its last entry. Blanking makes up for that, unless somebody
                // has played something since; that stays. Whether blanking succeeds doesn't matter
                // for the answer.
                if (IsLate(command) && !IsToldSince(sign, Playing, command) && HasShownSince(path, command))
                    std::ignore = m_service.BlankSign(".", sign);
                return m_service.PlaySchedule(".", sign, path);
            });
        case kEndSchedule:
            return with([&] {
                // For a command that is not late this is always EndSchedule, since IsToldSince is
                // false then.
                return IsToldSince(sign, Playing, command) ? m_service.LeaveSchedule(".", sign)
                                                           : m_service.EndSchedule(".", sign);
            });
        case kSetWindow: {
            // Declared one after the other, these are read from left to right. As arguments of a
            // single call their order would be open.
            const auto window = payload.Read<int32_t>(), open = payload.Read<int32_t>(), row = payload.Read<int32_t>(),
                       column = payload.Read<int32_t>();
            return with([&] { return m_service.SetWindowState(".", sign, window, open != 0, row, column); });
        }
        case kSendRtd: {
            const auto input = payload.Read<uint8_t>();
            const auto offset = payload.Read<int32_t>();
            payload.Skip(sizeof(uint32_t) + sizeof(uint16_t));
            // The length stands right before the data. Input, offset, the six bytes skipped and
            // the length make 15 bytes ahead of them.
            const std::string data(payload.Bytes(payload.Read<uint32_t>()));
            return with([&] { return m_service.SetRealTimeData(".", input, data, offset, 0); });
        }
        default: {
            const auto time = FileTimeOf(payload.Read<std::array<uint16_t, 8>>());
            // The time was right when it was asked for, so the command's age is added: 12:00:00,
            // done 3 seconds later, sets 12:00:03.
            const int64_t sinceThen = platform::Ticks() - command.asked;
            return OutcomeOf(payload.Ok() && time && m_setClock(*time + sinceThen) ? LX_GROUP_SUCCESS
                                                                                   : LX_GROUP_CLOCK_NOT_SET);
        }
    }
}

Outcome LocalSigns::Play(const std::string& sign, platform::ByteReader& payload,
                         const std::function<bool(const std::string& path)>& play) {
    const std::vector<std::string> names = ReadTexts(payload, 2);
    if (!payload.Ok()) return OutcomeOf(LX_GROUP_INVALID_PARAMETER);
    const auto path = PathInLibrary(m_service, sign, names[0], names[1]);
    // There is no path without a file server, with names that are not plain, or when the service
    // doesn't give the sign's configuration. Nothing is played then.
    if (!path) {
        m_service.On(".", [&] { return m_service.FailForSign(sign); });
        return {LX_GROUP_NO_SIGN_SERVICE, m_service.GetLastError()};
    }
    if (play(*path)) return OutcomeOf(LX_GROUP_SUCCESS);
    // The disk is asked only after a failure, so playing that succeeds never waits for it. The
    // lambda has a copy of the path and doesn't depend on this method's variables.
    const bool isMissing = platform::ReadInTime(*path, [path = *path] { return !platform::MayExist(path); });
    const std::string why = isMissing ? "File not found:" : m_service.GetLastError();
    return {LX_GROUP_SIGN_SERVICE_FAILED, std::string(StatusText(LX_GROUP_SIGN_SERVICE_FAILED)) + "  ( " + why + "   " +
                                              names[0] + "\\" + names[1] + " )"};
}

}  // namespace groupservice
