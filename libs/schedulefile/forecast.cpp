/*
 * Tells what a sign will do, or has done, by following its schedule and those that it hands over
 * to. Course walks through a day in parts between the minutes that Boundaries collects, changes
 * the ruling schedule where a hand-over comes due, and passes each part to a callback. Forecast
 * joins the parts into spans, TracesOf keeps what was noted last, and IsOver looks for a sequence
 * still to come. Course appends to the vector of schedules it is given, so indexes into it stay
 * valid, while references may not.
 */
#include "libs/schedulefile/forecast.h"

#include <algorithm>
#include <optional>
#include <set>
#include <string>
#include <utility>

#include "libs/schedulefile/due_events.h"
#include "platform/base/text.h"
#include "platform/time/clock.h"

using std::chrono::sys_days;

namespace {

constexpr int kLastMinute = 24 * 60 - 1;

std::tm MomentOf(sys_days day, int minute) {
    const std::chrono::year_month_day date = day;
    std::tm moment{};
    moment.tm_year = static_cast<int>(date.year()) - 1900;
    moment.tm_mon = static_cast<int>(static_cast<unsigned>(date.month())) - 1;
    moment.tm_mday = static_cast<int>(static_cast<unsigned>(date.day()));
    moment.tm_wday = static_cast<int>(std::chrono::weekday(day).c_encoding());
    moment.tm_hour = minute / 60;
    moment.tm_min = minute % 60;
    return moment;
}

bool IsHandover(const ScheduleEvent& event) {
    return FieldText(event.eventType) == "SDX";
}

// Of a time as it is coded in events.
int MinuteOf(uint32_t time) {
    // An hour counts 64 in the code, so one past a stop at 17:59 is 17 * 64 + 60, which gives 17 *
    // 60 + 60 = 1080, or 18:00.
    return static_cast<int>(time / 64 * 60 + std::min(time % 64, 60u));
}

// Their count for one that is not there.
size_t IndexOf(const std::vector<Schedule>& schedules, std::string_view path) {
    const auto isIt = [path](const Schedule& schedule) { return platform::EqualNoCase(schedule.path, path); };
    return static_cast<size_t>(std::ranges::find_if(schedules, isIt) - schedules.begin());
}

// The minutes of a day, after `start`, at which other events may be due than in the minute before, and the end.
// Schedules that don't rule may take over again.
struct Boundaries {
    // Holds `stop` + 1 from the outset, so that upper_bound finds a next minute for each one up to
    // `stop`.
    std::set<int> minutes;
    // Holds `start` whatever the events say, as a hand-over may have come due before it or with
    // the new day.
    std::set<int> handovers;

    Boundaries(const std::vector<Schedule>& schedules, size_t ruling, sys_days day, int start, int stop)
        : minutes{stop + 1}, handovers{start} {
        const auto [midnight, date, weekday] = ScheduleMoment(MomentOf(day, 0));
        for (size_t i = 0; i < schedules.size(); ++i) {
            for (const ScheduleEvent& event : schedules[i].events) {
                const bool isHandover = IsHandover(event);
                // Asking at the event's own start leaves the date and weekday to decide, and drops
                // a sequence that stops before it starts. Sequences of other schedules don't
                // matter here, but their hand-overs do.
                if ((i != ruling && !isHandover) || !InRange(event.start, date, weekday, event)) continue;
                for (const int minute : {MinuteOf(event.start), MinuteOf(event.stop + 1)})
                    if (minute > start && minute <= stop) minutes.insert(minute);
                if (isHandover) handovers.insert(MinuteOf(event.start));
            }
        }
    }
};

// The way of a sign through several schedules. Each is read once; one that can't be read has no events.
class Course {
public:
    Course(std::vector<Schedule>& schedules, const ScheduleReader& read) : m_schedules(schedules), m_read(read) {}

    size_t Ruling() const { return m_ruling; }

