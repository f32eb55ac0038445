/*
 * Fills the pages on which a person chooses a format of a data interface, says where the data
 * goes, and gives a text for each parameter of the format. The format page leaves its choice in
 * the draft, from which the other two adapt themselves in Enter: one disables the enhanced options
 * for appended data, the other makes its fields anew for another format. Changed then adjusts what
 * depends on the values, and returns false since the fields themselves stay.
 */
#include "libs/cmdpages/interface_pages.h"

#include <algorithm>

#include "libs/cmdpages/command_draft.h"
#include "platform/base/text.h"

namespace {

constexpr char kAsk[] = "%Select";     // the operator is asked when the script runs
constexpr size_t kFieldsAskedFor = 5;  // the first ones, unless the person says something else

Field FileName(const char* label, const char* message) {
    constexpr int kLongest = 32;
    // One message serves for an empty and for too long a name. As tooLong is set, the form lets
    // the person type more than 32 characters and then says so.
    const std::string fault = platform::Format(message, kLongest);
    return {.label = label, .missing = fault, .longest = kLongest, .tooLong = fault};
}

// "(Player )" is the field "Player".
std::string FieldName(std::string_view parameter) {
    // The brackets go only as a pair, and before the trimming, so that spaces inside them go as
    // well.
    if (parameter.starts_with('(') && parameter.ends_with(')')) parameter = parameter.substr(1, parameter.size() - 2);
    return std::string(platform::Trim(parameter));
}

}  // namespace

CLxCmnPPCmdFormat::CLxCmnPPCmdFormat(const std::string& interfaceName)
    : CLxCmnPPCmdWizard("Select Format and Append Option") {
    const CLxFileInterface file(interfaceName);
    Texts names;
    for (int format = 0; format < file.GetNumFormats(); ++format) {
        // Parameter 0 is the name of the format, so a format without parameters has none to offer
        // and is left out.
        if (file.GetNumParams(format) > 0) names.push_back(file.GetFormatParam(format, 0));
    }
    std::ranges::sort(names, platform::LessNoCase());
    m_format.options = OptionsOf(names);
    // Without any format, -1 makes the page report that one must be selected.
    m_format.number = names.empty() ? -1 : 0;
}

void CLxCmnPPCmdFormat::Leave(CommandDraft& draft) {
    draft.m_strFormat = m_format.Said();
    draft.m_isAppended = m_append.isOn;
}

CLxCmnPPCmdSelRtd::CLxCmnPPCmdSelRtd() : CLxCmnPPCmdWizard("Enter RTD Options") {
    Add({.kind = Field::Number, .label = "Sign Number:", .negative = "Sign number must be 0 or greater."});
    Add({
        .kind = Field::Choice,
        .label = "Display Mode:",
        .options = {{"0 - Continous", "0"}, {"1- Single Step", "1"}, {"2 - Selected Frame", "2"}},
        .missing = "Select display mode.",
    });
    Add({.kind = Field::Number, .label = "# of Times:", .negative = "Number of times must be 0 or greater."});
    Add({.label = "Drive Letter:", .longest = 1});
    Add(FileName("Library:", "Library name must be 1 to %d characters."));
    Add(FileName("Sequence:", "Sequence name must be 1 to %d characters."));
    Add({.label = "Frame Number:", .note = "(0=No frame selection)"});
}

CLxCmnPPCmdWizard::Texts CLxCmnPPCmdSelRtd::GetTokens() const {
    if (m_isEnhanced.isOn) return CLxCmnPPCmdWizard::GetTokens();
    // Stands for all nine fields in their order, whatever the disabled ones still hold. A field
    // added to the page needs a text here too.
    return {m_offset.Said(), "FALSE", "0", "0", "0", "C", "None", "None", "0"};
}

void CLxCmnPPCmdSelRtd::Enter(const CommandDraft& draft) {
    m_isEnhanced.isEnabled = !draft.m_isAppended;
    // Disabling alone would leave an earlier tick in force, and GetTokens would still give the
    // enhanced options.
    if (draft.m_isAppended) m_isEnhanced.isOn = false;
}

bool CLxCmnPPCmdSelRtd::Changed() {
    // Places 0 and 1 are m_offset and m_isEnhanced, which are added as members before the
    // constructor adds the rest.
    for (size_t i = 2; i < Fields().size(); ++i) Fields()[i].isEnabled = m_isEnhanced.isOn;
    return false;
}

CLxCmnPPCmdSelParams::CLxCmnPPCmdSelParams(const std::string& interfaceName)
    : CLxCmnPPCmdWizard("Enter Selections"), m_interfaceName(interfaceName), m_interface(interfaceName) {}

size_t CLxCmnPPCmdSelParams::SetTokens(std::span<const std::string> texts) {
    // Only kept here, as the fields do not exist before Enter knows the format; so this has to
    // come before Enter.
    m_edited.assign(texts.begin(), texts.end());
    return texts.size();
}

void CLxCmnPPCmdSelParams::Enter(const CommandDraft& draft) {
    // Coming back with the same format keeps what the person has entered.
    if (platform::EqualNoCase(m_format, draft.m_strFormat)) return;
    m_format = draft.m_strFormat;
    Fields().clear();
    m_names.clear();
    const int format = m_interface.GetFormatNumber(m_format);
    // Starts at 1 because parameter 0 is the name of the format. Each turn adds one name and one
    // field, and Changed relies on both having the same places.
    for (int i = 1; i < m_interface.GetNumParams(format); ++i) {
        const std::string& name = m_names.emplace_back(FieldName(m_interface.GetFormatParam(format, i)));
        const std::string label = m_interface.GetFieldLabel(name);
        const size_t place = Fields().size();
        // With 3 texts from an edited command and 6 fields, places 0 to 2 get those texts, 3 and 4
        // ask the operator, and 5 stays empty.
        Add({
            .kind = Field::Name,
            .label = label.empty() ? name + ":" : label,
            .text = place < m_edited.size()   ? m_edited[place]
                    : place < kFieldsAskedFor ? kAsk
                                              : "",
        });
    }
}

bool CLxCmnPPCmdSelParams::Changed() {
    const auto names = std::ranges::find_if(
        m_names, [&](auto& name) { return platform::EqualNoCase(name, m_interface.GetComboBoxField()); });
    const std::string listName = names == m_names.end() ? "" : Fields()[names - m_names.begin()].text;
    // Read anew at each change, since the person may just have named another list, and with it the
    // texts offered for all the other fields change.
    const CLxFileInterfaceSel list(m_interfaceName, listName);
    for (size_t i = 0; i < m_names.size(); ++i) Fields()[i].options = OptionsFor(m_names[i], list);
    return false;
}

std::vector<Field::Option> CLxCmnPPCmdSelParams::OptionsFor(const std::string& name,
                                                            const CLxFileInterfaceSel& list) const {
    Texts texts;
    if (platform::EqualNoCase(name, m_interface.GetComboBoxField())) {
        texts = CLxFileInterfaceSel::GetListNames(m_interfaceName);
    } else {
        for (int field = 0; field < list.GetNumFieldNames(); ++field) {
            if (!platform::EqualNoCase(platform::Trim(list.GetFieldName(field)), name)) continue;
            for (int i = 0; i < list.GetNumSelections(); ++i)
                texts.emplace_back(platform::Trim(list.GetSelectionField(i, field)));
        }
        std::ranges::sort(texts, platform::LessNoCase());
        texts.erase(std::unique(texts.begin(), texts.end()), texts.end());
    }
    // Inserted after the sorting, so that asking the operator stays at the top.
    texts.insert(texts.begin(), kAsk);
    return OptionsOf(texts);
}
