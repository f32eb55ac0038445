// How a sign stands, in the form in which clients read it: they split the texts at their tabs.
#include "platform/base/text.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/schedule/scheduler.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

using platform::Format;
using platform::Guard;
using platform::OutBytes;

namespace {

constexpr int64_t kAtLast = INT64_MAX;  // a moment after all others

// False, with the buffer as it was, unless the text and its closing zero fit, and the room is more than `limit`.
bool Write(OutBytes& to, const std::string& text, size_t limit = 0) {
    return to.Room() > std::max(text.size(), limit) && to.SetText(text);
}

// As it was asked for. A frame counts from then on, for who steps through the frames quickly.
uint32_t StartFrame(const SLoaderState& state) {
    const PlayRequest playing = state.Playing();
    const bool isSelected = playing.code == LX_PLAY_SEL_FRAME && playing.file == state.currentSequence;
    return isSelected ? playing.value : state.startFrame;
}

}  // namespace

bool CSign::GetName(std::string& name) const {
    if (m_isStarted) name = m_name;
    return m_isStarted;
}

void CSign::GetStatus(OutBytes& text) const {
    Guard guard(m_state.lock);
    const std::string& schedule = m_scheduler->Path();
    const FrameOnShow& shown = m_state.shown;
    Write(text,
          Format("%s\t%s\t%u\t%u\t%u\t0", schedule.c_str(), shown.sequence.c_str(), shown.frameNumber,
                 m_state.currentMode, StartFrame(m_state)),
          schedule.size() + m_state.currentSequence.size() + 8);
}

void CSign::GetSchedSeqStatus(OutBytes& schedule, OutBytes& sequence, int32_t& lastFrame) const {
    Guard guard(m_state.lock);
    Write(schedule, m_scheduler->Path());
    Write(sequence, m_state.currentSequence);
    lastFrame = static_cast<int32_t>(m_state.lastFrame);
}

bool CSign::GetDefaultSequence(OutBytes& file, int32_t& mode, int32_t& count) const {
    Guard guard(m_state.lock);
    mode = static_cast<int32_t>(m_state.defaultMode);
    count = static_cast<int32_t>(m_state.defaultCount);
    return Write(file, m_state.defaultSequence);
}

bool CSign::GetDefaultSeqFlag() const {
    Guard guard(m_state.lock);
    return m_state.isDefaultSequence;
}

void CSign::GetFrameStatus(OutBytes& sequence, int32_t& frame, int32_t& mode, int32_t& position, int32_t& frameCount,
                           int32_t& chunkKind) const {
    Guard guard(m_state.lock);
    const FrameOnShow& shown = m_state.shown;
    Write(sequence, m_state.currentSequence);
    frame = static_cast<int32_t>(shown.frameNumber);
    mode = static_cast<int32_t>(m_state.currentMode);
    frameCount = static_cast<int32_t>(shown.frameCount);
    chunkKind = static_cast<int32_t>(shown.chunkKind);
    switch (m_state.currentMode) {
        case LX_PLAY_CONTINUOUS:
            position = static_cast<int32_t>(shown.passes);
            break;
        case LX_PLAY_SINGLE_STEP:
        case LX_PLAY_SEL_FRAME:
            position = static_cast<int32_t>(StartFrame(m_state));
            break;
        case LX_PLAY_NUM_TIMES:
            position = static_cast<int32_t>(m_state.startFrame - shown.passes);
            break;
        default:
            position = 0;
    }
}

void CSign::GetEffectStatus(int32_t& state, OutBytes& header) const {
    Guard guard(m_state.lock);
    const FrameOnShow& shown = m_state.shown;
    state = static_cast<int32_t>(shown.state);
    if (header.Room() >= sizeof shown.header) header.SetBytes({&shown.header, sizeof shown.header});
}

bool CSign::GetSchedule(OutBytes& events, int32_t& count) const {
    Guard guard(m_state.lock);
    return m_scheduler->GetEvents(events, count);
}

