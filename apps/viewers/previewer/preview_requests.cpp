#include "apps/viewers/previewer/preview_requests.h"

#include <algorithm>

#include "libs/asking/ask_service.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace previewer {

std::optional<std::string> PreviewRequests::NewFile() {
    std::string file;
    CLxRegistry::GetPreviewOptions(file, {});
    if (file.empty() || platform::EqualNoCase(file, m_file)) return std::nullopt;
    m_file = file;
    return file;
}

void PreviewRequests::SetFile(const std::string& path) {
    m_file = path;
    CLxRegistry::SetPreviewOptions(path, "", LX_PLAY_NONE);
}

PreviewChoice PreviewRequests::Choice(uint32_t frameCount) {
    std::string file, sign;
    tag_LX_PLAY_SEQ_MODE mode = LX_PLAY_CONTINUOUS;
    uint32_t preset = 0;
    CLxRegistry::GetPreviewOptions(file, {&sign, &mode, &preset});
    if (mode != LX_PLAY_SEL_FRAME) return {};
    if (!AwaitsService(&m_asker, "Local"))
        AskService(
            &m_asker, "Local",
            [sign](CLxCmnSS& signs, int32_t& selected) { return signs.GetRTDLastSelectedFrame(sign, selected); },
            [this](int32_t selected) { m_selected = selected; }, [this](const std::string&) { m_selected.reset(); });
    if (!m_selected) return {};
    const uint32_t frame = *m_selected > 0 ? static_cast<uint32_t>(*m_selected) : preset;
    return {true, std::min(frame, frameCount)};
}

}  // namespace previewer
