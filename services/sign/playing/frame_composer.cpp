/*
 * Turns the chunks of the sequence that plays into pictures, and into the sounds, data and
 * commands between them. Next goes on with the frame that m_show has; without one it takes chunks
 * from the sign's ring until there is a picture, a time to wait or nothing left. Included
 * sequences are levels above 0 in m_levels. What is on show is published in the sign's State, and
 * the queue tells when the next picture is due, which times everything else. Begin or Select sets
 * the top level and so comes before Next.
 */
#include "services/sign/playing/frame_composer.h"

#include <algorithm>
#include <utility>

#include "common/video_link.h"
#include "libs/datafile/command_frame.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/include_frame.h"
#include "libs/playback/frame_source.h"
#include "services/sign/devices/video_link.h"
#include "services/sign/playing/frame_gen.h"
#include "services/sign/playing/picture_queue.h"
#include "services/sign/service_context.h"
#include "services/sign/sign.h"
#include "services/sign/sign_workers.h"

namespace signservice {

using platform::kTicksPerMillisecond;

namespace {

constexpr int kMostChunks = 10;  // at once without a picture, beside those where sequences begin and end
constexpr int64_t kRest = 200 * kTicksPerMillisecond;
constexpr int64_t kNothingTime = 1000 * kTicksPerMillisecond;
constexpr int64_t kCommandTime = 50 * kTicksPerMillisecond;

// Widened before the multiplication, which would not fit 32 bits for long times, and divided last
// to lose no fraction: kFrameTicksPerSecond frame ticks give exactly kTicksPerSecond.
int64_t ToTicks(uint32_t frameTicks) {
    return int64_t{frameTicks} * platform::kTicksPerSecond / kFrameTicksPerSecond;
}

}  // namespace

FrameComposer::FrameComposer(CSign& sign, PictureQueue& queue)
    : m_sign(sign),
      m_queue(queue),
      m_liveData(sign),
      m_show(sign.Config(), sign.Config().maxFrameRate, sign.Service().dataPath, m_liveData) {
    // Room for the largest chunk, so that TakeChunk needn't allocate while it holds the state.
    m_chunk.reserve(MaxChunkBytes(sign.Config()));
}

// Select has to run before `shown` is replaced, as it fills in the path of the top level. The
// replacement also sets the passes and the frame number back to 0.
void FrameComposer::Begin() {
    m_show.End();
    Select();
    m_sign.State()->shown = {.sequence = m_levels[0].path};
}

// Unlike Begin, this only ends the hold of the frame on show and leaves `shown` with its passes as
// it is.
bool FrameComposer::Select() {
    const bool isFree = m_show.EndHold(FramePlayer::Exit::None);
    m_isOver = m_isRepetition = m_takesTime = false;
    m_level = 0;
    m_steps = m_picture = m_topFrame = 0;
    m_hasPicture = false;
    const auto state = m_sign.State().Hold();
    m_levels[0] = {.path = state->current.file, .firstPicture = m_queue.Sent()};
    m_firstFrame = state->current.value;
    return isFree;
}

// The picture on show is left by the first step, so 3 steps from it pass over 2 pictures and show
// the third. If no new picture has come since the last call, all steps are added.
bool FrameComposer::Step(uint32_t pictures) {
    m_steps += std::exchange(m_hasPicture, false) ? pictures - 1 : pictures;
    return m_show.EndHold(FramePlayer::Exit::AsPlanned);
}

Composed FrameComposer::Next(std::span<const std::byte> shown, std::span<std::byte> out) {
    if (m_show.State()) return Step(shown, out);
    return m_isOver ? Composed{Composed::Over} : BuildNextFrame(shown, out);
}

Composed FrameComposer::BuildNextFrame(std::span<const std::byte> shown, std::span<std::byte> out) {
    for (int chunks = 0; chunks < kMostChunks; ++chunks) {
        if (!TakeChunk()) return {Composed::Missing};
        const ChunkWalk chunk(m_chunk);
        // A chunk that can't be read gets kind 0, matches no case and counts towards kMostChunks.
        const uint32_t kind = chunk.AtChunk() ? chunk.Kind() : 0;
        int64_t time = 0;
        switch (kind) {
            case FourCC("grp "):
            case FourCC("txt "):
            case FourCC("dat "):
                if (!m_show.Attach(m_chunk)) break;
                m_levels[m_level].hasPlayed = m_takesTime = true;
                if (IsPassedOver(m_show.Header().frame.frameNumber)) {
                    // Frames passed over are free, or a jump to a distant frame would rest after
                    // every ten.
                    --chunks;
                    break;
                }
                BeginFrame(kind);
                if (m_show.State()) return Step(shown, out);
                break;
            case FourCC("sos "):
                BeginSequence();
                --chunks;
                break;
            case FourCC("end "):
                // Only the end of the top sequence counts, so one that repeats without a picture
                // still comes to the rest below.
                if (m_level > 0) --chunks;
                if (const std::optional<Composed> end = EndSequence()) return *end;
                break;
            case FourCC("incf"):
                IncludeSequence();
                --chunks;
                break;
            case FourCC("cmd "):
                if (m_isRepetition) break;
                m_levels[m_level].hasPlayed = true;
                RunCommands();
                return {Composed::Wait, kCommandTime};
            case FourCC("snd "):
            case FourCC("txd "):
                if (m_isRepetition) break;
                m_levels[m_level].hasPlayed = m_takesTime = true;
                time = kind == FourCC("snd ") ? PlaySound() : SendData();
                break;
        }
        if (time) return {Composed::Stays, time};
    }
    return {m_isRepetition ? Composed::Stays : Composed::Wait, kRest};
}

// Takes the next chunk, if it belongs to the sequence that plays: of another one, the frame generator learns first.
bool FrameComposer::TakeChunk() {
    // Held from the look at newSequence until the chunk is out of the ring, so that chunk, mode
    // and value belong together.
    const auto state = m_sign.State().Hold();
    const auto chunk = m_sign.Ring().PeekRingFrame();
    if (chunk.empty() || m_sign.State().newSequence.IsSet()) return false;
    m_chunk.assign(chunk.begin(), chunk.end());
    m_sign.Ring().GetRingFrame();
    m_mode = state->current.code;
    m_plays = state->current.value;
    return true;
}

// --- Frames with a picture

// With the frames before the first one go the sequences that they include.
bool FrameComposer::IsPassedOver(uint32_t frame) {
    if (m_mode != LX_PLAY_SINGLE_STEP) return false;
    ++m_picture;
    if (m_level == 0) m_topFrame = frame;
    // An included sequence counts as the frame after the one before it. With m_firstFrame 3, one
    // that follows frame 1 gives 2 and is passed over, one that follows frame 2 gives 3 and is
    // shown.
    if (m_topFrame + (m_level > 0) < m_firstFrame) return true;
    // Once the first frame is reached, the comparison must not hold back frames of later passes.
    m_firstFrame = 0;
    if (m_steps == 0) return false;
    --m_steps;
    return true;
}

void FrameComposer::BeginFrame(uint32_t kind) {
    m_show.Begin(m_mode == LX_PLAY_SINGLE_STEP);
    if (!m_show.State()) return;
    m_hasPicture = true;
    const Level& level = m_levels[m_level];
    const auto state = m_sign.State().Hold();
    FrameOnShow& shown = state->shown;
    if (shown.sequence != level.path) {
        shown.sequence = level.path;
        state->CountNewSequence();
    }
    shown.frameCount = level.frameCount;
    shown.frameNumber = m_show.Header().frame.frameNumber;
    shown.chunkKind = kind;
    shown.header = m_show.Header();
    // With newSequence set, `current` may already be somebody's next choice, whose value must not
    // be overwritten by this position.
    if (m_mode == LX_PLAY_SINGLE_STEP && !m_sign.State().newSequence.IsSet()) state->current.value = m_picture;
}

Composed FrameComposer::Step(std::span<const std::byte> shown, std::span<std::byte> out) {
    const std::optional<PictureStep> step = m_show.Next(shown, out);
    if (PerfSlot* counters = m_sign.Counters()) {
        counters->effectFrames += m_show.HasEffects();
        counters->fieldsFormatted += m_show.FieldsDrawn() - m_fieldsDrawn;
    }
    // Kept up without counters too, or a slot that appears later would get all earlier fields at
    // once.
    m_fieldsDrawn = m_show.FieldsDrawn();
    if (!step->isChanged) return {Composed::Stays, step->time};
    m_sign.State()->shown.state = step->state;
    return {Composed::Picture, step->time};
}

bool FrameComposer::ShowsLiveData() const {
    return m_show.HasFields() && m_show.State() == PictureStep::Hold;
}

// --- Where the sequence begins, ends, and includes another one

void FrameComposer::BeginSequence() {
    CLxSosFrame frame;
    if (!frame.AttachToFile(m_chunk) || frame.SosFrame()->frameCount == 0) return;
    m_levels[m_level].frameCount = frame.SosFrame()->frameCount;
    m_levels[m_level].runTime = frame.SosFrame()->runTime;
}

std::optional<Composed> FrameComposer::EndSequence() {
    Level& level = m_levels[m_level];
    const bool hasPlayed = std::exchange(level.hasPlayed, false);
    // The entry needs the old firstPicture, where this pass began; only then does the next pass
    // get its own.
    if (hasPlayed && IsForPublic()) m_ending.push_back({m_queue.NextDue(), m_queue.Sent(), level});
    level.firstPicture = m_queue.Sent();
    if (m_level > 0) {
        --m_level;
        // A sequence that only includes others has played if one of them has.
        m_levels[m_level].hasPlayed |= hasPlayed;
        return {};
    }
    m_firstFrame = m_picture = m_topFrame = 0;
    const uint32_t passes = ++m_sign.State()->shown.passes;
    // With m_plays 3, the third end makes passes 3 and the sequence is over.
    m_isOver = m_mode == LX_PLAY_NUM_TIMES && passes >= m_plays;
    if (m_isOver) return Composed{Composed::Over};
    // Commands alone take no time and would run again endlessly. After the first pass they are
    // skipped as a repetition; the second pass then has played nothing, and without a frame shown
    // it gives Nothing for a second.
    m_isRepetition |= m_mode == LX_PLAY_SEL_FRAME || (hasPlayed && !m_takesTime && m_mode != LX_PLAY_NUM_TIMES);
    const bool hasNothing = !hasPlayed && m_sign.State()->shown.frameNumber == 0;  // a frame that it lacks is selected
    if ((hasPlayed || m_isRepetition) && !hasNothing) return {};
    return Composed{Composed::Nothing, kNothingTime};
}

bool FrameComposer::IsForPublic() const {
    if (!m_sign.Config().logsPlays || m_mode == LX_PLAY_SINGLE_STEP || m_mode == LX_PLAY_SEL_FRAME) return false;
    int32_t format, input, source;
    m_sign.VideoLink().ReadFmtInpSrc(format, input, source);
    return source != LX_RAVEX_VIDEO;
}

// Proof of play is for what the public saw from start to end.
int64_t FrameComposer::LogPlays() {
    for (; !m_ending.empty(); m_ending.pop_front()) {
        const Play& play = m_ending.front();
        // Plays are queued in the order of their ends, so the first that is still running gives
        // the moment to look again.
        if (platform::Ticks() < play.end) return play.end;
        if (!m_queue.HaveEnded(play.pictures)) break;  // a silent card may have missed them
        // A play whose pictures were not all seen is dropped without an entry.
        if (m_queue.AreSeenSince(play.level.firstPicture))
            m_sign.Service().log.AddLogEntry(m_sign.Name(), play.level.path, play.level.runTime);
    }
    return platform::kNever;
}

void FrameComposer::TakeBackPlays() {
    // What has ended by now is still logged; the rest was cut short and is forgotten.
    LogPlays();
    m_ending.clear();
}

// Sequences include one another seven deep at most.
void FrameComposer::IncludeSequence() {
    CLxIncludeFld field;
    if (!field.AttachToFile(m_chunk)) return;
    m_level = std::min(m_level + 1, m_levels.size() - 1);
    // The level has gone up already, so the path is resolved against that of the including
    // sequence, one below.
    m_levels[m_level] = {.path = CLxFiles::GetFullPath(field.GetPtrToString(), m_levels[m_level - 1].path),
                         .firstPicture = m_queue.Sent()};
}

// --- Frames that ask for something else. It is due when the next picture is.

void FrameComposer::RunCommands() {
    CLxCmdFrame frame;
    if (!m_sign.Config().runsCommands || m_sign.State()->IsToBeReplaced() || !frame.AttachToFile(m_chunk)) return;
    for (int i = 0; i < frame.GetCommandCount(); ++i)
        m_sign.Workers().AddTimedCommand(m_queue.NextDue(), frame.GetPtrToCommandString(i));
}

int64_t FrameComposer::PlaySound() {
    CLxSndFrame frame;
    if (!frame.AttachToFile(m_chunk)) return 0;
    const tag_LX_SND_FRM& sound = *frame.SndFrame();
    // A preview is silent but keeps the hold time, so it runs at the same pace as the sign. A
    // frame that can't be read gives 0, and the next chunk follows at once.
    if (!m_sign.IsPreview())
        m_sign.Service().sound.PlayFile(FieldText(sound.path),
                                        m_queue.NextDue() + int64_t{sound.delayTime} * kTicksPerMillisecond, sound.mode,
                                        m_sign.Number(), m_sign.Name());
    return ToTicks(sound.holdTime);
}

int64_t FrameComposer::SendData() {
    CLxTxdFrame frame;
    if (!frame.AttachToFile(m_chunk)) return 0;
    const tag_LX_TXD_FRM& data = *frame.TxdFrame();
    auto& outputs = m_sign.Service().outputs;
    // Data for an output that does not exist is left out, yet its hold time still passes.
    if (data.output < outputs.size() && !m_sign.IsPreview())
        outputs[data.output].Enqueue({reinterpret_cast<const char*>(data.data), data.byteCount}, m_queue.NextDue());
    return ToTicks(data.holdTime);
}

}  // namespace signservice
