// What a sign is asked to show. Nothing plays here: the loader takes each request when it wakes.
#include "libs/datafile/registry.h"
#include "libs/playback/frame_source.h"
#include "platform/base/text.h"
#include "services/sign/card/calibration.h"
#include "services/sign/card/card_control.h"
#include "services/sign/devices/video_link.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/schedule/scheduler.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

using platform::Guard;

namespace {

constexpr int kFaceTimeLimit = 2000;         // milliseconds
constexpr int kPauseBeforeVideoLink = 1500;  // while the card takes its configuration
constexpr uint32_t kWindows = 16;

// Pictures and pixels come with requests of their own, see ShowFrame and SendCalibration.
bool IsModeOfFiles(uint32_t mode) {
    return mode != LX_PLAY_FRAME && mode != LX_PLAY_CAL;
}

// Programs of long standing ask with 0, and with numbers that no mode has, for a sequence that simply plays.
uint32_t PlayMode(uint32_t mode) {
    return mode > LX_PLAY_NONE && mode <= kSendConfiguration ? mode : uint32_t{LX_PLAY_CONTINUOUS};
}

}  // namespace

void CSign::Ask(PlayRequest request) {
    m_state.request = std::move(request);
    loaderWake.Set();
}

// --- Files

bool CSign::CheckSequence(std::string_view path) const {
    return FrameSource::Open(path, m_config, {}) != nullptr;
}

bool CSign::PlaySequence(std::string_view file, uint32_t mode, uint32_t value, Store store, bool isDefaultSequence) {
    mode = PlayMode(mode);
    if (!IsModeOfFiles(mode) || !CheckSequence(file)) return false;
    const auto stored = LockStored(store);
    {
        Guard guard(m_lock);
        Ask({mode, std::string(file), value, isDefaultSequence});
        if (store == Store::Yes) m_scheduler->OverrideSchedule();
    }
    if (store == Store::Yes) StorePowerFailSequence(file, mode, value);
    if (store != Store::BySchedule) RecordForPartner(PreviewCommand::Play, file, mode, value);
    return true;
}

std::unique_lock<platform::Lock> CSign::LockStored(Store store) {
    return store == Store::Yes ? std::unique_lock(m_stored) : std::unique_lock<platform::Lock>();
}

void CSign::StorePowerFailSequence(std::string_view file, uint32_t mode, uint32_t count) {
    using platform::Setting;
    WriteSignValues({Setting::Text("Power_Fail_Sequence", file), Setting::Number("Power_Fail_Seq_Mode", mode),
                     Setting::Number("Power_Fail_Seq_Cnt", count)});
}

bool CSign::SetDefaultSequence(std::string_view file, uint32_t mode, uint32_t count, Store store) {
    mode = PlayMode(mode);
    if (!IsModeOfFiles(mode) || !CheckSequence(file)) return false;
    if (store == Store::Yes) WriteSignValue("Default_Seq", file);
    Guard guard(m_lock);
    m_state.defaultSequence = file;
    m_state.defaultMode = mode;
    m_state.defaultCount = count;
    return true;
}

void CSign::NextItem(Store store) {
    Guard guard(m_lock);
    Ask({.code = LX_PLAY_NEXT});
    if (store == Store::Yes) m_scheduler->OverrideSchedule();
}

void CSign::StopSequence(Store store) {
    StopPlaying(LX_PLAY_STOP, store);
}

void CSign::BlankSign(Store store) {
    StopPlaying(LX_PLAY_BLANK, store);
    if (store != Store::BySchedule) RecordForPartner(PreviewCommand::Blank, {}, 0, 0);
}

void CSign::StopPlaying(uint32_t request, Store store) {
    const auto stored = LockStored(store);
    {
        Guard guard(m_lock);
        ClearQueue();
        Ask({.code = request});
        if (store == Store::Yes) m_scheduler->OverrideSchedule();
    }
    if (store == Store::Yes) WriteSignValue("Power_Fail_Sequence", "");
}

