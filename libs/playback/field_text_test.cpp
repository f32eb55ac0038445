#include "libs/playback/field_text.h"

#include <gtest/gtest.h>

namespace {

TEST(FieldText, TimesAndDatesFollowTheirFormats) {
    std::tm night{};
    night.tm_year = 105;
    night.tm_mon = 2;
    night.tm_mday = 7;
    night.tm_wday = 1;
    night.tm_min = 5;
    night.tm_sec = 9;
    std::tm afternoon = night;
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
    for (uint32_t format = 0; format < std::size(dates); ++format)
        EXPECT_EQ(DateFieldText(format, night), dates[format]) << format;
}

TEST(FieldText, TemperaturesAreRightAligned) {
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
