// What a sign shows next: takes the playing sequence out of the ring, chunk by chunk, does what each kind of frame asks
// for, and makes the pictures of those that have any.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "libs/playback/frame_show.h"
#include "services/sign/playing/live_data.h"

namespace signservice {

class CSign;
class PictureQueue;

struct Composed {
    enum Kind {
        Picture,  // it stays for the time
        Stays,    // the last picture stays that much longer
        Missing,  // the loader has not brought anything
        Wait,     // nothing to show was among the last chunks; there may be more after the time
        Nothing,  // the whole sequence has nothing to show; it may be read again after the time
        Over,     // the sequence has played as often as it should
    };

    Kind kind;
    int64_t time = 0;
};

// Used by the frame generator's thread, never while it holds the sign's state.
class FrameComposer {
public:
    FrameComposer(CSign& sign, PictureQueue& queue);

    void Begin();  // another sequence, from its start

    // These give whether the picture on show may go at once.
    bool Select();                 // another frame, maybe of another sequence
    bool Step(uint32_t pictures);  // so many pictures on, whatever files they lie in

    Composed Next(std::span<const std::byte> shown, std::span<std::byte> out);

    bool ShowsLiveData() const;  // its next picture must not be made long before it is due

    // Pictures are made ahead of time, so a play is logged once its last one has had its time.
    int64_t LogPlays();    // those that have ended; gives the moment at which the next one does
    void TakeBackPlays();  // the others: something else is on the sign before their end

private:
    struct Level {
        std::string path;
        uint32_t frameCount = 0;
        uint32_t runTime = 0;       // milliseconds
        uint64_t firstPicture = 0;  // as the queue counts them
        bool hasPlayed = false;     // anything since its start
    };

    Composed BuildNextFrame(std::span<const std::byte> shown, std::span<std::byte> out);
    bool TakeChunk();
    bool IsPassedOver(uint32_t frame);
    void BeginFrame(uint32_t kind);
    Composed Step(std::span<const std::byte> shown, std::span<std::byte> out);

    void BeginSequence();
    std::optional<Composed> EndSequence();  // nothing when it goes on
    bool IsForPublic() const;
    void IncludeSequence();
    void RunCommands();
    int64_t PlaySound();
    int64_t SendData();

    CSign& m_sign;
    PictureQueue& m_queue;

    // As they stood when the chunk was taken.
    std::vector<std::byte> m_chunk;
    uint32_t m_mode = 0;
    uint32_t m_plays = 0;  // as often as it should play

    std::array<Level, 8> m_levels;  // the sequence, the one that it includes, and so on
    size_t m_level = 0;
    bool m_isOver = false;
    bool m_takesTime = false;     // there is more in it than commands
    bool m_isRepetition = false;  // it stays, as a selected frame does or commands: what it does besides is done once

    // Of single steps: the frame of the sequence itself with which they begin, 0 when it has been reached; the pictures
    // still to pass over; the one that was reached, counted from the start; the last frame of the sequence itself.
    uint32_t m_firstFrame = 0;
    uint32_t m_steps = 0;
    uint32_t m_picture = 0;
    uint32_t m_topFrame = 0;
    bool m_hasPicture = false;  // on the sign, which the next step leaves

    struct Play {
        int64_t end;
        uint64_t pictures;  // that had been sent by then
        Level level;
    };
    std::deque<Play> m_ending;  // to be logged

    SignLiveData m_liveData;
    FrameShow m_show;
    uint32_t m_fieldsDrawn = 0;
};

}  // namespace signservice
