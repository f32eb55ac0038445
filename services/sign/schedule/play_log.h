// Proof of play: every sequence that a sign has played to its end is written to the databases of the run-time log, by
// a thread of its own.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "platform/files/slow_folders.h"

namespace signservice {

class SignEventLog;

class PlayLog {
public:
    explicit PlayLog(SignEventLog& events);
    ~PlayLog();

    // Unless it runs; what came earlier is done then. Plays go after `purgeMonths`, or never if that is 0.
    void Start(uint32_t purgeMonths);

    // False when the thread still runs after that time. Otherwise everything has been written, if it can be.
    bool Stop(int milliseconds);
    void LetGo();  // of a thread whose disk hangs, and of what it has not written

    // Any thread; quick. A sequence has just ended; one pass of it takes `runTime` milliseconds.
    void AddLogEntry(std::string_view sign, std::string_view sequence, uint32_t runTime);

private:
    struct State;

    const std::shared_ptr<State> m_state;
    platform::FileWorker m_thread;
};

}  // namespace signservice
