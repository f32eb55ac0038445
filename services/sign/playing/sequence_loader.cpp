#include "services/sign/playing/sequence_loader.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "common/four_cc.h"
#include "libs/datafile/riff_chunk.h"
#include "platform/files/file.h"
#include "platform/time/clock.h"

namespace signservice {

namespace {

constexpr int kFullRingTime = 50;
constexpr int kRetryTime = 100;
constexpr int kEmptySequenceTime = 1000;
constexpr size_t kAtFirst = 3;   // chunks, so that a sequence begins with a picture; an empty ring has room for them
constexpr size_t kMostLate = 2;  // what is awaited, and what was to play meanwhile
constexpr int64_t kLateTime = 30 * platform::kTicksPerSecond;  // for what came late to be taken, before it is outdated
constexpr uint32_t kPicturesAtOnce = 8;  // of a video, whose pictures take long: others get their turn, too

// 0 for a file that is not there.
int64_t WriteTimeOf(const std::string& path) {
    platform::FileInfo file;
    return platform::IsHeldUp(path) || platform::GetInfo(path, file) ? 0 : file.writeTime;
}

// Nothing where its folder doesn't answer: a share that hangs must not hide what is saved elsewhere.
std::optional<int64_t> WriteTimeInTime(const std::string& path) {
    if (platform::IsOnDiskOfRoot(path)) return WriteTimeOf(path);
    return platform::ReadInTime(path, [path] { return std::optional(WriteTimeOf(path)); });
}

}  // namespace

bool CanPlay(std::string_view path, const SignSize& sign) {
    return platform::ReadInTime(
        path, [path = std::string(path), sign] { return FrameSource::Open(path, sign, {}) != nullptr; });
}

// What the worker reads with, and what came of it.
struct SequenceLoader::Reading : std::enable_shared_from_this<Reading> {
    struct File {
        std::string path;
        int64_t writeTime;
        bool isLeftOut = false;
        bool isForOtherSign = false;
    };
    struct Chunk {
        std::vector<std::byte> bytes;  // in a file they would be read by whoever looks at them
        uint32_t kind;
        bool isOver;  // the whole sequence
        bool isOfVideo;
    };

    enum State { Waits, IsUnderWay, HasBegun, HasFailed };

    Reading(const SignSize& ofSign, uint32_t itsFrameRate, std::string_view itsPath, std::optional<uint32_t> itsOnly)
        : sign(ofSign),
          maxFrameRate(itsFrameRate),
          path(itsPath),
          only(itsOnly),
          memory(MaxChunkBytes(sign)),
          frames([this](std::string_view path) { return Open(path); }, memory) {}

    void Begin();
    bool BeginWithPicture();
    bool HasJustBegun() const { return state == HasBegun && platform::Ticks() - since < kLateTime; }
    void ReadNext();
    std::unique_ptr<FrameSource> Open(std::string_view path);

    const SignSize sign;
    const uint32_t maxFrameRate;
    const std::string path;
    const std::optional<uint32_t> only;
    std::atomic<State> state = Waits;
    int64_t since = 0;                 // a moment of the clock's counter: it has begun
    std::atomic<bool> isLate = false;  // nobody waits for it to begin
    std::vector<std::byte> memory;     // for the longest chunk
    FrameOrder frames;
    uint32_t lastFrame = 0;

