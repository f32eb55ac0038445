/*
 * Converts rows of the schedule file to events and back, keeps the cells of an event in step with
 * its kind, and words events for display. ReadEvent strips the blanks on the way in and
 * StoredEvent puts blanks in again on the way out; in between, an empty text means that there is
 * nothing. SetKind clears or presets cells when the kind changes, and SetFile goes through it.
 * HasCell answers for one cell what SetKind does to the whole event, so a change to one needs the
 * same in the other. CellText and Describe only read.
 */
#include "apps/schedule/event.h"

#include <algorithm>
#include <span>

#include "libs/datafile/file_names.h"
#include "platform/base/text.h"
#include "platform/files/path.h"

namespace schedule {

using namespace platform;

bool IsKind(std::string_view text) {
    return std::ranges::find(kKinds, text) != kKinds.end();
}

bool HasFile(std::string_view kind) {
    return kind == "SQX" || kind == "ROT" || kind == "SDX";
}

// A kind that isn't in kKinds, such as one half typed, has no file and no count here, but it does
// have a period.
bool HasCell(std::string_view kind, int column) {
    if (column >= kScheduleColumns) return false;
    if (column == kScheduleEvent) return HasFile(kind);
    if (column == kScheduleRot) return kind == "ROT";
    const bool isPeriod = column == kScheduleStopTime || column == kScheduleLastDate || IsWeekday(column);
    return !isPeriod || !IsHandover(kind);
}

Event ReadEvent(ScheduleRow stored) {
    for (int column = 0; std::string & text : stored) {
        // For blanks alone find_last_not_of gives npos, and npos + 1 wraps to 0, so the text
        // becomes empty.
        const size_t end = text.find_last_not_of(' ') + 1;
        text = column == kScheduleEvent ? text.substr(0, end) : std::string(Trim(text));  // names may begin with blanks
        ++column;
    }
    // An x anywhere in the cell switches the day on. SetDay then leaves exactly "x" or nothing,
    // which Describe and WhyWithoutEffect count on.
    for (int day = kScheduleSunday; day <= kScheduleSaturday; ++day)
        SetDay(stored, day, stored[day].find('x') != std::string::npos);
    if (IsHandover(stored[kScheduleEventType]))
        stored[kScheduleStopTime] = stored[kScheduleLastDate] = {};  // whatever they say
    return stored;
}

ScheduleRow StoredEvent(Event event) {
    // An empty time turns into a single blank here, so the loop below leaves it alone.
    for (int column : {kScheduleStartTime, kScheduleStopTime}) event[column].insert(0, " ");
    for (std::string& text : event)
        if (text.empty()) text = " ";
    return event;
}

Event NewEvent(Date today) {
    Event event;
    event[kScheduleEventType] = "SQX";
    event[kScheduleStartTime] = TimeText(0, true);
    event[kScheduleStopTime] = TimeText(kDayMinutes - 1, true);
    event[kScheduleFirstDate] = DateText(today);
    event[kScheduleLastDate] = DateText(YearAfter(today));
    for (int day = kScheduleSunday; day <= kScheduleSaturday; ++day) SetDay(event, day, true);
    return event;
}

void SetKind(Event& event, std::string_view kind) {
    // Asked before the kind is overwritten. Only a former hand-over gets a new stop and last date;
    // from SQX to DIM the period stays.
    const bool wasHandover = IsHandover(event[kScheduleEventType]);
    event[kScheduleEventType] = kind;
    if (IsHandover(kind)) {
        event[kScheduleStopTime] = event[kScheduleLastDate] = {};
        for (int day = kScheduleSunday; day <= kScheduleSaturday; ++day) SetDay(event, day, true);
    } else if (wasHandover) {
        event[kScheduleStopTime] = TimeText(kDayMinutes - 1, true);
        // Without a readable first date there is nothing to count the year from, and the last date
        // stays as it is.
        if (const auto first = ReadDate(event[kScheduleFirstDate]))
            event[kScheduleLastDate] = DateText(YearAfter(*first));
    }
    if (!HasFile(kind)) event[kScheduleEvent] = {};
    if (kind != "ROT") event[kScheduleRot] = {};
    if (kind == "ROT" && event[kScheduleRot].empty()) event[kScheduleRot] = "0";
}

void SetFile(Event& event, std::string_view path) {
    const bool isSchedule = EqualNoCase(ExtensionOf(path), ".SDX");
    const bool isRotation = event[kScheduleEventType] == "ROT";
    // A rotation stays one unless the file is a schedule, while DIM, for example, becomes SQX.
    SetKind(event, isSchedule ? "SDX" : isRotation ? "ROT" : "SQX");
    event[kScheduleEvent] = path;
}

std::string MovedFile(std::string_view file, std::string_view from, std::string_view to) {
    return Trim(file).empty() ? std::string() : CLxFiles::GetMovedPath(file, from, to);
}

std::string CellText(const Event& event, int column, Display display) {
    if (column >= kScheduleColumns) return {};
    const std::string& text = event[column];
    if (column == kScheduleEvent && !display.showsPaths) {
        const std::string_view name = FileName(text);
        // The extension includes its dot, so "Intro.sqx" is shown as "Intro".
        return std::string(name.substr(0, name.size() - ExtensionOf(name).size()));
    }
    if (IsTime(column) && !display.is24Hour) {
        if (const auto time = ReadTime(text)) return TimeText(*time, false);
    }
    return text;
}

// Cells are changed one by one, so they needn't suit each other. Null for an event that signs go by.
static const char* WhyWithoutEffect(const Event& event) {
    const std::string &kind = event[kScheduleEventType], &file = event[kScheduleEvent];
    if (HasFile(kind) && file.empty()) return "it has no file";
    // A mismatch counts both ways: SDX with Intro.sqx as well as SQX with Main.sdx.
    if (HasFile(kind) && IsHandover(kind) != EqualNoCase(ExtensionOf(file), ".SDX"))
        return IsHandover(kind) ? "its file is no schedule" : "its file is a schedule";
    if (IsHandover(kind)) return nullptr;
    const auto start = ReadTime(event[kScheduleStartTime]), stop = ReadTime(event[kScheduleStopTime]);
    const auto first = ReadDate(event[kScheduleFirstDate]), last = ReadDate(event[kScheduleLastDate]);
    // Equal times pass. A start of 17:00 with a stop of 8:00 doesn't, so a period can't run past
    // midnight.
    if (start && stop && *stop < *start) return "it stops before it starts";
    if (first && last && *last < *first) return "its last date lies before the first";
    const auto days = std::span(event).subspan<kScheduleSunday, 7>();
    if (std::ranges::all_of(days, &std::string::empty)) return "it has no day of the week";
    if (kind == "ROT" && LeadingInt(event[kScheduleRot]) <= 0) return "its rotation count is 0";
    return nullptr;
}

std::string Describe(const Event& event, Display display) {
    if (const char* reason = WhyWithoutEffect(event)) return Format("This event has no effect, since %s", reason);
    // Gives a temporary string. Its c_str() lasts until the end of the full expression, which is
    // enough for Format but not for a variable.
    const auto text = [&](int column) { return CellText(event, column, display); };
    const std::string& kind = event[kScheduleEventType];
    if (IsHandover(kind)) {
        return Format("Schedule will switch to %s at %s on  %s", text(kScheduleEvent).c_str(),
                      text(kScheduleStartTime).c_str(), text(kScheduleFirstDate).c_str());
    }
    std::string start;
    if (kind == "SQX") start = Format("%s is scheduled to run between ", text(kScheduleEvent).c_str());
    if (kind == "ROT") {
        start = Format("%s is scheduled to run once every %d Events between", text(kScheduleEvent).c_str(),
                       LeadingInt(event[kScheduleRot]));
    }
    if (!HasFile(kind)) start = Format("Display will %s between ", kind.c_str());
    const std::string words =
        Format("%s %s and %s from %s through %s", start.c_str(), text(kScheduleStartTime).c_str(),
               text(kScheduleStopTime).c_str(), text(kScheduleFirstDate).c_str(), text(kScheduleLastDate).c_str());

    constexpr std::string_view kFirst[] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                           "Thursday", "Friday", "Saturday"};
    // Later exceptions bring their own comma. Days are walked from Sunday, so Sunday can't be a
    // later one and its place is empty.
    constexpr std::string_view kLater[] = {"",           ",  Monday", ", Tuesday", ", Wednesday",
                                           ", Thursday", ", Friday",  ", Saturday"};
    std::string exceptions;
    for (int day = 0; day < 7; ++day)
        if (event[kScheduleSunday + day] != "x") exceptions += exceptions.empty() ? kFirst[day] : kLater[day];
    return exceptions.empty() ? words : words + " except for " + exceptions;
}

}  // namespace schedule
