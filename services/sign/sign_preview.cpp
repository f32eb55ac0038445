// A sign and its preview: what an operator does to the preview is remembered, and done to the sign when he is content.
#include "services/sign/schedule/scheduler.h"
#include "services/sign/sign.h"

namespace signservice {

using platform::Guard;

// Without this sign's lock: the two never hold each other's.
void CSign::RecordForPartner(PreviewCommand::Kind kind, std::string_view name, uint32_t a, uint32_t b) {
    if (m_isPreview && m_partner) m_partner->RecordPreviewCommand(kind, name, a, b);
}

// A frame belongs to the sequence that was chosen before it.
void CSign::RecordPreviewCommand(PreviewCommand::Kind kind, std::string_view name, uint32_t a, uint32_t b) {
    Guard guard(m_state.lock);
    if (kind == PreviewCommand::SelectFrame && m_previewCommand.kind != PreviewCommand::None)
        m_previewCommand.b = b;
    else
        m_previewCommand = {kind, std::string(name), a, b};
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
            return PlaySequence(command.name, command.a, command.b, Store::No);
        case PreviewCommand::SelectFrame:
            return SelectFrame(command.b);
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
        const SLoaderState& state = m_partner->m_state;
        request = {state.currentMode, state.currentSequence, state.startFrame, state.isDefaultSequence};
    }
    Guard guard(m_state.lock);
    m_state.Ask(std::move(request));
    return true;
}

}  // namespace signservice
