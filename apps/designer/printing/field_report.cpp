/*
 * Turns the fields of a data frame into lines of text with fixed columns. FieldReport first writes
 * the number of active fields and the sixteen fonts, then goes over the fields once for each table
 * and lets the table's function write a line for those of its kinds. These functions share Entry,
 * which turns stored numbers into names, and Colors, which ends their lines.
 */
#include "apps/designer/printing/field_report.h"

#include <algorithm>
#include <span>
#include <utility>

#include "apps/designer/fields/field_values.h"
#include "common/record_text.h"
#include "libs/datafile/registry.h"
#include "libs/playback/field_place.h"
#include "platform/base/text.h"

namespace designer {
namespace {

using platform::Format;

// The position of a name in these lists is the number stored in a field, so a new name can only go
// at the end.
constexpr const char* kOverlays[] = {"Block", "Outline1", "Outline2", "Outline3", "Outline4"};
constexpr const char* kTimeFormats[] = {"Seconds",        "Minutes",          "12 Hour",          "24 Hour",
                                        "12 Hr : Min",    "24 Hr : Min",      "A or P for AM/PM", "AM or PM",
                                        "HH:MM Xm (A/P)", "HH:MM:SS 12 Hour", "HH:MM:SS 24 Hour", "HH:MM:SS Xm (A/P)"};
constexpr const char* kDateFormats[] = {"DOW Abrev",         "DOW",         "Date LZ",    "Date",    "Month # LZ",
                                        "Month #",           "Month Abrev", "Month Name", "XX year", "XXXX year",
                                        "Month Name & Date", "Short Date",  "Long Date"};

const char* Entry(std::span<const char* const> names, uint32_t index, const char* other = "") {
    // The index comes from the data of the frame and may lie beyond the list. There are five
    // overlays, so an overlay of 7 gives the text in other, here an empty one.
    return index < names.size() ? names[index] : other;
}

std::string GetLanguageName(uint16_t id) {
    if (id == kSystemLanguage) return "System Default";
    std::vector<std::string> languages;
    CLxRegistry::GetLanguageList(languages);
    // A field stores only the number of its language, so the names are tried one by one until the
    // settings of one have that number. Languages whose settings can't be read are passed over.
    for (const std::string& name : languages) {
        DateLanguageSettings settings;
        if (CLxRegistry::GetDateLanguageConfig(name, settings) && settings.id == id) return name;
    }
    return "Unknown";
}

// The end of every line.
std::string Colors(const tag_LX_DATA_FLD& field, std::string_view sample) {
    const platform::Color text = field.textColor, ground = field.backgroundColor;
    // The sample goes last because its length has no limit here: %-6s fills up short ones but cuts
    // none.
    return Format("%03d %03d %03d %03d   %03d %03d %03d %03d   %-6s", text.red, text.green, text.blue, text.reserved,
                  ground.red, ground.green, ground.blue, ground.reserved, std::string(sample).c_str());
}

std::string InputLine(const CLxDataFrame& frame, int index) {
    const tag_LX_DATA_FLD& field = frame.DataHdr()->fields[index];
    const bool isText = field.kind == kInputText;
    const auto orElse = [](std::string_view text, const char* other) { return text.empty() ? other : text; };
    // Kept as it is, possibly empty, so that nChar tells 0 for a field without a sample even
    // though its line ends with "Sample Text".
    const std::string_view sample = frame.GetPtrToFieldSampleText(index);
    // Cut to ten characters because %10s only fills up; a longer name would push the colours out
    // of their columns.
    const std::string name(orElse(frame.GetPtrToFieldDescription(index), "Field Name"), 0, 10);
    // Fields and inputs are stored from 0 and shown from 1. The lowest bit of options chooses
    // between RTD and Field; a picture leaves that column and its justification empty.
    return Format(" %3d  %4d  %4d   %2d   %6s  %4d  %3d    %3zu    %5s      %2d  %6s   %10s   ", index + 1, field.row,
                  field.column, field.font, Entry(kOverlays, field.overlay), field.source.item, field.source.length,
                  sample.size(),
                  !isText             ? ""
                  : field.options & 1 ? "RTD"
                                      : "Field",
                  field.input + 1, isText ? Entry(kJustifications, field.justification) : "", name.c_str()) +
           Colors(field, orElse(sample, "Sample Text"));
}

std::string ClockLine(const CLxDataFrame& frame, int index) {
    const tag_LX_DATA_FLD& field = frame.DataHdr()->fields[index];
    const bool isDate = field.kind == kDate;
    // An unknown date format is named as such, while an unknown time format leaves its column
    // empty.
    const char* format =
        isDate ? Entry(kDateFormats, field.format, "Unknown Date Format") : Entry(kTimeFormats, field.format);
    // The name of the language is a temporary, but it lives until the whole expression ends, so
    // Format can still read its characters.
    return Format(" %3d  %4d  %4d   %2d  %6s   %16s        %7s    %4d    %10s   ", index + 1, field.row, field.column,
                  field.font, Entry(kOverlays, field.overlay), format, field.offsetEnabled ? "Enable" : "Disable",
                  field.minutesOffset, isDate ? GetLanguageName(field.language).c_str() : "") +
           Colors(field, "Sample Text");
}

std::string TemperatureLine(const CLxDataFrame& frame, int index) {
    const tag_LX_DATA_FLD& field = frame.DataHdr()->fields[index];
    // The sensor is stored from 0 and shown from 1. The empty text at the end holds the place of
    // the Language column, which temperatures have no use for.
    return Format("%3d   %4d  %4d   %2d  %6s   %16s                  %5d    %10s   ", index + 1, field.row,
                  field.column, field.font, Entry(kOverlays, field.overlay),
                  Entry(FormatsOf(kTemperature), field.format), field.sensor + 1, "") +
           Colors(field, "Sample Text");
}

// The columns in a heading and the widths in its line function belong together; whoever changes
// one must change the other.
struct Table {
    const char* heading;
    std::vector<uint32_t> kinds;
    std::string (*line)(const CLxDataFrame& frame, int index);
};

}  // namespace

std::vector<ReportTable> FieldReport(const CLxDataFrame& frame) {
    const tag_LX_DATA_HDR& header = *frame.DataHdr();
    const std::span fields(header.fields, static_cast<size_t>(frame.GetNumFieldsUsed()));
    // Fonts are numbered from 1 but stored from 0, so font(9) reads header.fonts[8]. The name is
    // copied into a string before record goes.
    const auto font = [&](size_t number) {
        const platform::FontRecord record = header.fonts[number - 1];
        return std::string(FieldText(record.face));
    };

    // Fields of kind 0 may stand among the others. They aren't counted, and no table takes them.
    const auto isUsed = [](const tag_LX_DATA_FLD& field) { return field.kind != 0; };
    std::vector<ReportTable> report(1);
    report[0].lines = {Format("Number of active Fields: %d", static_cast<int>(std::ranges::count_if(fields, isUsed))),
                       Format("Field Font List: 1: %-30s     9: %-30s", font(1).c_str(), font(9).c_str())};
    // Pairs each number with the one eight further on, such as 3 with 11, so that the fonts read
    // down in two columns. The line above has 1 and 9.
    for (size_t i = 2; i <= 8; ++i)
        report[0].lines.push_back(
            Format("                 %zu: %-30s    %2zu: %-30s", i, font(i).c_str(), i + 8, font(i + 8).c_str()));

    const Table tables[] = {
        {"\n RTD   Row   Col  Fon  Overlay  Item  Len  nChar   ColorS   Input    Just   Field Name             Color"
         "           BkColor   Sample Text",
         {kInputText, kInputPicture},
         InputLine},
        {"\nTime   Row   Col  Fon  Overlay             Format  Offset Enable  Offset      Language             Color"
         "           BkColor   Sample Text",
         {kTime},
         ClockLine},
        {"\nDate   Row   Col  Fon  Overlay             Format  Offset Enable  Offset      Language             Color"
         "           BkColor   Sample Text",
         {kDate},
         ClockLine},
        {"\nTemp   Row   Col  Fon  Overlay             Format                 Sensor      Language             Color"
         "           BkColor   Sample Text",
         {kTemperature},
         TemperatureLine},
    };
    // Lines keep the order and the numbers of the fields. If fields 1 and 3 are texts and field 2
    // is a time, the first table shows 1 and 3, and the Time table shows 2. A table without lines
    // is left out.
    for (const Table& table : tables) {
        ReportTable made{table.heading, {}};
        for (int i = 0; i < std::ssize(fields); ++i)
            if (std::ranges::find(table.kinds, fields[static_cast<size_t>(i)].kind) != table.kinds.end())
                made.lines.push_back(table.line(frame, i));
        if (!made.lines.empty()) report.push_back(std::move(made));
    }
    return report;
}

}  // namespace designer
