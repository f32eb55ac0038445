#include "services/sign/playing/loader.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <utility>
#include <vector>

#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/service/console.h"
#include "services/sign/events.h"
#include "services/sign/playing/frame_ring.h"
#include "services/sign/schedule/scheduler.h"
#include "services/sign/sign_base.h"

namespace signservice {

namespace {

// How long frames stay that operators hand over, in ticks of frames.
constexpr uint32_t kShowTime = 10 * kFrameTicksPerSecond;
// Pictures that stay longer aren't waited for when their sequence has to be read anew. Where there are several, each
// has its turn first, also where the sequence is saved every minute.
constexpr uint32_t kLongAlone = 60 * kFrameTicksPerSecond;
constexpr uint32_t kLongAmongOthers = 3600 * kFrameTicksPerSecond;

// Milliseconds
constexpr int kBetweenAttempts = 5000;
constexpr int kBetweenLooks = 1000;  // whether files were saved
constexpr int kPassPoll = 50;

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
    m_sign.Log().ReportThread("Starting", "Loader", m_sign.Name());
    if (platform::WaitAny({&m_sign.stop, &m_state.isPrepared}) != 0 && TakeMemory()) LoadUntilStopped();
    m_sign.stop.Set();
    {
        const auto state = m_state.Hold();
        m_ring.ResetRing();
    }
    m_frames.reset();
    m_inquiry.End();
    m_sign.Log().ReportThread("Ending", "Loader", m_sign.Name());
}

bool Loader::TakeMemory() {
    const SignConfig& config = m_sign.Config();
    m_frames = std::make_unique<SequenceLoader>(config, config.maxFrameRate, m_ring);
    bool isTaken;
    {
        const auto state = m_state.Hold();
        isTaken = m_ring.SetSize(RingBytes(config), static_cast<int>(m_sign.Number()));
    }
    if (!isTaken) m_sign.Log().ReportStartError(kNoMemory, {"Frames", m_sign.Name()});
    return isTaken;
}

void Loader::LoadUntilStopped() {
    if (m_state->request.code == kNoRequest) LoaderTakeStop();

    for (int wait = 0;;) {
        const int event =
            platform::WaitAny({&m_sign.stop, &m_state.loaderWake, &m_inquiry.Yes(), &m_frames->HasRead()}, wait);
        if (event == 0) return;
        if (event == 1) {
            m_state.loaderWake.Reset();
            if (m_state->request.code == kNoRequest) m_inquiry.Drop();  // there may be another default sequence
            TakeRequest();
            ShowSequence();
        }
        wait = m_frames->LoadFrames();
        const int untilAttempt = TryAgain();
        TellUnread();
        TellDamaged();
        if (wait == platform::kForever || (untilAttempt != platform::kForever && untilAttempt < wait))
            wait = untilAttempt;
    }
}

void Loader::ShowSequence() const {
    const std::string sequence = m_state->current.file;
    platform::ConsoleStatus(27, static_cast<int>(m_sign.Number()),
                            platform::Format("%-20s", std::string(platform::FileName(sequence)).c_str()));
}

// --- Requests

void Loader::TakeRequest() {
    PlayRequest request;
    std::vector<std::byte> supplied;
    bool isForQueue;
    {
        const auto state = m_state.Hold();
        request = state->taken = std::exchange(state->request, {});
        supplied.swap(state->suppliedData);
        isForQueue = request.isEnd && state->IsFree();
    }
    if (!isForQueue || !LoaderTakeQueued()) CarryOut(request, supplied);
    bool isQueuedBehind;  // what has just ended
    {
        const auto state = m_state.Hold();
        state->taken = {};
        isQueuedBehind = request.isEnd && state->IsFree() && !state->queue.empty() && !state->HasRequest();
    }
    const bool isAwaited = m_awaited && !m_awaited->isDefaultSequence;
    if (isQueuedBehind && !LoaderTakeQueued() && !isAwaited) Await({.code = LX_PLAY_NEXT, .isEnd = true});
}

// What plays goes on where the next thing that somebody asks for cannot be read yet, or at all.
void Loader::CarryOut(const PlayRequest& request, std::span<const std::byte> supplied) {
    switch (request.code) {
        case LX_PLAY_CONTINUOUS:
        case LX_PLAY_SINGLE_STEP:
        case LX_PLAY_SEL_FRAME:
        case LX_PLAY_NUM_TIMES:
            if (!LoaderTakePlayRequest(request)) request.isEnd ? GiveWay(request) : Await(request);
            break;
        case LX_PLAY_STOP:
            LoaderTakeDefault();
            break;
        case LX_PLAY_BLANK:
            m_awaited.reset();
            LoaderTakeStop();
            break;
        case LX_PLAY_NEXT:
            if (request.isLost)
                GiveWay(Current());
            else if (!LoaderTakeQueued())
                request.isEnd ? GoOn() : TellLeftOut(m_state->NextQueued());
            break;
        case LX_PLAY_FRAME:
            LoaderBuildShowFrame(supplied);
            break;
        default:
            break;
    }
}

// Empties the ring and tells everybody what comes. Whoever holds the state meanwhile goes on to fill the ring: the
// frame generator sees it only then.
void Loader::BeginAnew(SLoaderState& state, const PlayRequest& next) {
    if (!state.taken.isEnd) {
        m_awaited.reset();
        if (state.taken.code != kNoRequest)
            for (const SignFault past : {SignFault::LeftOut, SignFault::Sound})
                m_sign.Log().DropFault(m_sign.Name(), past);
    }
    m_passToFinish.reset();
    m_inquiry.Drop();
    m_ring.ResetRing();
    const bool isFurtherFrame = next.code == LX_PLAY_SEL_FRAME && state.current.code == next.code &&
                                state.current.file == next.file;  // the one before finishes its effect
    state.isAtOnce = state.taken.code != kNoRequest && !state.taken.follows && !isFurtherFrame;
    state.taken = {};
    state.current = {next.code, next.file, next.value, next.steps, next.isDefaultSequence};
    state.lastFrame = 0;
    state.CountNewSequence();
    state.events.newSequence.Set();
}

// False, and nothing changes, when this sign cannot play it.
bool Loader::LoaderTakePlayRequest(const PlayRequest& request) {
    if (!request.IsForSequence()) return false;
    const bool isSelected = request.code == LX_PLAY_SEL_FRAME;
    const auto isWanted = [this] { return !m_sign.stop.IsSet() && m_state->request.code == kNoRequest; };
    if (!m_frames->Play(request.file, isSelected ? std::optional(request.value) : std::nullopt, isWanted)) return false;
    const auto state = m_state.Hold();
    BeginAnew(*state, request);
    state->lastFrame = m_frames->LastFrame();
    return true;
}

// The next sequence that can be played; those before it are left out. Where there is none, all wait on.
bool Loader::LoaderTakeQueued() {
    std::string leftOut;
    for (size_t place = 0;;) {
        PlayQueueEntry entry;
        {
            const auto state = m_state.Hold();
            if (place >= state->queue.size() || state->request.code != kNoRequest) return false;
            entry = state->queue[place++];
        }
        if (entry.kind != PlayQueueEntry::Sequence) {
            if (leftOut.empty()) m_state->TakeQueued(std::exchange(place, 0));
            continue;
        }
        const PlayRequest request{entry.mode, std::move(entry.file), entry.count};
        if (!LoaderTakePlayRequest(request)) {
            leftOut = request.file;
            continue;
        }
        m_state->TakeQueued(place);
        m_tellQueued(request);
        m_awaited.reset();
        TellLeftOut(leftOut);
        return true;
    }
}

void Loader::LoaderTakeDefault() {
    const PlayRequest request = m_state->defaultSequence;
    if (m_awaited && m_awaited->isDefaultSequence) m_awaited.reset();  // it may have been another one
    if (!LoaderTakePlayRequest(request)) {
        LoaderTakeStop({.code = LX_PLAY_BLANK, .isDefaultSequence = true});  // until somebody chooses one that plays
        Await(request);
    }
    const auto state = m_state.Hold();
    const bool isOutdated = state->defaultSequence.file != request.file;  // somebody has chosen another one meanwhile
    if (isOutdated && !state->HasRequest()) state->Ask({.code = LX_PLAY_STOP, .isEnd = true});
}

void Loader::LoaderTakeStop(const PlayRequest& dark) {
    m_frames->Stop();
    BeginAnew(*m_state.Hold(), dark);
}

// Nothing waits for the sign. It is dark until its schedule, if one runs, shows what is due.
void Loader::GoOn() {
    m_scheduler.TakeSignBack() ? LoaderTakeStop() : LoaderTakeDefault();
}

// --- What cannot be read yet

void Loader::Await(const PlayRequest& request) {
    const bool isQueue = request.code == LX_PLAY_NEXT;
    const std::string file = isQueue ? m_state->NextQueued() : request.file;
    if ((!request.IsForSequence() && !isQueue) || file.empty()) return;
    m_awaited = request;
    m_awaitedFile = m_frames->LookAt(file);
    m_passToFinish.reset();
    m_inquiry.Drop();
}

// What should go on has gone from its place, or only a part of it is there. What was to play a number of times is not
// awaited once it has begun.
void Loader::GiveWay(PlayRequest lost) {
    if (LoaderTakeQueued()) return TellLeftOut(lost.file);
    GoOn();
    if (lost.code == LX_PLAY_NUM_TIMES && !lost.isEnd) return TellLeftOut(lost.file);
    lost.isEnd = true;
    Await(lost);
}

// Whether another attempt to play what is awaited comes to something else. The default sequence, which plays instead of
// what was lost, may be late as well, or be saved anew.
std::function<bool()> Loader::HasNews() const {
    const auto hasChanged = [isFound = m_frames->HasChanged(m_awaitedFile), isOutdated = m_frames->IsOutdated()] {
        return isFound() || isOutdated();
    };
    const auto state = m_state.Hold();
    const bool isLeftDark = m_awaited->isEnd && state->current.code == LX_PLAY_BLANK && state->defaultSequence.code &&
                            state->schedule.running.events.empty();
    if (!isLeftDark) return hasChanged;
    return [hasChanged, file = state->defaultSequence.file, sign = SignSize(m_sign.Config())] {
        return hasChanged() || CanPlay(file, sign);
    };
}

// It is not tried again. People read of it until the next thing is asked for.
void Loader::TellLeftOut(const std::string& file) {
    if (file.empty()) return;
    m_sign.Log().SetFault(
        m_sign.Name(), SignFault::LeftOut,
        platform::Format("The sequence \"%s\" could not be read.", file.c_str()) + platform::WhyClosed(file));
}

// One that is left out of what plays may be all that a schedule has for the moment.
void Loader::TellUnread() {
    std::optional<SequenceLoader::Unplayed> unread;
    if (m_awaited)
        unread = m_awaitedFile;
    else if (!m_frames->LeftOut().empty())
        unread = m_frames->LeftOut()[0];
    if (unread == m_toldUnread) return;
    if (m_toldUnread && m_frames->HasFramesOf(m_toldUnread->path))
        m_sign.Log().EndFault(m_sign.Name(), SignFault::UnreadSequence);
    else
        m_sign.Log().DropFault(m_sign.Name(), SignFault::UnreadSequence);
    m_toldUnread = std::move(unread);
    if (!m_toldUnread) return;
    m_sign.Log().SetFault(
        m_sign.Name(), SignFault::UnreadSequence,
        platform::Format(m_toldUnread->isForOtherSign
                             ? "The sequence \"%s\" is for a sign of another size or with other colours."
                             : "The sequence \"%s\" cannot be read yet.",
                         m_toldUnread->path.c_str()) +
            platform::WhyClosed(m_toldUnread->path));
}

// Until something else plays, or the sequence anew.
void Loader::TellDamaged() {
    const std::optional<FrameOrder::DamagedFile>& damaged = m_frames->Damaged();
    if (damaged == m_toldDamaged) return;
    m_toldDamaged = damaged;
    if (!damaged) return m_sign.Log().DropFault(m_sign.Name(), SignFault::DamagedPicture);
    m_sign.Log().SetFault(
        m_sign.Name(), SignFault::DamagedPicture,
        platform::Format(damaged->isRestGone
                             ? "Frame %u of \"%s\" and all behind it are left out because the file is damaged."
                             : "Frame %u of \"%s\" is left out because its picture is damaged.",
                         damaged->frame, damaged->path.c_str()));
}

// Gives the time in milliseconds until there is more to do for it.
int Loader::TryAgain() {
    const bool hasNews = m_inquiry.TakeYes();
    const bool isQueueCleared = m_awaited && m_awaited->code == LX_PLAY_NEXT && m_state->queue.empty();
    if (isQueueCleared) m_awaited.reset();
    const PlayRequest current = Current();
    const bool isRepeated = current.IsForSequence() && current.code != LX_PLAY_SINGLE_STEP && !current.IsBlank();
    const bool hasLeftOut = isRepeated && !m_frames->LeftOut().empty();
    if (!m_awaited && !hasLeftOut && !(isRepeated && m_frames->Fits())) return platform::kForever;
    if (m_passToFinish) return ReadAnew(current);
    if (!hasNews) {
        if (m_inquiry.IsOpen() && !m_frames->HasReadOthers()) return platform::kForever;
        const int pause = m_awaited || hasLeftOut ? kBetweenAttempts : kBetweenLooks;
        m_inquiry.Ask(m_awaited ? HasNews() : m_frames->IsOutdated(), pause);
        return m_inquiry.IsOpen() ? platform::kForever : pause;
    }
    if (m_awaited)
        PlayAwaited(*m_awaited);
    else
        m_passToFinish = m_state->shown.passes;
    return 0;
}

void Loader::PlayAwaited(const PlayRequest awaited) {
    const bool hasBegun = awaited.code == LX_PLAY_NEXT ? LoaderTakeQueued() : LoaderTakePlayRequest(awaited);
    if (!hasBegun) awaited.isEnd && m_state->IsFree() ? GiveWay(awaited) : Await(awaited);
}

// What plays, once it has finished its pass, or what is left of it after so many.
int Loader::ReadAnew(PlayRequest playing) {
    const FrameOnShow shown = m_state->shown;
    const bool isAlone = playing.code == LX_PLAY_SEL_FRAME || std::max(shown.frameCount, m_frames->LastFrame()) == 1;
    const bool isLong = shown.header.holdTime > (isAlone ? kLongAlone : kLongAmongOthers);
    if (*m_passToFinish == shown.passes && !isLong) return kPassPoll;
    m_passToFinish.reset();
    const bool isCounted = playing.code == LX_PLAY_NUM_TIMES;
    if (isCounted && playing.value <= shown.passes) return 0;
    if (isCounted) playing.value -= shown.passes;
    LoaderTakePlayRequest(playing);
    return 0;
}

// Files are read without the lock.
PlayRequest Loader::Current() const {
    return m_state->current;
}

// --- A picture that operators hand over: a short sequence that stays until something else is asked for

void Loader::LoaderBuildShowFrame(std::span<const std::byte> bulbs) {
    const SignConfig& config = m_sign.Config();
    if (bulbs.size() != config.FrameBytes()) return;
    m_frames->Stop();

    std::vector<std::byte> memory(MaxChunkBytes(config));  // for one chunk after the other
    const auto state = m_state.Hold();
    if (m_awaited) state->covered = *m_awaited;
    BeginAnew(*state, {.code = LX_PLAY_CONTINUOUS, .file = std::string(kHandedOverPicture), .value = 1});
    state->lastFrame = 1;
    m_ring.PutRingFrame(MakeStart(memory, config, 1, Milliseconds(kShowTime)));
    tag_LX_GRP_HDR header{};
    header.frame.frameNumber = 1;
    header.entryMultiplier = 1;
    header.holdTime = kShowTime;
    header.exitMultiplier = 1;
    const PictureFrame frame = MakePicture(memory, config, header);
    std::memcpy(frame.bulbs.data(), bulbs.data(), frame.bulbs.size());
    m_ring.PutRingFrame(frame.chunk);
    m_ring.PutRingFrame(MakeEnd(memory, 2), true);
}

}  // namespace signservice
