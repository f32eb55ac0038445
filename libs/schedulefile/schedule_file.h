// Schedule files (SDX): a database with one table, [LxSched], of fifteen texts for each event. The schedule editor
// writes them, the sign service plays them.
//
//     Index                      number of the row, from 1
//     EventType                  "SQX", "SDX", "ROT", "BLANK", "BRIGHT", "DIM"
//     Event                      its file as seen from the schedule's folder, or a blank
//     StartTime, StopTime        " 21:05"
//     FirstDate, LastDate        "7/4/1998", the month first
//     Sunday … Saturday          "x" or a blank
//     Rot                        how many other sequences play between two rotations
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"

enum ScheduleColumn {
    kScheduleIndex,
    kScheduleEventType,
    kScheduleEvent,
    kScheduleStartTime,
    kScheduleStopTime,
    kScheduleFirstDate,
    kScheduleLastDate,
    kScheduleSunday,
    kScheduleSaturday = kScheduleSunday + 6,
    kScheduleRot,
    kScheduleColumns
};

using ScheduleRow = std::array<std::string, kScheduleColumns>;

// 13 when the file is no schedule. After a later failure `rows` has those that could be read.
platform::Error LoadSchedule(std::string_view path, std::vector<ScheduleRow>& rows);

// Replaces all rows of a schedule, or makes the file when there is none. Rows are numbered in their order, whatever
// their index says. A failure leaves the stored schedule as it was, and no new file. 87 when a text is too long for its
// column, 13 when the file is something else.
platform::Error SaveSchedule(std::string_view path, const std::vector<ScheduleRow>& rows);
