// What the dialogs ask of the times and dates that a person enters. The first thing that is wrong is told.
#pragma once

#include <optional>
#include <string>

#include "apps/schedule/moments.h"
#include "apps/schedule/refusal.h"

namespace schedule {

struct TimeEntry {
    std::optional<int> hour, minute;  // nothing when the field is empty
    bool isAfternoon = false;         // counts where hours go to 12

    static TimeEntry Of(std::optional<int> time, bool is24Hour);
    int Minutes(bool is24Hour) const;  // from midnight, once it was checked
};

// The dialogs differ in some captions.
struct TimeCaptions {
    const char* order = "Start Time Error";  // of a stop before the start
    const char* noStopMinute = "Stop Time Error";
    const char* startHour = "Start Hour Error";
};

std::optional<Refusal> CheckStart(const TimeEntry& start, bool is24Hour);
std::optional<Refusal> CheckTimes(const TimeEntry& start, const TimeEntry& stop, bool is24Hour,
                                  const TimeCaptions& captions);

// As they were typed. `order` is the caption for a last date before the first.
std::optional<Refusal> CheckDates(const std::string& first, const std::string& last, const char* order);

struct EventEntry {
    std::string kind, file;
    TimeEntry start, stop;
    std::string first, last;
};
std::optional<Refusal> CheckKind(const std::string& kind);
std::optional<Refusal> CheckEvent(const EventEntry& entry, bool is24Hour);

}  // namespace schedule