    // Calls `use` with each part of a day during which the same events are due: its first moment, and its minutes.
    template <class Use>
    void FollowDay(sys_days day, int start, int stop, Use use) {
        Boundaries boundaries(m_schedules, m_ruling, day, start, stop);
        for (int minute = start; minute <= stop;) {
            const std::tm moment = MomentOf(day, minute);
            // Handing over comes before `use`, so the new schedule already rules in the minute in
            // which the hand-over starts. The boundaries are gathered anew for the whole day;
            // upper_bound passes over those up to `minute`.
            if (boundaries.handovers.contains(minute) && HandsOver(moment))
                boundaries = Boundaries(m_schedules, m_ruling, day, start, stop);
            const int next = *boundaries.minutes.upper_bound(minute);
            use(moment, next - minute);
            minute = next;
        }
    }

private:
    // False when everything is as it was: who rules, and who may take over.
    bool HandsOver(const std::tm& moment) {
        if (!FindDueEvents(m_schedules[m_ruling].events, moment).schedule) return false;
        const auto read = [this](std::string_view path) {
            const Schedule& known = m_schedules[Find(path)];
            return known.events.empty() ? std::nullopt : std::optional(known);
        };
        // The count matters as well as who rules. If A hands over to B at 8:00 and B back to A at
        // 12:00, A rules at 13:00 as before, but B has joined the schedules, and its next
        // hand-over at 14:00 must become a boundary.
        const std::pair former(m_ruling, m_schedules.size());
        m_ruling = Find(RulingSchedule(m_schedules[m_ruling], moment, read).path);
        return former != std::pair(m_ruling, m_schedules.size());
    }

    size_t Find(std::string_view path) {
        const size_t known = IndexOf(m_schedules, path);
        // `known` is the count before this, and so the index of the one added. A failed read is
        // kept as a schedule without events, which saves trying it again.
        if (known == m_schedules.size()) m_schedules.push_back(m_read(path).value_or(Schedule{std::string(path), {}}));
        return known;
    }

    std::vector<Schedule>& m_schedules;
    const ScheduleReader& m_read;
    size_t m_ruling = 0;
};

sys_days DayOf(uint32_t date) {
    using namespace std::chrono;
    const year_month month = year(static_cast<int>(date / 512)) / static_cast<int>(date / 32 % 16);
    // Counting on from the first of the month also copes with a day that the month lacks: 31 June
    // becomes 1 July.
    return sys_days(month / 1) + days(static_cast<int>(date % 32) - 1);
}

}  // namespace

DueEvents FindDueEvents(std::vector<Schedule>& schedules, size_t ruling, const std::tm& now) {
    DueEvents due = FindDueEvents(schedules[ruling].events, now);
    if (!due.schedule) return due;
    const size_t next = IndexOf(schedules, schedules[ruling].FileOf(schedules[ruling].events[*due.schedule]));
    if (next == schedules.size() || !schedules[next].events.empty()) due.schedule.reset();
    return due;
}

std::vector<ForecastSpan> Forecast(std::vector<Schedule>& schedules, const ForecastDays& days,
                                   const ScheduleReader& read, const std::function<bool(sys_days)>& goesOn) {
    std::vector<ForecastSpan> spans;
    Course course(schedules, read);
    std::pair<size_t, DueEvents> former;
    for (sys_days day = days.first; day == days.first || day <= days.last; day += std::chrono::days(1)) {
        if (goesOn && !goesOn(day)) break;
        course.FollowDay(day, days.start, days.stop, [&](const std::tm& moment, int minutes) {
            std::pair due(course.Ruling(), FindDueEvents(schedules, course.Ruling(), moment));
            if (due.second == DueEvents()) due.first = 0;  // nothing is nothing, whoever says so
            if (due != former) spans.push_back({moment, 0, course.Ruling()});
            // Minutes add up across midnight while the same events are due: a sequence that plays
            // around the clock for three days makes one span of 4320.
            if (!spans.empty()) spans.back().minutes += minutes;
            former = std::move(due);
        });
    }
    return spans;
}