    // Since somebody looked at this.
    bool hasFailed = false;
    std::deque<Chunk> chunks;
    std::vector<File> files;
};

void SequenceLoader::Reading::Begin() {
    state = IsUnderWay;
    const bool hasBegun = BeginWithPicture();
    if (isLate) frames.Close();  // until somebody goes on, the file can be saved
    since = platform::Ticks();
    state = hasBegun ? HasBegun : HasFailed;
}

bool SequenceLoader::Reading::BeginWithPicture() {
    const int64_t writeTime = WriteTimeOf(path);
    std::unique_ptr<FrameSource> source = FrameSource::Open(path, sign, memory, maxFrameRate);
    if (!source) return false;
    files.push_back({path, writeTime});
    lastFrame = source->LastFrame();
    frames.Begin(path, std::move(source), only ? FrameRange{*only, *only} : FrameRange());
    while (chunks.size() < kAtFirst && !hasFailed) ReadNext();
    return true;
}

// The sequence itself may take as long as its folder needs. One that it includes is left out instead.
std::unique_ptr<FrameSource> SequenceLoader::Reading::Open(std::string_view path) {
    struct Opened {
        int64_t writeTime = 0;
        std::unique_ptr<FrameSource> source;
        bool isForOtherSign = false;
    };
    const auto open = [self = shared_from_this(), path = std::string(path)] {
        const int64_t writeTime = WriteTimeOf(path);
        auto source = FrameSource::Open(path, self->sign, self->memory, self->maxFrameRate);
        const bool isForOtherSign = !source && FrameSource::IsForOtherSign(path, self->sign);
        return Opened{writeTime, std::move(source), isForOtherSign};
    };
    const bool isIncluded = frames.Depth() > 0 || path != frames.Path();
    Opened opened = isIncluded ? platform::ReadInTime(path, open) : open();
    files.push_back({std::string(path), opened.writeTime, isIncluded && !opened.source, opened.isForOtherSign});
    return std::move(opened.source);
}

void SequenceLoader::Reading::ReadNext() {
    hasFailed = !frames.Open();
    if (hasFailed) return;
    const FrameChunk next = frames.Next();
    const uint32_t kind = next.empty() ? 0 : ChunkWalk(next).Kind();
    const FrameSource* source = frames.Source();
    chunks.push_back({.bytes = {next.begin(), next.end()},
                      .kind = kind,
                      .isOver = kind == FourCC("end ") && frames.IsAtStart(),
                      .isOfVideo = source && source->StaysOpen()});
}

SequenceLoader::SequenceLoader(const SignSize& sign, uint32_t maxFrameRate, FrameRing& ring)
    : m_sign(sign), m_maxFrameRate(maxFrameRate), m_ring(ring) {}

bool SequenceLoader::HasFramesOf(std::string_view path) const {
    return m_writeTimes.contains(path) && std::ranges::find(m_leftOut, path, &Unplayed::path) == m_leftOut.end();
}

SequenceLoader::Unplayed SequenceLoader::LookAt(const std::string& path) const {
    constexpr int kPatience = 100;  // milliseconds; a folder that takes longer has not been read either
    const auto look = [path, sign = m_sign] { return FrameSource::IsForOtherSign(path, sign); };
    return {path, platform::ReadInTime(path, look, kPatience)};
}

// What takes longer than a sign waits for it comes nevertheless. To begin anew would take as long again, and hold up
// the other signs that read there.
std::function<bool()> SequenceLoader::HasChanged(const Unplayed& file) const {
    const auto found = std::ranges::find(m_late, file.path, [](const auto& reading) { return reading->path; });
    return [late = found == m_late.end() ? nullptr : *found, file, sign = m_sign] {
        if (late && late->state == Reading::IsUnderWay) return false;
        if (late && late->HasJustBegun()) return true;
        return WriteTimeInTime(file.path) && (FrameSource::Open(file.path, sign, {}) ||
                                              FrameSource::IsForOtherSign(file.path, sign) != file.isForOtherSign);
    };
}

std::function<bool()> SequenceLoader::IsOutdated() {
    m_hasReadOthers = false;
    std::vector<std::function<bool()>> leftOut;
    for (const Unplayed& file : m_leftOut) leftOut.push_back(HasChanged(file));
    return [leftOut = std::move(leftOut), files = m_writeTimes] {
        const auto wasSaved = [](const auto& file) {
            const int64_t now = WriteTimeInTime(file.first).value_or(0);
            return now != 0 && now != file.second;
        };
        return std::ranges::any_of(leftOut, [](const auto& hasChanged) { return hasChanged(); }) ||
               std::ranges::any_of(files, wasSaved);
    };
}

std::shared_ptr<SequenceLoader::Reading> SequenceLoader::TakeLate(std::string_view path, std::optional<uint32_t> only) {
    std::shared_ptr<Reading> taken;
    std::erase_if(m_late, [&](const std::shared_ptr<Reading>& late) {
        if (late->path != path) return false;
        if (late->HasJustBegun() && late->only == only) taken = late;
        return true;
    });
    return taken;
}

bool SequenceLoader::Play(std::string_view path, std::optional<uint32_t> only, const std::function<bool()>& isWanted) {
    std::shared_ptr<Reading> reading = TakeLate(path, only);
    if (!reading) {
        reading = std::make_shared<Reading>(m_sign, m_maxFrameRate, path, only);
        platform::DoInFolder(
            path, [reading] { reading->Begin(); }, platform::kFolderPatience, isWanted);
        if (reading->state != Reading::HasBegun) {
            reading->isLate = true;
            if (m_late.size() == kMostLate) m_late.pop_front();
            m_late.push_back(std::move(reading));
            return false;
        }
    }
    Stop();
    m_reading = reading;
    m_lastFrame = reading->lastFrame;
    NoteFiles();
    return true;
}

void SequenceLoader::Stop() {
    EndReading();
    m_lastFrame = 0;
    m_leftOut.clear();
    m_damaged.reset();
    m_writeTimes.clear();
    m_isFull = m_hasFrames = m_fits = false;
    m_bytes = 0;
}

// Closing a file may take as long as reading it.
void SequenceLoader::EndReading() {
    if (!m_reading) return;
    const std::string path = IsReading() ? std::string() : m_reading->frames.Path();
    m_worker.Do(path, [reading = std::move(m_reading)] {});
    m_worker.LetGo();
}

int SequenceLoader::LoadFrames() {
    if (!m_reading || IsReading()) return platform::kForever;
    NoteFiles();
    while (!m_reading->chunks.empty())
        if (const int wait = PutChunk()) return wait;
    if (std::exchange(m_reading->hasFailed, false)) return kRetryTime;
    if (!HasRoom()) return kFullRingTime;
    m_worker.Do(m_reading->frames.Path(), [reading = m_reading] { reading->ReadNext(); });
    return platform::kForever;
}

// Once the ring was full, a good part of it has to play, so that a file is opened for many frames at once. Less than
// half of it: that much room there is wherever the empty ring begins.
bool SequenceLoader::HasRoom() {
    const size_t longest = MaxChunkBytes(m_sign);
    m_isFull = !m_ring.HasRingRoom(m_isFull ? std::max(longest, m_ring.Size() * 3 / 8) : longest);
    const FrameSource* source = m_reading->frames.Source();
    if (m_isFull && source && !source->StaysOpen())
        m_worker.Do(m_reading->frames.Path(), [reading = m_reading] { reading->frames.Close(); });
    return !m_isFull;
}

// A file that was saved between two readings counts as it was at the first one: what was read then is outdated.
void SequenceLoader::NoteFiles() {
    if (!m_damaged) m_damaged = m_reading->frames.Damaged();
    for (const Reading::File& file : std::exchange(m_reading->files, {})) {
        m_hasReadOthers |= m_writeTimes.try_emplace(file.path, file.writeTime).second;
        if (!file.isLeftOut || std::ranges::find(m_leftOut, file.path, &Unplayed::path) != m_leftOut.end()) continue;
        m_leftOut.push_back({file.path, file.isForOtherSign});
        m_hasReadOthers = true;
    }
}

// Gives how long to wait before the next one.
int SequenceLoader::PutChunk() {
    const Reading::Chunk chunk = std::move(m_reading->chunks.front());
    m_reading->chunks.pop_front();
    if (chunk.bytes.empty()) return 0;
    m_ring.PutRingFrame(chunk.bytes, chunk.isOver);
    m_bytes += chunk.bytes.size();
    if (chunk.isOver) return EndPass();
    m_hasFrames |= chunk.kind != FourCC("sos ") && chunk.kind != FourCC("incf") && chunk.kind != FourCC("end ");
    return chunk.isOfVideo && ++m_videoPictures % kPicturesAtOnce == 0 ? kFullRingTime : 0;
}

int SequenceLoader::EndPass() {
    const bool hadFrames = std::exchange(m_hasFrames, false);
    m_fits = std::exchange(m_bytes, 0) < m_ring.Size();
    if (!m_ring.IsFullyLoaded()) return hadFrames ? 0 : kEmptySequenceTime;
    EndReading();
    return platform::kForever;
}

}  // namespace signservice
