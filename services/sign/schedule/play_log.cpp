#include "services/sign/schedule/play_log.h"

#include <algorithm>
#include <array>
#include <deque>
#include <string>
#include <vector>

#include "libs/datafile/registry.h"
#include "libs/runlog/runlog.h"
#include "platform/files/path.h"
#include "platform/time/blocking.h"
#include "platform/time/event.h"
#include "platform/time/lock.h"

namespace signservice {

using platform::Error;
using platform::Guard;
using platform::kTicksPerMillisecond;
using platform::kTicksPerSecond;

namespace {

// Plays of this time are written together; after a crash they are lost.
constexpr int64_t kGathering = 300 * kTicksPerMillisecond;
constexpr int64_t kBeforeRetry = 10 * kTicksPerSecond;
constexpr int kBusyLimit = 300;           // milliseconds for which one log waits while others write it
constexpr size_t kMostTogether = 5000;    // entries of a transaction
constexpr size_t kMostWaiting = 100'000;  // for a database; later ones are lost
constexpr int64_t kFirstPurge = 60 * kTicksPerSecond;
constexpr int64_t kPurgeCheck = 3600 * kTicksPerSecond;
constexpr int kPatience = 5000;  // milliseconds at the end

}  // namespace

// The thread's own, apart from what the lock guards.
struct PlayLog::State {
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
    Error Open(platform::Database& database, RunLog log) const;

    uint32_t purgeMonths = 0;
    std::string folder;
    platform::Lock lock;
    std::array<Log, 2> logs{{{RunLog::Counts}, {RunLog::Plays}}};
    int purgeDay = 0;  // of the month in which the last purge succeeded
    platform::Event stop;
    platform::Event work{platform::Event::Auto};
};

void PlayLog::State::LogThread() {
    platform::Event* const events[] = {&stop, &work};
    int64_t purgeDue = platform::Ticks() + kFirstPurge;
    for (;;) {
        const int64_t due = std::min({purgeDue, logs[0].due, logs[1].due});
        if (platform::WaitAnyUntil(events, due) == 0) break;
        WriteDueEntries();
        if (platform::Ticks() < purgeDue) continue;
        PurgeRunTimeLog();
        purgeDue = platform::Ticks() + kPurgeCheck;
    }
    for (Log& log : logs) WriteLogEntries(log);
}

void PlayLog::State::WriteDueEntries() {
    for (Log& log : logs) {
        const int64_t now = platform::Ticks();
        if (now >= log.due) {
            log.due = WriteLogEntries(log) ? platform::kNever : platform::Ticks() + kBeforeRetry;
        } else if (log.due == platform::kNever) {
            Guard guard(lock);
            if (!log.waiting.empty()) log.due = now + kGathering;
        }
    }
}

bool PlayLog::State::WriteLogEntries(Log& log) {
    size_t left;  // what comes meanwhile has its own turn
    {
        Guard guard(lock);
        left = log.waiting.size();
    }
    platform::Database database;
    while (left > 0) {
        std::vector<LogEntry> entries;
        {
            Guard guard(lock);
            entries.assign(log.waiting.begin(), log.waiting.begin() + std::min(left, kMostTogether));
        }
        Error error = database.IsOpen() ? 0 : Open(database, log.kind);
        if (!error) error = ::WriteLogEntries(database, log.kind, entries);
        if (error) return false;
        left -= entries.size();
        Guard guard(lock);
        log.waiting.erase(log.waiting.begin(), log.waiting.begin() + entries.size());
    }
    return true;
}

void PlayLog::State::PurgeRunTimeLog() {
    const std::tm today = platform::LocalTimeNow();
    if (purgeMonths == 0 || today.tm_mday == purgeDay) return;
    purgeDay = today.tm_mday;
    for (const Log& log : logs) {
        platform::Database database;
        Error error = Open(database, log.kind);
        if (!error) error = ::PurgeRunTimeLog(database, log.kind, today, purgeMonths);
        if (error) purgeDay = 0;  // try again
    }
}

Error PlayLog::State::Open(platform::Database& database, RunLog log) const {
    database.SetBusyLimit(kBusyLimit);
    return OpenRunTimeLog(database, log, platform::Join(folder, RunLogFileName(log)));
}

// --- PlayLog

PlayLog::PlayLog() : m_state(std::make_shared<State>()) {}
PlayLog::~PlayLog() {
    Stop(kPatience);
}

void PlayLog::Start(uint32_t purgeMonths) {
    if (m_thread.IsBusy()) return;
    m_state->purgeMonths = purgeMonths;
    m_state->folder = "C:\\ORVID";
    CLxRegistry::GetDataPath(m_state->folder);
    m_state->stop.Reset();
    m_thread.Do(platform::Join(m_state->folder, {}), [state = m_state] { state->LogThread(); });
}

bool PlayLog::Stop(int milliseconds) {
    m_state->stop.Set();
    return m_thread.Await(milliseconds);
}

void PlayLog::AddLogEntry(std::string_view sign, std::string_view sequence, uint32_t runTime) {
    const LogEntry entry = {std::string(sign), std::string(sequence), runTime, platform::LocalTimeNow()};
    {
        Guard guard(m_state->lock);
        for (State::Log& log : m_state->logs)
            if (log.waiting.size() < kMostWaiting) log.waiting.push_back(entry);
    }
    m_state->work.Set();
}

}  // namespace signservice
