/*
 * Turns events into the text that the clipboard carries, and such text back into events for a
 * schedule. EventText writes a fixed number of cells, each closed by a bar; ReadEvents cuts the
 * text at the bars and hands each full group to ReadOne, which checks and adapts it. PasteMoment
 * puts a single time or date into an existing event.
 */
#include "apps/schedule/clipboard_text.h"

#include <algorithm>
#include <span>

#include "libs/datafile/file_names.h"
#include "platform/base/text.h"

namespace schedule {

using namespace platform;

std::string EventText(const Event& event, Display display) {
    // AreEvents recognises the text by this leading space.
    std::string text = " ";
    for (int column = 0; column < kScheduleColumns; ++column) {
        // The path of the file, however it is shown.
        const std::string cell = column == kScheduleEvent ? event[column] : CellText(event, column, display);
        text += !cell.empty() ? cell : IsWeekday(column) ? " " : "  ";
        text += '|';
    }
    return text + "\r\n";
}

static constexpr size_t kMostPath = 255;  // that schedule files take

static std::optional<Event> ReadOne(std::span<const std::string_view> cells, std::string_view schedule,
                                    std::string_view from) {
    ScheduleRow row;
    std::ranges::copy(cells, row.begin());
    Event event = ReadEvent(std::move(row));
    const std::string& kind = event[kScheduleEventType];
    if (!IsKind(kind)) return {};
    // A kind that has the cell needs a readable time; for other kinds any text passes. Readable
    // times are rewritten in one form, however they were copied.
    for (int column : {kScheduleStartTime, kScheduleStopTime}) {
        const auto time = ReadTime(event[column]);
        if (HasCell(kind, column) && !time) return {};
        if (time) event[column] = TimeText(*time, true);
    }
    for (int column : {kScheduleFirstDate, kScheduleLastDate})
        if (HasCell(kind, column) && !ReadDate(event[column])) return {};
    event[kScheduleEvent] = from.empty() ? CLxFiles::GetRelPath(event[kScheduleEvent], schedule)
                                         : MovedFile(event[kScheduleEvent], from, schedule);
    // Measured after the path was adapted to the schedule, since that can change its length.
    if (event[kScheduleEvent].size() > kMostPath) return {};
    // 120 becomes 99, for example, and kinds other than ROT lose their number.
    event[kScheduleRot] = kind == "ROT" ? std::to_string(std::clamp(LeadingInt(event[kScheduleRot]), 0, 99)) : "";
    return event;
}

std::vector<Event> ReadEvents(std::string_view text, std::string_view schedule, std::string_view from) {
    std::vector<Event> events;
    // Drops what follows the last bar, such as the final line break. Without a bar, npos + 1 is 0
    // and nothing is left. Below, cells are counted and not lines, so an incomplete group at the
    // end is left out.
    auto cells = SplitFields(text.substr(0, text.rfind('|') + 1), '|');
    for (size_t first = 0; first + kScheduleColumns <= cells.size(); first += kScheduleColumns)
        if (auto event = ReadOne(std::span(cells).subspan(first, kScheduleColumns), schedule, from))
            events.push_back(std::move(*event));
    return events;
}

char LetterOf(int column) {
    return column == kScheduleEvent ? 'E' : IsTime(column) ? 'T' : IsDate(column) ? 'D' : '\0';
}

std::optional<Refusal> PasteMoment(Event& event, int column, std::string_view text) {
    // Works on a copy, so that a refusal leaves the event alone: with 8:00 to 17:00, a start of
    // 18:00 is refused. Unreadable text changes nothing and returns no refusal, so callers can't
    // tell it from success by the result. A column that isn't a time is treated as a date.
    Event changed = event;
    if (IsTime(column)) {
        const auto time = ReadTime(text);
        if (!time) return {};
        changed[column] = TimeText(*time, true);
        const auto start = ReadTime(changed[kScheduleStartTime]), stop = ReadTime(changed[kScheduleStopTime]);
        if (start && stop && *stop < *start)
            return Refusal{"Stop Time must be equal to or later than the Start Time.", "Can't Paste Time"};
    } else {
        const auto date = ReadDate(text);
        if (!date) return {};
        changed[column] = DateText(*date);
        const auto first = ReadDate(changed[kScheduleFirstDate]), last = ReadDate(changed[kScheduleLastDate]);
        if (first && last && *last < *first)
            return Refusal{"First Date must be equal to or earlier than the Last Date.", "Can't Paste Date"};
    }
    event = changed;
    return {};
}

}  // namespace schedule
