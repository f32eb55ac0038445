#include "apps/shell/config/data_ports_pages.h"

#include "apps/shell/config/port_dialogs.h"
#include "apps/shell/config/ports.h"
#include "libs/datafile/registry.h"

namespace shell {

using namespace platform;

namespace {

constexpr int kInputCount = 16, kOutputCount = 8;

template <class Settings>
std::vector<PortRow<Settings>> ReadPorts(int count, bool (*read)(int number, Settings& settings)) {
    std::vector<PortRow<Settings>> rows;
    for (int number = 1; number <= count; ++number) {
        rows.push_back({number, {}});
        read(number, rows.back().settings);
    }
    return rows;
}

// A column that is empty for ports without a source.
template <class Settings, class Text>
ListColumn<PortRow<Settings>> OfUsed(std::string_view title, Text text) {
    return {title, [text](const PortRow<Settings>& row) {
                return row.settings.sourceType ? CellText(std::invoke(text, row.settings)) : std::string();
            }};
}

std::string ProtocolText(const InputSettings& input) {
    constexpr const char* kProtocols[] = {"STANDARD", "ENHANCED", "CUSTOM"};
    return input.protocol >= 0 && input.protocol < 3 ? kProtocols[input.protocol] : "";
}

}  // namespace

InputsPage::InputsPage()
    : ConfigListPage(119),
      m_list(new List<PortRow<InputSettings>>(
          kInputs,
          {{"Input", &PortRow<InputSettings>::number},
           OfUsed<InputSettings>("Type", [](const InputSettings& input) { return InputKinds()[input.sourceType].tag; }),
           OfUsed<InputSettings>("Source", &InputSettings::source),
           OfUsed<InputSettings>("Protocol", ProtocolText),
           OfUsed<InputSettings>("Size", &InputSettings::size)})) {
    const auto show = [this] { ShowRows(*m_list, ReadPorts(kInputCount, CLxRegistry::GetInputParams)); };
    const auto edit = [=, this] {
        const int number = m_list->Selected()->number;
        const bool isChanged = EditStored<InputSettings>(
            [=](InputSettings& input) { CLxRegistry::GetInputParams(number, input); },
            [=, this](InputSettings& input) { return EditInput(number, input, this); },
            [=](const InputSettings& input) { ReportWriting(CLxRegistry::SetInputParams(number, input), "RTD"); });
        if (isChanged) OutdateSignService();
        show();
    };
    SetList(*m_list, {{kEdit, "&Edit Input", edit, Qt::Key_Return, HasRow()}}, show);
}

OutputsPage::OutputsPage()
    : ConfigListPage(126),
      m_list(new List<PortRow<OutputSettings>>(
          kOutputs, {{"Output", &PortRow<OutputSettings>::number},
                     OfUsed<OutputSettings>(
                         "Type", [](const OutputSettings& output) { return OutputKinds()[output.sourceType].tag; }),
                     OfUsed<OutputSettings>("Destination", &OutputSettings::source)})) {
    const auto show = [this] { ShowRows(*m_list, ReadPorts(kOutputCount, CLxRegistry::GetOutputParams)); };
    const auto edit = [=, this] {
        const int number = m_list->Selected()->number;
        const bool isChanged = EditStored<OutputSettings>(
            [=](OutputSettings& output) { CLxRegistry::GetOutputParams(number, output); },
            [=, this](OutputSettings& output) { return EditOutput(number, output, this); },
            [=](const OutputSettings& output) { ReportWriting(CLxRegistry::SetOutputParams(number, output), "TXD"); });
        if (isChanged) OutdateSignService();
        show();
    };
    SetList(*m_list, {{kEdit, "&Edit Output", edit, Qt::Key_Return, HasRow()}}, show);
}

}  // namespace shell
