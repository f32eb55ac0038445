#include "libs/commondlg/date_locales.h"

#include <QLocale>
#include <algorithm>

#include "platform/base/text.h"
#include "platform/window/qt_text.h"

using platform::FromQt;

namespace {

struct KnownLocale {
    uint32_t id;  // as files and settings carry it
    const char* name;
};

constexpr KnownLocale kLocales[] = {
    {0x0409, "en_US"}, {0x0809, "en_GB"}, {0x0C09, "en_AU"}, {0x1009, "en_CA"}, {0x1409, "en_NZ"}, {0x1809, "en_IE"},
    {0x1C09, "en_ZA"}, {0x2009, "en_JM"}, {0x2809, "en_BZ"}, {0x2C09, "en_TT"}, {0x3009, "en_ZW"}, {0x3409, "en_PH"},
    {0x0C0A, "es_ES"}, {0x080A, "es_MX"}, {0x100A, "es_GT"}, {0x140A, "es_CR"}, {0x180A, "es_PA"}, {0x1C0A, "es_DO"},
    {0x200A, "es_VE"}, {0x240A, "es_CO"}, {0x280A, "es_PE"}, {0x2C0A, "es_AR"}, {0x300A, "es_EC"}, {0x340A, "es_CL"},
    {0x380A, "es_UY"}, {0x3C0A, "es_PY"}, {0x400A, "es_BO"}, {0x440A, "es_SV"}, {0x480A, "es_HN"}, {0x4C0A, "es_NI"},
    {0x500A, "es_PR"}, {0x040C, "fr_FR"}, {0x080C, "fr_BE"}, {0x0C0C, "fr_CA"}, {0x100C, "fr_CH"}, {0x140C, "fr_LU"},
    {0x180C, "fr_MC"}, {0x0407, "de_DE"}, {0x0807, "de_CH"}, {0x0C07, "de_AT"}, {0x1007, "de_LU"}, {0x1407, "de_LI"},
    {0x041D, "sv_SE"}, {0x081D, "sv_FI"}, {0x0413, "nl_NL"}, {0x0813, "nl_BE"}, {0x0410, "it_IT"}, {0x0414, "nb_NO"},
    {0x0814, "nn_NO"}, {0x0816, "pt_PT"}, {0x0416, "pt_BR"}, {0x083E, "ms_BN"}, {0x043E, "ms_MY"}, {0x0443, "uz_UZ"},
};

platform::DateNames NamesOf(const QLocale& locale) {
    platform::DateNames names;
    for (int month = 0; month < 12; ++month) {
        names.months[month] = FromQt(locale.monthName(month + 1));
        names.monthAbbreviations[month] = FromQt(locale.monthName(month + 1, QLocale::ShortFormat));
    }
    for (int day = 0; day < 7; ++day) {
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
    const auto add = [&](std::string name, uint32_t id, const QLocale& locale) {
        DateLanguage language{std::move(name), {id, NamesOf(locale)}};
        if (IsReadable(language.settings.names)) languages.push_back(std::move(language));
    };
    add("English", 9, QLocale(QLocale::English));
    for (const KnownLocale& known : kLocales) {
        const QLocale locale{QString::fromLatin1(known.name)};
        add(FromQt(QLocale::languageToString(locale.language())) + " (" +
                FromQt(QLocale::territoryToString(locale.territory())) + ")",
            known.id, locale);
    }
    add("User Default", 1024, QLocale());
    add("System Default", 2048, QLocale::system());
    std::ranges::sort(languages, platform::LessNoCase(), &DateLanguage::name);
    return languages;
}
