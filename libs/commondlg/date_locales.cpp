/*
 * Collects the languages in which dates can be written: the built-in regions, then the user's and
 * the system's locale as Qt describes them. The names of a locale are converted to plain texts
 * first, and a locale that loses letters in this is dropped. The list comes out sorted by name,
 * regardless of case.
 */
#include "libs/commondlg/date_locales.h"

#include <QLocale>
#include <algorithm>

#include "platform/base/text.h"
#include "platform/time/date_regions.h"
#include "platform/window/qt_text.h"

using platform::FromQt;

namespace {

platform::DateNames NamesOf(const QLocale& locale) {
    platform::DateNames names;
    for (int month = 0; month < 12; ++month) {
        names.months[month] = FromQt(locale.monthName(month + 1));
        names.monthAbbreviations[month] = FromQt(locale.monthName(month + 1, QLocale::ShortFormat));
    }
    for (int day = 0; day < 7; ++day) {
        // The names begin with Sunday at 0, while Qt counts Monday as 1 and Sunday as 7. So 0
        // becomes 7, and 1 to 6 stay.
        const int qtDay = day ? day : 7;  // which begins with Monday
        names.weekdays[day] = FromQt(locale.dayName(qtDay));
        names.weekdayAbbreviations[day] = FromQt(locale.dayName(qtDay, QLocale::ShortFormat));
    }
    return names;
}

// Letters that a text cannot hold have become question marks.
bool IsReadable(const platform::DateNames& names) {
    const auto isReadable = [](const std::string& name) { return name.find('?') == name.npos; };
    return std::ranges::all_of(names.months, isReadable) && std::ranges::all_of(names.weekdays, isReadable);
}

}  // namespace

std::vector<DateLanguage> SystemLanguages() {
    std::vector<DateLanguage> languages;
    for (const platform::DateRegion& region : platform::DateRegions())
        languages.push_back({std::string(region.name), {region.id, region.Names()}});
    const auto add = [&](std::string name, uint32_t id, const QLocale& locale) {
        DateLanguage language{std::move(name), {id, NamesOf(locale)}};
        if (IsReadable(language.settings.names)) languages.push_back(std::move(language));
    };
    add("User Default", 1024, QLocale());
    add("System Default", 2048, QLocale::system());
    // Sorting comes last, so the two defaults stand among the regions by name and not at the end.
    std::ranges::sort(languages, platform::LessNoCase(), &DateLanguage::name);
    return languages;
}
