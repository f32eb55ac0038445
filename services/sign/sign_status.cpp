// How a sign stands, in the form in which clients read it: they split the texts at their tabs.
#include "platform/base/text.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

using platform::Format;
using platform::OutBytes;

namespace {

constexpr int64_t kAtLast = INT64_MAX;  // a moment after all others

// False, with the buffer as it was, unless the text and its closing zero fit, and the room is more than `limit`.
bool Write(OutBytes& to, const std::string& text, size_t limit = 0) {
    // Strictly more room than either size leaves a byte for the closing zero. The limit keeps a
    // short text from passing where a longer one would not: with 31, a text of 20 characters is
    // refused at a room of 31 and taken at 32.
    return to.Room() > std::max(text.size(), limit) && to.SetText(text);
}

// As it was asked for. A frame counts from then on, for who steps through the frames quickly.
uint32_t StartFrame(const SLoaderState& state) {
    const PlayRequest playing = state.Playing();
    // A request counts only if it is for the current file. With frame 1 current, a request for
    // frame 40 of the same file gives 40; one for another file leaves 1.
    const bool isSelected = playing.code == LX_PLAY_SEL_FRAME && playing.file == state.current.file;
    return isSelected ? playing.value : state.current.value;
}

// Nobody is told of the playlist with which a schedule keeps a sign dark.
PlayRequest PlayOf(const SLoaderState& state) {
    return state.IsLeftDark() ? PlayRequest{.code = LX_PLAY_BLANK} : state.current;
}

// Gives a copy, so that GetEffectStatus can go on with it after its hold on the state has ended.
FrameOnShow ShownOf(const SLoaderState& state) {
    return state.IsLeftDark() ? FrameOnShow() : state.shown;
}

}  // namespace

bool CSign::GetName(std::string& name) const {
    if (m_isStarted) name = m_name;
    return m_isStarted;
}

// Sequence and frame number are those on show, while the code belongs to the current play, so the
// two can differ while a change is under way.
void CSign::GetStatus(OutBytes& text) const {
    const auto state = m_state.Hold();
    const std::string& schedule = state->schedule.running.path;
    const FrameOnShow shown = ShownOf(*state);
    // The limit counts the current file, though the text names the one on show. Without a
    // schedule, the 12 characters of C:\Intro.SQX make it 0 + 12 + 8 = 20, so a room of 21 is the
    // least.
    Write(text,
          Format("%s\t%s\t%u\t%u\t%u\t0", schedule.c_str(), shown.sequence.c_str(), shown.frameNumber,
                 PlayOf(*state).code, StartFrame(*state)),
          schedule.size() + state->current.file.size() + 8);
}

void CSign::GetSchedSeqStatus(OutBytes& schedule, OutBytes& sequence, int32_t& lastFrame) const {
    const auto state = m_state.Hold();
    Write(schedule, state->schedule.running.path);
    Write(sequence, PlayOf(*state).file);
    lastFrame = static_cast<int32_t>(state->lastFrame);
}

bool CSign::GetDefaultSequence(OutBytes& file, int32_t& mode, int32_t& count) const {
    const auto state = m_state.Hold();
    // Mode and count are set before the file is tried, so they hold even when false tells that the
    // file did not fit.
    mode = static_cast<int32_t>(state->defaultSequence.code);
    count = static_cast<int32_t>(state->defaultSequence.value);
    return Write(file, state->defaultSequence.file);
}

bool CSign::GetDefaultSeqFlag() const {
    const auto state = m_state.Hold();
    return state->current.isDefaultSequence && !state->current.IsBlank();
}

void CSign::GetFrameStatus(OutBytes& sequence, int32_t& frame, int32_t& mode, int32_t& position, int32_t& frameCount,
                           int32_t& chunkKind) const {
    const auto state = m_state.Hold();
    const FrameOnShow shown = ShownOf(*state);
    const PlayRequest play = PlayOf(*state);
    Write(sequence, play.file);
    frame = static_cast<int32_t>(shown.frameNumber);
    mode = static_cast<int32_t>(play.code);
    frameCount = static_cast<int32_t>(shown.frameCount);
    chunkKind = static_cast<int32_t>(shown.chunkKind);
    // The mode decides what the position means: passes made, a frame, or passes still to come, as
    // 5 asked for less 2 made gives 3. A sign kept dark has the blank code from PlayOf and gets 0.
    switch (play.code) {
        case LX_PLAY_CONTINUOUS:
            position = static_cast<int32_t>(shown.passes);
            break;
        case LX_PLAY_SINGLE_STEP:
        case LX_PLAY_SEL_FRAME:
            position = static_cast<int32_t>(StartFrame(*state));
            break;
        case LX_PLAY_NUM_TIMES:
            position = static_cast<int32_t>(play.value - shown.passes);
            break;
        default:
            position = 0;
    }
}

