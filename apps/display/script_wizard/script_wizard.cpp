/*
 * Sets up the command wizard for the script dialect and loads a line for editing only if it holds
 * more than blanks; otherwise the wizard begins a new command.
 */
#include "apps/display/script_wizard/script_wizard.h"

#include "platform/base/text.h"

using commands::Dialect;

namespace display {

CLxDsplyPSEditScriptCmd::CLxDsplyPSEditScriptCmd(QWidget* parent)
    : CLxCmnPSCmdWizard(107, "Script command",
                        CommandDraft(Dialect::Script, "Select Scripting Command", "Must select scripting command."),
                        parent) {}

void CLxDsplyPSEditScriptCmd::EditLine(std::string_view line) {
    if (!platform::Trim(line).empty()) Edit(commands::Parse(Dialect::Script, line));
}

}  // namespace display