// The picture that was made last; the lamps may have it a third of a second later. The time is rounded up, so that who
// asks again after it finds another picture.
bool CSign::GetBulb(OutBytes& bulbs, int32_t* millisecondsLeft) const {
    const ShownPictures& pictures = m_frameGen->Pictures();
    bulbs.SetBytes({});
    const bool isShown = pictures.ReadAt(kAtLast, [&](const ShownPicture& picture) {
        bulbs.SetBytes({picture.bulbs.data(), picture.bulbs.size()});
    });
    if (millisecondsLeft) {
        const int64_t now = platform::Ticks();
        const int64_t change = pictures.NextChange(now, kAtLast);
        *millisecondsLeft =
            change == kAtLast ? 0 : static_cast<int32_t>((change - now - 1) / platform::kTicksPerMillisecond + 1);
    }
    return isShown && bulbs.Size() > 0;
}

void CSign::GetConfig(OutBytes& text) const {
    Guard guard(m_state.lock);
    Write(text,
          Format("%u\t%u\t%d\t%d\t\t%u\t%u\t%d\t%d", m_config.rows, m_config.columns, m_config.color,
                 m_config.pixelTech, m_dimming.mode, m_dimming.effective, m_dimming.level, m_dimming.offset),
          31);
}

void CSign::GetDimmingStatus(OutBytes& text) const {
    Guard guard(m_state.lock);
    Write(text,
          Format("%u\t%u\t%d\t%d\t%u", m_dimming.mode, m_dimming.effective, m_dimming.level, m_dimming.offset,
                 m_dimming.photocell),
          16);
}

int32_t CSign::GetPhotocell() const {
    Guard guard(m_state.lock);
    return static_cast<int32_t>(m_dimming.photocell);
}

bool CSign::GetWindow(int32_t index, std::string& text) const {
    if (static_cast<size_t>(index) >= m_state.windows.size()) return false;
    Guard guard(m_state.lock);
    const CSignWindow& window = m_state.windows[index];
    if (!m_service.FindSign(window.sign)) return false;
    text = Format("%s\t%d\t%d\t%d", window.sign.c_str(), window.isEnabled, window.row, window.column);
    return true;
}

void CSign::GetQueue(OutBytes& text) const {
    Guard guard(m_state.lock);
    std::string list;
    for (const PlayQueueEntry& entry : m_state.queue) {
        std::string line;
        size_t limit = 10;
        switch (entry.kind) {
            case PlayQueueEntry::Sequence:
                line = Format("%d\t%s\t%u\t%u\n", entry.kind, entry.file.c_str(), entry.mode, entry.count);
                limit += entry.file.size();
                break;
            case PlayQueueEntry::EnableWindow:
                line = Format("%d\t%d\t%d\n", entry.kind, entry.window, entry.enable);
                break;
            case PlayQueueEntry::MoveWindow:
                line = Format("%d\t%d\t%d\t%d\n", entry.kind, entry.window, entry.row, entry.column);
                limit = 16;
        }
        if (list.size() + std::max(limit, line.size()) >= text.Room()) break;
        list += line;
    }
    text.SetText(list);
}

uint32_t CSign::GetChangeFlag() const {
    Guard guard(m_state.lock);
    return m_state.newSequenceCount;
}

uint32_t CSign::GetSchedChangeFlag() const {
    Guard guard(m_state.lock);
    return m_scheduler->ChangeCount();
}

int32_t CSign::GetWindowJitter(OutBytes& records) const {
    return m_frameGen->GetTrace(records);
}

uint32_t CSign::GetStarvedFrameCount(bool reset) {
    Guard guard(m_state.lock);
    return m_frameGen->StarvedFrames(reset);
}

bool CSign::GetPerfData(OutBytes& slot) const {
    if (!m_counters) return false;
    slot.SetBytes({m_counters, std::min(slot.Room(), sizeof *m_counters)});
    return true;
}

}  // namespace signservice
