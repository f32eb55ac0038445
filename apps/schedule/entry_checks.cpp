/*
 * Checks what was entered for an event and returns the first thing wrong as a Refusal with its
 * message, caption and field, or nothing if all is well. Presence and range are tested before a
 * value is used in a comparison, so the order of the steps matters. CheckEvent combines the
 * smaller checks for a whole event; the other public checks also work alone.
 */
#include "apps/schedule/entry_checks.h"

#include "apps/schedule/event.h"
#include "platform/base/text.h"
#include "platform/files/path.h"

namespace schedule {

using namespace platform;

// Anything but "Start" leads to the stop field, so callers have to pass exactly these words.
static Field FieldOf(std::string_view what) {
    return what == "Start" ? Field::Start : Field::Stop;
}

TimeEntry TimeEntry::Of(std::optional<int> time, bool is24Hour) {
    if (!time) return {};
    const int hour = *time / 60;
    // On a 12-hour clock, 0 minutes becomes 12:00 AM, and 785 becomes 1:05 PM: the hour is 13, and
    // (13 + 11) % 12 + 1 is 1.
    return {is24Hour ? hour : (hour + 11) % 12 + 1, *time % 60, hour >= 12};
}

static int HourOf(const TimeEntry& entry, bool is24Hour) {
    // Undoes what Of does: 12 % 12 is 0, so 12 AM gives 0 and 12 PM gives 12. On a 24-hour clock
    // isAfternoon is ignored. The hour must be present, as an empty optional may not be
    // dereferenced.
    return is24Hour ? *entry.hour : *entry.hour % 12 + (entry.isAfternoon ? 12 : 0);
}

int TimeEntry::Minutes(bool is24Hour) const {
    return HourOf(*this, is24Hour) * 60 + *minute;
}

static std::optional<Refusal> Missing(const char* what, const char* caption) {
    return Refusal{Format("%s Time must have a valid time.", what), caption, FieldOf(what)};
}

static std::optional<Refusal> CheckHour(const TimeEntry& entry, bool is24Hour, const char* what, const char* caption) {
    const int low = is24Hour ? 0 : 1, high = is24Hour ? 23 : 12;
    if (*entry.hour >= low && *entry.hour <= high) return {};
    return Refusal{Format("%s time hour must be between %d and %d.", what, low, high), caption, FieldOf(what)};
}

static std::optional<Refusal> CheckMinute(const TimeEntry& entry, const char* what) {
    if (*entry.minute >= 0 && *entry.minute < 60) return {};
    return Refusal{Format("%s time minute must be between 0 and 59.", what), Format("%s Minute Error", what),
                   FieldOf(what)};
}

std::optional<Refusal> CheckStart(const TimeEntry& start, bool is24Hour) {
    if (!start.hour) return Missing("Start", "Start Time Error");
    // An hour out of range is told before a missing minute.
    if (auto refusal = CheckHour(start, is24Hour, "Start", "Start Hour Error")) return refusal;
    if (!start.minute) return Missing("Start", "Start Time Error");
    return CheckMinute(start, "Start");
}

std::optional<Refusal> CheckTimes(const TimeEntry& start, const TimeEntry& stop, bool is24Hour,
                                  const TimeCaptions& captions) {
    const Refusal order{"Stop Time must be equal to or later than the Start Time.", captions.order, Field::Stop};
    if (!start.hour) return Missing("Start", "Start Time Error");
    if (!stop.hour) return Missing("Stop", "Stop Time Error");
    if (auto refusal = CheckHour(start, is24Hour, "Start", captions.startHour)) return refusal;
    if (auto refusal = CheckHour(stop, is24Hour, "Stop", "Stop Hour Error")) return refusal;
    // Hours are compared before the minutes are looked at, so 9 to 8 is refused even while both
    // minutes are empty. Equal hours go on to the last comparison, where 9:30 to 9:15 fails
    // because 555 < 570. Times can't run past midnight: 22:00 to 6:00 is refused here.
    if (HourOf(stop, is24Hour) < HourOf(start, is24Hour)) return order;
    if (!start.minute) return Missing("Start", "Start Time Error");
    if (!stop.minute) return Missing("Stop", captions.noStopMinute);
    if (auto refusal = CheckMinute(start, "Start")) return refusal;
    if (auto refusal = CheckMinute(stop, "Stop")) return refusal;
    if (stop.Minutes(is24Hour) < start.Minutes(is24Hour)) return order;
    return {};
}

static Refusal WrongDate(const char* what, const char* caption, Field field) {
    return {Format("%s Date must contain a valid date.\n(month/day/year)", what), caption, field};
}

std::optional<Refusal> CheckDates(const std::string& first, const std::string& last, const char* order) {
    // Equal dates pass. A wrong order leads to the first date, whereas CheckTimes leads to the
    // stop time.
    const auto from = ReadDate(first), to = ReadDate(last);
    if (!from) return WrongDate("First", "First Date Error", Field::First);
    if (!to) return WrongDate("Last", "Last Date Error", Field::Last);
    if (*to < *from) return Refusal{"First Date must be equal to or earlier than the Last Date.", order, Field::First};
    return {};
}

std::optional<Refusal> CheckKind(const std::string& kind) {
    if (IsKind(kind)) return {};
    return Refusal{"Event Type must be one of the valid types.", "Event Type Error", Field::Kind};
}

static std::optional<Refusal> CheckFile(const EventEntry& entry) {
    // A kind without a file passes whatever the file field contains.
    if (!HasFile(entry.kind)) return {};
    if (entry.file.empty()) return Refusal{"Event must contain valid data.", "Event Error", Field::File};
    // Makes the comparison ignore case, so intro.sqx passes like INTRO.SQX.
    const std::string extension = Upper(ExtensionOf(entry.file));
    if (IsHandover(entry.kind)) {
        if (extension == ".SDX") return {};
        return Refusal{"Event must be a SDX file.", "Event Error", Field::File};
    }
    if (extension == ".SQX" || extension == ".AVI") return {};
    return Refusal{"Event must be a SQX file.", "Event Error", Field::File};
}

std::optional<Refusal> CheckEvent(const EventEntry& entry, bool is24Hour) {
    // Has to come first, because the kind decides which fields count.
    if (auto refusal = CheckKind(entry.kind)) return refusal;
    // For a handover only the file, the start time and the first date count; stop time and last
    // date aren't looked at.
    if (IsHandover(entry.kind)) {
        if (auto refusal = CheckFile(entry)) return refusal;
        if (auto refusal = CheckStart(entry.start, is24Hour)) return refusal;
        if (ReadDate(entry.first)) return {};
        return WrongDate("First", "Start Date Error", Field::First);
    }
    // Overrides just the caption for the order; the other two keep the defaults of TimeCaptions.
    if (auto refusal = CheckTimes(entry.start, entry.stop, is24Hour, {.order = "Stop Time Error"})) return refusal;
    if (auto refusal = CheckDates(entry.first, entry.last, "First Date Error")) return refusal;
    return CheckFile(entry);
}

}  // namespace schedule
