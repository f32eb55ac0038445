// Keeps the ring of a sign filled with the frames of what plays: a sequence, the ones that it includes, or a video.
//
//     start of A, frames …, "incf" naming B, start of B, frames …, end of B, frames …, end of A, start of A …
//
// What fits into the ring is read once. Else it is read again and again, just far enough ahead, and a sequence is open
// only while it is read, so that it can be saved.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "services/sign/frame_ring.h"
#include "services/sign/frame_source.h"
#include "services/sign/sign_config.h"

class SequenceLoader {
public:
    SequenceLoader(const SignConfig& sign, FrameRing& ring, std::span<std::byte> memory);

    // Begins with the ring as it is. `only` is the frame that was selected, for it to stay alone.
    void Play(std::string_view path, std::unique_ptr<FrameSource> source, std::optional<uint32_t> only);
    void Stop();

    // Loads one more frame. Gives the time in milliseconds until it can go on, kForever when there is nothing to do.
    int LoadFrames();

    uint32_t LastFrame() const { return m_lastFrame; }  // of the sequence itself; 0 while nothing plays
    bool IsLost() const { return m_isLost; }            // the sequence has gone from its place

private:
    static constexpr size_t kMostLevels = 8;

    struct Level {
        std::string path;
        uint32_t nextFrame = 0;
        int nextField = 0;  // of that frame, if it includes others
    };

    bool HasRoom();
    bool OpenSource();
    FrameChunk NextFrame();
    int EndLevel(FrameChunk end);
    void IncludeNextField(FrameChunk includes);
    void GoOn();

    const SignConfig& m_sign;
    FrameRing& m_ring;
    std::span<std::byte> m_memory;

    std::vector<Level> m_levels;            // each is included by the one before
    std::unique_ptr<FrameSource> m_source;  // of the last one
    std::optional<uint32_t> m_only;
    uint32_t m_lastFrame = 0;
    bool m_isFull = false;
    bool m_isLost = false;
    bool m_hasFrames = false;  // since the start of the sequence
};