bool CSign::SelectFrame(uint32_t frame) {
    uint32_t lastFrame;
    {
        Guard guard(m_lock);
        PlayRequest playing = m_state.Playing();
        if (playing.code != LX_PLAY_SEL_FRAME) return false;
        lastFrame = playing.file == m_state.currentSequence ? m_state.lastFrame : 0;
        playing.value = frame;
        Ask(std::move(playing));
    }
    RecordForPartner(PreviewCommand::SelectFrame, {}, 0, frame);
    return lastFrame == 0 || frame <= lastFrame;
}

bool CSign::SingleStepFrame(int32_t step) {
    std::string sequence;
    uint32_t frame = 1;  // after the last one
    bool isDefaultSequence;
    {
        Guard guard(m_lock);
        if (m_state.currentMode != LX_PLAY_SINGLE_STEP) return false;
        if (step == 0) return true;
        isDefaultSequence = m_state.isDefaultSequence;
        if (step > 0 && m_state.startFrame < m_state.lastFrame) {
            Ask({LX_PLAY_SINGLE_STEP, {}, m_state.startFrame + 1, isDefaultSequence});
            return true;
        }
        sequence = m_state.currentSequence;
        if (step < 0) frame = m_state.startFrame ? m_state.startFrame - 1 : 0;
    }
    PlaySequence(sequence, LX_PLAY_SINGLE_STEP, frame, Store::No, isDefaultSequence);
    return true;
}

// --- The queue

bool CSign::Enqueue(PlayQueueEntry entry) {
    Guard guard(m_lock);
    const PlayRequest playing = m_state.Playing();
    if (playing.code == LX_PLAY_BLANK || playing.code == LX_PLAY_STOP || playing.isDefaultSequence) return false;
    if (m_state.queue.empty()) loaderWake.Set();
    m_state.queue.push_back(std::move(entry));
    m_state.CountNewSequence();
    return true;
}

bool CSign::QueueSequence(std::string_view file, uint32_t mode, uint32_t count, Store store) {
    mode = PlayMode(mode);
    if (!IsModeOfFiles(mode) || !CheckSequence(file)) return false;
    return Enqueue({.kind = PlayQueueEntry::Sequence, .file = std::string(file), .mode = mode, .count = count}) ||
           PlaySequence(file, mode, count, store);
}

void CSign::ClearQueue() {
    Guard guard(m_lock);
    m_state.queue.clear();
    m_state.CountNewSequence();
}

// --- Windows

// At least a row and eight columns of the window lie on the sign.
bool CSign::IsWindowPlace(int32_t window, int32_t row, int32_t column) const {
    if (static_cast<uint32_t>(window) - 1 >= kWindows) return false;
    Guard guard(m_lock);
    const CSign* shown = m_service.FindSign(m_windows[window - 1].sign);
    const int32_t top = shown ? 1 - static_cast<int32_t>(shown->m_config.rows) : 0;
    const int32_t left = shown ? 8 - static_cast<int32_t>(shown->m_config.columns) : 0;
    return row >= top && row <= static_cast<int32_t>(m_config.rows) && column >= left &&
           column <= static_cast<int32_t>(m_config.columns);
}

bool CSign::WindowEnable(int32_t window, int32_t enable) {
    if (static_cast<uint32_t>(window) - 1 >= kWindows) return false;
    Guard guard(m_lock);
    m_windows[window - 1].isEnabled = enable != 0;
    return true;
}

bool CSign::WindowMove(int32_t window, int32_t row, int32_t column) {
    if (!IsWindowPlace(window, row, column)) return false;
    Guard guard(m_lock);
    m_windows[window - 1].row = row;
    m_windows[window - 1].column = column;
    return true;
}

bool CSign::QueueWindowEnable(int32_t window, int32_t enable) {
    if (static_cast<uint32_t>(window) - 1 >= kWindows) return false;
    return Enqueue({.kind = PlayQueueEntry::EnableWindow, .window = window, .enable = enable}) ||
           WindowEnable(window, enable);
}

bool CSign::QueueWindowMove(int32_t window, int32_t row, int32_t column) {
    if (!IsWindowPlace(window, row, column)) return false;
    return Enqueue({.kind = PlayQueueEntry::MoveWindow, .window = window, .row = row, .column = column}) ||
           WindowMove(window, row, column);
}

// --- Schedules

