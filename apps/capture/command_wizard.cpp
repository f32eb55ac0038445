/*
 * Runs the wizard for one output command and changes the caller's command only when it is
 * accepted.
 */
#include "apps/capture/command_wizard.h"

namespace captureeditor {

CLxCRtdPSCmdWizard::CLxCRtdPSCmdWizard(QWidget* parent)
    : CLxCmnPSCmdWizard(107, "Output command",
                        CommandDraft(commands::Dialect::Capture, "Select Output Command", "Must select command."),
                        parent) {}

bool EditCommand(CLxFileCRtdCmd& command, QWidget* parent) {
    CLxCRtdPSCmdWizard wizard(parent);
    // A negative number marks a new command, for which the wizard starts empty.
    if (command.GetCommand() >= 0) wizard.Edit(commands::Parse(command));
    if (wizard.exec() != QDialog::Accepted) return false;
    command = commands::Stored(wizard.Command()).value_or(command);
    return true;
}

}  // namespace captureeditor
