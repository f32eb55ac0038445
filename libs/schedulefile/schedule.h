// A schedule that a sign runs, and the others that it hands over to.
#pragma once

#include <ctime>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "common/schedule_event.h"

struct Schedule {
    std::string path;
    std::vector<ScheduleEvent> events;

    std::string FileOf(const ScheduleEvent& event) const;  // its full path
};

// Nothing when it cannot be read, or has no events.
std::optional<Schedule> ReadSchedule(std::string_view path);

// The schedule at a path, or nothing where there is none.
using ScheduleReader = std::function<std::optional<Schedule>(std::string_view path)>;

// As `read`, but nothing once it has given more than `events`: somebody may have made schedules that lead on and on,
// and whoever follows them keeps them all.
ScheduleReader ReadAtMost(size_t events, ScheduleReader read);

// The schedule that rules at that moment, where one starts from `schedule`. Schedules hand over to one another, each
// from a time of the day on. Where that leads in a circle, the latest hand-over of the circle counts, of equal ones
// that with the latest first date. So the answer is the same from whichever of them one starts. A schedule that `read`
// does not give leaves the one before in force.
Schedule RulingSchedule(Schedule schedule, const std::tm& now, const ScheduleReader& read = ReadSchedule);

// What a sign needs to run it at any time: the schedule, what it plays, those that it hands over to, and what they
// play.
std::vector<std::string> FilesOfSchedule(std::string_view path, const ScheduleReader& read = ReadSchedule);
