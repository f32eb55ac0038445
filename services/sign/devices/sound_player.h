// Plays the sounds of sequences, each at the moment at which its frame is shown. All signs share one player.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

namespace signservice {

class SignEventLog;

class CSoundPlayer {
public:
    CSoundPlayer();
    ~CSoundPlayer();

    void Start(SignEventLog& log);
    void StopThread();

    // `time` is a moment of the clock's counter, 0 is at once; `tag` is the sign's number. Quick. False, and nothing
    // happens, when too many wait already.
    //
    // Mode 0 stops what that sign plays, and what it asked for before; 2 leaves a sound that plays alone. A sound that
    // cannot be played is a fault of the sign with that name.
    bool PlayFile(std::string_view file, int64_t time, uint16_t mode, uint32_t tag, std::string_view sign = {});
    bool Stop(int64_t time, uint32_t tag);

    // Samples that stand in the sequence itself, played one after another; see sound_player.cpp for the record.
    bool PlayData(std::string_view record, int64_t time, uint32_t tag);

private:
    struct State;
    std::unique_ptr<State> m_state;
};

}  // namespace signservice
