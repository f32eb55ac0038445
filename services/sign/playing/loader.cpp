#include "services/sign/playing/loader.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <optional>
#include <utility>
#include <vector>

#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/service/console.h"
#include "services/sign/card/calibration.h"
#include "services/sign/events.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/schedule/scheduler.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"

namespace signservice {

using platform::Guard;

namespace {

// How long frames stay that operators hand over, in ticks of frames.
constexpr uint32_t kShowTime = 10 * kFrameTicksPerSecond;
constexpr uint32_t kFirstCalibrationTime = 2 * kFrameTicksPerSecond;
constexpr uint32_t kLastCalibrationTime = 24 * 3600 * kFrameTicksPerSecond;

constexpr int64_t kBetweenAttempts = 5 * platform::kTicksPerSecond;
constexpr int kPassPoll = 50;  // milliseconds

constexpr uint32_t Milliseconds(uint32_t ticks) {
    return ticks * 1000 / kFrameTicksPerSecond;
}

size_t RingBytes(const SignConfig& sign) {
    constexpr size_t kHeads = 112;  // of the chunks of a picture
    const size_t most = MaxChunkBytes(sign);
    return std::max((sign.FrameBytes() + kHeads) * sign.bufferFrames + most, 8 * most);
}

}  // namespace

bool Loader::Start() {
    m_thread = platform::Thread(
        "Loader", [this] { LoaderThread(); }, platform::Thread::Suspended);
    return m_thread.Exists();
}

// The other threads of the sign end with this one.
void Loader::LoaderThread() {
    ServiceContext& service = m_sign.Service();
    auto tell = [&](const char* what) {
        if (service.debugLevel > 5)
            service.Report(platform::EventType::Information, kInformation,
                           {platform::Format("%s Loader thread for sign %s.", what, m_sign.Name().c_str())});
    };
    tell("Starting");
    if (WaitForFrameGen() && TakeMemory()) LoadUntilStopped();
    m_sign.stop.Set();
    {
        Guard guard(m_sign.Lock());
        m_sign.Ring().ResetRing();
    }
    m_frames.reset();
    tell("Ending");
}

// False when the sign or the service ends before.
bool Loader::WaitForFrameGen() {
    constexpr int kPause = 100;
    for (;;) {
        {
            Guard guard(m_sign.Lock());
            if (m_sign.State().isReady) return true;
        }
        if (platform::WaitAny({&m_sign.Service().exit, &m_sign.stop}, kPause) != platform::kTimeout) return false;
    }
}

bool Loader::TakeMemory() {
    const SignConfig& config = m_sign.Config();
    m_memorySize = MaxChunkBytes(config);
    m_memory.reset(new (std::nothrow) std::byte[m_memorySize]);
    const char* missing = m_memory ? nullptr : "Temp Frame";
    {
        Guard guard(m_sign.Lock());
        if (!m_sign.Ring().SetSize(RingBytes(config), static_cast<int>(m_sign.Number()))) missing = "Frames";
    }
    if (missing) {
        m_sign.Service().ReportStartError(kNoMemory, {missing, m_sign.Name()});
        return false;
    }
    m_frames = std::make_unique<SequenceLoader>(config, m_sign.Ring(), Memory());
    return true;
}

void Loader::LoadUntilStopped() {
    bool hasRequest;
    {
        Guard guard(m_sign.Lock());
        hasRequest = m_sign.State().request.code != kNoRequest;
    }
    if (!hasRequest) LoaderTakeStop(LX_PLAY_BLANK);

    platform::Event* const events[] = {&m_sign.Service().exit, &m_sign.stop, &m_sign.State().loaderWake};
    for (int wait = 0;;) {
        const int event = platform::WaitAny(events, wait);
        if (event == 0 || event == 1) return;
        if (event == 2) {
            m_sign.State().loaderWake.Reset();
            TakeRequest();
            ShowSequence();
        }
        wait = m_frames->LoadFrames();
        if (m_frames->IsLost()) AwaitLost();
        const int untilAttempt = TryAgain();
        if (wait == platform::kForever || (untilAttempt != platform::kForever && untilAttempt < wait))
            wait = untilAttempt;
    }
}

void Loader::ShowSequence() const {
    const std::string& sequence = m_sign.State().currentSequence;  // which no other thread changes
    platform::ConsoleStatus(27, static_cast<int>(m_sign.Number()),
                            platform::Format("%-20s", std::string(platform::FileName(sequence)).c_str()));
}

// --- Requests

// What plays goes on where the next thing cannot be read yet, or at all.
void Loader::TakeRequest() {
    PlayRequest request;
    std::vector<std::byte> supplied;
    {
        Guard guard(m_sign.Lock());
        SLoaderState& state = m_sign.State();
        request = state.taken = std::exchange(state.request, {});
        supplied.swap(state.suppliedData);
    }
    switch (request.code) {
        case LX_PLAY_CONTINUOUS:
        case LX_PLAY_SINGLE_STEP:
        case LX_PLAY_SEL_FRAME:
        case LX_PLAY_NUM_TIMES:
            if (!LoaderTakePlayRequest(request)) Await(request);
            break;
        case LX_PLAY_STOP:
            LoaderTakeDefault();
            break;
        case LX_PLAY_BLANK:
        case kSendConfiguration:
            if (!request.isEnd || !LeaveToSchedule()) LoaderTakeStop(request.code);
            break;
        case LX_PLAY_NEXT:
            if (!LoaderTakeQueued() && request.isEnd && !LeaveToSchedule()) LoaderTakeDefault();
            break;
        case LX_PLAY_FRAME:
            LoaderBuildShowFrame(supplied);
            break;
        case LX_PLAY_CAL:
            LoaderBuildCalibration(supplied, request.value);
            break;
        case kSendCalibrationFile: {
            m_frames->Stop();
            Guard guard(m_sign.Lock());
            BeginAnew(request.code, "Calibrate", request.value);
            break;
        }
        default:
            break;
    }
    Guard guard(m_sign.Lock());
    SLoaderState& state = m_sign.State();
    state.taken = {};
    // Something was queued behind what has just ended.
    const bool isFree = state.currentMode == LX_PLAY_BLANK || state.isDefaultSequence;
    if (request.isEnd && isFree && !state.queue.empty() && !state.HasRequest())
        m_sign.State().Ask({.code = LX_PLAY_NEXT});
}

// Empties the ring and tells everybody what comes. Under the sign's lock, so that the frame generator sees the ring
// only with what the caller puts in.
void Loader::BeginAnew(uint32_t mode, std::string_view sequence, uint32_t startFrame) {
    m_awaited.reset();
    m_passToFinish.reset();
    m_sign.Ring().ResetRing();
    SLoaderState& state = m_sign.State();
    state.taken = {};
    state.currentMode = mode;
    state.currentSequence = sequence;
    state.startFrame = startFrame;
    state.steps = 0;
    state.isDefaultSequence = false;
    state.lastFrame = 0;
    state.CountNewSequence();
    m_sign.State().newSequence.Set();
}

// False, and nothing changes, when this sign cannot play it.
bool Loader::LoaderTakePlayRequest(const PlayRequest& request) {
    if (!request.IsForSequence()) return false;
    std::unique_ptr<FrameSource> source = OpenInTime(request.file, m_sign.Config(), Memory());
    if (!source) return false;

    const bool isSelected = request.code == LX_PLAY_SEL_FRAME;
    m_frames->Play(request.file, std::move(source), isSelected ? std::optional(request.value) : std::nullopt);
    Guard guard(m_sign.Lock());
    BeginAnew(request.code, request.file, request.value);
    SLoaderState& state = m_sign.State();
    state.steps = request.steps;
    state.isDefaultSequence = request.isDefaultSequence;
    state.lastFrame = m_frames->LastFrame();
    if (isSelected) state.selectedFrame = request.value;
    return true;
}

// Up to the next sequence that can be played; false when there was none.
bool Loader::LoaderTakeQueued() {
    for (;;) {
        PlayQueueEntry entry;
        {
            Guard guard(m_sign.Lock());
            SLoaderState& state = m_sign.State();
            state.CountNewSequence();
            if (state.queue.empty()) return false;
            entry = std::move(state.queue.front());
            state.queue.pop_front();
        }
        switch (entry.kind) {
            case PlayQueueEntry::Sequence:
                if (!LoaderTakePlayRequest({entry.mode, entry.file, entry.count})) break;
                m_sign.RecordForPartner(PreviewCommand::Play, entry.file, entry.mode, entry.count);
                return true;
            case PlayQueueEntry::EnableWindow:
                m_sign.WindowEnable(entry.window, entry.enable);
                break;
            case PlayQueueEntry::MoveWindow:
                m_sign.WindowMove(entry.window, entry.row, entry.column);
                break;
        }
    }
}

void Loader::LoaderTakeDefault() {
    PlayRequest request;
    {
        Guard guard(m_sign.Lock());
        const SLoaderState& state = m_sign.State();
        request = {.code = state.defaultMode,
                   .file = state.defaultSequence,
                   .value = state.defaultCount,
                   .isDefaultSequence = true};
    }
    if (LoaderTakePlayRequest(request)) {
        m_sign.RecordForPartner(PreviewCommand::Play, request.file, request.code, request.value);
    } else {
        LoaderTakeStop(LX_PLAY_BLANK);
        Await(request);
        m_sign.RecordForPartner(PreviewCommand::Blank, {}, 0, 0);
    }
}

void Loader::LoaderTakeStop(uint32_t code) {
    m_frames->Stop();
    Guard guard(m_sign.Lock());
    BeginAnew(code, {}, 0);
}

// The sign is dark until the schedule shows what is due; false when none runs.
bool Loader::LeaveToSchedule() {
    {
        Guard guard(m_sign.Lock());
        if (!m_sign.Schedule().TakeSignBack()) return false;
    }
    LoaderTakeStop(LX_PLAY_BLANK);
    return true;
}

// --- What cannot be read yet

void Loader::Await(const PlayRequest& request) {
    if (!request.IsForSequence() || request.file.empty()) return;
    m_awaited = request;
    m_nextAttempt = platform::Ticks() + kBetweenAttempts;
    if (std::exchange(m_reported, request.file) != request.file)
        m_sign.Warn(platform::Format("The sequence \"%s\" cannot be read yet.", request.file.c_str()));
}

void Loader::AwaitLost() {
    const PlayRequest lost = Current();
    if (LeaveToSchedule()) return;
    LoaderTakeStop(LX_PLAY_BLANK);
    Await(lost);
}

// Gives the time in milliseconds until the next attempt.
int Loader::TryAgain() {
    const bool hasLeftOut = m_frames->HasLeftOut() && m_sign.State().currentMode == LX_PLAY_CONTINUOUS;
    if (!m_awaited && !hasLeftOut) return platform::kForever;
    if (m_passToFinish && *m_passToFinish == Passes()) return kPassPoll;
    const int64_t now = platform::Ticks();
    if (!m_passToFinish && now < m_nextAttempt)
        return static_cast<int>((m_nextAttempt - now) / platform::kTicksPerMillisecond + 1);
    m_nextAttempt = now + kBetweenAttempts;
    if (m_awaited)
        LoaderTakePlayRequest(PlayRequest(*m_awaited));
    else if (std::exchange(m_passToFinish, {}))
        LoaderTakePlayRequest(Current());
    else if (m_frames->FindsLeftOut())
        m_passToFinish = Passes();
    return 0;
}

PlayRequest Loader::Current() const {
    Guard guard(m_sign.Lock());
    return m_sign.State().Current();
}

uint32_t Loader::Passes() const {
    Guard guard(m_sign.Lock());
    return m_sign.State().shown.passes;
}

// --- Pictures that operators hand over: short sequences that stay until something else is asked for

void Loader::LoaderBuildShowFrame(std::span<const std::byte> bulbs) {
    if (bulbs.size() != m_sign.Config().FrameBytes()) return;
    PlaySupplied(LX_PLAY_CONTINUOUS, "ShowFrame", {{bulbs, kShowTime}}, Milliseconds(kShowTime));
}

void Loader::LoaderBuildCalibration(std::span<const std::byte> pixels, uint32_t face) {
    if (pixels.size() < CalibrationBytes(m_sign.Config())) return;
    const std::vector<CalibrationBulbs> parts = ToCalibrationBulbs(pixels, m_sign.Config());
    std::vector<SuppliedFrame> frames;
    for (const CalibrationBulbs& part : parts)
        frames.push_back({part.bulbs, kFirstCalibrationTime, part.component, face});
    if (frames.empty()) return;
    frames.back().holdTime = kLastCalibrationTime;
    PlaySupplied(LX_PLAY_CAL, "Calibrate", frames, frames.size() > 1 ? Milliseconds(kFirstCalibrationTime) : 0);
}

void Loader::PlaySupplied(uint32_t mode, std::string_view name, const std::vector<SuppliedFrame>& frames,
                          uint32_t runTime) {
    const SignConfig& config = m_sign.Config();
    FrameRing& ring = m_sign.Ring();
    const auto count = static_cast<uint32_t>(frames.size());
    m_frames->Stop();

    Guard guard(m_sign.Lock());
    BeginAnew(mode, name, 1);
    m_sign.State().lastFrame = count;
    ring.PutRingFrame(MakeStart(Memory(), config, count, runTime));
    uint32_t number = 0;
    for (const SuppliedFrame& supplied : frames) {
        tag_LX_GRP_HDR header{};
        header.frame.frameNumber = static_cast<uint16_t>(++number);
        header.entryDelay = supplied.component;
        header.entryMultiplier = 1;
        header.holdTime = supplied.holdTime;
        header.exitMultiplier = 1;
        header.exitDelay = static_cast<int32_t>(supplied.face);
        const PictureFrame frame = MakePicture(Memory(), config, header);
        std::memcpy(frame.bulbs.data(), supplied.bulbs.data(), frame.bulbs.size());
        ring.PutRingFrame(frame.chunk);
    }
    ring.PutRingFrame(MakeEnd(Memory(), count + 1), true);
}

}  // namespace signservice
