// Keeps the ring of a sign filled with the frames of what plays, a sequence or a video, in the order of FrameOrder.
//
// What fits into the ring is read once. Else it is read again and again, just far enough ahead, and a sequence is open
// only while it is read, so that it can be saved. A thread beside reads, so that a sign that waits for another computer
// can still do something else.
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/playback/frame_order.h"
#include "platform/files/slow_folders.h"
#include "services/sign/playing/frame_ring.h"

namespace signservice {

// Whether a sign can play the file; false, too, where the folder does not answer in time.
bool CanPlay(std::string_view path, const SignSize& sign);

class SequenceLoader {
public:
    SequenceLoader(const SignSize& sign, uint32_t maxFrameRate, FrameRing& ring);
    ~SequenceLoader() { Stop(); }

    // Begins with the ring as it is. `only` is the frame that was selected, for it to stay alone. False, and nothing
    // changes, when the sign cannot play it, or its folder does not answer in time, or as long as it `isWanted`.
    bool Play(std::string_view path, std::optional<uint32_t> only, const std::function<bool()>& isWanted = {});
    void Stop();

    // Takes over the frame that was read and has the next one read. Gives the time in milliseconds until it can go on,
    // kForever when there is nothing to do but to wait for HasRead.
    int LoadFrames();
    platform::Event& HasRead() { return m_worker.Done(); }
    bool IsReading() const { return m_worker.IsBusy(); }

    uint32_t LastFrame() const { return m_lastFrame; }  // of the sequence itself; 0 while nothing plays
    bool HasFramesOf(std::string_view path) const;      // the sequence itself, or one that it includes

    // One that this sign does not play as it is now.
    struct Unplayed {
        std::string path;
        bool isForOtherSign;  // else it cannot be read

        bool operator==(const Unplayed&) const = default;
    };
    Unplayed LookAt(const std::string& path) const;
    // Sequences that are included and could not be played so far.
    const std::vector<Unplayed>& LeftOut() const { return m_leftOut; }
    const std::optional<FrameOrder::DamagedFile>& Damaged() const { return m_damaged; }  // the first one
    // The ring has room for all frames, so that none is read again unless others were before them.
    bool Fits() const { return m_fits; }

    // Questions for a FileInquiry. Whether the sequence would look different if it began anew: one that was left out
    // can be read now, or a file was saved since.
    std::function<bool()> IsOutdated();
    std::function<bool()> HasChanged(const Unplayed& file) const;
    bool HasReadOthers() const { return m_hasReadOthers; }  // files than the last IsOutdated knows

private:
    struct Reading;

    std::shared_ptr<Reading> TakeLate(std::string_view path, std::optional<uint32_t> only);
    bool HasRoom();
    int PutChunk();
    void NoteFiles();
    int EndPass();
    void EndReading();

    const SignSize m_sign;
    const uint32_t m_maxFrameRate;
    FrameRing& m_ring;
    std::shared_ptr<Reading> m_reading;           // the worker's own while it is busy
    std::deque<std::shared_ptr<Reading>> m_late;  // that were to play, but have not begun in time
    platform::FileWorker m_worker;
    std::vector<Unplayed> m_leftOut;
    std::map<std::string, int64_t, std::less<>> m_writeTimes;  // of the files read, before that
    std::optional<FrameOrder::DamagedFile> m_damaged;
    uint32_t m_lastFrame = 0;
    uint32_t m_videoPictures = 0;
    bool m_hasReadOthers = false;
    bool m_isFull = false;
    size_t m_bytes = 0;        // since the start of the sequence
    bool m_hasFrames = false;  // as well
    bool m_fits = false;
};

}  // namespace signservice
