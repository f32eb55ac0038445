#include "libs/schedulefile/forecast.h"

#include <algorithm>
#include <optional>
#include <set>
#include <string>
#include <utility>

#include "libs/schedulefile/due_events.h"
#include "platform/base/text.h"

using std::chrono::sys_days;

namespace {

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

// Of a time as it is coded in events.
int MinuteOf(uint32_t time) {
    return static_cast<int>(time / 64 * 60 + std::min(time % 64, 60u));
}

// Their count for one that is not there.
size_t IndexOf(const std::vector<Schedule>& schedules, std::string_view path) {
    const auto isIt = [path](const Schedule& schedule) { return platform::EqualNoCase(schedule.path, path); };
    return static_cast<size_t>(std::ranges::find_if(schedules, isIt) - schedules.begin());
}

// The minutes of a day at which other events may be due than in the minute before, and the end. Schedules that don't
// rule may take over again.
struct Boundaries {
    std::set<int> minutes;
    std::set<int> handovers;

    Boundaries(const std::vector<Schedule>& schedules, size_t ruling, sys_days day, const ForecastDays& days)
        : minutes{days.stop + 1}, handovers{days.start} {
        const std::tm midnight = MomentOf(day, 0);
        const uint32_t date = ScheduleDate(midnight.tm_year + 1900, midnight.tm_mon + 1, midnight.tm_mday);
        const auto weekday = static_cast<uint8_t>(1 << midnight.tm_wday);
        for (size_t i = 0; i < schedules.size(); ++i) {
            for (const ScheduleEvent& event : schedules[i].events) {
                const bool isHandover = FieldText(event.eventType) == "SDX";
                if ((i != ruling && !isHandover) || !InRange(event.start, date, weekday, event)) continue;
                for (const int minute : {MinuteOf(event.start), MinuteOf(event.stop + 1)})
                    if (minute > days.start && minute <= days.stop) minutes.insert(minute);
                if (isHandover) handovers.insert(MinuteOf(event.start));
            }
        }
    }
};

// Which of several schedules rules. Each is read once; one that can't be read has no events.
class Rule {
public:
    Rule(std::vector<Schedule>& schedules, const ScheduleReader& read) : m_schedules(schedules), m_read(read) {}

    size_t Current() const { return m_current; }

    bool ChangesAt(const std::tm& moment) {
        if (!FindDueEvents(m_schedules[m_current].events, moment).schedule) return false;
        const auto read = [this](std::string_view path) {
            const Schedule& known = m_schedules[Find(path)];
            return known.events.empty() ? std::nullopt : std::optional(known);
        };
        const size_t former = std::exchange(m_current, Find(RulingSchedule(m_schedules[m_current], moment, read).path));
        return m_current != former;
    }

private:
    size_t Find(std::string_view path) {
        const size_t known = IndexOf(m_schedules, path);
        if (known == m_schedules.size()) m_schedules.push_back(m_read(path).value_or(Schedule{std::string(path), {}}));
        return known;
    }

    std::vector<Schedule>& m_schedules;
    const ScheduleReader& m_read;
    size_t m_current = 0;
};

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
    Rule rule(schedules, read);
    std::pair<size_t, DueEvents> former;
    for (sys_days day = days.first; day == days.first || day <= days.last; day += std::chrono::days(1)) {
        if (goesOn && !goesOn(day)) break;
        Boundaries boundaries(schedules, rule.Current(), day, days);
        for (int minute = days.start; minute <= days.stop;) {
            const std::tm moment = MomentOf(day, minute);
            if (boundaries.handovers.contains(minute) && rule.ChangesAt(moment))
                boundaries = Boundaries(schedules, rule.Current(), day, days);
            std::pair due(rule.Current(), FindDueEvents(schedules, rule.Current(), moment));
            if (due.second == DueEvents()) due.first = 0;  // nothing is nothing, whoever says so
            if (due != former) spans.push_back({moment, 0, rule.Current()});
            const int next = *boundaries.minutes.upper_bound(minute);
            if (!spans.empty()) spans.back().minutes += next - minute;
            former = std::move(due);
            minute = next;
        }
    }
    return spans;
}
