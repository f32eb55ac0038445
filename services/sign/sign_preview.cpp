// A sign and its preview: what an operator does to the preview is remembered, and done to the sign when he is content.
#include <utility>

#include "services/sign/sign.h"

namespace signservice {

// Without this sign's lock: the two never hold each other's.
void CSign::RecordForPartner(PreviewCommand command) {
    if (m_isPreview && m_partner) m_partner->RecordPreviewCommand(std::move(command));
}

void CSign::RecordPreviewCommand(PreviewCommand command) {
    *m_previewCommand.Hold() = std::move(command);
}

void CSign::ClearPreviewCommand() {
    *m_previewCommand.Hold() = {};
}

bool CSign::ApplyPreviewCommand() {
    const PreviewCommand command = std::exchange(*m_previewCommand.Hold(), {});
    switch (command.kind) {
        case PreviewCommand::Blank:
            BlankSign(Store::No);
            return true;
        case PreviewCommand::Stop:
            StopSequence(Store::No);
            return true;
        case PreviewCommand::Play:
            return PlaySequence(command.name, command.mode, command.value, Store::No);
        case PreviewCommand::RunSchedule:
            return RunSchedule(command.name);
        case PreviewCommand::EndSchedule:
            EndSchedule();
            return true;
        case PreviewCommand::None:
            break;
    }
    return true;
}

void CSign::EndPreview() {
    StopPlaying(LX_PLAY_BLANK, Store::No);
}

bool CSign::CopyPartnerPlayState() {
    if (!m_isPreview || !m_partner) return false;
    PlayRequest request = m_partner->m_state->current;
    if (request.file == kHandedOverPicture) {
        platform::OutBytes bulbs;
        return m_partner->GetBulb(bulbs, nullptr) && ShowFrame(bulbs.All());
    }
    m_state->Ask(std::move(request));
    return true;
}

}  // namespace signservice
