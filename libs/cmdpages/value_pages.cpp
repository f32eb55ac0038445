/*
 * Builds pages that ask for one value, or for two alike. Fields are added on construction, and the
 * base class reads and writes them in that order. CLxCmnPPCmdBool replaces both directions for
 * commands that want a number, and CLxCmnPPCmdWait replaces the check.
 */
#include "libs/cmdpages/value_pages.h"

#include "libs/datafile/registry.h"
#include "platform/base/text.h"

CLxCmnPPCmdBool::CLxCmnPPCmdBool(std::string caption, bool numeric)
    : CLxCmnPPCmdWizard("Enable/Disable Option", std::move(caption)), m_bNumeric(numeric) {}

CLxCmnPPCmdWizard::Texts CLxCmnPPCmdBool::GetTokens() const {
    return m_bNumeric ? Texts{m_value.isOn ? "1" : "0"} : CLxCmnPPCmdWizard::GetTokens();
}

// Where a command has a number, each other text counts as 0.
size_t CLxCmnPPCmdBool::SetTokens(std::span<const std::string> texts) {
    const size_t taken = CLxCmnPPCmdWizard::SetTokens(texts);
    // Has to run after the base class has heard the text, so that this result stands: "1" and "7"
    // switch on, "0" and "TRUE" off. Once something was taken, texts[0] exists.
    if (m_bNumeric && taken > 0) m_value.isOn = platform::LeadingInt(texts[0]) != 0;
    return taken;
}

CLxCmnPPCmdInteger::CLxCmnPPCmdInteger(std::string caption, Field::Range range,
                                       std::vector<Field::Acceleration> acceleration)
    : CLxCmnPPCmdWizard("Set Value", std::move(caption)) {
    Add({.kind = Field::Number, .steps = range, .acceleration = std::move(acceleration)});
}

CLxCmnPPCmdIntegerTwo::CLxCmnPPCmdIntegerTwo(std::string caption1, std::string caption2, Field::Range range)
    : CLxCmnPPCmdWizard("Set Values") {
    // Goes over pointers, since a list of strings would hold const copies that cannot be moved
    // from.
    for (std::string* caption : {&caption1, &caption2})
        Add({.kind = Field::Number, .label = std::move(*caption), .steps = range});
}

CLxCmnPPCmdWait::CLxCmnPPCmdWait() : CLxCmnPPCmdWizard("Enter Wait Time", "Enter wait time in milliseconds:") {}

CLxCmnPPCmdWizard::Fault CLxCmnPPCmdWait::Check() const {
    // The number 0 counts as not entered, so a wait of 0 is refused.
    return m_time.number ? Fault() : Fault{"Must enter wait time.", &m_time};
}

CLxCmnPPCmdString::CLxCmnPPCmdString(std::string caption, SCRIPT_COMMAND command)
    : CLxCmnPPCmdWizard("Enter Option", std::move(caption)) {
    if (command == FreeText) {
        Add({.kind = Field::Text});
    } else {
        // The names are fetched once, when the page is made.
        Add({.kind = Field::Name,
             .options = OptionsOf(command == NamedColor ? CLxRegistry::GetRxColorNames()
                                                        : CLxRegistry::GetRxPositionNames())});
    }
}
