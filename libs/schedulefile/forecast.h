// What a schedule will do in days to come, by the rules by which signs play it.
#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <ctime>
#include <functional>
#include <optional>
#include <vector>

#include "libs/schedulefile/due_events.h"
#include "libs/schedulefile/schedule.h"

struct ForecastDays {
    std::chrono::sys_days first, last;
    int start = 0;           // of each day, minutes from midnight
    int stop = 24 * 60 - 1;  // the last minute
};

// What is due by one of several schedules. Of hand-overs only one that nobody follows, as that schedule can't be read.
DueEvents FindDueEvents(std::vector<Schedule>& schedules, size_t ruling, const std::tm& now);

// From `start` on the same events are due for so many of the minutes asked about.
struct ForecastSpan {
    std::tm start;
    int64_t minutes;
    size_t schedule = 0;  // whose events they are
};

// What a sign will do that runs the first of `schedules`. Those that it hands over to join them, as `read` gives them.
// The first span begins when anything is due at all. `goesOn` is asked before each day; once it says no, what was found
// so far is the result.
std::vector<ForecastSpan> Forecast(std::vector<Schedule>& schedules, const ForecastDays& days,
                                   const ScheduleReader& read = ReadSchedule,
                                   const std::function<bool(std::chrono::sys_days)>& goesOn = {});

// How a sign is left that has run the schedule since then, or for a week.
struct ScheduleTraces {
    Schedule ruling;                       // the schedule itself, or one that it has handed over to
    std::optional<ScheduleEvent> dimming;  // "DIM" and "BRIGHT" count until the next of them starts
    int64_t shownAt = 0;                   // the last minute with a sequence or "BLANK", of ClockMinutes
};
ScheduleTraces TracesOf(const Schedule& schedule, const std::tm& since, const std::tm& now,
                        const ScheduleReader& read = ReadSchedule);

// Whether a sign that runs it shows nothing more from that moment on, by it and by those that it hands over to. Where
// none of them has a sequence at all, whether it dims and blanks nothing more either. One with thousands of events on
// days of their own counts as one that goes on: to look at them all would take minutes.
bool IsOver(const Schedule& schedule, const std::tm& now, const ScheduleReader& read = ReadSchedule);
