// Schedules for tests, an event in a line: type, file, start and stop, then perhaps the days from Sunday on and a
// rotation.
//
//     SaveSchedule("C:\\Week.SDX", Rows({"SQX A.SQX 8:00 17:00", "ROT R.SQX 0:00 23:59 -xxxxx- 2"}));
#pragma once

#include <string>
#include <vector>

#include "libs/schedulefile/schedule_file.h"
#include "platform/base/text.h"

namespace signservice {

inline std::vector<ScheduleRow> Rows(const std::vector<std::string>& events) {
    std::vector<ScheduleRow> rows;
    for (const std::string& event : events) {
        const auto words = platform::Split(event, " ");
        ScheduleRow& row = rows.emplace_back();
        row[kScheduleEventType] = words[0];
        row[kScheduleEvent] = words[1] == "-" ? " " : words[1];
        row[kScheduleStartTime] = " " + std::string(words[2]);
        row[kScheduleStopTime] = " " + std::string(words[3]);
        row[kScheduleFirstDate] = "1/1/1998";
        row[kScheduleLastDate] = "12/31/2098";
        for (int day = 0; day < 7; ++day)
            row[kScheduleSunday + day] = words.size() < 5 || words[4][day] == 'x' ? "x" : " ";
        row[kScheduleRot] = words.size() < 6 ? " " : words[5];
    }
    return rows;
}

}  // namespace signservice
