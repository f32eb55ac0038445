/*
 * Turns rows of schedule text into events and finds those that are due at a moment. EventOf packs
 * times, dates and weekdays in the same form as ScheduleMoment, so that InRange can compare them
 * directly. FindDueEvents marks each event in its active field, chooses the ruling ones by type,
 * and has Playlist put the active sequences in order.
 */
#include "libs/schedulefile/due_events.h"

#include <utility>

#include "platform/base/text.h"

namespace {

// "21:05", "7/4/1998": the numbers in a text, and zeros for those that it lacks.
std::array<uint32_t, 3> NumbersIn(std::string_view text) {
    std::array<uint32_t, 3> numbers{};
    size_t count = 0;
    // Numbers after the third are ignored.
    for (std::string_view piece : platform::Split(text, "/:- "))
        if (count < numbers.size()) numbers[count++] = platform::LeadingInt(piece);
    return numbers;
}

uint32_t TimeOf(std::string_view text) {
    const auto [hour, minute, rest] = NumbersIn(text);
    return ScheduleTime(hour, minute);
}

uint32_t DateOf(std::string_view text) {
    // The month comes first in the text: "7/4/1998" is the 4th of July.
    const auto [month, day, year] = NumbersIn(text);
    return ScheduleDate(year, month, day);
}

// A rotation comes before the first sequence, and again before every `rot` further ones.
std::vector<size_t> Playlist(std::span<const ScheduleEvent> events, std::optional<size_t> rotation) {
    std::vector<size_t> playlist;
    const int64_t period = rotation ? events[*rotation].rot : 0;
    // Starting at the period puts the rotation before the first sequence. With a rot of 2,
    // sequences A to D give R A B R C D. With a rot of 0 or no rotation, only the sequences are
    // listed.
    int64_t count = period;
    for (size_t i = 0; i < events.size(); ++i) {
        if (!events[i].active || !IsSequence(events[i])) continue;
        if (++count >= period && period > 0) {
            playlist.push_back(*rotation);
            count = 0;
        }
        playlist.push_back(i);
    }
    return playlist;
}

}  // namespace

// The weekday is a single bit, from 1 for Sunday to 64 for Saturday, as in the days of an event.
ScheduleMoment::ScheduleMoment(const std::tm& moment)
    : time(ScheduleTime(moment.tm_hour, moment.tm_min)),
      date(ScheduleDate(moment.tm_year + 1900, moment.tm_mon + 1, moment.tm_mday)),
      day(static_cast<uint8_t>(1 << moment.tm_wday)) {}

// Minutes as the clock on the wall shows them: timegm takes the fields as universal time, so no
// time zone is applied. It may change its argument, hence the copy.
int64_t ClockMinutes(const std::tm& moment) {
    std::tm universal = moment;
    return timegm(&universal) / 60;
}

ScheduleEvent EventOf(const ScheduleRow& row) {
    ScheduleEvent event;
    SetFieldText(event.eventType, row[kScheduleEventType]);
    SetFieldText(event.event, row[kScheduleEvent]);
    event.start = TimeOf(row[kScheduleStartTime]);
    event.stop = TimeOf(row[kScheduleStopTime]);
    event.firstDate = DateOf(row[kScheduleFirstDate]);
    event.lastDate = DateOf(row[kScheduleLastDate]);
    for (int day = 0; day < 7; ++day)
        if (row[kScheduleSunday + day].find('x') != std::string::npos) event.days |= 1 << day;
    event.rot = platform::LeadingInt(row[kScheduleRot]);
    if (FieldText(event.eventType) == "SDX") {
        // A handover has no end of its own: from its start it is in range until the end of each of
        // its days.
        event.stop = ScheduleTime(23, 59);
        event.lastDate = ScheduleDate(2100, 1, 1);
    }
    return event;
}

bool IsSequence(const ScheduleEvent& event) {
    return FieldText(event.eventType) == "SQX";
}

// Both ends count: an event that stops at 21:05 is still due during that minute.
bool InRange(uint32_t time, uint32_t date, uint8_t day, const ScheduleEvent& event) {
    return event.start <= time && time <= event.stop && event.firstDate <= date && date <= event.lastDate &&
           (event.days & day);
}

bool IsLaterHandover(const ScheduleEvent& event, const ScheduleEvent& than) {
    return std::pair(event.start, event.firstDate) > std::pair(than.start, than.firstDate);
}

DueEvents FindDueEvents(std::span<ScheduleEvent> events, const std::tm& now) {
    const auto [time, date, day] = ScheduleMoment(now);
    DueEvents due;
    std::optional<size_t> rotation;
    for (size_t i = 0; i < events.size(); ++i) {
        ScheduleEvent& event = events[i];
        if (!InRange(time, date, day, event)) {
            event.active = 0;
            continue;
        }
        const std::string_view type = FieldText(event.eventType);
        // BRIGHT and DIM share one place, so only one of them rules. Sequences, rotations and
        // other types have none, and any number of them can be active.
        std::optional<size_t>* const ruling = type == "BLANK"                     ? &due.blank
                                              : type == "BRIGHT" || type == "DIM" ? &due.dimming
                                              : type == "SDX"                     ? &due.schedule
                                                                                  : nullptr;
        if (ruling && *ruling) {
            ScheduleEvent& former = events[**ruling];
            // The first blank or dimming event in the list rules. Among handovers a later one
            // takes the place of the former, and of two equal ones the first stays.
            if (type != "SDX" || !IsLaterHandover(event, former)) continue;  // it stays as it is
            former.active = 0;
        }
        if (ruling) *ruling = i;
        // If several rotations are due, the last one in the list is used.
        if (type == "ROT") rotation = i;
        event.active = 1;
    }
    // Only after the loop are all active marks up to date, and Playlist goes by them. While a
    // blank rules, the playlist stays empty.
    if (!due.blank) due.playlist = Playlist(events, rotation);
    return due;
}
