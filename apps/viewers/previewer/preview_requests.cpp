#include "apps/viewers/previewer/preview_requests.h"

#include <algorithm>

#include "libs/datafile/registry.h"
#include "platform/base/text.h"

namespace previewer {

std::optional<std::string> PreviewRequests::NewFile() {
    PreviewOptions options;
    CLxRegistry::GetPreviewOptions(options);
    if (options.openFile.empty() || platform::EqualNoCase(options.openFile, m_file)) return std::nullopt;
    return m_file = options.openFile;
}

void PreviewRequests::SetFile(const std::string& path) {
    m_file = path;
    CLxRegistry::SetPreviewOptions({.openFile = path});
}

PreviewChoice PreviewRequests::Choice(uint32_t frameCount) {
    PreviewOptions options;
    CLxRegistry::GetPreviewOptions(options);
    int32_t selected = 0;
    if (options.playMode != LX_PLAY_SEL_FRAME || !m_service.GetRTDLastSelectedFrame(".", options.signName, selected))
        return {};
    const uint32_t frame = selected > 0 ? static_cast<uint32_t>(selected) : options.selectedFrame;
    return {true, std::min(frame, frameCount)};
}

}  // namespace previewer
