#include "libs/datafile/interface_file.h"

#include <algorithm>
#include <span>

#include "libs/datafile/file_names.h"
#include "libs/datafile/item_list.h"
#include "libs/datafile/profile_section.h"
#include "platform/files/file.h"

namespace {

constexpr int kMostLines = 10'000;  // whatever a file claims
constexpr std::string_view kFolder = "Stats Interface";
constexpr std::string_view kListEnd = ".lci";

std::vector<std::string> Tokens(std::string_view text, std::string_view separators) {
    auto tokens = platform::Split(text, separators);
    return {tokens.begin(), tokens.end()};
}

// The values "Format1", "Format2" and so on, as many as "Count" says.
std::vector<std::string> NumberedLines(const platform::ProfileText& text, std::string_view section,
                                       std::string_view key) {
    const int count = platform::LeadingInt(text.Get(section, "Count").value_or("0"));
    std::vector<std::string> lines(std::clamp(count, 0, kMostLines));
    for (size_t i = 0; i < lines.size(); ++i)
        lines[i] = text.Get(section, std::string(key).append(std::to_string(i + 1))).value_or("");
    return lines;
}

}  // namespace

CLxFileInterface::CLxFileInterface(std::string_view interfaceName)
    : CLxFileDsplyCtrl(interfaceName.find('\\') == interfaceName.npos
                           ? InDataFolder({kFolder, interfaceName, "Interface.ini"})
                           : std::string(interfaceName)) {
    ReadInterfaceData();
}

void CLxFileInterface::ReadInterfaceData() {
    const platform::ProfileText text(platform::FromAnyEncoding(ReadText().Text()));
    SectionReader values(text, "Configuration");
    m_comboBox1Label = "Guest:";
    m_comboBox2Label = "Home:";
    m_comboBoxField.clear();
    m_requestCommand = 801;
    values.Text("ComboBox1Label", m_comboBox1Label);
    values.Text("ComboBox2Label", m_comboBox2Label);
    values.Text("ComboBoxField", m_comboBoxField);
    values.Number("RequestCommand", m_requestCommand);

    m_formats.clear();
    for (const std::string& line : NumberedLines(text, "Formats", "Format")) m_formats.push_back(Tokens(line, "\t "));
    m_fields.clear();
    for (const std::string& line : NumberedLines(text, "FieldParams", "Field"))
        if (Field field = ParseField(line); !field.name.empty()) m_fields.push_back(std::move(field));
}

// Commas that follow each other count as one, so a value that is left out moves the later ones.
CLxFileInterface::Field CLxFileInterface::ParseField(std::string_view line) {
    const auto tokens = platform::Split(line, ",");
    Field field;
    if (tokens.size() > 0) field.name = tokens[0];
    if (tokens.size() > 1) field.editWidth = platform::LeadingInt(tokens[1]);
    if (tokens.size() > 2) field.label = tokens[2].substr(0, tokens[2].find_last_not_of(" \t") + 1);
    if (tokens.size() > 3) field.maxChars = platform::LeadingInt(tokens[3]);
    return field;
}

int CLxFileInterface::GetNumParams(int format) const {
    const std::vector<std::string>* params = ItemAt(m_formats, format);
    return params ? static_cast<int>(params->size()) : -1;
}

std::string CLxFileInterface::GetFormatParam(int format, int param) const {
    const std::vector<std::string>* params = ItemAt(m_formats, format);
    return params ? ItemOr(*params, param) : std::string();
}

int CLxFileInterface::GetFormatNumber(std::string_view name) const {
    auto found = std::ranges::find_if(
        m_formats, [&](auto& format) { return !format.empty() && platform::EqualNoCase(format[0], name); });
    return found == m_formats.end() ? -1 : static_cast<int>(found - m_formats.begin());
}

CLxFileInterface::Field CLxFileInterface::GetField(std::string_view name) const {
    auto found = std::ranges::find_if(m_fields, [&](auto& field) { return platform::EqualNoCase(field.name, name); });
    return found == m_fields.end() ? Field() : *found;
}

std::vector<std::string> CLxFileInterfaceSel::GetListNames(std::string_view interfaceName) {
    std::vector<std::string> names;
    const std::string folder = InDataFolder({kFolder, interfaceName});
    if (!folder.empty()) CLxFiles::FindFiles(names, folder + "\\*" + std::string(kListEnd), false);
    for (std::string& name : names) name.resize(name.size() - kListEnd.size());
    return names;
}

CLxFileInterfaceSel::CLxFileInterfaceSel(std::string_view interfaceName, std::string_view listName)
    : CLxFileDsplyCtrl(InDataFolder({kFolder, interfaceName, std::string(listName).append(kListEnd)})) {
    ReadSelectionData();
}

void CLxFileInterfaceSel::ReadSelectionData() {
    std::string text;
    std::ignore = platform::ReadWhole(m_path, text);
    text = platform::FromAnyEncoding(text);
    m_fieldNames.clear();
    m_selections.clear();
    const auto lines = platform::SplitLines(text);
    if (lines.empty()) return;
    m_fieldNames = Tokens(lines[0], "\t");
    for (std::string_view line : std::span(lines).subspan(1)) {
        CSelection& selection = m_selections.emplace_back(Tokens(line, "\t"));
        selection.resize(std::max(selection.size(), m_fieldNames.size()));
    }
}

std::string CLxFileInterfaceSel::GetFieldName(int index) const {
    return ItemOr(m_fieldNames, index);
}

const CSelection* CLxFileInterfaceSel::GetSelectionPtr(int index) const {
    return ItemAt(m_selections, index);
}

std::string CLxFileInterfaceSel::GetSelectionField(int selection, int field) const {
    const CSelection* values = GetSelectionPtr(selection);
    return values ? ItemOr(*values, field) : std::string();
}
