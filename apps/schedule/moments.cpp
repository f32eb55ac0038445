/*
 * Reads times of the day and dates out of text and writes them back. A time is one number, the
 * minutes from midnight, so 21:05 is 1265. Both readers trim their text, put each part through the
 * same digit check and give nothing when a part doesn't fit, so a caller gets a valid value or
 * none.
 */
#include "apps/schedule/moments.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/time/clock.h"

namespace schedule {

using namespace platform;

// So many digits at most, and nothing else.
static std::optional<int> ReadNumber(std::string_view text, size_t digits) {
    const bool isNumber =
        !text.empty() && text.size() <= digits && text.find_first_not_of("0123456789") == std::string_view::npos;
    return isNumber ? std::optional(LeadingInt(text)) : std::nullopt;
}

std::optional<int> ReadTime(std::string_view text) {
    text = Trim(text);
    const bool isMorning = text.size() > 2 && EqualNoCase(text.substr(text.size() - 2), "AM");
    const bool isAfternoon = text.size() > 2 && EqualNoCase(text.substr(text.size() - 2), "PM");
    if (isMorning || isAfternoon) text = Trim(text.substr(0, text.size() - 2));
    const size_t colon = text.find(':');
    if (colon == std::string_view::npos) return {};
    auto hour = ReadNumber(text.substr(0, colon), 2);
    const auto minute = ReadNumber(text.substr(colon + 1), 2);
    if (!hour || !minute || *hour > 23 || *minute > 59) return {};
    // Twelve is the odd hour: "12:05 AM" is 5 minutes, while "12:05 PM" keeps its 12. "9:05 PM"
    // becomes 21 * 60 + 5 = 1265.
    if (isMorning && *hour == 12) hour = 0;
    if (isAfternoon && *hour < 12) *hour += 12;
    return *hour * 60 + *minute;
}

std::string TimeText(int minutes, bool is24Hour) {
    const int hour = minutes / 60;
    if (is24Hour) return Format("%d:%02d", hour, minutes % 60);
    // Hour 0 gives 11 % 12 + 1 = 12, and hour 13 gives 24 % 12 + 1 = 1.
    return Format("%d:%02d %s", (hour + 11) % 12 + 1, minutes % 60, hour < 12 ? "AM" : "PM");
}

Date Today() {
    const std::tm now = LocalTimeNow();
    return std::chrono::year(now.tm_year + 1900) / (now.tm_mon + 1) / now.tm_mday;
}

std::optional<Date> ReadDate(std::string_view text) {
    const auto parts = SplitFields(Trim(text), '/');
    // The year needs all four digits, so "7/4/98" is refused and not taken for the year 98.
    if (parts.size() != 3 || parts[2].size() != 4) return {};
    const auto month = ReadNumber(parts[0], 2), day = ReadNumber(parts[1], 2), year = ReadNumber(parts[2], 4);
    if (!month || !day || !year) return {};
    const Date date(std::chrono::year(*year), std::chrono::month(static_cast<unsigned>(*month)),
                    std::chrono::day(static_cast<unsigned>(*day)));
    // The digit check lets "2/30/1998" and "13/1/1998" through; ok() turns them away.
    return date.ok() ? std::optional(date) : std::nullopt;
}

std::string DateText(Date date) {
    return Format("%u/%u/%d", static_cast<unsigned>(date.month()), static_cast<unsigned>(date.day()),
                  static_cast<int>(date.year()));
}

Date YearAfter(Date date) {
    date += std::chrono::years(1);
    // 2/29/2024 becomes 2/29/2025, which isn't a day, and so 2/28/2025.
    return date.ok() ? date : Date(date.year() / date.month() / std::chrono::last);
}

}  // namespace schedule
