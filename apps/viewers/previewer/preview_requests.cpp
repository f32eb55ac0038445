#include "apps/viewers/previewer/preview_requests.h"

#include <algorithm>

#include "libs/asking/ask_service.h"
#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace previewer {

std::optional<std::string> PreviewRequests::NewFile() {
    PreviewOptions options;
    CLxRegistry::GetPreviewOptions(options);
    // Its mode is taken away, so that the next request for the same file shows.
    const bool isRequest =
        options.playMode == LX_PLAY_CONTINUOUS && CLxRegistry::SetPreviewOptions({.openFile = options.openFile});
    const bool isOpen = platform::EqualNoCase(options.openFile, m_file);
    if (options.openFile.empty() || (isOpen && !isRequest)) return std::nullopt;
    return m_file = options.openFile;
}

void PreviewRequests::SetFile(const std::string& path) {
    m_file = path;
    CLxRegistry::SetPreviewOptions({.openFile = path});
}

PreviewChoice PreviewRequests::Choice(uint32_t frameCount) {
    PreviewOptions options;
    CLxRegistry::GetPreviewOptions(options);
    if (options.playMode != LX_PLAY_SEL_FRAME) return {};
    if (!AwaitsService(&m_asker, "Local"))
        AskService(
            &m_asker, "Local",
            [sign = options.signName](CLxCmnSS& signs, int32_t& selected) {
                return signs.GetRTDLastSelectedFrame(sign, selected);
            },
            [this](int32_t selected) { m_selected = selected; }, [this](const std::string&) { m_selected.reset(); });
    if (!m_selected) return {};
    const uint32_t frame = *m_selected > 0 ? static_cast<uint32_t>(*m_selected) : options.selectedFrame;
    return {true, std::min(frame, frameCount)};
}

}  // namespace previewer
