// Keeps the ring of a sign filled with the frames of what plays, a sequence or a video, in the order of FrameOrder.
//
// What fits into the ring is read once. Else it is read again and again, just far enough ahead, and a sequence is open
// only while it is read, so that it can be saved.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "libs/playback/frame_order.h"
#include "services/sign/playing/frame_ring.h"

namespace signservice {

// As FrameSource::Open, and null where the folder does not answer in time.
std::unique_ptr<FrameSource> OpenInTime(std::string_view path, const SignSize& sign, std::span<std::byte> memory,
                                        uint32_t maxFrameRate = 0);

class SequenceLoader {
public:
    SequenceLoader(const SignSize& sign, uint32_t maxFrameRate, FrameRing& ring, std::span<std::byte> memory);

    // Begins with the ring as it is. `only` is the frame that was selected, for it to stay alone. False, and nothing
    // changes, when the sign cannot play it, or its folder does not answer in time.
    bool Play(std::string_view path, std::optional<uint32_t> only);
    void Stop();

    // Loads one more frame. Gives the time in milliseconds until it can go on, kForever when there is nothing to do.
    int LoadFrames();

    uint32_t LastFrame() const { return m_lastFrame; }  // of the sequence itself; 0 while nothing plays
    bool IsLost() const { return m_isLost; }            // the sequence has gone from its place

    // Some sequences that are included could not be read so far.
    bool HasLeftOut() const { return !m_leftOut.empty(); }
    // The ring has all frames, so that none is read again.
    bool HasReadAll() const { return !m_frames.IsPlaying() && !m_writeTimes.empty(); }

    // Questions for a FileInquiry. Whether the sequence would look different if it began anew: one that was left out
    // can be read now, or a file was saved since.
    std::function<bool()> IsOutdated();
    std::function<bool()> CanRead(const std::string& path) const;
    bool HasReadOthers() const { return m_hasReadOthers; }  // files than the last IsOutdated knows

private:
    std::unique_ptr<FrameSource> Open(std::string_view path);
    bool HasRoom();
    bool OpenNext();
    int EndPass();

    const SignSize m_sign;
    const uint32_t m_maxFrameRate;
    FrameRing& m_ring;
    const std::span<std::byte> m_memory;  // for the longest chunk
    std::vector<std::string> m_leftOut;
    std::map<std::string, int64_t, std::less<>> m_writeTimes;  // of the files read, before that
    FrameOrder m_frames;
    uint32_t m_lastFrame = 0;
    uint32_t m_videoPictures = 0;
    bool m_hasReadOthers = false;
    bool m_isFull = false;
    bool m_isLost = false;
    bool m_hasFrames = false;  // since the start of the sequence
};

}  // namespace signservice
