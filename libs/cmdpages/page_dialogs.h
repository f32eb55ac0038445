// The dialogs behind the buttons of wizard pages.
#pragma once

#include "libs/cmdpages/command_draft.h"

class QWidget;

// Shows the dialog of this page, and puts what was chosen there into its fields.
void OpenDialogOf(CLxCmnPPCmdWizard& page, const CommandDraft& draft, QWidget* parent);
