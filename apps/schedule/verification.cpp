#include "apps/schedule/verification.h"

#include <map>

#include "libs/datafile/file_names.h"
#include "libs/playback/run_times.h"
#include "platform/base/text.h"

namespace schedule {

using namespace platform;

std::optional<Verification> Verification::Run(const EventList& events, const std::string& schedule,
                                              const VerificationPlan& plan, Progress& progress) {
    Verification result;
    result.m_hasRunTimes = plan.hasRunTimes;
    result.m_display = events.GetDisplay();
    std::map<std::string, uint32_t, LessNoCase> runTimes;
    for (int index = 0; index < events.Count(); ++index) {
        const Event& event = events[index];
        result.m_names.push_back(events.Text(index, kScheduleEvent));
        result.m_events.push_back(EventOf(StoredEvent(event)));
        uint32_t& runTime = result.m_runTimes.emplace_back();
        const std::string& kind = event[kScheduleEventType];
        if (!plan.hasRunTimes || !HasFile(kind) || IsHandover(kind)) continue;
        const std::string path = CLxFiles::GetFullPath(event[kScheduleEvent], schedule);
        if (!progress.Report(index, events.Count(), path)) return {};
        const auto [known, isNew] = runTimes.try_emplace(path);
        if (isNew) known->second = RunTimeOf(path);
        runTime = known->second;
    }
    const auto goesOn = [&](std::chrono::sys_days day) {
        return progress.Report((day - plan.days.first).count(), (plan.days.last - plan.days.first).count() + 1);
    };
    for (const ForecastSpan& span : Forecast(result.m_events, plan.days, goesOn)) {
        Moment& moment = result.m_moments.emplace_back(Moment{span});
        const DueEvents due = result.DueAt(moment);
        moment.isAnythingDue = due != DueEvents();
        for (size_t event : due.playlist) moment.cycleTime += result.m_runTimes[event];
    }
    if (progress.IsCancelled()) return {};
    return result;
}

std::string Verification::Text(size_t index) const {
    const Moment& moment = m_moments[index];
    const std::tm& start = moment.span.start;
    const int hour = start.tm_hour, minute = start.tm_min;
    const int month = start.tm_mon + 1, day = start.tm_mday, year = start.tm_year + 1900;
    std::string text =
        m_display.is24Hour
            ? Format("Time: %2.2d:%02d      Date: %2.2d/%02d/%4d        Duration:", hour, minute, month, day, year)
            : Format("Time: %2.2d:%02d %s   Date: %2.2d/%02d/%4d        Duration:", (hour + 11) % 12 + 1, minute,
                     hour < 12 ? "AM" : "PM", month, day, year);
    const int64_t minutes = moment.span.minutes;
    text += Format("  %2d Hours  %02d Minutes", static_cast<int>(minutes / 60), static_cast<int>(minutes % 60));
    if (!moment.cycleTime) return text;
    const int seconds = static_cast<int>(moment.cycleTime / 1000);
    return text + Format("        # Complete Cycles: %-4d      Cycle Time: %2d:%02d:%02d",
                         static_cast<int>(moment.Cycles()), seconds / 3600, seconds / 60 % 60, seconds % 60);
}

static std::string TotalText(uint64_t milliseconds) {
    const int seconds = static_cast<int>(milliseconds / 1000), hours = seconds / 3600, minutes = seconds / 60 % 60;
    if (!hours) return Format("       Total Run Time:   %d Minutes %d Seconds", minutes, seconds % 60);
    return Format("       Total Run Time:   %d Hours %d Minutes %d Seconds", hours, minutes, seconds % 60);
}

std::vector<Verification::Line> Verification::Due(size_t index) const {
    const Moment& moment = m_moments[index];
    const DueEvents due = DueAt(moment);
    std::vector<Line> lines;
    if (due.dimming) {
        const bool isDim = FieldText(m_events[*due.dimming].eventType) == "DIM";
        lines.push_back({isDim ? "Sign to Dim/Lights On" : "Sign to Bright/Lights Off",
                         isDim ? Icon::Dim : Icon::Bright, static_cast<int>(*due.dimming)});
    }
    if (due.blank) lines.push_back({"Sign to Blank", Icon::Blank});
    for (size_t event : due.playlist) {
        const bool isRotation = FieldText(m_events[event].eventType) == "ROT";
        std::string text = m_names[event];
        if (m_hasRunTimes) text += Format("         Run Time: %7.2f Seconds", m_runTimes[event] / 1000.0);
        // The last moment lasts beyond what was asked about.
        if (m_hasRunTimes && !isRotation && index + 1 < Count()) text += TotalText(m_runTimes[event] * moment.Cycles());
        lines.push_back({text, isRotation ? Icon::Rotation : Icon::Sequence, static_cast<int>(event)});
    }
    if (due.schedule) lines.push_back({m_names[*due.schedule], Icon::Schedule, static_cast<int>(*due.schedule)});
    return lines;
}

}  // namespace schedule
