// Pages for what the operator's console asks a data interface: the format, where the data goes, and what for.
#pragma once

#include "libs/cmdpages/wizard_page.h"
#include "libs/datafile/interface_file.h"

class CLxCmnPPCmdFormat : public CLxCmnPPCmdWizard {
public:
    explicit CLxCmnPPCmdFormat(const std::string& interfaceName);

    void Leave(CommandDraft& draft) override;

private:
    Field& m_format = Add({
        .kind = Field::Choice,
        .label = "Stats Format:",
        .takesBeginnings = true,
        .missing = "Must select format.",
    });
    Field& m_append = Add({.kind = Field::Check, .label = "Append Format"});
};

// Data that is appended cannot make a sign play something as well.
class CLxCmnPPCmdSelRtd : public CLxCmnPPCmdWizard {
public:
    CLxCmnPPCmdSelRtd();

    Texts GetTokens() const override;
    void Enter(const CommandDraft& draft) override;
    bool Changed() override;

private:
    Field& m_offset =
        Add({.kind = Field::Number, .label = "Rtd Offset:", .negative = "Rtd offset must be 0 or greater."});
    Field& m_isEnhanced = Add({.kind = Field::Check, .label = "Enable Enhanced RTD Display Selections"});
};

// A text for each field of the format. One field may name a selection list, which offers texts for the others.
class CLxCmnPPCmdSelParams : public CLxCmnPPCmdWizard {
public:
    explicit CLxCmnPPCmdSelParams(const std::string& interfaceName);

    size_t SetTokens(std::span<const std::string> texts) override;
    void Enter(const CommandDraft& draft) override;
    bool Changed() override;

private:
    std::vector<Field::Option> OptionsFor(const std::string& name, const CLxFileInterfaceSel& list) const;

    const std::string m_interfaceName;
    const CLxFileInterface m_interface;
    std::string m_format;
    Texts m_names;   // of the fields
    Texts m_edited;  // what the command says that is edited
};
