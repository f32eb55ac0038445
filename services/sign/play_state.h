// What a sign is asked to play, what plays, and what waits. Whoever asks only notes it here and wakes the loader; the
// loader brings it, and wakes the frame generator.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "common/frame_records.h"
#include "common/sign_types.h"
#include "libs/schedulefile/schedule.h"
#include "platform/time/event.h"
#include "platform/time/guarded.h"

namespace signservice {

// Requests are numbered like the play modes.
inline constexpr uint32_t kNoRequest = LX_PLAY_NONE;

// Plays as a sequence of this name, which no file has.
inline constexpr std::string_view kHandedOverPicture = "ShowFrame";

// Pictures and pixels come with calls of their own.
constexpr bool IsModeOfFiles(uint32_t mode) {
    return mode != LX_PLAY_FRAME && mode != LX_PLAY_CAL;
}

// Programs of long standing ask with 0, and with numbers that no mode has, for a sequence that simply plays.
constexpr uint32_t PlayMode(uint32_t mode) {
    return mode > LX_PLAY_NONE && mode <= LX_PLAY_CAL ? mode : uint32_t{LX_PLAY_CONTINUOUS};
}

struct PlayRequest {
    uint32_t code = kNoRequest;
    std::string file{};
    uint32_t value = 0;              // first frame or times to play, as the code has it
    uint32_t steps = 0;              // from there, picture by picture, in single steps
    bool isDefaultSequence = false;  // it plays only until there is something else
    bool isEnd = false;              // nobody asks, but what was on the sign is over
    bool isLost = false;             // before its time: its file cannot be read any more
    bool follows = false;            // when what plays has had its time; else at once

    bool IsForSequence() const { return code >= LX_PLAY_CONTINUOUS && code <= LX_PLAY_NUM_TIMES; }
    bool IsHandedOver() const { return !IsModeOfFiles(code) || file == kHandedOverPicture; }
    // Selected frames count from 1; frame 0 is a dark sign.
    bool IsBlank() const { return code == LX_PLAY_BLANK || (code == LX_PLAY_SEL_FRAME && value == 0); }
};

// Waits until what plays has ended.
struct PlayQueueEntry {
    enum Kind : uint32_t { Sequence = 1, EnableWindow = 2, MoveWindow = 3 };

    Kind kind = Sequence;
    std::string file{};
    uint32_t mode = 0;
    uint32_t count = 0;
    int32_t window = 0;  // from 1
    int32_t enable = 0;
    int32_t row = 0;
    int32_t column = 0;
};

inline constexpr int32_t kSignWindows = 16;

// A place on a sign where another sign's picture is seen. Rows and columns count from 0 and may lie outside.
struct CSignWindow {
    std::string sign;  // empty when there is no such window
    int32_t row = 0;
    int32_t column = 0;
    bool isEnabled = false;
};

// Where the sign stands in its sequence: the frame that was sent last, up to a third of a second ahead of the lamps.
struct FrameOnShow {
    std::string sequence;     // the innermost one, if sequences are included
    uint32_t frameCount = 0;  // of that
    uint32_t frameNumber = 0;
    uint32_t chunkKind = 0;  // FourCC: "grp ", "txt " or "dat "
    uint32_t state = 0;      // how its picture was made: 1 on its way in, 2 held, 3 on its way out
    tag_LX_GRP_HDR header{};
    uint32_t passes = 0;  // through the sequence so far
};

// Wakes the threads of the sign.
struct PlayEvents {
    platform::Event isPrepared;   // the card has all it needs, if there is one, and the loader may begin
    platform::Event loaderWake;   // there is a request
    platform::Event newSequence;  // the loader took one, for the frame generator
    platform::Event ringFilled;   // the empty ring has a frame
};

// What people have chosen last, as it goes on after a power failure.
struct ChosenPlay {
    PlayRequest play = {};   // without code when there is none
    bool restsDark = false;  // once that is over
    int64_t since = 0;       // by the clock, UTC; 0 when a schedule has nothing to end
};

// Another schedule took over from this one.
struct Handover {
    std::string from;  // its path
    int64_t at = 0;    // by the clock, UTC
};

// Where a counter of changes begins: whoever reads it sees by it, too, that the service was started again.
uint32_t FirstCount();

// The schedule that the sign runs, and what has come of it.
struct ScheduleState {
    Schedule running;                    // without events when none runs
    std::deque<Handover> past;           // that led to it, the latest last; first the one that somebody ran, and when
    std::string awaited;                 // path of one that could not be read at the start
    std::string missing;                 // path of one that was to take over and can't be read
    std::string playlist;                // that the schedule had the sign play last
    std::vector<std::string> sequences;  // in it: none, and nothing for people to read of, when nothing was due
    std::optional<uint64_t> turn;        // the askCount while what is due has to be shown at once
    bool isLeftToIt = false;             // then it is shown even if it was before: the sign has nothing else to show
    int64_t lookedAt = 0;                // of ClockMinutes: what was due in between may have been missed

