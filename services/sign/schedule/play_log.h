// Proof of play: every sequence that a sign has played to its end is written to the databases of the run-time log, by
// a thread of its own.
#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <string>
#include <string_view>

#include "libs/runlog/runlog.h"
#include "platform/time/blocking.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"
#include "platform/time/thread.h"
#include "services/sign/schedule/unlogged_plays.h"

namespace signservice {

class PlayLog {
public:
    explicit PlayLog(SignEventLog& events) : m_unlogged(events) {}
    ~PlayLog();

    // Unless it runs; what came earlier is done then. Plays go after `purgeMonths`, or never if that is 0.
    void Start(uint32_t purgeMonths);

    // False when the thread still runs after that time. Otherwise everything has been written, if it can be.
    bool Stop(int milliseconds);

    // Any thread; quick. A sequence has just ended; one pass of it takes `runTime` milliseconds.
    void AddLogEntry(std::string_view sign, std::string_view sequence, uint32_t runTime);

private:
    // One of the databases. It may be locked, damaged or without room for as long as it likes: what was played waits,
    // and the other one goes on.
    struct Log {
        RunLog kind;
        std::deque<LogEntry> waiting = {};  // under the lock
        int64_t due = platform::kNever;     // the moment of the next attempt
        platform::Error error = 0;          // of the last one
        bool isLate = false;                // and it is not just that somebody else has the database for a moment
    };

    void LogThread();
    void WriteDueEntries();
    void Write(Log& log);
    platform::Error WriteLogEntries(Log& log);  // some have to wait after a failure
    void TellWaiting();
    void PurgeRunTimeLog();
    std::string PathOf(RunLog log) const;
    platform::Error Open(platform::Database& database, RunLog log) const;

    UnloggedPlays m_unlogged;
    bool m_isStarted = false;
    uint32_t m_purgeMonths = 0;
    std::string m_folder;
    platform::Lock m_lock;
    std::array<Log, 2> m_logs{{{RunLog::Counts}, {RunLog::Plays}}};
    int m_purgeDay = 0;  // of the month in which the last purge succeeded
    platform::Event m_stop;
    platform::Event m_work{platform::Event::Auto};
    platform::Thread m_thread;
};

}  // namespace signservice
