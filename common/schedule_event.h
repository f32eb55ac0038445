// An event of a schedule as the sign service runs it and tells it to its clients.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

#include "common/record_text.h"

// Signs play what is due as one sequence, which lies in a folder of this name.
inline constexpr std::string_view kPlaylistFolder = "LxSign";

struct ScheduleEvent {
    char eventType[7] = {};  // "SQX", "SDX", "ROT", "BLANK", "BRIGHT" or "DIM"
    char event[257] = {};    // its file, as seen from the folder of the schedule
    uint32_t start = 0;      // times are hour * 64 + minute
    uint32_t stop = 0;       // the last minute
    uint32_t firstDate = 0;  // dates are year * 512 + month * 32 + day
    uint32_t lastDate = 0;   // the last day
    uint8_t days = 0;        // bit 0 Sunday to bit 6 Saturday
    uint8_t unused[3] = {};
    int32_t rot = 0;       // a rotation sequence plays before every so many others
    uint32_t applied = 0;  // 1 when the sign plays as it does because of this event
    uint32_t active = 0;   // 1 when it is due
};

static_assert(sizeof(ScheduleEvent) == 296 && offsetof(ScheduleEvent, start) == 264);
static_assert(offsetof(ScheduleEvent, rot) == 284 && offsetof(ScheduleEvent, active) == 292);

constexpr uint32_t ScheduleTime(uint32_t hour, uint32_t minute) {
    return hour * 64 + minute;
}
constexpr uint32_t ScheduleDate(uint32_t year, uint32_t month, uint32_t day) {
    return year * 512 + month * 32 + day;
}