    ChosenPlay ended;     // by it. It comes back where the clock turns out to have been wrong
    int64_t endedAt = 0;  // by the clock, UTC

    uint32_t changeCount = FirstCount();  // grows with everything that happens to the events or by them

    bool IsDarkWith(std::string_view sequence) const {
        return sequences.empty() && !sequence.empty() && sequence == playlist;
    }
    bool IsLeftTo(uint64_t askCount) const { return isLeftToIt && turn == askCount; }
};

struct SLoaderState {
    explicit SLoaderState(PlayEvents& wakes) : events(wakes) {}
    PlayEvents& events;

    void Ask(PlayRequest next);         // in place of what was asked for before
    void AskAfterEnd(bool isLost);      // what plays is over: the next thing comes, unless anything else is asked for
    void AskBeneath(PlayRequest next);  // a picture that a program has handed over stays
    void Uncover(std::string_view by);  // it goes, if this program has done so
    bool HasRequest() const { return request.code != kNoRequest || taken.code != kNoRequest; }
    PlayRequest Playing() const;  // once the loader has done what it was asked for
    bool IsToBeReplaced() const;  // by another sequence or the dark that somebody has asked for
    bool IsFree() const;          // for what waits in the queue
    bool IsLeftDark() const { return schedule.IsDarkWith(current.file); }
    void ClearQueue();
    std::string NextQueued() const;                   // the first sequence that waits; empty when there is none
    void TakeQueued(size_t count);                    // that many have had their turn
    void ChangeWindow(const PlayQueueEntry& change);  // now; the window exists

    PlayRequest request;                  // not taken yet; a later one replaces it
    PlayRequest taken;                    // the loader is about to begin with it; what plays is still as it was before
    PlayRequest covered;                  // what goes on when the picture goes that a program has handed over
    std::string coveredBy;                // that program
    uint64_t askCount = 0;                // so far: who needs time to find out what comes gives way to newer requests
    std::vector<std::byte> suppliedData;  // of a request to show a frame

    PlayRequest defaultSequence{.isDefaultSequence = true};  // what plays after a stop; without code when there is none
    bool restsDark = false;  // the sign was darkened last: it plays that by itself only where no schedule runs

    std::deque<PlayQueueEntry> queue;
    ScheduleState schedule;

    PlayRequest current{.code = LX_PLAY_BLANK};  // what plays; its steps are those that have not been made yet
    bool isAtOnce = false;                       // it is not when what played before has had its time
    uint32_t lastFrame = 0;                      // of the sequence; 0 while it is not known
    FrameOnShow shown;

    std::array<CSignWindow, kSignWindows> windows;

    uint32_t newSequenceCount = FirstCount();  // grows with each change that a status display has to read anew
    void CountNewSequence() { ++newSequenceCount; }
};

// The sign's lock is the one that gives out this state.
class PlayState : public PlayEvents, public platform::Guarded<SLoaderState> {
public:
    PlayState() : Guarded(static_cast<PlayEvents&>(*this)) {}
};

}  // namespace signservice
