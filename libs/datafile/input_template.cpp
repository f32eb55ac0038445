/*
 * Turns a text profile into a list of fields and back, and works out where a text stands in the
 * line. Reading happens in the constructor or on request; changes then stay in memory until
 * WriteTemplateData builds the whole text anew.
 */
#include "libs/datafile/input_template.h"

#include <algorithm>
#include <numeric>

#include "libs/datafile/profile_section.h"
#include "platform/files/file.h"

// Serves reader and writer alike, so the keys can't differ between them. Their order here is the
// order in the file.
template <class Values>
void CLxFileInputTemplate::ListField(Values& values, Field& field) {
    values.Text("NAME", field.name);
    values.Number("LENGTH", field.length);
    values.Text("JUSTIFY", field.just);
    values.Text("SAMPLE_TEXT", field.sampleText);
}

CLxFileInputTemplate::CLxFileInputTemplate(std::string_view name)
    : CLxFileDsplyCtrl(name.find('\\') == name.npos ? InDataFolder({name}) : std::string(name), "FIELD") {
    ReadTemplateData();
}

void CLxFileInputTemplate::ReadTemplateData() {
    const platform::ProfileText text = ReadText();
    SectionReader values(text, "TEMPLATE");
    int count = 0;
    m_description.clear();
    values.Text("DESCRIPTION", m_description);
    values.Number("NUMFIELDS", count);
    m_fields.clear();
    for (const int n : NumberedSections(text)) {
        // Sections come by rising number, counted from 0, so the first one beyond NUMFIELDS ends
        // the list: with 3, FIELD4 is n = 3.
        if (n >= count) break;
        SectionReader section(text, BuildSectionName(n));
        Field field;
        // What a field without JUSTIFY gets. It is placed at the left, as with "L".
        field.just = "N";
        ListField(section, field);
        if (!field.name.empty()) m_fields.push_back(std::move(field));
    }
}

platform::Error CLxFileInputTemplate::WriteTemplateData() {
    // After a failed read the fields in memory aren't those of the file, and writing would wipe
    // out the latter.
    if (ReadError()) return ReadError();
    platform::ProfileText text;
    SectionWriter values(text, "TEMPLATE");
    values.Text("DESCRIPTION", m_description);
    values.Number("NUMFIELDS", GetNumFields());
    bool ok = values.Ok();
    for (int n = 0; n < GetNumFields(); ++n) {
        SectionWriter section(text, BuildSectionName(n));
        ListField(section, m_fields[n]);
        ok &= section.Ok();
    }
    // The file is touched only once every value has been accepted.
    return ok ? platform::WriteWhole(m_path, text.Text()) : platform::kErrorInvalidParameter;
}

int CLxFileInputTemplate::AddField(std::string_view name, int index) {
    return AddItem(m_fields, index, {std::string(name), {}});
}

int CLxFileInputTemplate::GetFieldIndex(std::string_view name) const {
    auto found = std::ranges::find(m_fields, name, &Field::name);
    return found == m_fields.end() ? -1 : static_cast<int>(found - m_fields.begin());
}

int CLxFileInputTemplate::FindDuplicateFieldName(int n) const {
    const Field* field = ItemAt(m_fields, n);
    for (int other = 0; field && other < GetNumFields(); ++other)
        if (other != n && m_fields[other].name == field->name) return other;
    return -1;
}

const CLxFileInputTemplate::Field& CLxFileInputTemplate::GetField(int n) const {
    // Static, because a reference to it is handed out.
    static const Field none{{}, {}, -1, {}};
    const Field* field = ItemAt(m_fields, n);
    return field ? *field : none;
}

bool CLxFileInputTemplate::SetField(int n, Field field) {
    Field* changed = ItemAt(m_fields, n);
    if (changed) *changed = std::move(field);
    return changed != nullptr;
}

// n may be the number of fields, which gives the whole line, but nothing outside 0 to that.
// Callers see to it.
int64_t CLxFileInputTemplate::LengthBefore(int n) const {
    return std::accumulate(m_fields.begin(), m_fields.begin() + n, int64_t{0},
                           [](int64_t sum, const Field& field) { return sum + field.length; });
}

int CLxFileInputTemplate::GetTotalLength() const {
    return static_cast<int>(LengthBefore(GetNumFields()));
}

int CLxFileInputTemplate::GetFieldItemNumber(int n, int textLength) const {
    if (!ItemAt(m_fields, n)) return 0;
    const Field& field = m_fields[n];
    const int start = static_cast<int>(1 + LengthBefore(n));
    if (textLength <= 0 || textLength >= field.length) return start;
    // With widths 5 and 10, the second field starts at 6. A text of 4 leaves room for 6, so "R"
    // puts it at 12 and "C" at 9. An odd room is rounded down.
    const int room = field.length - textLength;
    return start + (field.just == "R" ? room : field.just == "C" ? room / 2 : 0);
}
