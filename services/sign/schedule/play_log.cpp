#include "services/sign/schedule/play_log.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "libs/datafile/registry.h"
#include "platform/base/text.h"
#include "platform/files/path.h"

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

}  // namespace

PlayLog::~PlayLog() {
    Stop(platform::kForever);
}

void PlayLog::Start(uint32_t purgeMonths) {
    if (std::exchange(m_isStarted, true)) return;
    m_purgeMonths = purgeMonths;
    m_folder = "C:\\ORVID";
    CLxRegistry::GetDataPath(m_folder);
    m_unlogged.Start();
    m_stop.Reset();
    m_thread = platform::Thread("Log", [this] { LogThread(); });
}

bool PlayLog::Stop(int milliseconds) {
    m_stop.Set();
    if (!m_thread.Join(milliseconds)) return false;
    if (!std::exchange(m_isStarted, false)) return true;
    for (Log& log : m_logs) Write(log);
    TellWaiting();
    return true;
}

void PlayLog::AddLogEntry(std::string_view sign, std::string_view sequence, uint32_t runTime) {
    const LogEntry entry = {std::string(sign), std::string(sequence), runTime, platform::LocalTimeNow()};
    bool isLost = false;
    {
        Guard guard(m_lock);
        for (Log& log : m_logs) {
            if (log.waiting.size() < kMostWaiting)
                log.waiting.push_back(entry);
            else
                isLost = true;
        }
    }
    if (isLost) m_unlogged.AddLost(entry.sign, 1);
    m_work.Set();
}

void PlayLog::LogThread() {
    platform::Event* const events[] = {&m_stop, &m_work};
    int64_t purgeDue = platform::Ticks() + kFirstPurge;
    for (;;) {
        const int64_t due = std::min({purgeDue, m_logs[0].due, m_logs[1].due});
        if (platform::WaitAnyUntil(events, due) == 0) return;
        WriteDueEntries();
        if (platform::Ticks() < purgeDue) continue;
        PurgeRunTimeLog();
        purgeDue = platform::Ticks() + kPurgeCheck;
    }
}

void PlayLog::WriteDueEntries() {
    for (Log& log : m_logs) {
        const int64_t now = platform::Ticks();
        if (now >= log.due) {
            Write(log);
            TellWaiting();
        } else if (log.due == platform::kNever) {
            Guard guard(m_lock);
            if (!log.waiting.empty()) log.due = now + kGathering;
        }
    }
}

void PlayLog::Write(Log& log) {
    const Error former = std::exchange(log.error, WriteLogEntries(log));
    log.isLate = log.error && (former || log.error != platform::kErrorSharingViolation);
    log.due = log.error ? platform::Ticks() + kBeforeRetry : platform::kNever;
}

Error PlayLog::WriteLogEntries(Log& log) {
    size_t left;  // what comes meanwhile has its own turn
    {
        Guard guard(m_lock);
        left = log.waiting.size();
    }
    platform::Database database;
    while (left > 0) {
        std::vector<LogEntry> entries;
        {
            Guard guard(m_lock);
            entries.assign(log.waiting.begin(), log.waiting.begin() + std::min(left, kMostTogether));
        }
        Error error = database.IsOpen() ? 0 : Open(database, log.kind);
        if (!error) error = ::WriteLogEntries(database, log.kind, entries);
        if (error) return error;
        left -= entries.size();
        Guard guard(m_lock);
        log.waiting.erase(log.waiting.begin(), log.waiting.begin() + entries.size());
    }
    return 0;
}

// Of each sign those for the database that lacks more.
void PlayLog::TellWaiting() {
    std::map<std::string, WaitingPlays> waiting;
    {
        Guard guard(m_lock);
        for (const Log& log : m_logs) {
            if (!log.isLate) continue;
            std::map<std::string, uint32_t> plays;
            for (const LogEntry& entry : log.waiting) ++plays[entry.sign];
            const std::string why = PathOf(log.kind) + ": " + platform::ErrorText(log.error);
            for (const auto& [sign, count] : plays)
                if (count > waiting[sign].count) waiting[sign] = {count, std::string(platform::Trim(why))};
        }
    }
    m_unlogged.SetWaiting(waiting);
}

void PlayLog::PurgeRunTimeLog() {
    const std::tm today = platform::LocalTimeNow();
    if (m_purgeMonths == 0 || today.tm_mday == m_purgeDay) return;
    m_purgeDay = today.tm_mday;
    for (const Log& log : m_logs) {
        platform::Database database;
        Error error = Open(database, log.kind);
        if (!error) error = ::PurgeRunTimeLog(database, log.kind, today, m_purgeMonths);
        if (error) m_purgeDay = 0;  // try again
    }
}

std::string PlayLog::PathOf(RunLog log) const {
    return platform::Join(m_folder, RunLogFileName(log));
}

Error PlayLog::Open(platform::Database& database, RunLog log) const {
    database.SetBusyLimit(kBusyLimit);
    return OpenRunTimeLog(database, log, PathOf(log));
}

}  // namespace signservice
