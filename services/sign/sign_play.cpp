// What a sign is asked to show. Nothing plays here: the loader takes each request when it wakes.
#include "common/video_link.h"
#include "libs/datafile/registry.h"
#include "libs/schedulefile/schedule_reader.h"
#include "platform/base/text.h"
#include "services/sign/card/calibration.h"
#include "services/sign/devices/video_link.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/playing/sequence_loader.h"
#include "services/sign/schedule/scheduler.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"
#include "services/sign/sign_workers.h"

namespace signservice {

using platform::Setting;

namespace {

// Milliseconds
constexpr int kFaceTime = 120;               // that a card takes to switch faces
constexpr int kPauseBeforeVideoLink = 1500;  // while the card takes its configuration

// Numbers start at 1. IsWindowPlace goes on to take windows[window - 1], so 0 and negative numbers
// have to be turned away here.
bool IsWindow(int32_t number) {
    return number >= 1 && number <= kSignWindows;
}

}  // namespace

// Writes what m_stored has noted. When Write returns false, the scheduler is asked to store it
// soon. Callers let go of the state before they come here, so that nobody waits for the disk to
// get at it.
void CSign::StoreNoted() {
    if (!m_stored.Write()) m_scheduler->StoreSoon();
}

// --- Files

bool CSign::CheckSequence(std::string_view path) const {
    return CanPlay(path, m_config);
}

bool CSign::PlaySequence(std::string_view file, uint32_t mode, uint32_t value, Store store) {
    return Play(file, mode, value, store);
}

// Takes askCount before the file is looked into. If it was 7 then and is 8 once the file is
// checked, somebody else has asked in the meantime: Play returns false and the command is dropped
// silently.
void CSign::PlayByCommand(std::string_view file, uint32_t mode, uint32_t value) {
    const uint64_t asked = m_state->askCount;
    Play(file, mode, value, Store::No, asked);
}

// Looking into the file takes time. With `asked`, an earlier askCount, it gives way to what came since.
bool CSign::Play(std::string_view file, uint32_t mode, uint32_t value, Store store, std::optional<uint64_t> asked) {
    mode = PlayMode(mode);
    if (!IsModeOfFiles(mode) || !CheckSequence(file)) return false;
    {
        // Request and note are made under one hold. When two operators ask at once, the settings
        // then name the same sequence as the last request; noted after the hold, they could end up
        // in the other order.
        const auto state = m_state.Hold();
        if (asked && state->askCount != *asked) return false;
        state->Ask({.code = mode, .file = std::string(file), .value = value});
        m_workers->TakeBackCommands();
        // With Store::No, as from PlayByCommand or a command repeated from the preview, the
        // schedule stays in force and the settings keep what they have.
        if (store == Store::Yes) {
            m_workers->DropCommands();
            m_scheduler->OverrideSchedule();
            m_stored.NoteSequence(file, mode, value);
        }
    }
    StoreNoted();
    RecordPlay(file, mode, value);
    return true;
}

bool CSign::SetDefaultSequence(std::string_view file, uint32_t mode, uint32_t count, Store store) {
    mode = PlayMode(mode);
    if (!IsModeOfFiles(mode) || !CheckSequence(file)) return false;
    {
        const auto state = m_state.Hold();
        state->defaultSequence = {.code = mode, .file = std::string(file), .value = count, .isDefaultSequence = true};
        state->CountNewSequence();  // consoles tell it
        // A new default is not always followed by a request, so the loader is woken here to look
        // at it.
        state->events.loaderWake.Set();
        const PlayRequest playing = state->Playing();
        // Ends only a default sequence that plays from another file. With A.SQX running as the
        // default, setting B.SQX asks for a stop; setting A.SQX again, or setting B.SQX while an
        // operator's sequence runs, interrupts nothing.
        if (playing.isDefaultSequence && playing.file != file) state->Ask({.code = LX_PLAY_STOP, .isEnd = true});
        if (store == Store::Yes) m_stored.Note({Setting::Text("Default_Seq", file)});
    }
    StoreNoted();
    return true;
}

void CSign::NextItem(Store store) {
    const auto state = m_state.Hold();
    if (state->queue.empty()) return;  // what plays goes on, also by the schedule
    state->Ask({.code = LX_PLAY_NEXT});
    if (store == Store::Yes) m_scheduler->OverrideSchedule();
}

void CSign::StopSequence(Store store) {
    StopPlaying(LX_PLAY_STOP, store);
    if (store == Store::Yes) m_workers->DropCommands();
    StoreNoted();
    // The partner repeats the stop with Store::No, so its schedule is not overridden and no end is
    // noted for it.
    RecordPreviewCommand([](CSign& sign) { sign.StopSequence(Store::No); });
}

void CSign::BlankSign(Store store) {
    StopPlaying(LX_PLAY_BLANK, store);
    if (store == Store::Yes) m_workers->DropCommands();
    StoreNoted();
    RecordPreviewCommand([](CSign& sign) { sign.BlankSign(Store::No); });
}

// Empties the queue and asks under one hold, so that no queued item can slip in between.
// EndSchedule and LeaveSchedule call this while they hold the state themselves, so it relies on a
// thread being able to hold it more than once.
void CSign::StopPlaying(uint32_t request, Store store) {
    const auto state = m_state.Hold();
    state->ClearQueue();
    state->Ask({.code = request});
    m_workers->TakeBackCommands();
    // A plain stop sets this to false and so takes back an earlier blank.
    state->restsDark = request == LX_PLAY_BLANK;
    if (store == Store::No) return;
    m_scheduler->OverrideSchedule();
    m_stored.NoteEnd(request);
}

// Works only while a sequence plays in LX_PLAY_SEL_FRAME mode; the request is repeated with
// another frame number. The result tells whether the frame exists, but the request is made either
// way: with a last frame of 5, frame 6 is asked for and false comes back.
bool CSign::SelectFrame(uint32_t frame, Store store) {
    PlayRequest playing;
    uint32_t lastFrame;
    {
        const auto state = m_state.Hold();
        playing = state->Playing();
        if (playing.code != LX_PLAY_SEL_FRAME) return false;
        // The state knows the last frame of the current file only. If another file is still to
        // come, 0 stands for unknown, and the check at the end lets every number pass.
        lastFrame = playing.file == state->current.file ? state->lastFrame : 0;
        playing.value = frame;
        state->Ask(playing);
        if (store == Store::Yes) m_stored.NoteSequence(playing.file, playing.code, frame);
    }
    if (store == Store::Yes) StoreNoted();  // live data selects frames all the time, and does not wait for the disk
    RecordPlay(playing.file, playing.code, frame);
    return lastFrame == 0 || frame <= lastFrame;
}

// Forward the frame generator goes on by itself. For a step back the sequence begins anew and is passed over up to
// there.
bool CSign::SingleStepFrame(int32_t step) {
    const auto state = m_state.Hold();
    PlayRequest playing = state->Playing();
    if (playing.code != LX_PLAY_SINGLE_STEP) return false;
    // While a request is still waiting, the frame generator has not begun with it, so the step is
    // added to the request instead. Only the sign of the step counts: 3 moves on by one picture,
    // like 1.
    if (step > 0 && !state->HasRequest()) {
        m_frameGen->StepOn();
    } else if (step != 0) {
        // Pictures count from 1. From value 3 with 2 steps, picture is 5; a step back asks for
        // value 1 with 3 steps, which is picture 4. At picture 1 the max keeps the unsigned
        // subtraction from wrapping, and the sequence begins again at picture 1.
        const uint32_t picture = std::max(playing.value, 1u) + playing.steps;
        playing.steps = step > 0 ? playing.steps + 1 : std::max(picture, 2u) - 2;
        if (step < 0) playing.value = 1;
        state->Ask(std::move(playing));
    }
    return true;
}

// --- The queue

// Equipment may go on to order what never gets its turn.
bool CSign::HasRoomInQueue() const {
    constexpr size_t kMost = 10'000;
    return m_state->queue.size() < kMost;
}

// Returns false when the sign is free and there is nothing to wait for. The Queue methods then do
// the same thing at once, through the second half of their || expressions. Whether it is free is
// decided under the same hold that adds the entry, so the answer can't go stale in between.
bool CSign::Enqueue(PlayQueueEntry entry) {
    const auto state = m_state.Hold();
    if (state->IsFree()) return false;
    if (state->queue.empty()) m_state.loaderWake.Set();
    state->queue.push_back(std::move(entry));
    state->CountNewSequence();
    return true;
}

// The store argument matters only if the sequence plays at once. One that has to wait is noted by
// NoteQueued when its turn comes.
bool CSign::QueueSequence(std::string_view file, uint32_t mode, uint32_t count, Store store) {
    mode = PlayMode(mode);
    if (!IsModeOfFiles(mode) || !CheckSequence(file) || !HasRoomInQueue()) return false;
    return Enqueue({.kind = PlayQueueEntry::Sequence, .file = std::string(file), .mode = mode, .count = count}) ||
           PlaySequence(file, mode, count, store);
}

// It has begun, and outlives a power failure like what plays at once, unless somebody was quicker. The loader, which
// tells this, doesn't wait for the disk.
void CSign::NoteQueued(const PlayRequest& queued) {
    {
        const auto state = m_state.Hold();
        // A waiting request has made its own note already, and that one is newer. Noting the
        // queued sequence now would overwrite it.
        if (state->request.code == kNoRequest) m_stored.NoteSequence(queued.file, queued.code, queued.value);
    }
    m_scheduler->StoreSoon();
    RecordPlay(queued.file, queued.code, queued.value);
}

// Makes no request, unlike StopPlaying, so what plays is not asked to stop.
void CSign::ClearQueue() {
    const auto state = m_state.Hold();
    state->ClearQueue();
}

// --- Windows

// At least a row and eight columns of the window lie on the sign.
bool CSign::IsWindowPlace(int32_t window, int32_t row, int32_t column) const {
    if (!IsWindow(window)) return false;
    const auto state = m_state.Hold();
    const CSign* shown = m_service.FindSign(state->windows[window - 1].sign);
    // Negative places push the window partly off the top or the left. A shown sign of 16 rows and
    // 80 columns may go up to row -15 and left to column -72. The casts keep the subtraction
    // signed. A window without a sign can't go below 0.
    const int32_t top = shown ? 1 - static_cast<int32_t>(shown->m_config.rows) : 0;
    const int32_t left = shown ? 8 - static_cast<int32_t>(shown->m_config.columns) : 0;
    return row >= top && row <= static_cast<int32_t>(m_config.rows) && column >= left &&
           column <= static_cast<int32_t>(m_config.columns);
}

bool CSign::WindowEnable(int32_t window, int32_t enable) {
    if (!IsWindow(window)) return false;
    const auto state = m_state.Hold();
    state->ChangeWindow({.kind = PlayQueueEntry::EnableWindow, .window = window, .enable = enable});
    return true;
}

bool CSign::WindowMove(int32_t window, int32_t row, int32_t column) {
    if (!IsWindowPlace(window, row, column)) return false;
    const auto state = m_state.Hold();
    state->ChangeWindow({.kind = PlayQueueEntry::MoveWindow, .window = window, .row = row, .column = column});
    return true;
}

bool CSign::QueueWindowEnable(int32_t window, int32_t enable) {
    if (!IsWindow(window) || !HasRoomInQueue()) return false;
    return Enqueue({.kind = PlayQueueEntry::EnableWindow, .window = window, .enable = enable}) ||
           WindowEnable(window, enable);
}

bool CSign::QueueWindowMove(int32_t window, int32_t row, int32_t column) {
    if (!IsWindowPlace(window, row, column) || !HasRoomInQueue()) return false;
    return Enqueue({.kind = PlayQueueEntry::MoveWindow, .window = window, .row = row, .column = column}) ||
           WindowMove(window, row, column);
}

// --- Schedules

bool CSign::RunSchedule(std::string_view path) {
    // The file is read before the state is held. If it can't be used, the schedule that runs now
    // stays untouched.
    auto schedule = ReadOrderedSchedule(path);
    if (!schedule) return false;
    {
        const auto state = m_state.Hold();
        m_scheduler->RunSchedule(std::move(*schedule));
    }
    StoreNoted();
    // The command runs later, when the caller's view may be gone, so it keeps its own copy of the
    // path. The partner reads the file anew then.
    RecordPreviewCommand([path = std::string(path)](CSign& sign) { sign.RunSchedule(path); });
    return true;
}

void CSign::EndSchedule() {
    {
        const auto state = m_state.Hold();
        m_scheduler->EndSchedule();
        // Still under the hold from above, so nothing can be requested between the end of the
        // schedule and the blank.
        StopPlaying(LX_PLAY_BLANK, Store::Yes);
    }
    StoreNoted();
    RecordPreviewCommand([](CSign& sign) { sign.EndSchedule(); });
}

// Ends the schedule but leaves alone what somebody else has put on show. The sign goes dark only
// if the schedule's own playlist is playing and what was there before can't be given back.
void CSign::LeaveSchedule(int64_t told) {
    {
        const auto state = m_state.Hold();
        const bool isOnShow = state->Playing().file == state->schedule.playlist;
        const bool hasEndedIt = told - state->schedule.ended.since < 60 * platform::kTicksPerSecond;
        // GiveBack is tried only within a minute of ended.since: 45 seconds before told it is, 75
        // seconds before it is not, and the sign is blanked. It has to come before EndSchedule,
        // and the order of the && keeps it from being called when something else is on show.
        const bool isDark = isOnShow && !(hasEndedIt && m_scheduler->GiveBack());
        m_scheduler->EndSchedule();
        if (isDark) StopPlaying(LX_PLAY_BLANK, Store::Yes);
    }
    StoreNoted();
}

// Returns true even when faults are found; the caller looks at the count. Both faults and needed
// cover the whole list, however little of it fits into texts, so the caller can come again with
// more room.
bool CSign::VerifySchedule(std::string_view path, int32_t& faults, platform::OutBytes& texts, int32_t& needed) {
    const std::vector<std::string> found = m_scheduler->Verify(path);
    faults = static_cast<int32_t>(found.size());
    needed = 1;
    // One more for each text and one for the end. Texts of 3 and 4 characters give 1 + 4 + 5 = 10,
    // which is enough for the 8 characters that are joined below.
    for (const std::string& text : found) needed += static_cast<int32_t>(text.size()) + 1;

    std::string list;
    for (const std::string& text : found) {
        // Texts go in whole or not at all, and the list ends at the first that doesn't fit, even
        // if a later one would.
        if (list.size() + text.size() + 2 > texts.Room()) break;
        list += (list.empty() ? "" : "\t") + text;
    }
    texts.SetText(list);
    return true;
}

// --- Dimming

bool CSign::SetDimming(uint32_t mode, int32_t value, platform::OnDisk when, std::string_view program) {
    if (mode >= kDimModeLetters.size()) return false;
    // A program that holds the sign only tries the dimming. Its values are not noted, so the
    // settings keep the earlier ones for GiveBackLight to read again. A setting by anybody else
    // clears triedBy and ends the trial.
    const bool isTried = !program.empty() && holders->Has(program);
    {
        const auto dimming = m_dimming.Hold();
        dimming->triedBy = isTried ? program : "";
        dimming->mode = mode;
        // Only the value that belongs to the mode changes; the other stays as it was. Both are
        // clamped and not refused: a level of 300 becomes 255, an offset of -100 becomes -64.
        if (mode == LX_DIM_MANUAL_LEVEL)
            dimming->level = static_cast<uint8_t>(std::clamp(value, 0, 255));
        else
            dimming->offset = std::clamp(value, -64, 64);
        if (!isTried)
            m_stored.Note({Setting::Text("DimmingData", platform::Format("%c, %d, %d", kDimModeLetters[mode],
                                                                         dimming->level, dimming->offset))},
                          when);
        m_frameGen->Card().SetDimmingChanged();
    }
    dimmingChanged.Set();
    StoreNoted();
    return true;
}

// The level is remembered in every mode, but it reaches the card only in scheduled mode and only
// when it differs.
void CSign::SetDimLevel(uint8_t level) {
    const auto dimming = m_dimming.Hold();
    dimming->scheduled = level;
    if (dimming->mode != LX_DIM_SCHEDULED || dimming->level == level) return;
    dimming->level = level;
    m_frameGen->Card().SetDimmingChanged();
}

// --- Pictures, calibration and configuration from operators

bool CSign::ShowFrame(std::string_view bulbs, std::string_view program) {
    // The picture must have exactly the size of a frame of this sign. It is copied under the same
    // hold that makes the request, so the loader can't meet a half-filled buffer.
    if (bulbs.size() != m_config.FrameBytes()) return false;
    const auto* data = reinterpret_cast<const std::byte*>(bulbs.data());
    const auto state = m_state.Hold();
    state->suppliedData.assign(data, data + bulbs.size());
    state->Ask({.code = LX_PLAY_FRAME, .value = 1});
    state->coveredBy = program;
    return true;
}

void CSign::EndFrame(std::string_view program) {
    m_state->Uncover(program);
}

bool CSign::SendCalibration(std::string_view pixels, uint8_t faces, std::string_view program) {
    if (!HasCalibration(m_config.color) || m_config.dodeType != 3 || m_config.device.empty() || m_isPreview ||
        pixels.size() < CalibrationBytes(m_config))
        return false;
    // No faces given means those the card names itself. Bytes beyond CalibrationBytes are ignored,
    // while too few were refused above.
    if (faces == 0) faces = m_frameGen->Card().Faces();
    m_frameGen->Card().Correct(faces, std::as_bytes(std::span(pixels)).first(CalibrationBytes(m_config)));
    holders->NoteCorrections(program, faces);
    return true;
}

// What can't be read yet follows as soon as it can.
platform::Error CSign::SendCalibrationFile(uint32_t number) {
    if (number < 1 || number > 8) return platform::kErrorInvalidParameter;
    // One bit for each face: number 3 gives 1 << 2, which is 4.
    const auto face = static_cast<uint8_t>(1 << (number - 1));
    m_frameGen->Card().Correct(face);
    holders->NoteCorrections({}, face);
    return HasCalibration(m_config.color) && !m_isPreview ? CheckCalibrationFile(*this, number) : 0;
}

// Bit 1 is for the card, bit 2 for the video link; 3 does both, with a pause between them. If the
// pause is cut short, the link gets nothing and the result is false. A link that isn't open counts
// as done.
bool CSign::SendSignConfig(uint32_t what) {
    const bool toCard = (what & 1) != 0;
    if (toCard && m_config.dodeType == 3) m_frameGen->Card().SendSize();
    if ((what & 2) == 0 || !m_videoLink->IsOpen()) return true;
    if (toCard && !Pause(kPauseBeforeVideoLink)) return false;
    return m_videoLink->SendSignConfig() == 0;
}

platform::Error CSign::SetFaceEnable(uint8_t faces, std::string_view program) {
    // Noted before the switch, so that LetGoForEnded finds it even if the program ends right
    // afterwards.
    holders->NoteFaces(program);
    return m_frameGen->Card().EnableFaces(faces);
}

// Programs that hold the sign cover the video with their pictures. Afterwards they name what they found, but people may
// have selected another source since.
platform::Error CSign::SetVideoSource(int32_t source, std::string_view program) {
    if (!holders->Has(program)) return m_videoLink->SendSource(source);
    source == LX_RAVEX_ORVID ? m_videoLink->CoverVideo(program) : m_videoLink->UncoverVideo(program);
    return 0;
}

bool CSign::LetGo(std::string_view program) {
    const bool wasHeld = holders->Remove(program).has_value();
    if (wasHeld) GiveBackLight(program);
    return wasHeld;
}

void CSign::GiveBackLight(std::string_view program) {
    m_videoLink->UncoverVideo(program);
    // If somebody has set the dimming since, triedBy no longer names this program, and the newer
    // setting stays.
    if (m_dimming->triedBy != program) return;
    ReadDimming();
    m_frameGen->Card().SetDimmingChanged();
    dimmingChanged.Set();
}

// Undoes what ended programs have left: light and video, their picture, their corrections and
// their choice of faces. LetGo, by contrast, gives back only light and video.
void CSign::LetGoForEnded() {
    while (const std::optional<SignHolder> ended = holders->TakeEnded()) {
        GiveBackLight(ended->program);
        m_state->Uncover(ended->program);
        if (ended->corrected) m_frameGen->Card().Correct(ended->corrected);
        if (!ended->hasSwitchedFaces) continue;
        // The card needs time for each switch, hence the pause after both. A failed switch is
        // ignored, so that the next program's leavings are still cleared.
        for (const uint8_t faces : {0x0F, 0xFF}) {
            std::ignore = m_frameGen->Card().EnableFaces(faces);
            Pause(kFaceTime);
        }
    }
}

}  // namespace signservice
