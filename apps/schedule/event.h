// The events of an open schedule: rows of its file, with no blanks around their texts. An empty text stands for what an
// event of its kind doesn't have.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "apps/schedule/moments.h"
#include "libs/schedulefile/schedule_file.h"

namespace schedule {

using Event = ScheduleRow;

inline constexpr std::array<std::string_view, 6> kKinds = {"SQX", "DIM", "BRIGHT", "BLANK", "ROT", "SDX"};

bool IsKind(std::string_view text);
bool HasFile(std::string_view kind);
bool HasCell(std::string_view kind, int column);  // that can be edited; or leaves it empty
inline bool IsHandover(std::string_view kind) {
    return kind == "SDX";
}
inline bool IsTime(int column) {
    return column == kScheduleStartTime || column == kScheduleStopTime;
}
inline bool IsDate(int column) {
    return column == kScheduleFirstDate || column == kScheduleLastDate;
}
inline bool IsWeekday(int column) {
    return column >= kScheduleSunday && column <= kScheduleSaturday;
}

inline void SetDay(Event& event, int column, bool isOn) {
    event[column].assign(isOn ? 1 : 0, 'x');
}

Event ReadEvent(ScheduleRow stored);
ScheduleRow StoredEvent(Event event);

Event NewEvent(Date today);

// With all that goes with it: a hand-over has only a start, on every day of the week; what becomes something else then
// lasts until the end of the day, for a year.
void SetKind(Event& event, std::string_view kind);

// A sequence or a schedule, as seen from the folder of this one. The kind becomes one that has such a file.
void SetFile(Event& event, std::string_view path);

// The file of an event of one schedule, as seen from another. Empty for none.
std::string MovedFile(std::string_view file, std::string_view from, std::string_view to);

struct Display {
    bool is24Hour = true;
    bool showsPaths = true;  // else the names of the files alone

    bool operator==(const Display&) const = default;
};

// What the list shows in a column. The columns of the file come first; behind them stands what follows from them, which
// nobody edits.
std::string CellText(const Event& event, int column, Display display);

// In words: "Intro is scheduled to run between 8:00 and 17:00 …"
std::string Describe(const Event& event, Display display);

}  // namespace schedule
