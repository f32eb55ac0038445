/*
 * Runs a PlayLog against real database files and checks which plays reach them, which are told of
 * as missing, and what a purge takes away. Most tests drive the clock, so a Sleep takes the log's
 * thread past its gathering, retry and purge times. The run time of a play serves as its mark:
 * Written reads a database back as a map from run time to number of plays. Obstacles such as
 * damaged files, a full disk, a wrong date or a killed process are set up around that.
 */
#include "services/sign/schedule/play_log.h"

#include <atomic>
#include <csignal>
#include <map>
#include <optional>

#include <gmock/gmock.h>
#include <sys/mman.h>
#include <sys/resource.h>

#include "libs/datafile/registry.h"
#include "libs/runlog/runlog.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock_watch.h"
#include "services/sign/events.h"

namespace signservice {

namespace {

using platform::Database;
using platform::DbOpen;
using platform::OtherProcess;
using platform::RecordSet;

// How often each run time is in a database of the log. Plays of a test differ in it.
std::map<int64_t, int64_t> Written(RunLog log) {
    // The two databases differ in form: one has rows with a count, the other a row for each play.
    // Adding them up by run time makes both comparable.
    std::map<int64_t, int64_t> plays;
    Database database;
    EXPECT_EQ(database.Open(platform::Join("C:\\Data", RunLogFileName(log)), DbOpen::Read), 0u) << database.Message();
    RecordSet events(database);
    EXPECT_EQ(events.Open(log == RunLog::Counts ? "Event" : "tblEvent"), 0u);
    for (; !events.AtEnd(); events.MoveNext())
        plays[events.GetNumber("Duration")] += log == RunLog::Counts ? events.GetNumber("Count") : 1;
    return plays;
}

// Must exist before a log is started, because Start asks for the data folder once and keeps it.
struct ComputerWithLog : platform::TestRoot {
    ComputerWithLog() {
        EXPECT_TRUE(CLxRegistry::SetFileLocations("C:\\Data", "C:\\Data"));
        EXPECT_EQ(platform::MakeFolder("C:\\Data"), 0u);
    }
};

// Whatever happens to one database, nothing is lost, and the other one has its plays within the second.
TEST(PlayLog, WaitsForDatabasesThatCannotBeWritten) {
    Database holder;
    const struct {
        const char* what;
        std::function<void(const std::string&)> begin, end;
    } obstacles[] = {
        {"held by another program",
         [&](auto& path) { holder.Open(path, DbOpen::Create), holder.Open(path, DbOpen::Exclusive); },
         [&](auto&) { holder.Close(); }},
        {"damaged", [](auto& path) { platform::WriteWhole(path, std::string(5000, 'x')); },
         [](auto& path) { platform::Delete(path); }},
        {"a folder", [](auto& path) { platform::MakeFolder(path); }, [](auto& path) { platform::RemoveFolder(path); }},
        {"read-only", [](auto& path) { platform::WriteWhole(path, ""), platform::SetReadOnly(path, true); },
         [](auto& path) { platform::SetReadOnly(path, false); }},
    };
    for (const auto& obstacle : obstacles) {
        for (RunLog held : {RunLog::Counts, RunLog::Plays}) {
            SCOPED_TRACE(obstacle.what);
            const RunLog other = held == RunLog::Counts ? RunLog::Plays : RunLog::Counts;
            const std::string path = platform::Join("C:\\Data", RunLogFileName(held));
            ComputerWithLog computer;
            platform::DrivenClock clock;
            SignEventLog events;
            PlayLog log(events);
            obstacle.begin(path);
            // Comes before Start, so it has to wait in the queue until there is a thread.
            log.AddLogEntry("Main", "C:\\A.SQX", 1);
            log.Start(0);
            for (int i = 2; i <= 10; ++i) {
                log.AddLogEntry("Main", "C:\\A.SQX", i);
                // Longer than the 300 milliseconds of gathering, so the other database has each
                // play before the next one comes.
                platform::Sleep(1000);
            }
            EXPECT_EQ(Written(other).size(), 10u);
            obstacle.end(path);
            // A failed write is tried again after 10 seconds, so 11 are enough wherever the last
            // attempt fell.
            platform::Sleep(11'000);
            EXPECT_EQ(Written(held).size(), 10u);
            // There is no Sleep after this one: it gets into the databases through the last
            // writing that the thread does when it is stopped.
            log.AddLogEntry("Main", "C:\\A.SQX", 11);
            EXPECT_TRUE(log.Stop(1000));
            for (RunLog kind : {held, other}) {
                const auto plays = Written(kind);
                EXPECT_EQ(plays.size(), 11u);
                // A play leaves the queue only after its transaction has succeeded. A count of 2
                // would mean that a failed attempt had left something behind.
                for (const auto& [runTime, count] : plays) EXPECT_EQ(count, 1) << runTime;
            }
        }
    }
}

TEST(PlayLog, TellsOfPlaysThatAreMissingInIt) {
    ComputerWithLog computer;
    platform::DrivenClock clock;
    platform::SettingsKey::Create(platform::Hive::Machine, CLxRegistry::BuildRegistryKey("Signs", "Main"));
    SignEventLog events;
    const std::string path = platform::Join("C:\\Data", RunLogFileName(RunLog::Counts));
    const std::string damaged(5000, 'x');
    ASSERT_EQ(platform::WriteWhole(path, damaged), 0u);
    {
        PlayLog log(events);
        log.Start(0);
        for (int i = 0; i < 3; ++i) log.AddLogEntry("Main", "C:\\A.SQX", i);
        // Damage is told of after the first failure. A database that is merely in use would have
        // to fail twice, which takes more than 10 seconds.
        platform::Sleep(1000);
        EXPECT_EQ(events.FaultsOf("Main"),
                  "Plays that are not in the run-time log yet: 3. " + path + ": The data is damaged.");
        ASSERT_EQ(platform::Delete(path), 0u);
        platform::Sleep(11'000);
        EXPECT_EQ(events.FaultsOf("Main"), "");
        ASSERT_EQ(platform::WriteWhole(path, damaged), 0u);
        // The log is destroyed at once. Its last attempt meets the damaged file, so this one play
        // is given up and has to be known to the next log.
        log.AddLogEntry("Main", "C:\\A.SQX", 1);
    }
    // A standby gets the settings of the signs.
    const std::string settings = *CLxRegistry::ExportConfiguration(platform::Hive::Machine);
    {
        // Another computer with the same settings: the missing play is not its own, so it must not
        // tell of it.
        const platform::TestRoot standby;
        ASSERT_EQ(CLxRegistry::ImportConfiguration(settings), 0u);
        SignEventLog its;
        PlayLog log(its);
        log.Start(0);
        EXPECT_EQ(its.FaultsOf("Main"), "");
    }
    for (const char* lost : {"Plays that are missing in the run-time log for good: 1.", ""}) {
        SignEventLog next;
        PlayLog log(next);
        log.Start(0);
        EXPECT_THAT(next.FaultsOf("Main"), testing::StartsWith(lost));
    }
}

// Files cannot grow beyond their first page, so neither can databases be changed.
class FullDisk {
public:
    // Without SIG_IGN the first write beyond the limit would end the process by SIGXFSZ instead of
    // failing. The limit holds for all files that this process writes, not just the databases.
    FullDisk() : m_formerHandler(std::signal(SIGXFSZ, SIG_IGN)) {
        EXPECT_EQ(getrlimit(RLIMIT_FSIZE, &m_former), 0);
        // Only the soft limit is lowered. A hard limit could not be raised again without
        // privileges.
        const rlimit small = {4096, m_former.rlim_max};
        EXPECT_EQ(setrlimit(RLIMIT_FSIZE, &small), 0);
    }
    ~FullDisk() {
        // The limit goes first: as long as it holds, the signal must stay ignored.
        EXPECT_EQ(setrlimit(RLIMIT_FSIZE, &m_former), 0);
        std::signal(SIGXFSZ, m_formerHandler);
    }

private:
    rlimit m_former;
    void (*m_formerHandler)(int);
};

TEST(PlayLog, TellsOfPlaysThatAFullDiskCost) {
    ComputerWithLog computer;
    platform::DrivenClock clock;
    platform::SettingsKey::Create(platform::Hive::Machine, CLxRegistry::BuildRegistryKey("Signs", "Main"));
    {
        SignEventLog events;
        PlayLog log(events);
        log.Start(0);
        log.AddLogEntry("Main", "C:\\A.SQX", 0);
        // Both databases are made and get their first play while there is still room.
        platform::Sleep(1000);
        const FullDisk disk;
        for (int i = 0; i < 3; ++i) {
            log.AddLogEntry("Main", "C:\\A.SQX", 1);
            // Each play sees at least one failed attempt before the next one comes, and attempts
            // must not add to the number of missing plays.
            platform::Sleep(20'000);
        }
        // Both databases lack the same three plays. That makes 3 and not 6, as the larger number
        // for a sign is told and not the sum.
        EXPECT_THAT(events.FaultsOf("Main"), testing::StartsWith("Plays that are not in the run-time log yet: 3."));
        EXPECT_TRUE(log.Stop(1000));
        // Gives the plays up while the disk is still full. The limit ends before the log is
        // destroyed, as it was declared later.
        log.LetGo();
    }
    SignEventLog next;
    PlayLog log(next);
    log.Start(0);
    EXPECT_THAT(next.FaultsOf("Main"), testing::StartsWith("Plays that are missing in the run-time log for good: 3."));
}

TEST(PlayLog, WaitsForRoomOnTheDisk) {
    ComputerWithLog computer;
    platform::DrivenClock clock;
    SignEventLog events;
    PlayLog log(events);
    log.Start(0);
    log.AddLogEntry("Main", "C:\\A.SQX", 0);
    platform::Sleep(1000);

    {
        const FullDisk disk;
        for (int i = 1; i < 5; ++i) {
            log.AddLogEntry("Main", "C:\\A.SQX", i);
            platform::Sleep(20'000);
        }
    }
    // The disk has room again, but no time has passed since, so the next attempt is still to come.
    for (RunLog kind : {RunLog::Counts, RunLog::Plays}) EXPECT_EQ(Written(kind).size(), 1u);
    platform::Sleep(11'000);
    for (RunLog kind : {RunLog::Counts, RunLog::Plays}) {
        const std::map<int64_t, int64_t> once = {{0, 1}, {1, 1}, {2, 1}, {3, 1}, {4, 1}};
        EXPECT_EQ(Written(kind), once);
    }
}

// Each copy has its own rows, so that none counts in those that others know from it.
TEST(PlayLog, GoesOnInItsOwnRowsUntilTheLogIsReplaced) {
    ComputerWithLog computer;
    platform::DrivenClock clock;
    SignEventLog events;
    PlayLog log(events);
    log.Start(0);
    const std::string path = platform::Join("C:\\Data", RunLogFileName(RunLog::Counts));
    // Counts the rows themselves, which the sums of Written cannot show.
    const auto rows = [&] {
        Database database;
        EXPECT_EQ(database.Open(path, DbOpen::Read), 0u);
        RecordSet counts(database);
        EXPECT_EQ(counts.Open("Event"), 0u);
        return counts.Count();
    };
    const auto play = [&] {
        log.AddLogEntry("Main", "C:\\A.SQX", 1);
        platform::Sleep(1000);
    };
    play();
    ASSERT_EQ(platform::Copy(path, "C:\\Copy.mdb"), 0u);
    play();
    EXPECT_EQ(rows(), 1u);
    ASSERT_EQ(platform::Delete(path), 0u);
    ASSERT_EQ(platform::Copy("C:\\Copy.mdb", path), 0u);
    for (int i = 0; i < 3; ++i) play();
    // The copy came with a row that counts 1. The three later plays have a row of their own that
    // counts 3, which makes the 4 below; the second play went with the deleted file.
    EXPECT_EQ(rows(), 2u);
    EXPECT_EQ(Written(RunLog::Counts), (std::map<int64_t, int64_t>{{1, 4}}));
}

TEST(PlayLog, IsPurgedOnceADay) {
    ComputerWithLog computer;
    platform::DrivenClock clock;
    SignEventLog events;
    PlayLog log(events);
    log.Start(1);
    for (int day : {0, 20, 40}) {
        log.AddLogEntry("Main", "C:\\A.SQX", day);
        // The product is an int: 20 days are 1,728,000,000 milliseconds, but 25 would overflow. At
        // the end the plays are 60, 40 and 20 days old, and only the last is younger than a month.
        platform::Sleep(20 * 24 * 3600 * 1000);
    }
    for (RunLog kind : {RunLog::Counts, RunLog::Plays}) EXPECT_EQ(Written(kind), (std::map<int64_t, int64_t>{{40, 1}}));
}

TEST(PlayLog, IsNotPurgedByAWrongDateThatIsPutRight) {
    ComputerWithLog computer;
    platform::DrivenClock clock;
    SignEventLog events;
    std::optional<PlayLog> log(events);
    log->Start(1);
    log->AddLogEntry("Main", "C:\\A.SQX", 1);
    const auto setDate = [](int days) {
        // Moves the date but not the ticks, and by the difference of the two the log knows that
        // somebody has set it.
        platform::SetDrivenClock(platform::FileTimeNow() + days * 24 * 3600 * platform::kTicksPerSecond);
    };
    for (int days : {100, -100, 100}) {
        setDate(days);
        // Less than the day by which a doubtful date puts off the purge. The checks fall at about
        // 1 minute, 24 hours and 48 hours, and each finds the date changed since the one before.
        platform::Sleep(20 * 3600 * 1000);
        EXPECT_EQ(Written(RunLog::Plays).size(), 1u) << days;
    }
    log.reset();
    // A new log begins with the wrong date and cannot see it change. It has only the age of this
    // file, which is then 100 days and so more than the 8 that it accepts.
    ASSERT_EQ(platform::SetWriteTime("C:\\Data\\LXRTLEvt.mdb", platform::FileTimeNow()), 0u);
    setDate(100);
    log.emplace(events).Start(1);
    platform::Sleep(20 * 3600 * 1000);
    EXPECT_EQ(Written(RunLog::Plays).size(), 1u) << "after a start";
    // Makes 48 hours since the start. The purge was put off by one day only, and nobody has set
    // the date meanwhile, so it is done.
    platform::Sleep(28 * 3600 * 1000);
    EXPECT_EQ(Written(RunLog::Plays).size(), 0u);
}

TEST(PlayLog, ACrashCostsOnlyTheLastMoment) {
    constexpr int kPlays = 300;
    struct Played {
        std::atomic<int> count;
        std::array<int64_t, kPlays> times;
    };
    ComputerWithLog computer;
    // Shared and mapped before the other process begins, so that what it notes can still be read
    // here after it was killed. The memory starts as zeros, and so does the count.
    auto played =
        static_cast<Played*>(mmap(nullptr, sizeof(Played), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    ASSERT_NE(played, MAP_FAILED);
    OtherProcess service([&]() -> int {
        SignEventLog events;
        PlayLog log(events);
        log.Start(0);
        OtherProcess::LetGoOn();
        for (int i = 0; i < kPlays; ++i) {
            log.AddLogEntry("Main", "C:\\A.SQX", i);
            // The time is stored before the count, so every play below the count has its time,
            // whenever the process is killed.
            played->times[i] = platform::Ticks();
            played->count = i + 1;
            platform::Sleep(10);
        }
        OtherProcess::Rest();
    });
    // The 300 plays take at least 3 seconds, so the process is killed in the midst of them.
    platform::Sleep(2500);
    service.Kill();
    // They take less than a second. Another one is for a disk that other tests keep busy.
    const int64_t lastSafe = platform::Ticks() - 2 * platform::kTicksPerSecond;

    int safe = 0;
    while (safe < played->count && played->times[safe] < lastSafe) ++safe;
    // With no safe play the checks below would hold for empty databases too.
    EXPECT_GT(safe, 0);
    for (RunLog kind : {RunLog::Counts, RunLog::Plays}) {
        const auto plays = Written(kind);
        EXPECT_GE(plays.size(), static_cast<size_t>(safe));
        int expected = 0;
        for (const auto& [runTime, count] : plays) {
            // The map is sorted, so the run times must be 0, 1, 2 and so on: only the end may be
            // missing, with no gap before it.
            EXPECT_EQ(runTime, expected++);
            EXPECT_EQ(count, 1) << runTime;
        }
    }
    munmap(played, sizeof(Played));
}

}  // namespace

}  // namespace signservice
