/*
 * Keeps a fixed table of regions with their date pictures and words, and finds the entry for an id
 * or for the locale in the environment. DateRegionOf picks an entry, Names cuts its words into the
 * arrays of DateNames, and DateText can then fill in the entry's pictures with them. The table is
 * constant, so references and views into it hold for as long as the program runs. Its first entry
 * is also the fallback and the source of EnglishDateNames.
 */
#include "platform/time/date_regions.h"

#include <algorithm>
#include <cstdlib>

#include "platform/base/text.h"

namespace platform {
namespace {

// Months and their abbreviations, weekdays from Sunday and theirs.
constexpr char kEnglish[] =
    "January February March April May June July August September October November December "
    "Jan Feb Mar Apr May Jun Jul Aug Sep Oct Nov Dec "
    "Sunday Monday Tuesday Wednesday Thursday Friday Saturday "
    "Sun Mon Tue Wed Thu Fri Sat";
// Words are told apart by spaces alone and found by their position, so a list needs all 38 in the
// same order: 12 months, 12 short ones, 7 weekdays, 7 short ones. Bytes beyond ASCII are Latin-1,
// such as \351 for an e with an acute accent.
constexpr char kSpanish[] =
    "enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre "
    "ene feb mar abr may jun jul ago sept oct nov dic "
    "domingo lunes martes mi\351rcoles jueves viernes s\341bado "
    "dom lun mar mi\351 jue vie s\341b";
// An octal escape ends after three digits, so the c in d\351cembre stays a letter; a hexadecimal
// escape would swallow it. Full stops are part of the words and appear in the text.
constexpr char kFrench[] =
    "janvier f\351vrier mars avril mai juin juillet ao\373t septembre octobre novembre d\351cembre "
    "janv. f\351vr. mars avr. mai juin juil. ao\373t sept. oct. nov. d\351c. "
    "dimanche lundi mardi mercredi jeudi vendredi samedi "
    "dim. lun. mar. mer. jeu. ven. sam.";
// Names too short to shorten, such as Mai, are repeated among the abbreviations. Leaving one out
// would move every later word by a place, and May would be shown as Juni.
constexpr char kGerman[] =
    "Januar Februar M\344rz April Mai Juni Juli August September Oktober November Dezember "
    "Jan. Feb. M\344rz Apr. Mai Juni Juli Aug. Sept. Okt. Nov. Dez. "
    "Sonntag Montag Dienstag Mittwoch Donnerstag Freitag Samstag "
    "So. Mo. Di. Mi. Do. Fr. Sa.";
// Differs from kGerman only in January, which is J\344nner and J\344n. here, and in Sep. for
// Sept.; a change to any other word belongs in both.
constexpr char kAustrian[] =
    "J\344nner Februar M\344rz April Mai Juni Juli August September Oktober November Dezember "
    "J\344n. Feb. M\344rz Apr. Mai Juni Juli Aug. Sep. Okt. Nov. Dez. "
    "Sonntag Montag Dienstag Mittwoch Donnerstag Freitag Samstag "
    "So. Mo. Di. Mi. Do. Fr. Sa.";
constexpr char kSwedish[] =
    "januari februari mars april maj juni juli augusti september oktober november december "
    "jan. feb. mars apr. maj juni juli aug. sep. okt. nov. dec. "
    "s\366ndag m\345ndag tisdag onsdag torsdag fredag l\366rdag "
    "s\366n m\345n tis ons tors fre l\366r";
constexpr char kDutch[] =
    "januari februari maart april mei juni juli augustus september oktober november december "
    "jan. feb. mrt. apr. mei jun. jul. aug. sep. okt. nov. dec. "
    "zondag maandag dinsdag woensdag donderdag vrijdag zaterdag "
    "zo ma di wo do vr za";
constexpr char kItalian[] =
    "gennaio febbraio marzo aprile maggio giugno luglio agosto settembre ottobre novembre dicembre "
    "gen feb mar apr mag giu lug ago set ott nov dic "
    "domenica luned\354 marted\354 mercoled\354 gioved\354 venerd\354 sabato "
    "dom lun mar mer gio ven sab";
constexpr char kBokmal[] =
    "januar februar mars april mai juni juli august september oktober november desember "
    "jan. feb. mar. apr. mai jun. jul. aug. sep. okt. nov. des. "
    "s\370ndag mandag tirsdag onsdag torsdag fredag l\370rdag "
    "s\370n. man. tir. ons. tor. fre. l\370r.";
constexpr char kNynorsk[] =
    "januar februar mars april mai juni juli august september oktober november desember "
    "jan. feb. mars apr. mai juni juli aug. sep. okt. nov. des. "
    "s\370ndag m\345ndag tysdag onsdag torsdag fredag laurdag "
    "s\370. m\345. ty. on. to. fr. la.";
// A hyphen does not split a word, so segunda-feira is one weekday. Domingo and s\341bado have no
// -feira to drop and therefore stand in both rows.
constexpr char kPortuguese[] =
    "janeiro fevereiro mar\347o abril maio junho julho agosto setembro outubro novembro dezembro "
    "jan. fev. mar. abr. mai. jun. jul. ago. set. out. nov. dez. "
    "domingo segunda-feira ter\347a-feira quarta-feira quinta-feira sexta-feira s\341bado "
    "domingo segunda ter\347a quarta quinta sexta s\341bado";
// The same as kPortuguese up to the last row: Monday under ddd is seg. here and segunda there.
constexpr char kBrazilian[] =
    "janeiro fevereiro mar\347o abril maio junho julho agosto setembro outubro novembro dezembro "
    "jan. fev. mar. abr. mai. jun. jul. ago. set. out. nov. dez. "
    "domingo segunda-feira ter\347a-feira quarta-feira quinta-feira sexta-feira s\341bado "
    "dom. seg. ter. qua. qui. sex. s\341b.";
constexpr char kMalay[] =
    "Januari Februari Mac April Mei Jun Julai Ogos September Oktober November Disember "
    "Jan Feb Mac Apr Mei Jun Jul Ogo Sep Okt Nov Dis "
    "Ahad Isnin Selasa Rabu Khamis Jumaat Sabtu "
    "Ahd Isn Sel Rab Kha Jum Sab";
// Words reach the text in the case they have here: Friday is juma under dddd, but Jum under ddd.
constexpr char kUzbek[] =
    "yanvar fevral mart aprel may iyun iyul avgust sentabr oktabr noyabr dekabr "
    "yan fev mar apr may iyn iyl avg sen okt noy dek "
    "yakshanba dushanba seshanba chorshanba payshanba juma shanba "
    "Yak Dush Sesh Chor Pay Jum Shan";

// An id holds the language in its low ten bits and the variant above them, as in Windows: 0x0C07
// is 3 * 0x400 + 7, variant 3 of German. Ids and locales have to be unique, because a search stops
// at the first match. The word de needs its apostrophes, or its d would become the day and 7 March
// would read "7 7e marzo 7e 2005".
constexpr DateRegion kRegions[] = {
    {0x0409, "en_US", "English (United States)", "M/d/yyyy", "dddd, MMMM d, yyyy", kEnglish},
    {0x0009, "en", "English", "M/d/yyyy", "dddd, MMMM d, yyyy", kEnglish},
    {0x0809, "en_GB", "English (United Kingdom)", "dd/MM/yyyy", "dddd, d MMMM yyyy", kEnglish},
    {0x0C09, "en_AU", "English (Australia)", "d/M/yyyy", "dddd, d MMMM yyyy", kEnglish},
    {0x1009, "en_CA", "English (Canada)", "yyyy-MM-dd", "dddd, MMMM d, yyyy", kEnglish},
    {0x1409, "en_NZ", "English (New Zealand)", "d/MM/yyyy", "dddd, d MMMM yyyy", kEnglish},
    {0x1809, "en_IE", "English (Ireland)", "dd/MM/yyyy", "dddd d MMMM yyyy", kEnglish},
    {0x1C09, "en_ZA", "English (South Africa)", "yyyy/MM/dd", "dddd, dd MMMM yyyy", kEnglish},
    {0x2009, "en_JM", "English (Jamaica)", "d/M/yyyy", "dddd, d MMMM yyyy", kEnglish},
    {0x2809, "en_BZ", "English (Belize)", "dd/MM/yyyy", "dddd, dd MMMM yyyy", kEnglish},
    {0x2C09, "en_TT", "English (Trinidad And Tobago)", "dd/MM/yyyy", "dddd, d MMMM yyyy", kEnglish},
    {0x3009, "en_ZW", "English (Zimbabwe)", "d/M/yyyy", "dddd, dd MMMM yyyy", kEnglish},
    {0x3409, "en_PH", "English (Philippines)", "M/d/yyyy", "dddd, MMMM d, yyyy", kEnglish},
    {0x0C0A, "es_ES", "Spanish (Spain)", "d/M/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x080A, "es_MX", "Spanish (Mexico)", "dd/MM/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x100A, "es_GT", "Spanish (Guatemala)", "d/MM/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x140A, "es_CR", "Spanish (Costa Rica)", "d/M/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x180A, "es_PA", "Spanish (Panama)", "MM/dd/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x1C0A, "es_DO", "Spanish (Dominican Republic)", "d/M/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x200A, "es_VE", "Spanish (Venezuela)", "d/M/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x240A, "es_CO", "Spanish (Colombia)", "d/MM/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x280A, "es_PE", "Spanish (Peru)", "d/MM/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x2C0A, "es_AR", "Spanish (Argentina)", "d/M/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x300A, "es_EC", "Spanish (Ecuador)", "d/M/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x340A, "es_CL", "Spanish (Chile)", "dd-MM-yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x380A, "es_UY", "Spanish (Uruguay)", "d/M/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x3C0A, "es_PY", "Spanish (Paraguay)", "d/M/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x400A, "es_BO", "Spanish (Bolivia)", "d/M/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x440A, "es_SV", "Spanish (El Salvador)", "d/M/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x480A, "es_HN", "Spanish (Honduras)", "d/M/yyyy", "dddd dd 'de' MMMM 'de' yyyy", kSpanish},
    {0x4C0A, "es_NI", "Spanish (Nicaragua)", "d/M/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x500A, "es_PR", "Spanish (Puerto Rico)", "MM/dd/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kSpanish},
    {0x040C, "fr_FR", "French (France)", "dd/MM/yyyy", "dddd d MMMM yyyy", kFrench},
    {0x080C, "fr_BE", "French (Belgium)", "d/MM/yyyy", "dddd d MMMM yyyy", kFrench},
    {0x0C0C, "fr_CA", "French (Canada)", "yyyy-MM-dd", "dddd d MMMM yyyy", kFrench},
    {0x100C, "fr_CH", "French (Switzerland)", "dd.MM.yyyy", "dddd, d MMMM yyyy", kFrench},
    {0x140C, "fr_LU", "French (Luxembourg)", "dd/MM/yyyy", "dddd d MMMM yyyy", kFrench},
    {0x180C, "fr_MC", "French (Monaco)", "dd/MM/yyyy", "dddd d MMMM yyyy", kFrench},
    {0x0407, "de_DE", "German (Germany)", "dd.MM.yyyy", "dddd, d. MMMM yyyy", kGerman},
    {0x0807, "de_CH", "German (Switzerland)", "dd.MM.yyyy", "dddd, d. MMMM yyyy", kGerman},
    {0x0C07, "de_AT", "German (Austria)", "dd.MM.yyyy", "dddd, d. MMMM yyyy", kAustrian},
    {0x1007, "de_LU", "German (Luxembourg)", "dd.MM.yyyy", "dddd, d. MMMM yyyy", kGerman},
    {0x1407, "de_LI", "German (Liechtenstein)", "dd.MM.yyyy", "dddd, d. MMMM yyyy", kGerman},
    {0x041D, "sv_SE", "Swedish (Sweden)", "yyyy-MM-dd", "dddd d MMMM yyyy", kSwedish},
    {0x081D, "sv_FI", "Swedish (Finland)", "yyyy-MM-dd", "dddd d MMMM yyyy", kSwedish},
    {0x0413, "nl_NL", "Dutch (Netherlands)", "dd-MM-yyyy", "dddd d MMMM yyyy", kDutch},
    {0x0813, "nl_BE", "Dutch (Belgium)", "d/MM/yyyy", "dddd d MMMM yyyy", kDutch},
    {0x0410, "it_IT", "Italian (Italy)", "dd/MM/yyyy", "dddd d MMMM yyyy", kItalian},
    {0x0414, "nb_NO", "Norwegian Bokmal (Norway)", "dd.MM.yyyy", "dddd d. MMMM yyyy", kBokmal},
    {0x0814, "nn_NO", "Norwegian Nynorsk (Norway)", "dd.MM.yyyy", "dddd d. MMMM yyyy", kNynorsk},
    {0x0816, "pt_PT", "Portuguese (Portugal)", "dd/MM/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kPortuguese},
    {0x0416, "pt_BR", "Portuguese (Brazil)", "dd/MM/yyyy", "dddd, d 'de' MMMM 'de' yyyy", kBrazilian},
    {0x083E, "ms_BN", "Malay (Brunei)", "d/MM/yyyy", "dd MMMM yyyy", kMalay},
    {0x043E, "ms_MY", "Malay (Malaysia)", "d/MM/yyyy", "dddd, d MMMM yyyy", kMalay},
    {0x0443, "uz_UZ", "Uzbek (Uzbekistan)", "dd/MM/yyyy", "dddd, d-MMMM, yyyy", kUzbek},
};

// "de_AT" of "de_AT.UTF-8".
std::string_view RegionOfComputer() {
    // The order in which POSIX lets these override each other: with LC_ALL=de_AT and LANG=en_US
    // the result is de_AT. One that is set but empty counts as unset.
    for (const char* variable : {"LC_ALL", "LC_TIME", "LANG"}) {
        const char* value = std::getenv(variable);
        if (!value || !*value) continue;
        const std::string_view locale = value;
        // Without a dot or an at sign, find_first_of gives npos and the whole value is kept:
        // de_AT@euro becomes de_AT, while C stays C and matches no region. The view points into
        // the environment, so it must be used before the variable changes.
        return locale.substr(0, locale.find_first_of(".@"));
    }
    // No entry has an empty locale, so DateRegionOf then ends at its fallback.
    return {};
}

}  // namespace

DateNames DateRegion::Names() const {
    DateNames names;
    const auto all = Split(words, " ");
    // The list has to hold at least the 12 + 12 + 7 + 7 = 38 words taken below, since next
    // advances without a look at the end.
    auto next = all.begin();
    // Shares next by reference, so each call goes on where the last one stopped; auto lets it fill
    // arrays of 12 and of 7.
    const auto take = [&](auto& some) {
        for (std::string& name : some) name = *next++;
    };
    // These calls have to follow the order of the list: they take words 0 to 11, 12 to 23, 24 to
    // 30 and 31 to 37.
    take(names.months);
    take(names.monthAbbreviations);
    take(names.weekdays);
    take(names.weekdayAbbreviations);
    return names;
}

std::span<const DateRegion> DateRegions() {
    return kRegions;
}

// Searches by locale for a default id and by id otherwise. If only LANG is set, to de_AT.UTF-8,
// 0x400 gives de_AT; 0x0007, a language without a variant, is not in the table and gives en_US.
const DateRegion& DateRegionOf(uint32_t id) {
    constexpr uint32_t kPersons = 0x400, kSystems = 0x800;
    const bool isDefault = id == 0 || id == kPersons || id == kSystems;
    // The environment is read anew for each default id. The whole locale has to match: de alone
    // does not find de_DE.
    const auto* found = isDefault ? std::ranges::find(kRegions, RegionOfComputer(), &DateRegion::locale)
                                  : std::ranges::find(kRegions, id, &DateRegion::id);
    return found == std::end(kRegions) ? kRegions[0] : *found;
}

}  // namespace platform
