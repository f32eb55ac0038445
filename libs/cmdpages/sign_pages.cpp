#include "libs/cmdpages/sign_pages.h"

#include "libs/cmdpages/command_draft.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry_key.h"
#include "platform/base/text.h"

namespace {

constexpr char kLibrary[] = "LxCmnPP", kSelections[] = "Previous Selections";

// As far as anybody knows: "%1" and files that lie elsewhere are for any sign.
bool Fits(const std::string& path, const std::optional<SignSetup>& sign) {
    const CLxFiles file(path);
    return !sign || file.GetRows() == 0 ||
           (file.GetRows() == sign->rows && file.GetCols() == sign->columns && file.GetColorTech() == sign->color &&
            file.GetPixelTech() == sign->pixelTech);
}

}  // namespace

CLxCmnPPCmdSign::CLxCmnPPCmdSign(bool askService, std::string signLabel)
    : CLxCmnPPCmdWizard("Select service and sign"), m_bAskService(askService) {
    m_sign.label = std::move(signLabel);
    CLxRegistryKey key;
    if (key.OpenUserRegistryKey(kLibrary, kSelections)) {
        key.GetRegistryString("Service", m_service.text);
        key.GetRegistryString("Sign", m_sign.text);
    }
    if (!m_bAskService && (m_sign.text.empty() || !platform::EqualNoCase(m_service.text, "Local")))
        Choose("Local", kOwnSign);
}

// The sign that plays a command frame is none for other programs.
CLxCmnPPCmdSign::~CLxCmnPPCmdSign() {
    if (platform::EqualNoCase(m_sign.text, kOwnSign)) return;
    CLxRegistryKey key;
    if (!key.CreateUserRegistryKey(kLibrary, kSelections)) return;
    key.SetRegistryString("Service", m_service.text);
    key.SetRegistryString("Sign", m_sign.text);
}

void CLxCmnPPCmdSign::Leave(CommandDraft& draft) {
    draft.SetSign(m_service.text, m_sign.text);
}

void CLxCmnPPCmdSign::Choose(std::string service, const std::string& sign) {
    // A service that is reached by dialling has its phone-book entry in a second line, which no command has.
    service.resize(std::min(service.find('\n'), service.size()));
    m_service.text = std::move(service);
    m_sign.text = sign;
}

CLxCmnPPCmdPath::CLxCmnPPCmdPath(tag_LX_FILE_TYPE type) : CLxCmnPPCmdWizard("Select Path"), m_type(type) {}

size_t CLxCmnPPCmdPath::SetTokens(std::span<const std::string> texts) {
    if (texts.empty()) return 0;
    m_path.text = m_edited = texts[0];
    return 1;
}

bool CLxCmnPPCmdPath::AsksForSetup() const {
    return m_type == LX_FILE_SCHEDULE || m_type == LX_FILE_SEQUENCE_OR_VIDEO;
}

void CLxCmnPPCmdPath::Enter(const CommandDraft& draft) {
    if (m_path.text.empty() || !Fits(m_path.text, draft.Setup()))
        m_path.text = Fits(m_edited, draft.Setup()) ? m_edited : "";
}
