// The dialogs in which events, times and dates are entered. Each gives false, or nothing, and changes nothing when the
// person cancels.
#pragma once

#include <QPoint>
#include <QWidget>
#include <optional>
#include <string>
#include <string_view>

#include "apps/schedule/event.h"
#include "libs/schedulefile/forecast.h"

namespace schedule {

// A whole event. `number` is that of its row, `schedule` the file that it is for.
bool EditEvent(Event& event, int number, std::string_view schedule, bool is24Hour, QWidget* parent);

// These open with their left top corner at the place.
bool EditKind(Event& event, QPoint place, QWidget* parent);
bool EditTimes(Event& event, bool is24Hour, QPoint place, QWidget* parent);
std::optional<std::string> SelectTime(std::string_view preset, bool is24Hour, QPoint place, QWidget* parent);

struct VerificationPlan {
    ForecastDays days;
    bool hasRunTimes = true;
};
bool EditPlan(VerificationPlan& plan, bool is24Hour, QWidget* parent);

// The file of an event of that kind, as a full path; empty after Cancel.
std::string ChooseFile(std::string_view kind, std::string_view start, QWidget* parent);

}  // namespace schedule
