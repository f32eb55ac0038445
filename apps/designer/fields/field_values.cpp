/*
 * Reads and writes single values of a data field record, chosen by an enum, so that callers need
 * not know which member or bit holds them. HasValue tells which kinds have a value. SetValue asks
 * it first and drops writes that do not suit the kind, then brings numbers into range, while
 * GetValue reads without asking. SetKind builds on all three to carry values over from a copy of
 * the former record. The template functions find a field by its description and write what they
 * learn through SetValue, where the length has to be in place before the item number is worked out
 * from it.
 */
#include "apps/designer/fields/field_values.h"

#include <algorithm>
#include <climits>
#include <initializer_list>

#include "libs/playback/field_place.h"
#include "platform/base/text.h"

namespace designer {
namespace {

// The position in the list is the number stored in the record, so the order must stay. UsualFormat
// counts on it too: 8 is "Hours:Minutes XM (A/P)" here and 9 is "Year (4 digits)" in the dates.
constexpr const char* kTimeFormats[] = {"Seconds",
                                        "Minutes",
                                        "Hours (12 Hr Format)",
                                        "Hours (24 Hr Format)",
                                        "Hours:Minutes (12 Hr)",
                                        "Hours:Minutes (24 Hr)",
                                        "\"A\" or \"P\" (for AM/PM)",
                                        "\"AM\" or \"PM\"",
                                        "Hours:Minutes XM (A/P)",
                                        "Hours:Minutes:Seconds (12 Hr)",
                                        "Hours:Minutes:Seconds (24 Hr)",
                                        "Hours:Minutes:Seconds XM (A/P)"};
constexpr const char* kDateFormats[] = {
    "Day of Week Abbrev",   "Day of Week",       "Date (lead 0's)", "Date (no lead 0's)", "Month# (lead 0's)",
    "Month# (no lead 0's)", "Month Name Abbrev", "Month Name",      "Year (2 digits)",    "Year (4 digits)",
    "Month Name and Date",  "System Short Date", "System Long Date"};
// The letter after the degree sign stands in a literal of its own, because a hex escape takes in
// all hex digits that follow: "\xB0F" would be read as one number too large for a char.
constexpr const char* kTemperatureFormats[] = {"+FF",
                                               "+CC",
                                               "+FF\xB0",
                                               "+CC\xB0",
                                               "+FF\xB0"
                                               "F",
                                               "+CC\xB0"
                                               "C"};

constexpr uint16_t kUsualPictureSize = 16;

uint32_t UsualFormat(uint32_t kind) {
    return kind == kTime ? 8 : kind == kDate ? 9 : 0;
}

// The bit that stands for a value that can be checked.
uint16_t BitOf(FieldValue value) {
    // The same bits serve two separate words: 1, 2 and 4 in the options of a text, 1 and 2 in the
    // flags of a picture. The default covers ColorFromData and IsFixedSize.
    switch (value) {
        case FieldValue::FontFromData:
        case FieldValue::IsStretched:
            return 2;
        case FieldValue::EffectFromData:
            return 4;
        default:
            return 1;
    }
}

// Whatever is not 0 counts as on. The other bits stay as they are.
uint16_t WithBit(uint16_t bits, uint16_t bit, int isOn) {
    return static_cast<uint16_t>(isOn ? bits | bit : bits & ~bit);
}

// With a low of 1, a 0 becomes 1 and 70000 becomes 65535, where a bare cast would wrap it to 4464.
uint16_t Word(int value, int low) {
    return static_cast<uint16_t>(std::clamp(value, low, int{UINT16_MAX}));
}

}  // namespace

// The default answers for the four picture values, so a value newly added to the enum counts as
// one of them until it gets a case. Font and Overlay hold even for a field that is not in use.
bool HasValue(uint32_t kind, FieldValue value) {
    const auto isOneOf = [kind](std::initializer_list<uint32_t> kinds) { return std::ranges::count(kinds, kind) > 0; };
    switch (value) {
        case FieldValue::Font:
        case FieldValue::Overlay:
            return true;
        case FieldValue::AntiAlias:
            return kind != kInputPicture;
        case FieldValue::Input:
        case FieldValue::Item:
        case FieldValue::Length:
            return isOneOf({kInputText, kInputPicture});
        case FieldValue::Justification:
        case FieldValue::ColorFromData:
        case FieldValue::FontFromData:
        case FieldValue::EffectFromData:
            return kind == kInputText;
        case FieldValue::Format:
            return isOneOf({kTime, kDate, kTemperature});
        case FieldValue::TimeZone:
            return isOneOf({kTime, kDate});
        case FieldValue::Language:
            return kind == kDate;
        case FieldValue::Sensor:
            return kind == kTemperature;
        default:
            return kind == kInputPicture;
    }
}

// Does not ask HasValue, so for a value that the kind lacks it gives whatever the record holds.
// SetKind therefore asks before it reads.
int GetValue(const tag_LX_DATA_FLD& field, FieldValue value) {
    switch (value) {
        case FieldValue::Font:
            // Records count fonts from 1 and callers from 0. A stored 0 reads as the first font,
            // just like a stored 1.
            return std::max<int>(field.font, 1) - 1;
        case FieldValue::Overlay:
            return static_cast<int>(field.overlay);
        case FieldValue::AntiAlias:
            return field.flags & 1;
        case FieldValue::Input:
            return field.input;
        case FieldValue::Item:
            return field.source.item;
        case FieldValue::Length:
            return field.source.length;
        case FieldValue::Justification:
            return static_cast<int>(field.justification);
        case FieldValue::Format:
            return static_cast<int>(field.format);
        case FieldValue::TimeZone:
            return field.minutesOffset;
        case FieldValue::Language:
            return field.language;
        case FieldValue::Sensor:
            return field.sensor;
        case FieldValue::ColorFromData:
        case FieldValue::FontFromData:
        case FieldValue::EffectFromData:
            return (field.options & BitOf(value)) != 0;
        case FieldValue::IsFixedSize:
        case FieldValue::IsStretched:
            return (field.picture.flags & BitOf(value)) != 0;
        case FieldValue::Height:
            return field.picture.height;
        case FieldValue::Width:
            return field.picture.width;
    }
    return 0;
}

void SetValue(tag_LX_DATA_FLD& field, FieldValue value, int to) {
    if (!HasValue(field.kind, value)) return;
    // Gives the number itself when it points into a list of that many entries, else the usual one.
    // Negative numbers count as outside, so -1 can be used to ask for the usual value.
    const auto index = [to](size_t count, uint32_t usual) {
        return to >= 0 && static_cast<size_t>(to) < count ? static_cast<uint32_t>(to) : usual;
    };
    switch (value) {
        case FieldValue::Font:
            field.font = static_cast<uint16_t>(index(kDataFonts, 0) + 1);
            break;
        case FieldValue::Overlay:
            field.overlay = index(std::size(kOverlayModes), 0);
            break;
        case FieldValue::AntiAlias:
            field.flags = WithBit(field.flags, 1, to);
            break;
        case FieldValue::Input:
            field.input = static_cast<uint16_t>(index(kDataInputs, 0));
            break;
        case FieldValue::Item:
            field.source.item = Word(to, 1);
            break;
        case FieldValue::Length:
            field.source.length = Word(to, 1);
            break;
        case FieldValue::Justification:
            field.justification = index(std::size(kJustifications), 0);
            break;
        case FieldValue::Format:
            // The limit depends on the kind: 7 is kept for a time, which has 12 formats, but
            // becomes 0 for a temperature, which has 6. A time given 12 gets 8.
            field.format = index(FormatsOf(field.kind).size(), UsualFormat(field.kind));
            break;
        case FieldValue::TimeZone:  // signs go by both
            // The offset itself also serves as the switch, so 0 turns it off and -330 is stored
            // there as 65206, which is not 0.
            field.minutesOffset = static_cast<int16_t>(to);
            field.offsetEnabled = static_cast<uint16_t>(to);
            break;
        case FieldValue::Language:
            field.language = Word(to, 0);
            break;
        case FieldValue::Sensor:
            field.sensor = Word(to, 0);
            break;
        case FieldValue::ColorFromData:
        case FieldValue::FontFromData:
        case FieldValue::EffectFromData:
            field.options = WithBit(field.options, BitOf(value), to);
            break;
        case FieldValue::IsFixedSize:
        case FieldValue::IsStretched:
            field.picture.flags = WithBit(field.picture.flags, BitOf(value), to);
            break;
        case FieldValue::Height:
            field.picture.height = Word(to, 1);
            break;
        case FieldValue::Width:
            field.picture.width = Word(to, 1);
            break;
    }
}

void SetKind(tag_LX_DATA_FLD& field, uint32_t kind) {
    // The values to carry over are read from this copy, since the record itself is cleared further
    // down.
    const tag_LX_DATA_FLD former = field;
    // Needs kInputPicture to be the highest kind. A 9, say, takes the field out of use.
    if (kind > kInputPicture) kind = kNoField;
    // Setting the same kind again must not bring back usual values over those that were chosen.
    if (former.kind == kind) return;
    field.kind = kind;
    // Only the kind changes when a field goes out of use. The rest of its record stays.
    if (kind == kNoField) return;
    if (former.kind == kNoField) {
        // Rows, columns and fonts count from 1, so the zeros of an empty record are raised. Places
        // that were already set stay.
        field.row = std::max<uint16_t>(field.row, 1);
        field.column = std::max<uint16_t>(field.column, 1);
        field.font = std::max<uint16_t>(field.font, 1);
        field.backgroundColor = platform::Color{};
        if (field.textColor == platform::Color{}) field.textColor = platform::Color{255, 255, 255, 255};
    }
    // Cleared directly, because SetValue would skip those that the new kind does not have and
    // leave the former kind's numbers in the record.
    field.format = 0;
    field.sensor = 0;
    field.options = 0;
    field.input = 0;
    field.justification = 0;
    // Where the former kind lacked the value, the 0 becomes the lowest allowed: 1 for Item and
    // Length, 0 for Input and TimeZone. A text with item 11 and input 3 keeps both as a picture,
    // and a date's 60 minutes go on to a time.
    for (const FieldValue value : {FieldValue::Input, FieldValue::Item, FieldValue::Length, FieldValue::TimeZone})
        SetValue(field, value, HasValue(former.kind, value) ? GetValue(former, value) : 0);
    // No list has a -1, so this picks the usual format: 8 for a time, 9 for a date, 0 for a
    // temperature. Kinds without formats are passed over, as with the three calls below.
    SetValue(field, FieldValue::Format, -1);
    SetValue(field, FieldValue::Language, kSystemLanguage);
    SetValue(field, FieldValue::Height, kUsualPictureSize);
    SetValue(field, FieldValue::Width, kUsualPictureSize);
}

// Copies the whole record and then puts back what belongs to the place and looks. A member added
// to the record comes from the other field unless it is restored here as well.
void TakeKind(tag_LX_DATA_FLD& field, const tag_LX_DATA_FLD& from) {
    const tag_LX_DATA_FLD former = field;
    field = from;
    field.row = former.row;
    field.column = former.column;
    field.font = former.font;
    field.textColor = former.textColor;
    field.backgroundColor = former.backgroundColor;
    field.overlay = former.overlay;
    field.flags = former.flags;
}

std::span<const char* const> FormatsOf(uint32_t kind) {
    if (kind == kTime) return kTimeFormats;
    if (kind == kDate) return kDateFormats;
    if (kind == kTemperature) return kTemperatureFormats;
    return {};
}

// --- Templates

bool TakeItemNumber(CLxDataFrame& frame, int field, const CLxFileInputTemplate& layout) {
    tag_LX_DATA_FLD& record = frame.DataHdr()->fields[field];
    const int found = layout.GetFieldIndex(frame.GetPtrToFieldDescription(field));
    if (found < 0 || !HasValue(record.kind, FieldValue::Item)) return false;
    // The length goes in because the start can depend on it: in a right-justified template field
    // at 11 to 15, a record of length 3 begins at 13.
    SetValue(record, FieldValue::Item, layout.GetFieldItemNumber(found, record.source.length));
    return true;
}

bool TakeTemplateField(CLxDataFrame& frame, int field, const CLxFileInputTemplate& layout) {
    const int found = layout.GetFieldIndex(frame.GetPtrToFieldDescription(field));
    if (found < 0) return false;
    // Must come before TakeItemNumber, which reads the length from the record. For a kind without
    // Item the sample text is taken all the same, though the result is false.
    SetValue(frame.DataHdr()->fields[field], FieldValue::Length, layout.GetFieldLength(found));
    frame.SetFieldSampleText(field, layout.GetFieldSampleText(found));
    return TakeItemNumber(frame, field, layout);
}

std::string UpdateItemNumbers(CLxDataFrame& frame, int input) {
    const CLxFileInputTemplate layout(frame.GetPtrToTemplateName(input));
    std::string report;
    for (int i = 0; i < kMaxDataFields; ++i) {
        const tag_LX_DATA_FLD& record = frame.DataHdr()->fields[i];
        // The input is compared first, so that fields of other inputs keep their item numbers.
        // Once TakeItemNumber gives true, the description is known to the template, and the index
        // looked up below is not negative.
        if (record.input != input || !TakeItemNumber(frame, i, layout)) continue;
        const int length = layout.GetFieldLength(layout.GetFieldIndex(frame.GetPtrToFieldDescription(i)));
        // A length that is too long is reported but not cut. Shorter ones are fine. Field numbers
        // in the report count from 1.
        if (record.source.length > length) {
            report += platform::Format("\nField %3d,  Entered length = %3d,  Template length = %3d", i + 1,
                                       record.source.length, length);
        }
    }
    return report.empty() ? "" : "\nThe following fields have invalid lengths entered:\n" + report;
}

}  // namespace designer
