/*
 * Turns a source of work into packed frames on several threads and puts them into a sequence in
 * the order of the source. Each thread asks for work under one lock, does it in a loose frame
 * without any lock, and hands in the result under a second lock, where results wait until those
 * before them are kept. Kept frames lie in the file's working copy and become part of the sequence
 * only with Insert or Replace. The copies at the end are one such source, which reads its frames
 * while it is asked.
 */
#include "libs/datafile/frame_batch.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <numeric>
#include <optional>
#include <thread>
#include <utility>

#include "common/bulb_layout.h"
#include "libs/datafile/graphic_frame.h"
#include "platform/base/text.h"
#include "platform/time/event.h"
#include "platform/time/thread.h"

namespace {

// Threads that help those who have called Make, in the whole process.
std::atomic<unsigned> helpers = 0;

std::vector<std::byte> CopyOf(const CLxRiffChunk& chunk, int sizeMode, int compression) {
    // Packed pictures are never longer than raw ones, but damaged ones may be.
    std::vector<std::byte> copy(std::max(chunk.BytesRequired(sizeMode, 0), chunk.BytesRequired(sizeMode, 1)));
    // CopyEx gives the end of what it wrote, or null. Null becomes an empty vector, which
    // Run::Keep later treats as an error.
    const std::byte* end = chunk.CopyEx(copy, sizeMode, compression);
    copy.resize(end ? static_cast<size_t>(end - copy.data()) : 0);
    return copy;
}

// 0 for a frame without a picture.
size_t PictureSizeOf(const CLxFrame& frame) {
    const auto* graphic = dynamic_cast<const CLxGphFrame*>(&frame);
    return graphic ? graphic->GetBulbObj()->CalcSize() : 0;
}

}  // namespace

// --- One frame

CLxFrame* LooseFrame::Begin(uint32_t kind) {
    const std::unique_ptr<CLxRiffChunk> empty = m_file.CreateChunk(kind);
    return empty ? Take(CopyOf(*empty, 1, 1)) : nullptr;
}

CLxFrame* LooseFrame::Open(const CLxFrame& source) {
    return Take(CopyOf(source, 1, 1), PictureSizeOf(source));
}

CLxFrame* LooseFrame::Take(std::vector<std::byte> chunk, size_t pictureSize) {
    // A size of 0, for frames without a picture, skips the comparison.
    if (pictureSize && pictureSize != m_file.m_pictureSettings.pictureSize) return nullptr;
    // The frame views these bytes, so they must be in the member before it is attached and must
    // not move while it exists.
    m_chunk = std::move(chunk);
    const ChunkWalk walk(m_chunk);
    m_frame = walk.AtChunk() ? m_file.CreateChunk(walk.Kind()) : nullptr;
    auto* frame = dynamic_cast<CLxFrame*>(m_frame.get());
    if (frame && frame->AttachToFile(m_chunk)) return frame;
    m_frame.reset();
    return nullptr;
}

std::vector<std::byte> LooseFrame::Packed(bool staysOpen, int level) const {
    if (!m_frame) return {};
    // Frames that are still edited are packed without loss at most, as repeated changes would
    // otherwise wear down the picture.
    if (staysOpen && IsPacked(m_file.m_pictureSettings.color)) level = std::min<int>(level, LX_COMPRESS_LOSSLESS);
    // The level is passed as a negative number; level 0 becomes 1, the value with which Open asks
    // for raw pictures.
    return CopyOf(*m_frame, staysOpen ? 1 : -1, level ? -level : 1);
}

// --- Many

// The threads at work on one batch.
class FrameBatch::Run {
public:
    Run(FrameBatch& batch, const Source& next, const Progress& goesOn)
        : m_batch(batch),
          m_next(next),
          m_goesOn(goesOn),
          m_level(batch.m_file.PackingLevel()),
          m_room(batch.m_purpose == Adding ? CLxSequenceFile::kMaxFrames - batch.m_file.FrameCount() : INT32_MAX) {}

