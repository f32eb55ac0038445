// The wizard with which people write the commands of a transmission.
#pragma once

#include "libs/cmdpages/command_wizard.h"
#include "libs/datafile/capture_file.h"

namespace captureeditor {

class CLxCRtdPSCmdWizard : public CLxCmnPSCmdWizard {
public:
    explicit CLxCRtdPSCmdWizard(QWidget* parent = nullptr);
};

// An empty one, or one that is to be changed. False when the person cancelled.
bool EditCommand(CLxFileCRtdCmd& command, QWidget* parent);

}  // namespace captureeditor
