#include "services/sign/playing/sequence_loader.h"

#include <algorithm>
#include <utility>

#include "common/four_cc.h"
#include "libs/datafile/riff_chunk.h"
#include "platform/files/file.h"
#include "platform/time/clock.h"
#include "services/sign/slow_folders.h"

namespace signservice {

namespace {

constexpr int kFullRingTime = 50;
constexpr int kRetryTime = 100;
constexpr int kEmptySequenceTime = 1000;
constexpr uint32_t kPicturesAtOnce = 8;  // of a video, whose pictures take long: others get their turn, too

// 0 for a file that is not there.
int64_t WriteTimeOf(const std::string& path) {
    platform::FileInfo file;
    return platform::GetInfo(path, file) ? 0 : file.writeTime;
}

int64_t WriteTimeInTime(std::string_view path) {
    return ReadInTime(path, [path = std::string(path)] { return WriteTimeOf(path); });
}

}  // namespace

std::unique_ptr<FrameSource> OpenInTime(std::string_view path, const SignSize& sign, std::span<std::byte> memory,
                                        uint32_t maxFrameRate) {
    return ReadInTime(path,
                      [=, path = std::string(path)] { return FrameSource::Open(path, sign, memory, maxFrameRate); });
}

SequenceLoader::SequenceLoader(const SignSize& sign, uint32_t maxFrameRate, FrameRing& ring,
                               std::span<std::byte> memory)
    : m_sign(sign),
      m_maxFrameRate(maxFrameRate),
      m_ring(ring),
      m_memory(memory),
      m_frames([this](std::string_view path) { return Open(path); }, memory) {}

std::unique_ptr<FrameSource> SequenceLoader::Open(std::string_view path) {
    const int64_t writeTime = WriteTimeInTime(path);
    const auto [file, isNew] = m_writeTimes.try_emplace(std::string(path), writeTime);
    m_hasReadOthers |= isNew || std::exchange(file->second, writeTime) != writeTime;
    auto source = OpenInTime(path, m_sign, m_memory, m_maxFrameRate);
    const bool isIncluded = m_frames.Depth() > 0 || path != m_frames.Path();
    if (!source && isIncluded && std::ranges::find(m_leftOut, path) == m_leftOut.end()) {
        m_leftOut.emplace_back(path);
        m_hasReadOthers = true;
    }
    return source;
}

std::function<bool()> SequenceLoader::CanRead(const std::string& path) const {
    return [path, sign = m_sign] { return FrameSource::Open(path, sign, {}) != nullptr; };
}

std::function<bool()> SequenceLoader::IsOutdated() {
    m_hasReadOthers = false;
    std::vector<std::function<bool()>> leftOut;
    for (const std::string& path : m_leftOut) leftOut.push_back(CanRead(path));
    return [leftOut = std::move(leftOut), files = m_writeTimes] {
        const auto wasSaved = [](const auto& file) {
            const int64_t now = WriteTimeOf(file.first);
            return now != 0 && now != file.second;
        };
        return std::ranges::any_of(leftOut, [](const auto& canRead) { return canRead(); }) ||
               std::ranges::any_of(files, wasSaved);
    };
}

bool SequenceLoader::Play(std::string_view path, std::optional<uint32_t> only) {
    const int64_t writeTime = WriteTimeInTime(path);
    std::unique_ptr<FrameSource> source = OpenInTime(path, m_sign, m_memory, m_maxFrameRate);
    if (!source) return false;
    Stop();
    m_writeTimes.emplace(path, writeTime);
    m_lastFrame = source->LastFrame();
    m_frames.Begin(path, std::move(source), only ? FrameRange{*only, *only} : FrameRange());
    return true;
}

void SequenceLoader::Stop() {
    m_frames.End();
    m_lastFrame = 0;
    m_leftOut.clear();
    m_writeTimes.clear();
    m_isFull = m_isLost = m_hasFrames = false;
}

int SequenceLoader::LoadFrames() {
    if (!m_frames.IsPlaying()) return platform::kForever;
    if (!HasRoom()) return kFullRingTime;
    if (!OpenNext()) return m_isLost ? platform::kForever : kRetryTime;

    const FrameChunk chunk = m_frames.Next();
    if (chunk.empty()) return 0;
    const uint32_t kind = ChunkWalk(chunk).Kind();
    const bool isOver = kind == FourCC("end ") && m_frames.IsAtStart();
    m_ring.PutRingFrame(chunk, isOver);
    if (isOver) return EndPass();
    m_hasFrames |= kind != FourCC("sos ") && kind != FourCC("incf") && kind != FourCC("end ");
    const bool isVideo = m_frames.Source() && m_frames.Source()->StaysOpen();
    return isVideo && ++m_videoPictures % kPicturesAtOnce == 0 ? kFullRingTime : 0;
}

// Once the ring was full, a good part of it has to play, so that a file is opened for many frames at once. Less than
// half of it: that much room there is wherever the empty ring begins.
bool SequenceLoader::HasRoom() {
    m_isFull = !m_ring.HasRingRoom(m_isFull ? std::max(m_memory.size(), m_ring.Size() * 3 / 8) : m_memory.size());
    if (m_isFull && m_frames.Source() && !m_frames.Source()->StaysOpen()) m_frames.Close();
    return !m_isFull;
}

bool SequenceLoader::OpenNext() {
    if (m_frames.Open()) return true;
    const platform::Error error = ReadInTime(m_frames.Path(), [path = m_frames.Path()] {
        return platform::File().Open(path, platform::Access::Read, platform::Share::ReadWrite);
    });
    m_isLost = error && error != platform::kErrorSharingViolation && !IsVideo(m_frames.Path());
    if (m_isLost) m_frames.End();
    return false;
}

int SequenceLoader::EndPass() {
    const bool hadFrames = std::exchange(m_hasFrames, false);
    if (!m_ring.IsFullyLoaded()) return hadFrames ? 0 : kEmptySequenceTime;
    m_frames.End();
    return platform::kForever;
}

}  // namespace signservice