bool CSign::RunSchedule(std::string_view path) {
    if (path.empty() || !platform::Exists(path)) return false;
    Guard stored(m_stored);
    WriteSignValue("Power_Fail_Schedule", path);
    {
        Guard guard(m_lock);
        m_scheduler->RunSchedule(path);
    }
    RecordForPartner(PreviewCommand::RunSchedule, path, 0, 0);
    return true;
}

void CSign::EndSchedule() {
    Guard stored(m_stored);
    WriteSignValue("Power_Fail_Schedule", "");
    {
        Guard guard(m_lock);
        m_scheduler->EndSchedule();
    }
    RecordForPartner(PreviewCommand::EndSchedule, {}, 0, 0);
}

bool CSign::VerifySchedule(std::string_view path, int32_t& faults, platform::OutBytes& texts, int32_t& needed) {
    const std::vector<std::string> found = m_scheduler->Verify(path);
    faults = static_cast<int32_t>(found.size());
    needed = 1;
    for (const std::string& text : found) needed += static_cast<int32_t>(text.size()) + 1;

    std::string list;
    for (const std::string& text : found) {
        if (list.size() + text.size() + 2 > texts.Room()) break;
        list += (list.empty() ? "" : "\t") + text;
    }
    texts.SetText(list);
    return true;
}

// --- Dimming

bool CSign::SetDimming(uint32_t mode, int32_t value) {
    if (mode >= kDimModeLetters.size()) return false;
    std::string stored;
    {
        Guard guard(m_lock);
        m_dimming.mode = mode;
        if (mode == LX_DIM_MANUAL_LEVEL)
            m_dimming.level = static_cast<uint8_t>(std::clamp(value, 0, 255));
        else
            m_dimming.offset = std::clamp(value, -64, 64);
        stored = platform::Format("%c, %d, %d", kDimModeLetters[mode], m_dimming.level, m_dimming.offset);
        m_frameGen->SetDimmingChanged();
    }
    dimmingChanged.Set();
    WriteSignValue("DimmingData", stored);
    return true;
}

void CSign::SetDimLevel(uint8_t level) {
    Guard guard(m_lock);
    m_dimming.scheduled = level;
    if (m_dimming.mode != LX_DIM_SCHEDULED) return;
    m_dimming.level = level;
    m_frameGen->SetDimmingChanged();
}

// --- Pictures, calibration and configuration from operators

bool CSign::ShowFrame(std::string_view bulbs) {
    if (bulbs.size() != m_config.FrameBytes()) return false;
    const auto* data = reinterpret_cast<const std::byte*>(bulbs.data());
    Guard guard(m_lock);
    m_state.suppliedData.assign(data, data + bulbs.size());
    Ask({.code = LX_PLAY_FRAME, .value = 1});
    return true;
}

bool CSign::SendCalibration(std::string_view pixels, uint32_t face) {
    if (!HasCalibration(m_config.color) || m_config.dodeType != 3 || pixels.size() < CalibrationBytes(m_config))
        return false;
    const auto* data = reinterpret_cast<const std::byte*>(pixels.data());
    Guard guard(m_lock);
    if (!m_frameGen->Card().IsOpen()) return false;
    m_state.suppliedData.assign(data, data + pixels.size());
    Ask({.code = LX_PLAY_CAL, .value = face});
    return true;
}

bool CSign::SendCalibrationFile(uint32_t number) {
    if (number < 1 || number > 8) return false;
    Guard guard(m_lock);
    Ask({.code = kSendCalibrationFile, .value = number});
    return true;
}

bool CSign::SendSignConfig(uint32_t what) {
    const bool toCard = (what & 1) != 0;
    if (toCard && m_config.dodeType == 3) {
        Guard guard(m_lock);
        Ask({.code = kSendConfiguration, .value = 1});
    }
    if ((what & 2) == 0 || !m_videoLink->IsOpen()) return true;
    if (toCard && !Pause(kPauseBeforeVideoLink)) return false;
    return m_videoLink->SendSignConfig() == 0;
}

platform::Error CSign::SetFaceEnable(uint8_t faces) {
    platform::Device card;
    {
        Guard guard(m_lock);
        card = m_frameGen->Card();
    }
    const std::byte mask{faces};
    return DriverIoctl(card, kCardEnableFace, {&mask, 1}, {}, kFaceTimeLimit);
}

}  // namespace signservice