    // Runs in the caller's thread and in each helper until Ask has nothing more. The work itself
    // is done outside both locks, which is what lets frames be made side by side.
    void TakePart() {
        while (const std::optional<Asked> asked = Ask()) {
            LooseFrame frame(m_batch.m_file);
            asked->work(frame);
            // Initializers in braces are evaluated from left to right, so the failure is tested
            // before it is moved away.
            Made made{frame.m_failure.empty() ? frame.Packed(m_batch.m_purpose == Changing, m_level)
                                              : std::vector<std::byte>(),
                      std::move(frame.m_failure)};
            Finish(asked->index, std::move(made));
        }
    }

private:
    struct Asked {
        int index;
        Work work;
    };
    struct Made {
        std::vector<std::byte> chunk;
        std::string failure;
    };

    // The library may answer 0 when it does not know the number.
    static unsigned Processors() { return std::max(1u, std::thread::hardware_concurrency()); }

    // The next frame to make. Nothing when there is none, or it makes no sense any more.
    std::optional<Asked> Ask() {
        // Held while waiting and while the source runs, so that the source has one caller at a
        // time and the index follows its order. m_lock may be taken inside this lock, but not the
        // other way round.
        std::lock_guard turn(m_asking);
        while (!MayAsk()) m_hasKept.Wait();
        if (m_hasEnded || m_isLast) return {};
        Work work = m_next();
        // The source is asked once more when the room is used up, so the limit is reported only if
        // there really is another frame. With room for 10, indices 0 to 9 are made and an eleventh
        // work becomes the failure at index 10.
        m_isLast = !work || m_asked == m_room;
        if (!work) return {};
        const int index = m_asked++;
        if (m_isLast) {
            Finish(index, {{}, "Cannot add a frame because the frame limit has been reached."});
            return {};
        }
        CallForHelp();
        return Asked{index, std::move(work)};
    }

    // Only so many are in memory, however long the first of them takes.
    bool MayAsk() {
        std::lock_guard guard(m_lock);
        // Reset before the test and under the lock of Finish: a frame that is finished after the
        // test sets the event again, and the wait ends.
        m_hasKept.Reset();
        // Counts frames handed out but not yet kept. With 8 processors, the sixteenth may still be
        // asked for, the seventeenth has to wait.
        return m_hasEnded || m_asked - m_batch.Count() < static_cast<int>(2 * Processors());
    }

    // Whoever gets work sees whether one more could have some.
    void CallForHelp() {
        // Takes a place first and gives it back if there was none, so two threads cannot both get
        // the last one. With 4 processors there are at most 3 helpers, as callers are not counted.
        if (++helpers >= Processors()) {
            --helpers;
            return;
        }
        m_helpers.emplace_back("Frames", [this] {
            TakePart();
            --helpers;
        });
    }

    // They go into the file in their order.
    void Finish(int index, Made made) {
        std::lock_guard guard(m_lock);
        m_made.emplace(index, std::move(made));
        // Count() is the index that the file needs next. If 2 is finished before 1, it waits in
        // the map; when 1 arrives, both are kept in this loop. A failure leaves the count as it
        // is, so m_hasEnded has to stop the loop.
        for (auto next = m_made.find(m_batch.Count()); next != m_made.end() && !m_hasEnded;
             next = m_made.find(m_batch.Count())) {
            const Made frame = std::move(next->second);
            m_made.erase(next);
            Keep(frame);
        }
        // Also set when nothing was kept, because the batch may have ended and a waiting thread
        // must notice that.
        m_hasKept.Set();
    }

    void Keep(const Made& frame) {
        if (!frame.failure.empty()) return End(frame.failure);
        if (frame.chunk.empty()) return End("Error inserting frame.");
        const bool isAdded = m_batch.m_purpose == Adding;
        const std::span<std::byte> kept = m_batch.m_file.Keep(
            frame.chunk, isAdded ? CLxSequenceFile::DiskFull::Refuse : CLxSequenceFile::DiskFull::TakeMemory);
        if (kept.empty()) return End("Error inserting frame.\n" + m_batch.m_file.GetPtrToErrorString());
        m_batch.m_frames.push_back(kept);
        // Called with m_lock held, so reports come one by one with rising counts, but a slow one
        // holds up all who finish. The frame already counts: false at 30 leaves 30.
        if (!m_goesOn || m_goesOn(m_batch.Count())) return;
        m_batch.m_isCancelled = true;
        End(platform::Format("Cancelled.  %d frames were added.", m_batch.Count()));
    }

