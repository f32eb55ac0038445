// A sign and its preview: what an operator does to the preview is remembered, and done to the sign when he is content.
#include <utility>

#include "services/sign/schedule/scheduler.h"
#include "services/sign/sign.h"

namespace signservice {

// The two never hold each other's lock.
void CSign::RecordPreviewCommand(PreviewCommand command) {
    if (m_isPreview && m_partner) *m_partner->m_previewCommand.Hold() = std::move(command);
}

void CSign::RecordPlay(std::string_view file, uint32_t mode, uint32_t value) {
    RecordPreviewCommand(
        [file = std::string(file), mode, value](CSign& sign) { sign.PlaySequence(file, mode, value, Store::No); });
}

void CSign::ClearPreviewCommand() {
    *m_previewCommand.Hold() = {};
}

void CSign::ApplyPreviewCommand() {
    if (const PreviewCommand command = std::exchange(*m_previewCommand.Hold(), {})) command(*this);
}

void CSign::EndPreview() {
    const auto state = m_state.Hold();
    m_scheduler->EndSchedule();
    StopPlaying(LX_PLAY_BLANK, Store::No);
}

std::string CSign::Previewer() const {
    const CSign* preview = m_isPreview ? this : m_partner;
    return preview ? preview->orders->playing.program : "";
}

bool CSign::CopyPartnerPlayState() {
    if (!m_isPreview || !m_partner) return false;
    orders->playing.program.clear();
    PlayRequest request = m_partner->m_state->current;
    if (request.file == kHandedOverPicture) {
        platform::OutBytes bulbs;
        return m_partner->GetBulb(bulbs, nullptr) && ShowFrame(bulbs.All());
    }
    m_state->Ask(std::move(request));
    return true;
}

}  // namespace signservice
