/*
 * Checks the texts of the time, date and temperature formats against fixed tables. In the time and
 * date tables the row number is the format, so a row put in between shifts the ones after it. The
 * region test also changes the locale in the environment of the whole process.
 */
#include "libs/playback/field_text.h"

#include <gtest/gtest.h>

namespace {

TEST(FieldText, TimesAndDatesFollowTheirFormats) {
    std::tm night{};
    // Years count from 1900 and months from 0, so this is Monday, 7 March 2005. The hour stays 0,
    // which has to show as 12 on a twelve-hour clock and as 0 on the other.
    night.tm_year = 105;
    night.tm_mon = 2;
    night.tm_mday = 7;
    night.tm_wday = 1;
    night.tm_min = 5;
    night.tm_sec = 9;
    std::tm afternoon = night;
    // One in the afternoon tells the two clocks apart, and its single digit shows which formats
    // pad with a blank.
    afternoon.tm_hour = 13;

    const struct {
        const char* atNight;
        const char* inTheAfternoon;
    } times[] = {{"09", "09"},
                 {"05", "05"},
                 {"12", " 1"},
                 {" 0", "13"},
                 {"12:05", " 1:05"},
                 {" 0:05", "13:05"},
                 {"A", "P"},
                 {"AM", "PM"},
                 {"12:05 AM", "1:05 PM"},
                 {"12:05:09", "1:05:09"},
                 {"0:05:09", "13:05:09"},
                 {"12:05:09 AM", "1:05:09 PM"},
                 {"^", "^"}};
    // The last row lies one past the known formats and expects the caret.
    for (uint32_t format = 0; format < std::size(times); ++format) {
        EXPECT_EQ(TimeFieldText(format, night), times[format].atNight) << format;
        EXPECT_EQ(TimeFieldText(format, afternoon), times[format].inTheAfternoon) << format;
    }

    const char* dates[] = {"Mon",
                           "Monday",
                           "07",
                           " 7",
                           "03",
                           " 3",
                           "Mar",
                           "March",
                           "05",
                           "2005",
                           "March 7",
                           "3/7/2005",
                           "Monday, March 7, 2005",
                           "^"};
    // Names and region are left to their defaults, so formats 11 and 12 have to come out in the
    // American way.
    for (uint32_t format = 0; format < std::size(dates); ++format)
        EXPECT_EQ(DateFieldText(format, night), dates[format]) << format;
}

TEST(FieldText, DatesAreWrittenAsInTheirRegion) {
    std::tm day{};
    day.tm_year = 105;
    day.tm_mon = 2;
    day.tm_mday = 7;
    day.tm_wday = 1;
    // The last id is expected to give the same texts as 0x409, as the fallback for an unknown
    // region. The octal escapes are single bytes, so the accented letters are not in UTF-8.
    const struct {
        uint32_t id;
        const char* shortDate;
        const char* longDate;
    } cases[] = {{0x409, "3/7/2005", "Monday, March 7, 2005"},
                 {0x809, "07/03/2005", "Monday, 7 March 2005"},
                 {0x407, "07.03.2005", "Montag, 7. M\344rz 2005"},
                 {0x40C, "07/03/2005", "lundi 7 mars 2005"},
                 {0x416, "07/03/2005", "segunda-feira, 7 de mar\347o de 2005"},
                 {0x999, "3/7/2005", "Monday, March 7, 2005"}};
    for (const auto& each : cases) {
        const platform::DateRegion& region = platform::DateRegionOf(each.id);
        // The names are passed along with the region, because otherwise the English default would
        // be used with a foreign date picture.
        EXPECT_EQ(DateFieldText(11, day, region.Names(), region), each.shortDate) << each.id;
        EXPECT_EQ(DateFieldText(12, day, region.Names(), region), each.longDate) << each.id;
    }
    for (const platform::DateRegion& region : platform::DateRegions())
        EXPECT_FALSE(region.Names().weekdayAbbreviations.back().empty()) << region.name;

    // The id 0x800 follows the locale of the environment, and has to do so at each call, as the
    // second value must replace the first. LC_ALL is used because it outranks the other locale
    // variables. It keeps its last value after this test.
    setenv("LC_ALL", "de_AT.UTF-8", 1);
    EXPECT_EQ(platform::DateRegionOf(0x800).name, "German (Austria)");
    setenv("LC_ALL", "C.UTF-8", 1);
    EXPECT_EQ(platform::DateRegionOf(0x800).name, "English (United States)");
}

TEST(FieldText, TemperaturesAreRightAligned) {
    // 2700 is 300 kelvin and 2340 is 260, which gives the negative case: 260 - 273 = -13. Readings
    // of 0 and the unknown format 6 cover the texts that hold no temperature. The literals are
    // split after \xB0 so that the letter does not join the escape.
    const struct {
        uint32_t format, reading;
        const char* text;
    } cases[] = {{0, 2700, " 80"},
                 {1, 2700, " 27"},
                 {2, 2700, " 80\xB0"},
                 {3, 2700, " 27\xB0"},
                 {4, 2700,
                  " 80\xB0"
                  "F"},
                 {5, 2700,
                  " 27\xB0"
                  "C"},
                 {5, 2340,
                  "-13\xB0"
                  "C"},
                 {0, 0, "000"},
                 {5, 0, "000"},
                 {6, 2700, "???"}};
    for (const auto& each : cases) EXPECT_EQ(TemperatureFieldText(each.format, each.reading), each.text) << each.format;
}

}  // namespace
