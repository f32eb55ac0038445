#include "services/sign/schedule/play_log.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <deque>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "libs/datafile/registry.h"
#include "libs/runlog/runlog.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/time/blocking.h"
#include "platform/time/event.h"
#include "platform/time/guarded.h"
#include "platform/time/lock.h"
#include "services/sign/schedule/unlogged_plays.h"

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
constexpr int64_t kDay = 24 * 3600 * kTicksPerSecond;
constexpr int64_t kLongBreak = 8 * kDay;   // few signs are off for more than a week: the date may be wrong
constexpr int kPatience = 5000;            // milliseconds at the end

}  // namespace

// The thread's own, apart from what the lock guards.
struct PlayLog::State {
    // One of the databases. It may be locked, damaged or without room for as long as it likes: what was played waits,
    // and the other one goes on.
    struct Log {
        RunLog kind;
        int64_t due = platform::kNever;  // the moment of the next attempt
        OwnCounts own = {};

        // Under the lock.
        std::deque<LogEntry> waiting = {};
        Error error = 0;      // of the last attempt
        bool isLate = false;  // and it is not just that somebody else has the database for a moment
    };

    void LogThread();
    void WriteDueEntries();
    void Write(Log& log);
    Error WriteLogEntries(Log& log);  // some have to wait after a failure
    void TellWaiting(bool isGivenUp = false);
    bool WasDateSet();
    void PurgeRunTimeLog();
    std::string PathOf(RunLog log) const { return platform::Join(folder, RunLogFileName(log)); }
    Error Open(platform::Database& database, RunLog log) const;

    uint32_t purgeMonths = 0;
    std::string folder;
    platform::Lock lock;
    std::array<Log, 2> logs{{{RunLog::Counts}, {RunLog::Plays}}};
    int purgeDay = 0;  // of the month in which the last purge succeeded
    int64_t clockBegan = platform::FileTimeNow() - platform::Ticks();
    platform::Event stop;
    platform::Event work{platform::Event::Auto};
    platform::Guarded<std::unique_ptr<UnloggedPlays>> unlogged;  // null once nobody listens
};

void PlayLog::State::LogThread() {
    platform::Event* const events[] = {&stop, &work};
    platform::FileInfo former;
    const bool wasOffForLong = platform::GetInfo(PathOf(RunLog::Plays), former) == 0 &&
                               std::abs(platform::FileTimeNow() - former.writeTime) > kLongBreak;
    int64_t purgeDue = platform::Ticks() + (wasOffForLong ? kDay : kFirstPurge);
    for (;;) {
        const int64_t due = std::min({purgeDue, logs[0].due, logs[1].due});
        if (platform::WaitAnyUntil(events, due) == 0) break;
        WriteDueEntries();
        if (platform::Ticks() < purgeDue) continue;
        const bool isDoubtful = WasDateSet();  // there is a day to put it right
        if (!isDoubtful) PurgeRunTimeLog();
        purgeDue = platform::Ticks() + (isDoubtful ? kDay : kPurgeCheck);
    }
    for (Log& log : logs) Write(log);
    TellWaiting();
}

void PlayLog::State::WriteDueEntries() {
    for (Log& log : logs) {
        const int64_t now = platform::Ticks();
        if (now >= log.due) {
            Write(log);
            TellWaiting();
        } else if (log.due == platform::kNever) {
            Guard guard(lock);
            if (!log.waiting.empty()) log.due = now + kGathering;
        }
    }
}

void PlayLog::State::Write(Log& log) {
    const Error error = WriteLogEntries(log);
    log.due = error ? platform::Ticks() + kBeforeRetry : platform::kNever;
    Guard guard(lock);
    const Error former = std::exchange(log.error, error);
    log.isLate = error && (former || error != platform::kErrorSharingViolation);
}

Error PlayLog::State::WriteLogEntries(Log& log) {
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
        if (!error) error = ::WriteLogEntries(database, log.kind, entries, log.own);
        if (error) return error;
        left -= entries.size();
        Guard guard(lock);
        log.waiting.erase(log.waiting.begin(), log.waiting.begin() + entries.size());
    }
    return 0;
}

// Of each sign those for the database that lacks more.
void PlayLog::State::TellWaiting(bool isGivenUp) {
    std::map<std::string, WaitingPlays> waiting;
    {
        Guard guard(lock);
        for (const Log& log : logs) {
            if (!log.isLate && !isGivenUp) continue;
            std::map<std::string, uint32_t> plays;
            for (const LogEntry& entry : log.waiting) ++plays[entry.sign];
            const std::string why =
                PathOf(log.kind) + ": " + platform::ErrorText(log.error ? log.error : platform::kErrorTimeout);
            for (const auto& [sign, count] : plays)
                if (count > waiting[sign].count) waiting[sign] = {count, std::string(platform::Trim(why))};
        }
    }
    if (const auto people = unlogged.Hold(); *people) (*people)->SetWaiting(waiting);
}

// By a person, or a time server, since the last call.
bool PlayLog::State::WasDateSet() {
    const int64_t began = platform::FileTimeNow() - platform::Ticks();
    return std::abs(began - std::exchange(clockBegan, began)) > kDay;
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
    return OpenRunTimeLog(database, log, PathOf(log));
}

// --- PlayLog

PlayLog::PlayLog(SignEventLog& events) : m_state(std::make_shared<State>()) {
    *m_state->unlogged.Hold() = std::make_unique<UnloggedPlays>(events);
}
PlayLog::~PlayLog() {
    Stop(kPatience);
    LetGo();
}

void PlayLog::Start(uint32_t purgeMonths) {
    if (m_thread.IsBusy()) return;
    m_state->purgeMonths = purgeMonths;
    m_state->folder = "C:\\ORVID";
    CLxRegistry::GetDataPath(m_state->folder);
    (*m_state->unlogged.Hold())->Start();
    m_state->stop.Reset();
    m_thread.Do(platform::Join(m_state->folder, {}), [state = m_state] { state->LogThread(); });
}

bool PlayLog::Stop(int milliseconds) {
    m_state->stop.Set();
    return m_thread.Await(milliseconds);
}

void PlayLog::LetGo() {
    m_state->TellWaiting(true);
    m_state->unlogged.Hold()->reset();
    m_thread.LetGo();
}

void PlayLog::AddLogEntry(std::string_view sign, std::string_view sequence, uint32_t runTime) {
    const LogEntry entry = {std::string(sign), std::string(sequence), runTime, platform::LocalTimeNow()};
    bool isLost = false;
    {
        Guard guard(m_state->lock);
        for (State::Log& log : m_state->logs) {
            if (log.waiting.size() < kMostWaiting)
                log.waiting.push_back(entry);
            else
                isLost = true;
        }
    }
    m_state->work.Set();
    if (!isLost) return;
    if (const auto people = m_state->unlogged.Hold(); *people) (*people)->AddLost(entry.sign, 1);
}

}  // namespace signservice
