// Dates and times as texts after a picture: "dddd, MMMM d", "h:mm tt".
#pragma once

#include <array>
#include <ctime>
#include <string>
#include <string_view>

namespace platform {

struct DateNames {
    std::array<std::string, 12> months;
    std::array<std::string, 12> monthAbbreviations;
    std::array<std::string, 7> weekdays;  // from Sunday
    std::array<std::string, 7> weekdayAbbreviations;

    bool operator==(const DateNames&) const = default;
};
const DateNames& EnglishDateNames();

//     d dd         day of the month, the second with a leading zero
//     ddd dddd     weekday, short and in full
//     M MM         month
//     MMM MMMM     its name, short and in full
//     y yy yyyy    year: its last two digits, or all
//     H HH h hh    hour of 24, of 12
//     m mm s ss    minute, second
//     t tt         A or P, AM or PM
//
// Other characters stand for themselves, and so does whatever stands between apostrophes; two of those within are one.
std::string DateText(std::string_view picture, const std::tm& time, const DateNames& names = EnglishDateNames());

int HourOf12(const std::tm& time);  // 12 at noon and at midnight

}  // namespace platform
