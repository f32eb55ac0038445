// Events and their cells as texts on the clipboard. The first character tells them apart:
//
//     " 1|SQX|Intro.SQX|8:00|17:00|7/4/1998|7/4/1999|x|x|x|x|x|x|x|  |"   a line for each event; blanks for empty texts
//     "E Intro"  "T 8:00"  "D 7/4/1998"                                   a file, a time, a date
#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "apps/schedule/event.h"
#include "apps/schedule/refusal.h"

namespace schedule {

std::string EventText(const Event& event, Display display);

// What is incomplete, or no event, is left out. `schedule` is the file that they are for, and `from` the one out of
// which they were copied, where it is known.
std::vector<Event> ReadEvents(std::string_view text, std::string_view schedule, std::string_view from = {});

// Of the columns whose cells are copied alone: 'E', 'T' or 'D'; 0 for others.
char LetterOf(int column);
inline bool AreEvents(std::string_view text) {
    return text.starts_with(' ') && std::ranges::count(text, '|') >= kScheduleColumns;
}

// The cell with the time or date that the text holds. `event` stays as it is when that doesn't suit the cell.
std::optional<Refusal> PasteMoment(Event& event, int column, std::string_view text);

}  // namespace schedule
