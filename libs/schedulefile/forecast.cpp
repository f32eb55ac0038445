#include "libs/schedulefile/forecast.h"

#include <algorithm>

#include "libs/schedulefile/due_events.h"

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

// The minutes of a day at which other events may be due than in the minute before, and the end.
std::vector<int> Boundaries(const std::vector<ScheduleEvent>& events, sys_days day, const ForecastDays& days) {
    const std::tm midnight = MomentOf(day, 0);
    const uint32_t date = ScheduleDate(midnight.tm_year + 1900, midnight.tm_mon + 1, midnight.tm_mday);
    const auto weekday = static_cast<uint8_t>(1 << midnight.tm_wday);
    std::vector<int> minutes = {days.start, days.stop + 1};
    for (const ScheduleEvent& event : events) {
        if (!InRange(event.start, date, weekday, event)) continue;
        for (const int minute : {MinuteOf(event.start), MinuteOf(event.stop + 1)})
            if (minute > days.start && minute <= days.stop) minutes.push_back(minute);
    }
    std::ranges::sort(minutes);
    minutes.erase(std::unique(minutes.begin(), minutes.end()), minutes.end());
    return minutes;
}

}  // namespace

std::vector<ForecastSpan> Forecast(std::vector<ScheduleEvent> events, const ForecastDays& days,
                                   const std::function<bool(sys_days)>& goesOn) {
    std::vector<ForecastSpan> spans;
    DueEvents former;
    for (sys_days day = days.first; day == days.first || day <= days.last; day += std::chrono::days(1)) {
        if (goesOn && !goesOn(day)) break;
        const std::vector<int> minutes = Boundaries(events, day, days);
        for (size_t i = 0; i + 1 < minutes.size() && (i == 0 || !former.schedule); ++i) {
            const std::tm moment = MomentOf(day, minutes[i]);
            DueEvents due = FindDueEvents(events, moment);
            if (due != former) spans.push_back({moment, 0});
            if (!spans.empty()) spans.back().minutes += due.schedule ? 1 : minutes[i + 1] - minutes[i];
            former = std::move(due);
        }
    }
    return spans;
}
