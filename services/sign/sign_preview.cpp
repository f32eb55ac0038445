// A sign and its preview: what an operator does to the preview is remembered, and done to the sign when he is content.
#include <utility>

#include "services/sign/sign.h"

namespace signservice {

using platform::Guard;

// Without this sign's lock: the two never hold each other's.
void CSign::RecordForPartner(PreviewCommand command) {
    if (m_isPreview && m_partner) m_partner->RecordPreviewCommand(std::move(command));
}

void CSign::RecordBegun(const PlayRequest& request) {
    if (request.code == LX_PLAY_BLANK)
        RecordForPartner({PreviewCommand::Blank});
    else
        RecordForPartner({PreviewCommand::Play, request.file, request.code, request.value});
}

// A frame belongs to the sequence that was chosen before it.
void CSign::RecordPreviewCommand(PreviewCommand command) {
    Guard guard(m_state.lock);
    if (command.kind == PreviewCommand::SelectFrame && m_previewCommand.kind != PreviewCommand::None)
        m_previewCommand.value = command.value;
    else
        m_previewCommand = std::move(command);
}

void CSign::ClearPreviewCommand() {
    Guard guard(m_state.lock);
    m_previewCommand = {};
}

bool CSign::ApplyPreviewCommand() {
    PreviewCommand command;
    {
        Guard guard(m_state.lock);
        command = m_previewCommand;
    }
    switch (command.kind) {
        case PreviewCommand::Blank:
            BlankSign(Store::No);
            return true;
        case PreviewCommand::Play:
            return PlaySequence(command.name, command.mode, command.value, Store::No);
        case PreviewCommand::SelectFrame:
            return SelectFrame(command.value);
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

bool CSign::CopyPartnerPlayState() {
    if (!m_isPreview || !m_partner) return false;
    PlayRequest request;
    {
        Guard guard(m_partner->m_state.lock);
        request = m_partner->m_state.Current();
    }
    if (request.file == kHandedOverPicture) {
        platform::OutBytes bulbs;
        return m_partner->GetBulb(bulbs, nullptr) && ShowFrame(bulbs.All());
    }
    Guard guard(m_state.lock);
    m_state.Ask(std::move(request));
    return true;
}

}  // namespace signservice