void CSign::GetEffectStatus(int32_t& state, OutBytes& header) const {
    const FrameOnShow shown = ShownOf(*m_state.Hold());
    state = static_cast<int32_t>(shown.state);
    // The header goes out whole or not at all; the state is set either way.
    if (header.Room() >= sizeof shown.header) header.SetBytes({&shown.header, sizeof shown.header});
}

bool CSign::GetSchedule(OutBytes& events, int32_t& count) const {
    const auto state = m_state.Hold();
    const std::vector<ScheduleEvent>& running = state->schedule.running.events;
    // Set before the copy, so a caller whose buffer is too small still learns how many events
    // there are.
    count = static_cast<int32_t>(running.size());
    return events.SetBytes({running.data(), running.size() * sizeof(ScheduleEvent)});
}

// The picture that was made last; the lamps may have it a third of a second later. The time is rounded up, so that who
// asks again after it finds another picture.
bool CSign::GetBulb(OutBytes& bulbs, int32_t* millisecondsLeft) const {
    const ShownPictures& pictures = m_frameGen->Pictures();
    // Emptied first, so that the size at the end speaks of this call and not of what the buffer
    // held before.
    bulbs.SetBytes({});
    const bool isShown = pictures.ReadAt(kAtLast, [&](const ShownPicture& picture) {
        bulbs.SetBytes({picture.bulbs.data(), picture.bulbs.size()});
    });
    if (millisecondsLeft) {
        const int64_t now = platform::Ticks();
        // The answer kAtLast means that no change is ahead, and gives 0. Otherwise a change one
        // tick away gives 1, one exactly a millisecond away also 1, and a tick more gives 2.
        const int64_t change = pictures.NextChange(now, kAtLast);
        *millisecondsLeft =
            change == kAtLast ? 0 : static_cast<int32_t>((change - now - 1) / platform::kTicksPerMillisecond + 1);
    }
    return isShown && bulbs.Size() > 0;
}

void CSign::GetConfig(OutBytes& text) const {
    const auto dimming = m_dimming.Hold();
    // The empty field between the two adjoining tabs has to stay, or the fields after it would
    // move up for clients.
    Write(text,
          Format("%u\t%u\t%d\t%d\t\t%u\t%u\t%d\t%d", m_config.rows, m_config.columns, m_config.color,
                 m_config.pixelTech, dimming->mode, dimming->effective, dimming->level, dimming->offset),
          31);
}

void CSign::GetDimmingStatus(OutBytes& text) const {
    const auto dimming = m_dimming.Hold();
    Write(text,
          Format("%u\t%u\t%d\t%d\t%u", dimming->mode, dimming->effective, dimming->level, dimming->offset,
                 dimming->photocell),
          16);
}

int32_t CSign::GetPhotocell() const {
    return static_cast<int32_t>(m_dimming->photocell);
}

bool CSign::GetWindow(int32_t index, std::string& text) const {
    // Counts from 0, while the window commands count from 1.
    if (index < 0 || index >= kSignWindows) return false;
    const auto state = m_state.Hold();
    const CSignWindow& window = state->windows[index];
    // A window that names a sign unknown to the service is reported as none, and the text stays as
    // it was.
    if (!m_service.FindSign(window.sign)) return false;
    text = Format("%s\t%d\t%d\t%d", window.sign.c_str(), window.isEnabled, window.row, window.column);
    return true;
}

void CSign::GetQueue(OutBytes& text) const {
    const auto state = m_state.Hold();
    std::string list;
    for (const PlayQueueEntry& entry : state->queue) {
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
        // Stops at the first entry without room instead of skipping it, so the text is an unbroken
        // start of the queue. The closing zero needs a byte too: after 25 characters, a move with
        // its limit of 16 needs a room of 42.
        if (list.size() + std::max(limit, line.size()) >= text.Room()) break;
        list += line;
    }
    text.SetText(list);
}

uint32_t CSign::GetChangeFlag() const {
    return m_state->newSequenceCount;
}

uint32_t CSign::GetSchedChangeFlag() const {
    return m_state->schedule.changeCount;
}

int32_t CSign::GetWindowJitter(OutBytes& records) const {
    return m_frameGen->GetTrace(records);
}

uint32_t CSign::GetStarvedFrameCount(bool reset) {
    return m_frameGen->StarvedFrames(reset);
}

bool CSign::GetPerfData(OutBytes& slot) const {
    if (!m_counters) return false;
    // Cut to the room instead of refused, so a client with a smaller slot gets the first part.
    slot.SetBytes({m_counters, std::min(slot.Room(), sizeof *m_counters)});
    return true;
}

}  // namespace signservice
