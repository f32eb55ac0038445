// What a schedule will do in days to come, by the rules by which signs play it.
#pragma once

#include <chrono>
#include <ctime>
#include <functional>
#include <vector>

#include "common/schedule_event.h"

struct ForecastDays {
    std::chrono::sys_days first, last;
    int start = 0;           // of each day, minutes from midnight
    int stop = 24 * 60 - 1;  // the last minute
};

// From `start` on the same events are due, as FindDueEvents tells them, for so many of the minutes asked about.
struct ForecastSpan {
    std::tm start;
    int64_t minutes;
};

// The first span begins when anything is due at all. A hand-over ends its day, since another schedule tells the rest.
// `goesOn` is asked before each day; once it says no, what was found so far is the result.
std::vector<ForecastSpan> Forecast(std::vector<ScheduleEvent> events, const ForecastDays& days,
                                   const std::function<bool(std::chrono::sys_days)>& goesOn = {});
