// Schedules as signs read them, from folders that may be slow.
#pragma once

#include <optional>
#include <string_view>

#include "libs/schedulefile/schedule.h"

// As ReadSchedule, and nothing where the folder does not answer in time. It is read on then, and there at the next
// call.
std::optional<Schedule> ReadScheduleInTime(std::string_view path);

std::optional<Schedule> ReadOrderedSchedule(std::string_view path);  // the same with more time: somebody waits for it

// For those that a schedule hands over to, and on. Gives nothing once it has read far more than anybody needs.
ScheduleReader ReadFurther();
