/*
 * Checks DateText with English names at two moments, one just after midnight with one-digit
 * numbers and one just before midnight with two-digit ones.
 */
#include "platform/time/date_text.h"

#include <gtest/gtest.h>

namespace platform {
namespace {

// Takes year and month as people write them and shifts them to those of tm: 2005 and 3 become 105
// and 2. The weekday is not worked out from the date, so the caller has to give the right one.
std::tm At(int year, int month, int day, int hour, int minute, int second, int weekday) {
    std::tm time{};
    time.tm_year = year - 1900;
    time.tm_mon = month - 1;
    time.tm_mday = day;
    time.tm_hour = hour;
    time.tm_min = minute;
    time.tm_sec = second;
    time.tm_wday = weekday;
    return time;
}

TEST(DateText, FollowsItsPicture) {
    const std::tm night = At(2005, 3, 7, 0, 4, 9, 1);
    const std::tm evening = At(1999, 12, 31, 23, 59, 58, 5);
    const struct {
        const char* picture;
        const char* night;
        const char* evening;
    } cases[] = {
        {"ddd, MMM d", "Mon, Mar 7", "Fri, Dec 31"},
        {"dddd, MMMM d, yyyy", "Monday, March 7, 2005", "Friday, December 31, 1999"},
        {"dd.MM.yy y", "07.03.05 5", "31.12.99 99"},
        {"h:mm tt", "12:04 AM", "11:59 PM"},
        {"hh HH H m s ss t", "12 00 0 4 9 09 A", "11 23 23 59 58 58 P"},
        {"h'h' 'o''clock'", "12h o'clock", "11h o'clock"},
        {"'^", "^", "^"},
        {"", "", ""},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(DateText(each.picture, night), each.night) << each.picture;
        EXPECT_EQ(DateText(each.picture, evening), each.evening) << each.picture;
    }
}

}  // namespace
}  // namespace platform
