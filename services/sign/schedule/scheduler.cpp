#include "services/sign/schedule/scheduler.h"

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <map>
#include <utility>

#include "libs/datafile/file_names.h"
#include "libs/schedulefile/due_events.h"
#include "libs/schedulefile/forecast.h"
#include "libs/schedulefile/schedule_reader.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/service/console.h"
#include "platform/time/clock_watch.h"
#include "services/sign/events.h"
#include "services/sign/play_state.h"
#include "services/sign/playing/sequence_loader.h"
#include "services/sign/schedule/playlist.h"
#include "services/sign/sign_base.h"
#include "services/sign/stored_state.h"

namespace signservice {

namespace {

constexpr int kStatusColumn = 14;
constexpr int kRetryTime = 10'000;  // milliseconds
constexpr size_t kMostPast = 20;    // hand-overs that a clock can be set back behind

// One second after the next minute begins: signs with the same schedule change at the same moment.
int MillisecondsToNextMinute() {
    constexpr int64_t kMinute = 60'000, kSecond = 1000;
    const int64_t now = platform::FileTimeNow() / platform::kTicksPerMillisecond;
    return static_cast<int>(kMinute - (now - kSecond) % kMinute);
}

uint8_t LevelOf(std::string_view eventType) {
    return eventType == "BRIGHT" ? 255 : 0;
}

// Notes that events have begun or ended, but for sequences: true when there are such, or somebody has played something
// else since they began.
bool ApplyOthers(ScheduleState& schedule) {
    bool hasSequences = false;
    for (ScheduleEvent& event : schedule.running.events) {
        if (event.applied == event.active) continue;
        if (IsSequence(event)) {
            hasSequences = true;
        } else {
            event.applied = event.active;
            ++schedule.changeCount;
        }
    }
    return hasSequences;
}

// Whether the playlist of a schedule is on the sign, or comes back to it, that had others. Beneath a picture that a
// program has handed over it only goes.
bool PlaysOthersThan(const std::vector<std::string>& sequences, const SLoaderState& state) {
    const bool isCovered = state.Playing().IsHandedOver();
    const PlayRequest playing = isCovered ? state.covered : state.Playing();
    const bool isKnown = playing.code != LX_PLAY_STOP && playing.code != LX_PLAY_NEXT;
    return isKnown && playing.file == state.schedule.playlist && sequences != state.schedule.sequences &&
           (!isCovered || sequences.empty());
}

// Where the clock was set back behind a hand-over, the schedule from before it rules. One that is behind them all knows
// nothing of this schedule yet: an old computer begins its time anew after a power cut.
std::string RulingAt(const ScheduleState& schedule, int64_t moment) {
    const auto later = std::ranges::find_if(schedule.past, [moment](const Handover& one) { return one.at > moment; });
    const bool isKnown = later != schedule.past.begin() && later != schedule.past.end();
    return isKnown ? later->from : schedule.running.path;
}

// As the settings have them, a line for each.
std::string TextOf(const std::deque<Handover>& past) {
    std::string text;
    for (const Handover& one : past)
        text += platform::Format("%lld %s\n", static_cast<long long>(one.at), one.from.c_str());
    return text;
}

std::deque<Handover> ReadHandovers(std::string_view text) {
    std::deque<Handover> past;
    for (std::string_view line : platform::Split(text, "\n"))
        past.push_back({std::string(line.substr(line.find(' ') + 1)), std::atoll(std::string(line).c_str())});
    return past;
}

}  // namespace

// --- Requests

void Scheduler::RunSchedule(Schedule schedule) {
    const auto state = m_state.Hold();
    state->schedule.awaited.clear();
    state->schedule.past = {{schedule.path, platform::FileTimeNow()}};
    state->schedule.turn = ++state->askCount;
    state->schedule.isLeftToIt = false;
    state->schedule.lookedAt = 0;
    state->schedule.ended = {};
    ChangeTo(std::move(schedule), *state);
    m_wake.Set();
}

void Scheduler::AwaitSchedule(std::string_view path) {
    const auto state = m_state.Hold();
    state->schedule.awaited = path;
    state->schedule.turn = state->askCount;
}

void Scheduler::EndSchedule() {
    const auto state = m_state.Hold();
    state->schedule.awaited.clear();
    state->schedule.missing.clear();
    state->schedule.past.clear();
    ChangeTo({}, *state);
}

void Scheduler::ChangeTo(Schedule schedule, SLoaderState& state) {
    m_stored.Note({platform::Setting::Text("Power_Fail_Schedule", schedule.path),
                   platform::Setting::Text("Power_Fail_Handovers", TextOf(state.schedule.past))});
    state.schedule.running = std::move(schedule);
    ++state.schedule.changeCount;
    state.CountNewSequence();  // consoles name the schedule, too
}

void Scheduler::OverrideSchedule() {
    const auto state = m_state.Hold();
    for (ScheduleEvent& event : state->schedule.running.events) event.applied = 0;
    ++state->schedule.changeCount;
    state->schedule.ended = {};
}

bool Scheduler::GiveBack() {
    const auto state = m_state.Hold();
    ScheduleState& schedule = state->schedule;
    const ChosenPlay chosen = std::exchange(schedule.ended, {});
    if (!chosen.since || (!state->IsFree() && state->Playing().file != schedule.playlist)) return false;
    state->restsDark = chosen.restsDark;
    state->Ask(chosen.play);
    m_stored.NoteChosen(chosen);
    for (ScheduleEvent& event : schedule.running.events) event.applied = event.active;
    ++schedule.changeCount;
    return true;
}

// A sign that is to rest dark does so, too, while it waits for the file of its schedule.
bool Scheduler::TakeSignBack() {
    const auto state = m_state.Hold();
    if (state->schedule.running.events.empty()) return state->restsDark && !state->schedule.awaited.empty();
    if (state->request.code == kNoRequest) {
        state->schedule.turn = state->askCount;
        state->schedule.isLeftToIt = true;
    }
    m_wake.Set();
    return true;
}

std::vector<std::string> Scheduler::Verify(std::string_view path) const {
    const auto rows = platform::ReadInTime(path, [path = std::string(path)] {
        std::vector<ScheduleRow> rows;
        return LoadSchedule(path, rows) ? std::nullopt : std::optional(std::move(rows));
    });
    if (!rows) return {std::string(path)};
    std::vector<std::string> faults;
    for (const ScheduleRow& row : *rows) {
        if (m_sign.stop.IsSet()) break;  // the service waits for its callers
        const std::string& type = row[kScheduleEventType];
        if ((type != "SQX" && type != "ROT") || row[kScheduleEvent].empty()) continue;
        std::string file = CLxFiles::GetFullPath(row[kScheduleEvent], path);
        if (!CanPlay(file, m_sign.Config())) faults.push_back(std::move(file));
    }
    return faults;
}

// --- The thread

bool Scheduler::Start() {
    const std::string dimming = m_stored.ReadText("Power_Fail_Dimming");
    if (!dimming.empty()) m_dim(LevelOf(dimming));  // what rules now may have no such event
    m_thread = platform::Thread(
        "Scheduler", [this] { SchedulerThread(); }, platform::Thread::Suspended, platform::Priority::Low);
    return m_thread.Exists();
}

void Scheduler::SchedulerThread() {
    enum { Stop, ClockWasSet };
    platform::ClockWatch clock;
    platform::Event* const events[] = {&m_sign.stop, &clock.WasSet(), &m_wake};
    for (int wait = 0, minute = -1;;) {
        const int event = platform::WaitAny(events, wait);
        if (event == Stop) break;
        if (event == ClockWasSet) {
            clock.Arm();
            minute = -1;
        }
        const std::tm now = platform::LocalTimeNow();
        const int formerMinute = std::exchange(minute, now.tm_hour * 60 + now.tm_min);
        bool isDone = ReadAwaited();
        isDone &= EvaluateSchedule(now, minute != formerMinute);
        isDone &= m_stored.Write();
        wait = isDone ? MillisecondsToNextMinute() : std::min(MillisecondsToNextMinute(), kRetryTime);
        m_wakes = (m_wakes + 1) % 100'000;
        TellFaults(now);
        ShowStatus();
    }
    std::ignore = m_stored.Write();  // there may be room by now for what the service is to go on with
    platform::ConsoleStatus(kStatusColumn, static_cast<int>(m_sign.Number()), "Done    ");
}

void Scheduler::TellFaults(const std::tm& now) {
    std::string unread;
    Schedule running;
    {
        const auto state = m_state.Hold();
        unread = state->schedule.awaited.empty() ? state->schedule.missing : state->schedule.awaited;
        running = state->schedule.running;
    }
    const bool isOver = unread.empty() && !running.events.empty() &&
                        FindDueEvents(running.events, now).playlist.empty() && IsOver(running, now, ReadFurther());
    // It is put right when that schedule runs, and forgotten when another one does.
    const auto tell = [&](SignFault fault, std::string& told, const std::string& path, const char* text) {
        if (running.path == told && path != told)
            m_sign.Log().EndFault(m_sign.Name(), fault);
        else if (path != told || path.empty())
            m_sign.Log().DropFault(m_sign.Name(), fault);
        if (!path.empty())
            m_sign.Log().SetFault(m_sign.Name(), fault,
                                  platform::Format(text, path.c_str()) + platform::WhyClosed(path));
        told = path;
    };
    tell(SignFault::UnreadSchedule, m_toldUnread, unread, "The schedule \"%s\" cannot be read yet.");
    tell(SignFault::EndedSchedule, m_toldEnded, isOver ? running.path : "",
         "The schedule \"%s\" is over: nothing of it will be due again.");
}

void Scheduler::ShowStatus() const {
    std::string status(platform::FileName(m_state->schedule.running.path));
    if (status.empty()) status = platform::Format("Cnt:%-6u", m_wakes);
    platform::ConsoleStatus(kStatusColumn, static_cast<int>(m_sign.Number()),
                            platform::Format("%-12.12s", status.c_str()));
}

// False when it has to be tried again.
bool Scheduler::ReadAwaited() {
    const std::string path = m_state->schedule.awaited;
    if (path.empty()) return true;
    std::optional<Schedule> schedule = ReadScheduleInTime(path);
    const bool isWanted = m_stored.ReadText("Power_Fail_Schedule") == path;
    std::deque<Handover> past = ReadHandovers(m_stored.ReadText("Power_Fail_Handovers"));
    const auto state = m_state.Hold();
    if (state->schedule.awaited != path) return true;  // an operator was quicker
    if (isWanted && !schedule) return false;
    state->schedule.awaited.clear();
    if (!isWanted) return true;
    state->schedule.past = std::move(past);
    ChangeTo(std::move(*schedule), *state);
    return true;
}

// Shows what is due, in a full minute or when it is the schedule's turn. False when it has to be tried again.
bool Scheduler::EvaluateSchedule(const std::tm& now, bool isFullMinute) {
    Look look{.isFullMinute = isFullMinute};
    ScheduleState before;
    {
        const auto state = m_state.Hold();
        before = state->schedule;
        look.asked = state->askCount;
        look.changes = before.changeCount;
    }
    if (before.running.events.empty() || (!isFullMinute && before.turn != look.asked)) return true;
    Ruling ruling = FindRuling(before, now);
    std::optional<std::vector<std::string>> sequences;
    {
        const auto state = m_state.Hold();
        if (look.IsOvertaken(*state)) return true;
        HandOver(ruling, *state);
        sequences = TakeDueEvents(now, look, ruling, *state);
        look.changes = state->schedule.changeCount;
    }
    return !sequences || Play(*sequences, look);
}

// By an operator; by programs, too, unless the minute belongs to the schedule.
bool Scheduler::Look::IsOvertaken(const SLoaderState& state) const {
    return state.schedule.changeCount != changes || (!isFullMinute && state.askCount != asked);
}

Scheduler::Ruling Scheduler::FindRuling(const ScheduleState& before, const std::tm& now) const {
    Ruling ruling{.at = platform::FileTimeNow(), .chosen = m_stored.ReadChosen()};
    std::map<std::string, std::optional<Schedule>> schedules;
    const ScheduleReader readFurther = ReadFurther();
    const auto read = [&](std::string_view path) {
        const auto [known, isNew] = schedules.try_emplace(std::string(path));
        if (isNew) known->second = readFurther(path);
        if (!known->second) ruling.missing = path;
        return known->second;
    };
    const std::string first = RulingAt(before, ruling.at);
    Schedule from = (first == before.running.path ? std::nullopt : read(first)).value_or(before.running);
    ruling.from = from.path;
    const bool isFollowed = before.missing.empty() && std::abs(ClockMinutes(now) - before.lookedAt) <= 2;
    ruling.schedule =
        isFollowed ? RulingSchedule(std::move(from), now, read) : CatchUp(from, before, now, read, ruling);
    return ruling;
}

// What was due while nobody looked, or one that was to take over could not be read. `from` ruled before. Gives the
// schedule that did last.
Schedule Scheduler::CatchUp(const Schedule& from, const ScheduleState& before, const std::tm& now,
                            const ScheduleReader& read, Ruling& ruling) const {
    const std::deque<Handover>& past = before.past;
    const int64_t run = past.empty() ? ruling.at : past.front().at;
    const auto begin = [&](ptrdiff_t turn) {
        std::tm since = platform::LocalTimeOf(turn > 0 ? past[turn].at : run);
        if (turn <= 0) since.tm_hour = since.tm_min = 0;  // who runs a schedule at night wants a sign that is dim
        return since;
    };
    ptrdiff_t turn = std::ranges::count_if(past, [&](const Handover& one) { return one.at <= ruling.at; }) - 1;
    ScheduleTraces traces = TracesOf(from, begin(turn), now, read);
    ruling.dimming = traces.dimming;
    // A clock that was wrong may have dimmed a sign that a former schedule had made bright. One that is missing now was
    // there then, so its time can't be told again.
    const std::string missing = ruling.missing;
    for (; turn > 0 && !ruling.dimming && missing.empty(); --turn)
        if (const std::optional<Schedule> former = read(past[turn].from))
            ruling.dimming = TracesOf(*former, begin(turn - 1), platform::LocalTimeOf(past[turn].at), read).dimming;
    ruling.missing = missing;
    const auto isOver = [&](const ChosenPlay& play) {
        return traces.shownAt > ClockMinutes(platform::LocalTimeOf(std::max(play.since, run)));
    };
    ruling.isChosenOver = ruling.chosen.since && isOver(ruling.chosen);
    const bool wasClockWrong = before.endedAt > ruling.at || before.endedAt < before.ended.since;
    ruling.isEndedTooSoon = before.ended.since && wasClockWrong && !isOver(before.ended);
    return std::move(traces.ruling);
}

void Scheduler::HandOver(Ruling& ruling, SLoaderState& state) {
    ScheduleState& schedule = state.schedule;
    schedule.missing = std::move(ruling.missing);
    schedule.lookedAt = ClockMinutes(platform::LocalTimeOf(ruling.at));
    if (ruling.dimming) DimBy(*ruling.dimming);
    if (ruling.isChosenOver && (state.Playing().file == ruling.chosen.play.file || state.IsFree())) {  // or awaits it
        state.Ask({.code = LX_PLAY_BLANK, .isEnd = true});
        RestDark(ruling.chosen, state);
    }
    const bool isOther = ruling.schedule.path != schedule.running.path;
    const auto isToCome = [&](const Handover& one) { return one.at > ruling.at; };
    const bool isUndone = schedule.missing.empty() && std::ranges::any_of(schedule.past, isToCome);
    if (!isOther && !isUndone) return;
    std::erase_if(schedule.past, isToCome);
    schedule.past.push_back({ruling.from, ruling.at});
    if (schedule.past.size() > kMostPast) schedule.past.pop_front();
    ChangeTo(std::move(isOther ? ruling.schedule : schedule.running), state);
}

// Dims and darkens the sign. Gives the sequences that it is to play, or nothing where it goes on as it is.
std::optional<std::vector<std::string>> Scheduler::TakeDueEvents(const std::tm& now, const Look& look,
                                                                 const Ruling& ruling, SLoaderState& state) {
    ScheduleState& schedule = state.schedule;
    std::vector<ScheduleEvent>& events = schedule.running.events;
    const DueEvents due = FindDueEvents(events, now);
    if (due.dimming) DimBy(events[*due.dimming]);
    const bool hasNews = ApplyOthers(schedule);
    if (due.blank) {  // each minute anew
        state.ClearQueue();
        state.AskBeneath({.code = LX_PLAY_BLANK});
        RestDark(ruling.chosen, state);
        for (ScheduleEvent& event : events) event.applied &= !IsSequence(event);  // until it ends
        return {};
    }
    if (due.playlist.empty() && ruling.isEndedTooSoon && GiveBack()) return {};
    std::vector<std::string> sequences;
    for (size_t i : due.playlist) sequences.push_back(schedule.running.FileOf(events[i]));
    const bool isLeftToIt = schedule.IsLeftTo(look.asked);
    if (!hasNews && !isLeftToIt && !PlaysOthersThan(sequences, state)) return {};
    if (hasNews) RestDark(ruling.chosen, state);
    if (isLeftToIt && due.playlist.empty() && state.defaultSequence.code && !state.restsDark) {
        state.Ask({.code = LX_PLAY_STOP, .isEnd = true, .follows = true});
        schedule.turn.reset();
        return {};
    }
    return sequences;
}

// The sign is dark while there are none. False when it has to be tried again.
bool Scheduler::Play(const std::vector<std::string>& sequences, const Look& look) {
    std::string playlist = WritePlaylist(m_sign, sequences);
    const auto state = m_state.Hold();
    ScheduleState& schedule = state->schedule;
    if (look.IsOvertaken(*state)) return true;
    if (playlist.empty()) {
        schedule.turn = state->askCount;
        schedule.isLeftToIt = true;
        return false;
    }
    const bool isLeftToIt = schedule.IsLeftTo(look.asked);
    const bool isDark = sequences.empty();
    const PlayRequest next{.code = LX_PLAY_CONTINUOUS,
                           .file = playlist,
                           .isEnd = isDark && (isLeftToIt || state->request.isEnd),
                           .follows = isLeftToIt};
    isDark ? state->AskBeneath(next) : state->Ask(next);
    schedule.playlist = std::move(playlist);
    schedule.sequences = sequences;
    schedule.turn.reset();
    for (ScheduleEvent& event : schedule.running.events) event.applied = event.active;
    ++schedule.changeCount;
    return true;
}

// When nothing is due any more.
void Scheduler::RestDark(const ChosenPlay& chosen, SLoaderState& state) {
    if (chosen.since) {
        state.schedule.ended = chosen;
        state.schedule.endedAt = platform::FileTimeNow();
    }
    state.restsDark = true;
    m_stored.NoteEnd(LX_PLAY_BLANK);
}

void Scheduler::DimBy(const ScheduleEvent& event) {
    const std::string_view type = FieldText(event.eventType);
    m_dim(LevelOf(type));
    m_stored.Note({platform::Setting::Text("Power_Fail_Dimming", type)});
}

}  // namespace signservice