    void End(std::string reason) {
        m_batch.m_reason = std::move(reason);
        m_hasEnded = true;
    }

    FrameBatch& m_batch;
    const Source& m_next;
    const Progress& m_goesOn;
    const int m_level;
    const int m_room;  // for so many frames

    std::mutex m_asking;  // for the source, its state and who helps
    int m_asked = 0;
    bool m_isLast = false;

    std::mutex m_lock;  // for what is made
    std::map<int, Made> m_made;
    platform::Event m_hasKept;
    std::atomic<bool> m_hasEnded = false;

    std::vector<platform::Thread> m_helpers;  // gone before all that they use
};

void FrameBatch::Make(const Source& next, const Progress& goesOn) {
    // The calling thread works too, so the batch gets done even if no helper is free.
    Run(*this, next, goesOn).TakePart();
}

std::string FrameBatch::Reason(int total) const {
    // A cancelled batch already names its count, and for a single frame the count would say
    // nothing new.
    if (m_reason.empty() || m_isCancelled || total == 1) return m_reason;
    return std::string(platform::Trim(m_reason)) + platform::Format("\n%d of %d frames were added.", Count(), total);
}

int FrameBatch::Insert(int number) {
    return m_file.InsertKept(std::exchange(m_frames, {}), number);
}

void FrameBatch::Replace(std::span<const int> numbers) {
    // The numbers belong to the frames by position, so there must be at least as many of them as
    // frames.
    for (size_t i = 0; i < m_frames.size(); ++i) m_file.ReplaceKept(numbers[i], m_frames[i]);
    m_frames.clear();
}

// --- Copies

// The frames are read here, one at a time: a file may have only one reader.
class FrameCopies {
public:
    FrameCopies(CLxSequenceFile& source, const std::vector<int>& numbers, std::function<void(CLxFrame&)> change)
        : m_source(&source), m_change(std::move(change)) {
        // Numbers without a frame are passed over and do not end the batch.
        for (const int number : numbers)
            if (const CLxFrame* frame = source.Frame(number)) m_frames.push_back({frame, number});
    }

    FrameBatch::Work operator()() {
        if (m_next == m_frames.size()) return {};
        const auto [frame, number] = m_frames[m_next++];
        const auto* graphic = dynamic_cast<const CLxGphFrame*>(frame);
        const bool isUnpacked = graphic && graphic->BuildsOnOthers();
        // Must come before CopyOf below, which then expands the picture on top of the one before
        // it. Other frames are copied with compression 0 and stay packed.
        if (isUnpacked) m_source->UnpackBefore(number);
        return [chunk = CopyOf(*frame, -1, isUnpacked), pictureSize = PictureSizeOf(*frame),
                change = m_change](LooseFrame& loose) {
            // Null when the picture size differs. The loose frame then stays empty, and the batch
            // ends with an error at this place.
            CLxFrame* copy = loose.Take(chunk, pictureSize);
            if (copy && change) change(*copy);
        };
    }

private:
    struct Place {
        const CLxFrame* frame;  // which keeps its place in memory when others come before it
        int number;
    };

    CLxSequenceFile* m_source;
    std::vector<Place> m_frames;
    std::function<void(CLxFrame&)> m_change;
    size_t m_next = 0;
};

FrameBatch::Source CopiesOf(CLxSequenceFile& source, std::function<void(CLxFrame& copy)> change) {
    // Frame numbers start at 1.
    std::vector<int> all(static_cast<size_t>(source.FrameCount()));
    std::iota(all.begin(), all.end(), 1);
    return CopiesOf(source, all, std::move(change));
}

FrameBatch::Source CopiesOf(CLxSequenceFile& source, const std::vector<int>& numbers,
                            std::function<void(CLxFrame& copy)> change) {
    return FrameCopies(source, numbers, std::move(change));
}
