/*
 * Writes a date by a picture. DateText eats the picture from its front: text between apostrophes
 * goes to TakeQuoted, and each run of one repeated character goes to Element, which turns letter
 * and count into a number or a name.
 */
#include "platform/time/date_text.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/time/date_regions.h"

namespace platform {
namespace {

// Text that begins with an apostrophe, up to the next single one.
std::string TakeQuoted(std::string_view& picture) {
    std::string text;
    picture.remove_prefix(1);
    while (!picture.empty()) {
        const char c = picture.front();
        picture.remove_prefix(1);
        // Two apostrophes within give one and a single one ends the text, so 'o''clock' gives
        // o'clock; without an end, all the rest is taken.
        if (c == '\'') {
            if (!picture.starts_with('\'')) break;
            picture.remove_prefix(1);
        }
        text += c;
    }
    return text;
}

template <size_t N>
const std::string& NameOf(const std::array<std::string, N>& names, int number) {
    // A number out of range gets the nearest name instead of reading past the array: weekday 9
    // gives Saturday's.
    return names[static_cast<size_t>(std::clamp(number, 0, static_cast<int>(N) - 1))];
}

std::string Number(int number, size_t digits) {
    return Format(digits > 1 ? "%02d" : "%d", number);
}

// What `count` times the letter stands for; the letters themselves when they are none of a picture.
std::string Element(char letter, size_t count, const std::tm& time, const DateNames& names) {
    const int year = time.tm_year + 1900;
    switch (letter) {
        case 'd':
            if (count > 2) return NameOf(count > 3 ? names.weekdays : names.weekdayAbbreviations, time.tm_wday);
            return Number(time.tm_mday, count);
        case 'M':
            if (count > 2) return NameOf(count > 3 ? names.months : names.monthAbbreviations, time.tm_mon);
            return Number(time.tm_mon + 1, count);
        case 'y':
            // In 2005 y gives 5, yy gives 05, and three or more give 2005.
            return count > 2 ? Format("%04d", year) : Number(year % 100, count);
        case 'H':
            return Number(time.tm_hour, count);
        case 'h':
            return Number(HourOf12(time), count);
        case 'm':
            return Number(time.tm_min, count);
        case 's':
            return Number(time.tm_sec, count);
        case 't':
            return std::string(time.tm_hour < 12 ? "AM" : "PM", count > 1 ? 2 : 1);
        default:
            return std::string(count, letter);
    }
}

}  // namespace

const DateNames& EnglishDateNames() {
    static const DateNames names = DateRegions().front().Names();
    return names;
}

int HourOf12(const std::tm& time) {
    // Hour 0 gives 11 % 12 + 1 = 12, and hour 13 gives 24 % 12 + 1 = 1.
    return (time.tm_hour + 11) % 12 + 1;
}

std::string DateText(std::string_view picture, const std::tm& time, const DateNames& names) {
    std::string text;
    while (!picture.empty()) {
        if (picture.front() == '\'') {
            text += TakeQuoted(picture);
            continue;
        }
        // A run that reaches the end gives npos, which min turns into what is left.
        const size_t count = std::min(picture.find_first_not_of(picture.front()), picture.size());
        text += Element(picture.front(), count, time, names);
        picture.remove_prefix(count);
    }
    return text;
}

}  // namespace platform
