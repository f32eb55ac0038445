/*
 * Forecasts a schedule over the days of a plan and puts the result into words. Run collects the
 * moments first and then, if asked to, measures the files that are due in each; Text and Due later
 * build their lines from that. A moment refers to its schedule by an index into m_schedules, where
 * 0 is the schedule that was asked about. Due finds run times by the same paths under which
 * AddTimes has stored them.
 */
#include "apps/schedule/verification.h"

#include "libs/datafile/file_names.h"
#include "libs/playback/run_times.h"
#include "platform/base/text.h"
#include "platform/files/path.h"

namespace schedule {

using namespace platform;

Verification Verification::Run(EventList events, const std::string& schedule, const VerificationPlan& plan,
                               Progress& progress) {
    Verification result;
    result.m_hasRunTimes = plan.hasRunTimes;
    result.m_display = events.GetDisplay();
    // The list may be sorted by another column; the forecast gets the events in the order of their
    // numbers.
    if (!events.IsInNumberOrder()) events.SortBy(kScheduleIndex);
    Schedule& first = result.m_schedules.emplace_back(Schedule{schedule, {}});
    for (const ScheduleRow& row : events.Stored()) first.events.push_back(EventOf(row));

    const auto goesOn = [&](std::chrono::sys_days day) {
        // Both ends count: from the 1st to the 7th the total is 7, and the last day is reported as
        // 6.
        return progress.Report((day - plan.days.first).count(), (plan.days.last - plan.days.first).count() + 1);
    };
    for (const ForecastSpan& span : Forecast(result.m_schedules, plan.days, ReadSchedule, goesOn))
        result.m_moments.push_back({span});
    // Goes on after Cancel, too, so that each due path still gets an entry, which Due needs. This
    // waits for the full list of moments, since Count() is the total for the progress.
    for (size_t i = 0; i < result.Count(); ++i) result.AddTimes(result.m_moments[i], i, progress);
    result.m_isComplete = !progress.IsCancelled();
    return result;
}

void Verification::AddTimes(Moment& moment, size_t index, Progress& progress) {
    const DueEvents due = DueAt(moment);
    // A schedule that has taken over counts even with no event due, since Due has a line for its
    // name.
    moment.isAnythingDue = moment.span.schedule > 0 || due != DueEvents();
    if (!m_hasRunTimes) return;
    const Schedule& schedule = m_schedules[moment.span.schedule];
    for (size_t event : due.playlist) {
        const std::string path = schedule.FileOf(schedule.events[event]);
        // A new entry starts at 0 and stays so if Report refuses. A file that comes again, here or
        // in a later moment, is not measured again but still adds to the cycle time.
        const auto [known, isNew] = m_runTimes.try_emplace(path);
        if (isNew && progress.Report(static_cast<int64_t>(index), static_cast<int64_t>(Count()), path))
            known->second = RunTimeOf(path);
        moment.cycleTime += known->second;
    }
}

// As the list shows files.
std::string Verification::NameOf(std::string_view file) const {
    // An otherwise empty event is enough, as CellText gets the one column to format.
    Event event;
    event[kScheduleEvent] = file;
    return CellText(event, kScheduleEvent, m_display);
}

std::string Verification::Text(size_t index) const {
    const Moment& moment = m_moments[index];
    const std::tm& start = moment.span.start;
    const int hour = start.tm_hour, minute = start.tm_min;
    // std::tm counts months from 0 and years from 1900.
    const int month = start.tm_mon + 1, day = start.tm_mday, year = start.tm_year + 1900;
    // On the 12-hour clock, hour 0 becomes 11 % 12 + 1 = 12 AM, and hour 13 becomes 24 % 12 + 1 =
    // 1 PM.
    std::string text =
        m_display.is24Hour
            ? Format("Time: %2.2d:%02d      Date: %2.2d/%02d/%4d        Duration:", hour, minute, month, day, year)
            : Format("Time: %2.2d:%02d %s   Date: %2.2d/%02d/%4d        Duration:", (hour + 11) % 12 + 1, minute,
                     hour < 12 ? "AM" : "PM", month, day, year);
    const int64_t minutes = moment.span.minutes;
    text += Format("  %2d Hours  %02d Minutes", static_cast<int>(minutes / 60), static_cast<int>(minutes % 60));
    // Zero if run times were not asked for, nothing plays, or nothing could be measured.
    if (!moment.cycleTime) return text;
    // A cycle of 90,000 ms in a moment of 60 minutes gives 3,600,000 / 90,000 = 40 cycles and is
    // shown as 0:01:30.
    const int seconds = static_cast<int>(moment.cycleTime / 1000);
    return text + Format("        # Complete Cycles: %-4d      Cycle Time: %2d:%02d:%02d",
                         static_cast<int>(moment.Cycles()), seconds / 3600, seconds / 60 % 60, seconds % 60);
}

static std::string TotalText(uint64_t milliseconds) {
    // 3,725,000 ms are 3725 seconds: 1 hour, 62 % 60 = 2 minutes and 5 seconds.
    const int seconds = static_cast<int>(milliseconds / 1000), hours = seconds / 3600, minutes = seconds / 60 % 60;
    if (!hours) return Format("       Total Run Time:   %d Minutes %d Seconds", minutes, seconds % 60);
    return Format("       Total Run Time:   %d Hours %d Minutes %d Seconds", hours, minutes, seconds % 60);
}

std::vector<Verification::Line> Verification::Due(size_t index) const {
    const Moment& moment = m_moments[index];
    const DueEvents due = DueAt(moment);
    const Schedule& schedule = m_schedules[moment.span.schedule];
    const auto event = [&](size_t number) -> const ScheduleEvent& { return schedule.events[number]; };
    const auto nameOf = [&](size_t number) { return NameOf(FieldText(event(number).event)); };
    std::vector<Line> lines;
    if (moment.span.schedule > 0)  // which has taken over
        lines.push_back({NameOf(CLxFiles::GetRelPath(schedule.path, m_schedules[0].path)), Icon::Schedule});
    if (due.dimming) {
        // Any type other than "DIM" is told as bright.
        const bool isDim = FieldText(event(*due.dimming).eventType) == "DIM";
        lines.push_back(
            {isDim ? "Sign to Dim/Lights On" : "Sign to Bright/Lights Off", isDim ? Icon::Dim : Icon::Bright});
    }
    if (due.blank) lines.push_back({"Sign to Blank", Icon::Blank});
    for (size_t number : due.playlist) {
        const bool isRotation = FieldText(event(number).eventType) == "ROT";
        const std::string path = schedule.FileOf(event(number));
        std::string text = nameOf(number);
        if (m_hasRunTimes) {
            // at() throws for an unknown path, so this relies on AddTimes having gone through the
            // same playlist.
            const uint32_t runTime = m_runTimes.at(path);
            text += Format("         Run Time: %7.2f Seconds", runTime / 1000.0);
            // The last moment lasts beyond what was asked about.
            if (!isRotation && index + 1 < Count()) text += TotalText(runTime * moment.Cycles());
        }
        // Other files leave the path empty, which tells the view that there are no properties to
        // show.
        const bool hasProperties = EqualNoCase(ExtensionOf(path), ".SQX");
        lines.push_back({text, isRotation ? Icon::Rotation : Icon::Sequence, hasProperties ? path : ""});
    }
    if (due.schedule) lines.push_back({nameOf(*due.schedule), Icon::Schedule});
    return lines;
}

}  // namespace schedule
