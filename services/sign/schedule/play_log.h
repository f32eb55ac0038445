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

namespace signservice {

class PlayLog {
public:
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
    };

    void LogThread();
    void WriteDueEntries();
    bool WriteLogEntries(Log& log);  // false when some have to wait
    void PurgeRunTimeLog();
    platform::Error Open(platform::Database& database, RunLog log) const;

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
