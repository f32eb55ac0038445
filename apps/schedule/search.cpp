/*
 * Finds the events whose cell in one column means the same as a text, and puts a new text into
 * such a cell. Begin gathers the indexes of all matches at once, and Next hands them out one by
 * one. The indexes hold only for the version of the list they were found in, so Begin searches
 * again when that has changed. ReplaceCell checks the new text by its column and changes the list
 * only if it fits.
 */
#include "apps/schedule/search.h"

#include <functional>

#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/path.h"

namespace schedule {

using namespace platform;

// Whether a cell of the column says the same as the text, however it is written.
static std::function<bool(int index)> Matches(const EventList& events, std::string_view schedule, int column,
                                              const std::string& text) {
    if (column == kScheduleEvent) {
        // Holds the list by reference and the schedule's path as a view, so it may not be kept
        // beyond the call of Begin.
        return [&events, column, schedule, path = CLxFiles::GetFullPath(text, schedule)](int index) {
            const std::string& file = events[index][column];
            return !file.empty() && EqualNoCase(CLxFiles::GetFullPath(file, schedule), path);
        };
    }
    return [&events, column, text, time = ReadTime(text), date = ReadDate(text)](int index) {
        const std::string& cell = events[index][column];
        // "9:05 PM" finds a cell with "21:05", as both are 1265 minutes. A text that is no time is
        // compared as it stands.
        if (IsTime(column) && time) return ReadTime(cell) == time;
        if (IsDate(column) && date) return ReadDate(cell) == date;
        return EqualNoCase(cell, text);
    };
}

bool Search::Begin(const EventList& events, std::string_view schedule, int column, std::string_view text) {
    text = Trim(text);
    const bool isSame = column == m_column && EqualNoCase(text, m_text) && events.Version() == m_version;
    // The place in the matches is kept, so Next goes on behind the last one given. After Forget
    // there are none, and the search starts anew.
    if (isSame && !m_found.empty()) return true;
    m_found.clear();
    m_next = 0;
    const auto matches = Matches(events, schedule, column, std::string(text));
    for (int index = 0; index < events.Count(); ++index)
        if (matches(index)) m_found.push_back(index);
    m_column = column;
    m_text = text;
    m_version = events.Version();
    return !m_found.empty();
}

std::optional<int> Search::Next() {
    return m_next < m_found.size() ? std::optional(m_found[m_next++]) : std::nullopt;
}

std::optional<Refusal> ReplaceCell(EventList& events, std::string_view schedule, int index, int column,
                                   std::string_view text) {
    text = Trim(text);
    Event event = events[index];
    if (column == kScheduleEvent) {
        if (!EqualNoCase(ExtensionOf(text), ".SDX") && !EqualNoCase(ExtensionOf(text), ".SQX"))
            return Refusal{Format("Please specify the event as a sequence(.%s) or schedule(.%s) \n"
                                  "by including the appropriate extension.",
                                  "SQX", "SDX"),
                           kFindCaption};
        // Made full and then relative, so the file is stored relative to the schedule however it
        // was typed.
        SetFile(event, CLxFiles::GetRelPath(CLxFiles::GetFullPath(text, schedule), schedule));
    } else if (IsTime(column)) {
        const auto time = ReadTime(text);
        // The last three characters, or fewer in a shorter text, where the subtraction would
        // otherwise wrap. "21:05" is refused here although ReadTime takes it; "9:05 PM" is stored
        // as "21:05".
        const std::string_view half = text.substr(text.size() - std::min<size_t>(text.size(), 3));
        if (!time || (!EqualNoCase(half, " AM") && !EqualNoCase(half, " PM")))
            return Refusal{"Please enter a time value in the format HH:MM [AM|PM].", kFindCaption};
        event[column] = TimeText(*time, true);
    } else {
        const auto date = ReadDate(text);
        if (!date) return Refusal{"Please enter a date value in the format MM/DD/YYYY.", kFindCaption};
        event[column] = DateText(*date);
    }
    // An event whose kind has no such cell stays as it is, and that isn't a refusal.
    if (HasCell(event[kScheduleEventType], column)) events.Change(index, event);
    return {};
}

}  // namespace schedule
