/*
 * Lists the inputs and the outputs with their settings, one page for each. Both pages only
 * describe their columns and pass the registry's getter and setter and an edit dialog to
 * SetNumberedList, which gets everything it needs to fill the list and change a row. The number of
 * a row stands apart from its settings, so an unused port still shows its number while its other
 * columns stay empty.
 */
#include "apps/shell/config/data_ports_pages.h"

#include "apps/shell/config/port_dialogs.h"
#include "apps/shell/config/ports.h"
#include "libs/datafile/registry.h"

namespace shell {

using namespace platform;

namespace {

// A column that is empty for ports without a source.
template <class Settings, class Text>
ListColumn<NumberedRow<Settings>> OfUsed(std::string_view title, Text text) {
    // Source type 0 means that the port is unused, and is tested before text is called.
    // std::invoke lets text be a lambda, a function such as ProtocolText or a pointer to a member
    // such as &InputSettings::source.
    return {title, [text](const NumberedRow<Settings>& row) {
                return row.settings.sourceType ? CellText(std::invoke(text, row.settings)) : std::string();
            }};
}

std::string ProtocolText(const InputSettings& input) {
    constexpr const char* kProtocols[] = {"STANDARD", "ENHANCED", "CUSTOM"};
    // The range is tested because the number comes from stored settings: 1 gives "ENHANCED", while
    // -1 or 3 gives an empty cell instead of a read outside the array.
    return input.protocol >= 0 && input.protocol < 3 ? kProtocols[input.protocol] : "";
}

}  // namespace

InputsPage::InputsPage()
    : ConfigListPage(119),
      m_list(new List<NumberedRow<InputSettings>>(
          kInputs,
          {{"Input", &NumberedRow<InputSettings>::number},
           OfUsed<InputSettings>("Type", [](const InputSettings& input) { return InputKinds()[input.sourceType].tag; }),
           OfUsed<InputSettings>("Source", &InputSettings::source),
           OfUsed<InputSettings>("Protocol", ProtocolText),
           OfUsed<InputSettings>("Size", &InputSettings::size)})) {
    // The list already exists here, as m_list is set before the constructor's body runs.
    SetNumberedList(*m_list, kEdit, "&Edit Input",
                    {16, "RTD", CLxRegistry::GetInputParams, CLxRegistry::SetInputParams, EditInput});
}

OutputsPage::OutputsPage()
    : ConfigListPage(126),
      m_list(new List<NumberedRow<OutputSettings>>(
          kOutputs, {{"Output", &NumberedRow<OutputSettings>::number},
                     OfUsed<OutputSettings>(
                         "Type", [](const OutputSettings& output) { return OutputKinds()[output.sourceType].tag; }),
                     OfUsed<OutputSettings>("Destination", &OutputSettings::source)})) {
    SetNumberedList(*m_list, kEdit, "&Edit Output",
                    {8, "TXD", CLxRegistry::GetOutputParams, CLxRegistry::SetOutputParams, EditOutput});
}

}  // namespace shell
