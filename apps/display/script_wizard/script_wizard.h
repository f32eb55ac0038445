// The wizard with which operators write the lines of scripts:
//
//     CLxDsplyPSEditScriptCmd wizard(this);
//     wizard.EditLine(line);  // or not, for a new one
//     if (wizard.exec() == QDialog::Accepted) script.SetLine(number, wizard.GetCommand());
#pragma once

#include <string_view>

#include "libs/cmdpages/command_wizard.h"

namespace display {

class CLxDsplyPSEditScriptCmd : public CLxCmnPSCmdWizard {
public:
    explicit CLxDsplyPSEditScriptCmd(QWidget* parent = nullptr);

    void EditLine(std::string_view line);  // an empty one is as good as none
};

}  // namespace display
