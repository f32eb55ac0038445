// What a schedule does at one moment.
#pragma once

#include <cstddef>
#include <cstdint>
#include <ctime>
#include <optional>
#include <span>
#include <vector>

#include "common/schedule_event.h"
#include "libs/schedulefile/schedule_file.h"

ScheduleEvent EventOf(const ScheduleRow& row);
bool IsSequence(const ScheduleEvent& event);

// Time, date and day of the week, coded as in events.
struct ScheduleMoment {
    uint32_t time, date;
    uint8_t day;

    explicit ScheduleMoment(const std::tm& moment);
};

// Minutes as the clock on the wall has them: where summer time begins it skips some, and they count as over.
int64_t ClockMinutes(const std::tm& moment);

// Whether they lie within the event.
bool InRange(uint32_t time, uint32_t date, uint8_t day, const ScheduleEvent& event);

// Schedules hand over to others from a time of the day on. The latest of these counts, of equal ones that with the
// latest first date.
bool IsLaterHandover(const ScheduleEvent& event, const ScheduleEvent& than);

// Indexes of events. Of each kind that can rule but once, the first one due does; of hand-overs the latest.
struct DueEvents {
    std::optional<size_t> blank;
    std::optional<size_t> dimming;   // "BRIGHT" or "DIM"
    std::optional<size_t> schedule;  // another one takes over
    std::vector<size_t> playlist;    // one cycle, with the last rotation in its places; empty while the sign is blank

    bool operator==(const DueEvents&) const = default;
};

// Marks in `events` which ones are active.
DueEvents FindDueEvents(std::span<ScheduleEvent> events, const std::tm& now);
