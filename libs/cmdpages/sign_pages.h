// Pages that ask whom a command is for, and for which file.
#pragma once

#include "common/file_choice.h"
#include "libs/cmdpages/wizard_page.h"

// Starts with the user's last choice.
class CLxCmnPPCmdSign : public CLxCmnPPCmdWizard {
public:
    // Without `askService` the command is for a frame. The sign that plays it can be chosen, and those that this
    // computer is configured for: signs carry out only what is for their own service.
    explicit CLxCmnPPCmdSign(bool askService = true, std::string signLabel = "Sign:");
    ~CLxCmnPPCmdSign() override;

    void Leave(CommandDraft& draft) override;

    void Choose(std::string service, const std::string& sign);
    const std::string& Service() const { return m_service.text; }
    const std::string& Sign() const { return m_sign.text; }

    const bool m_bAskService;

private:
    Field& m_service = Add({.kind = Field::Shown, .label = "Service:", .missing = "Must select sign and service."});
    Field& m_sign = Add({.kind = Field::Shown, .missing = "Must select sign and service."});
    Field& m_select = Add({.kind = Field::Opener, .label = "Select Sign"});
};

// A sequence, a video or a schedule belongs to the signs for which it was made. It is forgotten when one of another
// size or with other colours is chosen.
class CLxCmnPPCmdPath : public CLxCmnPPCmdWizard {
public:
    explicit CLxCmnPPCmdPath(tag_LX_FILE_TYPE type);  // LX_FILE_NONE for a configuration of the video link

    size_t SetTokens(std::span<const std::string> texts) override;
    void Enter(const CommandDraft& draft) override;
    bool AsksForSetup() const override;

    void Choose(std::string path) { m_path.text = std::move(path); }
    const std::string& Path() const { return m_path.text; }

    const tag_LX_FILE_TYPE m_type;

private:
    Field& m_path = Add({.kind = Field::Shown, .missing = "Must select path."});
    Field& m_select = Add({.kind = Field::Opener, .label = "Select Path"});
    std::string m_edited;  // in the command as it was
};
