// The wizard with which people write commands. They choose one on the first page, answer what the next ones ask, and
// see the line on the last. Each program that has it derives its own:
//
//     CLxDsplyPSEditScriptCmd wizard(this);
//     wizard.Edit(line);  // or not, for a new one
//     if (wizard.exec() == QDialog::Accepted) script.SetLine(number, wizard.GetCommand());
#pragma once

#include <string>

#include "libs/cmdpages/command_draft.h"
#include "platform/window/wizard_sheet.h"

class CLxCmnPSCmdWizard : public platform::WizardSheet {
public:
    CLxCmnPSCmdWizard(int number, std::string_view title, CommandDraft draft, QWidget* parent = nullptr);

    void Edit(const commands::Command& command) { m_draft.Edit(command); }
    void SetInterface(std::string name) { m_draft.m_strInterface = std::move(name); }  // for "SelectStats"

    // After OK.
    commands::Command Command() const { return m_draft.Command(); }
    std::string GetCommand() const { return commands::Line(Command()).value_or(""); }

    void accept() override;

protected:
    int HelpNumber() const override { return 5196; }  // one section tells of all commands
    void Advance(int from) override;
    void PageShown() override;

private:
    void AddPageOf(int number);
    void AskForSetup();

    CommandDraft m_draft;
    bool m_goesOn = false;  // as soon as the sign's setup is known
};
