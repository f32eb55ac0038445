#include "services/sign/schedule/scheduler.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "libs/datafile/file_names.h"
#include "libs/datafile/graphic_frame.h"
#include "libs/datafile/include_frame.h"
#include "libs/datafile/sequence_file.h"
#include "libs/schedulefile/due_events.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/service/console.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

using platform::Guard;

namespace {

constexpr int kStatusColumn = 14;
constexpr uint32_t kDarkTime = 10 * kFrameTicksPerSecond;

// One second after the next minute begins.
int MillisecondsToNextMinute() {
    const int second = platform::LocalTimeNow().tm_sec;
    return 1000 * (60 - (second + 59) % 60);
}

std::vector<ScheduleEvent> ReadEvents(const std::string& path) {
    std::vector<ScheduleRow> rows;
    LoadSchedule(path, rows);
    std::vector<ScheduleEvent> events;
    for (const ScheduleRow& row : rows) events.push_back(EventOf(row));
    return events;
}

std::string FileOf(const ScheduleEvent& event, const std::string& schedule) {
    return CLxFiles::GetFullPath(FieldText(event.event), schedule);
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

// --- Requests

void Scheduler::RunSchedule(std::string_view path) {
    Ask(std::string(path));
}

void Scheduler::EndSchedule() {
    Ask({});
}

void Scheduler::Ask(std::string path) {
    m_request = std::move(path);
    m_sign.Service().log.Do([this] { ReadSchedule(); });
}

void Scheduler::OverrideSchedule() {
    for (ScheduleEvent& event : m_events) event.applied = 0;
    m_playsFormer = false;
    ++m_changeCount;
}

// The request is taken first, so that another one that comes meanwhile is served after it.
void Scheduler::ReadSchedule() {
    std::optional<std::string> path;
    {
        Guard guard(m_sign.Lock());
        path = std::exchange(m_request, std::nullopt);
    }
    if (!path) return;

    const bool ends = path->empty();
    std::vector<ScheduleEvent> events;
    if (!ends) events = ReadEvents(*path);
    if (!ends && events.empty()) return;
    {
        Guard guard(m_sign.Lock());
        for (const ScheduleEvent& event : m_events) m_playsFormer = m_playsFormer || event.applied;
        m_path = std::move(*path);
        m_events = std::move(events);
        m_hasEnded = m_hasEnded || ends;
        ++m_changeCount;
    }
    m_changed.Set();
}

bool Scheduler::GetEvents(platform::OutBytes& events, int32_t& count) const {
    count = static_cast<int32_t>(m_events.size());
    return events.SetBytes({m_events.data(), m_events.size() * sizeof(ScheduleEvent)});
}

std::vector<std::string> Scheduler::Verify(std::string_view path) const {
    struct Answer {
        platform::Event event;
        platform::Error error = 0;
        std::vector<ScheduleRow> rows;
    };
    const std::string schedule(path);
    const auto answer = std::make_shared<Answer>();
    ServiceContext& service = m_sign.Service();
    service.log.Do([answer, schedule] {
        answer->error = LoadSchedule(schedule, answer->rows);
        answer->event.Set();
    });
    if (platform::WaitAny({&answer->event, &service.exit, &m_sign.stop}) != 0 || answer->error) return {schedule};

    std::vector<std::string> faults;
    for (const ScheduleRow& row : answer->rows) {
        const std::string& type = row[kScheduleEventType];
        if ((type != "SQX" && type != "ROT") || row[kScheduleEvent].empty()) continue;
        std::string file = CLxFiles::GetFullPath(row[kScheduleEvent], schedule);
        if (!m_sign.CheckSequence(file)) faults.push_back(std::move(file));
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
    platform::Event* const events[] = {&m_sign.Service().exit, &m_sign.stop, &m_changed};
    for (;;) {
        const int event = platform::WaitAny(events, MillisecondsToNextMinute());
        if (event == 0 || event == 1) break;
        bool hasEnded;
        {
            Guard guard(m_sign.Lock());
            hasEnded = std::exchange(m_hasEnded, false);
            if (hasEnded) m_playsFormer = false;
        }
        if (hasEnded) {
            m_sign.WriteSignValue("Power_Fail_Sequence", "");
            m_sign.BlankSign(Store::BySchedule);
        }
        // Two schedules that name each other take turns by the minute.
        EvaluateSchedule(event == platform::kTimeout ? Handover::Yes : Handover::No);
        m_wakes = (m_wakes + 1) % 100'000;
        ShowStatus();
    }
    platform::ConsoleStatus(kStatusColumn, static_cast<int>(m_sign.Number()), "Done    ");
}

void Scheduler::ShowStatus() const {
    std::string status;
    {
        Guard guard(m_sign.Lock());
        status = platform::FileName(m_path);
    }
    if (status.empty()) status = platform::Format("Cnt:%-6u", m_wakes);
    platform::ConsoleStatus(kStatusColumn, static_cast<int>(m_sign.Number()),
                            platform::Format("%-12.12s", status.c_str()));
}

void Scheduler::EvaluateSchedule(Handover handover) {
    DueEvents due;
    bool isBright = false, isNew = false;
    std::vector<std::string> sequences;
    std::string schedule, nextSchedule;
    uint32_t changeCount;
    {
        Guard guard(m_sign.Lock());
        if (m_events.empty()) return;
        due = FindDueEvents(m_events, platform::LocalTimeNow());
        if (due.dimming) {
            const ScheduleEvent& dimming = m_events[*due.dimming];
            isBright = FieldText(dimming.eventType) == "BRIGHT";
            if (!dimming.applied) ++m_changeCount;
        }
        // What a blank interrupts starts anew behind it.
        if (due.blank) OverrideSchedule();
        isNew = m_playsFormer;
        for (const ScheduleEvent& event : m_events) isNew = isNew || event.applied != event.active;
        schedule = m_path;
        for (size_t i : due.playlist) sequences.push_back(FileOf(m_events[i], schedule));
        if (due.schedule) nextSchedule = FileOf(m_events[*due.schedule], schedule);
        changeCount = m_changeCount;
    }
    if (due.dimming) m_sign.SetDimLevel(isBright ? 255 : 0);
    if (due.blank) {
        m_sign.BlankSign(Store::BySchedule);
    } else if (isNew && m_sign.PlaySequence(WritePlaylist(sequences), LX_PLAY_CONTINUOUS, 0, Store::BySchedule)) {
        Guard guard(m_sign.Lock());
        m_playsFormer = m_changeCount != changeCount;  // something else has been asked for meanwhile
        if (!m_playsFormer)
            for (ScheduleEvent& event : m_events) event.applied = event.active;
        ++m_changeCount;
    }
    if (!due.schedule || handover == Handover::No) return;
    {
        Guard guard(m_sign.Lock());
        if (m_request || m_path != schedule) return;  // an operator was quicker
    }
    m_sign.RunSchedule(nextSchedule);
}

// A sequence that includes them all; empty when it cannot be written. The loader may still have the last one open,
// which can then not be replaced.
std::string Scheduler::WritePlaylist(const std::vector<std::string>& sequences) const {
    const SignConfig& sign = m_sign.Config();
    const std::string folder = platform::Join(platform::TempFolder(), "LxSign");
    platform::MakeFolder(folder);
    CLxSequenceFile playlist;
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