ScheduleTraces TracesOf(const Schedule& schedule, const std::tm& since, const std::tm& now,
                        const ScheduleReader& read) {
    std::vector<Schedule> schedules = {schedule};
    Course course(schedules, read);
    ScheduleTraces traces;
    const auto note = [&](const std::tm& moment, int minutes) {
        std::vector<ScheduleEvent>& events = schedules[course.Ruling()].events;
        const DueEvents due = FindDueEvents(events, moment);
        // Parts come in order of time, so later notes replace earlier ones, and a dimming stays
        // noted after its event has stopped. A part of 541 minutes from 8:00 on has its last
        // minute at 17:00, hence the - 1 below.
        if (due.dimming) traces.dimming = events[*due.dimming];
        if (due.blank || !due.playlist.empty()) traces.shownAt = ClockMinutes(moment) + minutes - 1;
    };
    constexpr int64_t kDay = kLastMinute + 1;
    // A `since` more than a week back is cut to a week, and one after `now` becomes `now`.
    const int64_t last = ClockMinutes(now), first = std::clamp(ClockMinutes(since), last - 7 * kDay, last);
    for (int64_t day = first / kDay; day <= last / kDay; ++day) {
        // With `since` at 22:00 yesterday and `now` at 6:30, the two lines give 1320 to 1439 for
        // yesterday and 0 to 390 for today.
        const auto start = static_cast<int>(std::max<int64_t>(first - day * kDay, 0));
        const auto stop = static_cast<int>(std::min<int64_t>(last - day * kDay, kLastMinute));
        course.FollowDay(sys_days(std::chrono::days(day)), start, stop, note);
    }
    traces.ruling = std::move(schedules[course.Ruling()]);
    return traces;
}

bool IsOver(const Schedule& schedule, const std::tm& now, const ScheduleReader& read) {
    using std::chrono::days, std::chrono::weeks;
    constexpr size_t kMostLooks = 10'000'000;  // at an event, which take a quarter of a second
    std::vector<Schedule> schedules = {schedule};
    Course course(schedules, read);
    bool isSequenceDue = false, isAnythingDue = false;
    size_t looks = 0;
    const sys_days today = DayOf(ScheduleMoment(now).date);
    for (sys_days day = today;;) {
        const int start = day == today ? now.tm_hour * 60 + now.tm_min : 0;
        course.FollowDay(day, start, kLastMinute, [&](const std::tm& moment, int) {
            std::vector<ScheduleEvent>& events = schedules[course.Ruling()].events;
            FindDueEvents(events, moment);
            looks += events.size();
            isSequenceDue |= std::ranges::any_of(events, [](auto& event) { return event.active && IsSequence(event); });
            isAnythingDue |=
                std::ranges::any_of(events, [](auto& event) { return event.active && !IsHandover(event); });
        });
        if (isSequenceDue || looks > kMostLooks) return false;

        // Weeks are alike until another event begins, once schedules that alternate have had their turns.
        sys_days begun = today;
        std::optional<sys_days> next;
        for (const Schedule& one : schedules) {
            for (const ScheduleEvent& event : one.events) {
                const sys_days first = DayOf(event.firstDate);
                if (first <= day) begun = std::max(begun, first);
                if (first > day) next = std::min(next.value_or(first), first);
            }
        }
        // With one schedule this holds from the 15th day after the last beginning, with two from
        // the 22nd.
        const bool isKnown = day - begun > weeks(schedules.size() + 1);
        if (isKnown && !next) break;
        // Whole weeks keep the weekday and don't pass the next beginning: 17 days before it the
        // step is 14 days, and the last three are taken one by one.
        day += isKnown ? std::max<days>(days(1), std::chrono::floor<weeks>(*next - day)) : days(1);
    }
    const auto hasSequences = [](const Schedule& one) { return std::ranges::any_of(one.events, IsSequence); };
    // No sequence was found due if this is reached. DIM alone still goes on while it comes due;
    // beside a sequence that has expired it doesn't count, and the schedule is over.
    return !isAnythingDue || std::ranges::any_of(schedules, hasSequences);
}
