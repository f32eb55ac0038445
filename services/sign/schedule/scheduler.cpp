#include "services/sign/schedule/scheduler.h"

#include <algorithm>
#include <utility>

#include "libs/datafile/file_names.h"
#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/include_frame.h"
#include "libs/datafile/sequence_file.h"
#include "libs/schedulefile/due_events.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/service/console.h"
#include "services/sign/events.h"
#include "services/sign/play_state.h"
#include "services/sign/playing/sequence_loader.h"
#include "services/sign/sign_base.h"
#include "services/sign/stored_state.h"

namespace signservice {

using platform::Guard;

namespace {

constexpr int kStatusColumn = 14;
constexpr int kRetryTime = 10'000;  // milliseconds
constexpr uint32_t kDarkTime = 10 * kFrameTicksPerSecond;

// One second after the next minute begins.
int MillisecondsToNextMinute() {
    const int second = platform::LocalTimeNow().tm_sec;
    return 1000 * (60 - (second + 59) % 60);
}

bool IsApplied(const ScheduleEvent& event) {
    return event.applied == event.active;
}

void AddSequence(CLxSequenceFile& playlist, const std::string& path) {
    const int number = playlist.AddFrame(FourCC("inc "), -1);
    if (number < 0) return;
    auto& frame = dynamic_cast<CLxIncFrame&>(*playlist.Frame(number));
    const int field = frame.AddField();
    frame.EnableField(field, true);
    if (!frame.SetFieldPath(field, path)) playlist.RemoveFrame(number);
}

void AddDarkFrame(CLxSequenceFile& playlist) {
    const int number = playlist.AddFrame(FourCC("grp "), -1);
    if (number > 0) dynamic_cast<CLxGphFrame&>(*playlist.Frame(number)).GphHdr()->holdTime = kDarkTime;
}

}  // namespace

std::optional<Schedule> ReadScheduleInTime(std::string_view path) {
    return platform::ReadInTime(path, [path = std::string(path)] { return ReadSchedule(path); });
}

// --- Requests

void Scheduler::RunSchedule(Schedule schedule) {
    m_awaited.clear();
    m_turn = ++m_state.askCount;
    m_isLeftToIt = false;
    ChangeTo(std::move(schedule));
    m_wake.Set();
}

void Scheduler::AwaitSchedule(std::string_view path) {
    m_awaited = path;
    m_turn = m_state.askCount;
}

void Scheduler::EndSchedule() {
    m_awaited.clear();
    ChangeTo({});
}

void Scheduler::ChangeTo(Schedule schedule) {
    m_schedule = std::move(schedule);
    m_isOutdated = true;
    ++m_changeCount;
    m_stored.Note({platform::Setting::Text("Power_Fail_Schedule", m_schedule.path)});
}

void Scheduler::OverrideSchedule() {
    for (ScheduleEvent& event : m_schedule.events) event.applied = 0;
    m_isOutdated = true;
    ++m_changeCount;
}

bool Scheduler::TakeSignBack() {
    if (m_schedule.events.empty()) return false;
    if (m_state.request.code == kNoRequest) {
        m_turn = m_state.askCount;
        m_isLeftToIt = true;
    }
    m_wake.Set();
    return true;
}

bool Scheduler::GetEvents(platform::OutBytes& events, int32_t& count) const {
    count = static_cast<int32_t>(m_schedule.events.size());
    return events.SetBytes({m_schedule.events.data(), m_schedule.events.size() * sizeof(ScheduleEvent)});
}

std::vector<std::string> Scheduler::Verify(std::string_view path) const {
    const auto rows = platform::ReadInTime(path, [path = std::string(path)] {
        std::vector<ScheduleRow> rows;
        return LoadSchedule(path, rows) ? std::nullopt : std::optional(std::move(rows));
    });
    if (!rows) return {std::string(path)};
    std::vector<std::string> faults;
    for (const ScheduleRow& row : *rows) {
        const std::string& type = row[kScheduleEventType];
        if ((type != "SQX" && type != "ROT") || row[kScheduleEvent].empty()) continue;
        std::string file = CLxFiles::GetFullPath(row[kScheduleEvent], path);
        if (!CanPlay(file, m_sign.Config())) faults.push_back(std::move(file));
    }
    return faults;
}

// --- The thread

bool Scheduler::Start() {
    m_thread = platform::Thread(
        "Scheduler", [this] { SchedulerThread(); }, platform::Thread::Suspended, platform::Priority::Low);
    return m_thread.Exists();
}

void Scheduler::Resume() {
    m_thread.Resume();
}

bool Scheduler::Wait(int milliseconds) {
    return m_thread.Join(milliseconds);
}

void Scheduler::SchedulerThread() {
    platform::Event* const events[] = {&m_sign.stop, &m_wake};
    for (int wait = 0, minute = -1;;) {
        const int event = platform::WaitAny(events, wait);
        if (event == 0) break;
        const std::tm now = platform::LocalTimeNow();
        const int formerMinute = std::exchange(minute, now.tm_hour * 60 + now.tm_min);
        bool isDone = ReadAwaited();
        isDone &= EvaluateSchedule(now, minute != formerMinute);
        isDone &= m_stored.Write();
        wait = isDone ? MillisecondsToNextMinute() : std::min(MillisecondsToNextMinute(), kRetryTime);
        m_wakes = (m_wakes + 1) % 100'000;
        ShowStatus();
    }
    platform::ConsoleStatus(kStatusColumn, static_cast<int>(m_sign.Number()), "Done    ");
}

void Scheduler::ShowStatus() const {
    std::string status;
    {
        Guard guard(m_state.lock);
        status = platform::FileName(m_schedule.path);
    }
    if (status.empty()) status = platform::Format("Cnt:%-6u", m_wakes);
    platform::ConsoleStatus(kStatusColumn, static_cast<int>(m_sign.Number()),
                            platform::Format("%-12.12s", status.c_str()));
}

// False when it has to be tried again.
bool Scheduler::ReadAwaited() {
    std::string path;
    {
        Guard guard(m_state.lock);
        path = m_awaited;
    }
    if (path.empty()) return true;
    std::optional<Schedule> schedule = ReadScheduleInTime(path);
    const bool isWanted = m_stored.ReadText("Power_Fail_Schedule") == path;
    Guard guard(m_state.lock);
    if (m_awaited != path) return true;  // an operator was quicker
    if (isWanted && !schedule) {
        if (!std::exchange(m_isReported, true))
            m_sign.Log().Warn(m_sign.Name(), platform::Format("The schedule \"%s\" cannot be read yet.", path.c_str()));
        return false;
    }
    m_awaited.clear();
    if (isWanted) ChangeTo(std::move(*schedule));
    return true;
}

// Shows what is due, in a full minute or when it is the schedule's turn. False when it has to be tried again.
bool Scheduler::EvaluateSchedule(const std::tm& now, bool isFullMinute) {
    Schedule running;
    uint64_t asked;
    {
        Guard guard(m_state.lock);
        asked = m_state.askCount;
        if (m_schedule.events.empty() || (!isFullMinute && m_turn != asked)) return true;
        running = m_schedule;
    }
    Schedule ruling = RulingSchedule(running, now, ReadScheduleInTime);
    std::vector<std::string> sequences;
    {
        Guard guard(m_state.lock);
        if (m_state.askCount != asked) return true;
        if (ruling.path != running.path) ChangeTo(std::move(ruling));
        const DueEvents due = FindDueEvents(m_schedule.events, now);
        if (due.dimming) DimBy(m_schedule.events[*due.dimming]);
        if (due.blank) {  // each minute anew
            m_state.ClearQueue();
            m_state.Ask({.code = LX_PLAY_BLANK});
            OverrideSchedule();
            return true;
        }
        const bool isPlaying = m_state.Playing().file == m_playlist;
        const bool isDue = !std::ranges::all_of(m_schedule.events, IsApplied) || (m_isOutdated && isPlaying) ||
                           (m_isLeftToIt && m_turn == asked);
        if (!isDue) return true;
        for (size_t i : due.playlist) sequences.push_back(m_schedule.FileOf(m_schedule.events[i]));
    }
    std::string playlist = WritePlaylist(sequences);
    Guard guard(m_state.lock);
    if (m_state.askCount != asked) return true;
    if (playlist.empty()) {
        m_turn = asked;
        m_isLeftToIt = true;
        return false;
    }
    m_state.Ask({.code = LX_PLAY_CONTINUOUS, .file = playlist, .follows = m_isLeftToIt && m_turn == asked});
    m_playlist = std::move(playlist);
    m_isOutdated = false;
    for (ScheduleEvent& event : m_schedule.events) event.applied = event.active;
    ++m_changeCount;
    return true;
}

void Scheduler::DimBy(const ScheduleEvent& event) {
    m_dim(FieldText(event.eventType) == "BRIGHT" ? 255 : 0);
    if (!event.applied) ++m_changeCount;
}

// A sequence that includes them all; empty when it cannot be written. It needs no room on the disk.
std::string Scheduler::WritePlaylist(const std::vector<std::string>& sequences) const {
    std::string path = WritePlaylist(sequences, platform::TempFolder());
    if (!path.empty()) return path;
    const std::string memory = platform::MemoryFolder();
    return memory.empty() ? memory : WritePlaylist(sequences, memory);
}

// The loader may still have the last one open, which can then not be replaced.
std::string Scheduler::WritePlaylist(const std::vector<std::string>& sequences, std::string_view tempFolder) const {
    const SignConfig& sign = m_sign.Config();
    const std::string folder = platform::Join(tempFolder, kPlaylistFolder);
    std::ignore = platform::MakeFolder(folder);
    CLxSequenceFile playlist;
    playlist.WorkIn(tempFolder);
    if (!playlist.OpenCreate({}, static_cast<uint16_t>(sign.rows), static_cast<uint16_t>(sign.columns), sign.color,
                             sign.pixelTech))
        return {};
    for (const std::string& sequence : sequences) AddSequence(playlist, sequence);
    if (playlist.FrameCount() == 0) AddDarkFrame(playlist);
    for (const char* ending : {".SQX", "+.SQX"}) {
        const std::string path = platform::Join(folder, platform::FileNameFor(m_sign.Name()) + ending);
        playlist.SetOriginalPath(path);
        if (playlist.Update()) return path;
    }
    return {};
}

}  // namespace signservice
