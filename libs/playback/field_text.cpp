/*
 * Writes the time, the date or a temperature as text, by a format number. Numbers padded with a
 * blank are formatted directly, and the rest go through picture strings that DateText fills in.
 * Unknown formats still give a visible mark instead of an empty text.
 */
#include "libs/playback/field_text.h"

#include <iterator>

#include "platform/base/text.h"

using platform::DateText;
using platform::Format;

namespace {

// Of the formats that are pictures; the others pad their numbers with a blank.
constexpr const char* kTimePictures[] = {
    "ss", "mm", "", "", "", "", "t", "tt", "h':'mm tt", "h':'mm':'ss", "H':'mm':'ss", "h':'mm':'ss tt"};
// The index is the format number. Empty entries hold the place of formats that the switch handles
// before it looks here, so they must stay to keep the later ones in line.
constexpr std::string_view kDatePictures[] = {"ddd", "dddd", "dd", "", "MM", "", "MMM", "MMMM", "yy", "yyyy", "MMMM d"};
// The open quote makes the caret plain text for DateText.
constexpr const char* kUnknownFormat = "'^";

}  // namespace

std::string TimeFieldText(uint32_t format, const std::tm& time) {
    switch (format) {
        case 2:
            return Format("%2d", platform::HourOf12(time));
        case 3:
            return Format("%2d", time.tm_hour);
        case 4:
            return Format("%2d:%02d", platform::HourOf12(time), time.tm_min);
        case 5:
            return Format("%2d:%02d", time.tm_hour, time.tm_min);
        default:
            return DateText(format < std::size(kTimePictures) ? kTimePictures[format] : kUnknownFormat, time);
    }
}

std::string DateFieldText(uint32_t format, const std::tm& time, const platform::DateNames& names,
                          const platform::DateRegion& region) {
    switch (format) {
        case 3:
            return Format("%2d", time.tm_mday);
        case 5:
            return Format("%2d", time.tm_mon + 1);
        case 11:
            return DateText(region.shortDate, time, names);
        case 12:
            return DateText(region.longDate, time, names);
        default:
            return DateText(format < std::size(kDatePictures) ? kDatePictures[format] : kUnknownFormat, time, names);
    }
}

std::string TemperatureFieldText(uint32_t format, uint32_t reading) {
    // Comes before the format is looked at, so even an unknown format gives "000".
    if (reading == 0) return "000";
    // A reading of 2700 is 540 - 460 = 80 here and 300 - 273 = 27 below. The division is unsigned,
    // but the subtraction is done in int so that cold readings turn negative.
    const int fahrenheit = static_cast<int>(reading / 5) - 460;
    const int celsius = static_cast<int>(reading / 9) - 273;
    switch (format) {
        case 0:
            return Format("%3d", fahrenheit);
        case 1:
            return Format("%3d", celsius);
        case 2:
            return Format("%3d\xB0", fahrenheit);
        case 3:
            return Format("%3d\xB0", celsius);
        case 4:
            // The letter is passed separately because F and C are hex digits and would be read as
            // part of the \xB0 escape.
            return Format("%3d\xB0%c", fahrenheit, 'F');
        case 5:
            return Format("%3d\xB0%c", celsius, 'C');
        default:
            return "???";
    }
}
