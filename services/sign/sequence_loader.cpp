/*
 * Fills the ring by one step per call of LoadFrames, out of a stack of levels whose last entry is
 * the file being read. A call asks for room, opens the source of that level if it is closed, and
 * lets the kind of the next chunk decide: an end leaves the level, an include may add one, the
 * rest goes into the ring. A source can be closed between calls, since its level keeps the path,
 * frame and field to go on from.
 */
#include "services/sign/sequence_loader.h"

#include <algorithm>
#include <utility>

#include "common/four_cc.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/include_frame.h"
#include "platform/files/file.h"
#include "platform/time/clock.h"

namespace {

constexpr int kFullRingTime = 50;
constexpr int kRetryTime = 100;
constexpr int kEmptySequenceTime = 1000;
constexpr uint32_t kPicturesAtOnce = 8;  // of a video, whose pictures take long: others get their turn, too

}  // namespace

SequenceLoader::SequenceLoader(const SignConfig& sign, FrameRing& ring, std::span<std::byte> memory)
    : m_sign(sign), m_ring(ring), m_memory(memory) {}

// The source must not be null, as its last frame is asked for here. Stop comes first, so nothing
// of the former sequence is left but what the ring holds.
void SequenceLoader::Play(std::string_view path, std::unique_ptr<FrameSource> source, std::optional<uint32_t> only) {
    Stop();
    m_levels.push_back({.path = std::string(path)});
    m_source = std::move(source);
    m_only = only;
    m_lastFrame = m_source->LastFrame();
}

void SequenceLoader::Stop() {
    m_levels.clear();
    m_source.reset();
    m_lastFrame = 0;
    m_isFull = m_isLost = m_hasFrames = false;
}

int SequenceLoader::LoadFrames() {
    if (m_levels.empty()) return platform::kForever;
    if (!HasRoom()) return kFullRingTime;
    if (!OpenSource()) return m_isLost ? platform::kForever : kRetryTime;

    const FrameChunk chunk = NextFrame();
    const uint32_t kind = chunk.empty() ? 0 : ChunkWalk(chunk).Kind();
    if (kind == FourCC("end ")) return EndLevel(chunk);
    if (kind == FourCC("inc ")) {
        IncludeNextField(chunk);
        return 0;
    }
    if (kind != 0) m_ring.PutRingFrame(chunk);
    m_hasFrames |= kind != 0 && kind != FourCC("sos ");
    GoOn();
    const bool isVideo = m_source->StaysOpen();
    return isVideo && m_levels.back().nextFrame % kPicturesAtOnce == 0 ? kFullRingTime : 0;
}

// Once the ring was full, a good part of it has to play, so that a file is opened for many frames at once. Less than
// half of it: that much room there is wherever the empty ring begins.
bool SequenceLoader::HasRoom() {
    const size_t most = m_memory.size();
    // With a memory of 100 bytes and a ring of 800, loading pauses when there is no room for 100
    // and resumes when there is room for 300.
    m_isFull = !m_ring.HasRingRoom(m_isFull ? std::max(most, m_ring.Size() * 3 / 8) : most);
    if (m_isFull && m_source && !m_source->StaysOpen()) m_source.reset();
    return !m_isFull;
}

bool SequenceLoader::OpenSource() {
    if (m_source) return true;
    const std::string& path = m_levels.back().path;
    m_source = FrameSource::Open(path, m_sign, m_memory);
    if (m_source || m_levels.size() > 1) return true;  // what is included is over without a source
    platform::File file;
    const platform::Error error = file.Open(path, platform::Access::Read, platform::Share::ReadWrite);
    // A sequence that somebody else has locked, or that can be read but gives no source, is tried
    // again after 100 ms; any other error means that it is lost.
    m_isLost = error && error != platform::kErrorSharingViolation && !IsVideo(path);
    if (m_isLost) m_levels.clear();
    return false;
}

FrameChunk SequenceLoader::NextFrame() {
    const uint32_t number = m_levels.back().nextFrame;
    // With m_only at 5, frames 0 and 5 are read and the end is made at 6; with 0 it is made at 1.
    const bool isOver = m_levels.size() == 1 && m_only && number > 0 && number != m_only;
    return m_source && !isOver ? m_source->Frame(number) : MakeEnd(m_memory, number);
}

void SequenceLoader::GoOn() {
    Level& level = m_levels.back();
    const bool goesToSelected = m_levels.size() == 1 && level.nextFrame == 0 && m_only.value_or(0) > 0;
    level.nextFrame = goesToSelected ? *m_only : level.nextFrame + 1;
}

int SequenceLoader::EndLevel(FrameChunk end) {
    m_ring.PutRingFrame(end, m_levels.size() == 1);
    m_source.reset();
    if (m_levels.size() > 1) {
        // The level below still stands at its including frame, whose next field comes now.
        m_levels.pop_back();
        return 0;
    }
    if (m_ring.IsFullyLoaded()) {
        m_levels.clear();
        return platform::kForever;
    }
    m_levels.front() = {.path = m_levels.front().path};
    // A sequence without frames waits a second, or it would be read over and over without a pause.
    return std::exchange(m_hasFrames, false) ? 0 : kEmptySequenceTime;
}

// Sequences that cannot be played are passed over, and so is everything beyond the last level.
void SequenceLoader::IncludeNextField(FrameChunk includes) {
    Level& level = m_levels.back();
    CLxIncFrame frame;
    frame.AttachToFile(includes, false);
    // Counted on before anything can fail, so a field that is disabled or cannot be opened is not
    // tried again.
    const int index = level.nextField++;
    if (index >= frame.GetFieldCount() || m_levels.size() == kMostLevels) {
        level.nextField = 0;
        GoOn();
        return;
    }
    const std::optional<CLxIncludeFld> field = frame.GetFieldPtr(index);
    if (!field || !field->IncFld()->isEnabled) return;
    std::string path = CLxFiles::GetFullPath(field->GetPtrToString(), level.path);
    std::unique_ptr<FrameSource> source = FrameSource::Open(path, m_sign, m_memory);
    if (!source) return;
    m_ring.PutRingFrame({field->StartOfChunkPtr(), kChunkHeadSize + field->GetSize()});
    m_levels.push_back({.path = std::move(path)});
    m_source = std::move(source);
}
