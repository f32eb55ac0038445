// Whatever becomes of the logs of several computers, what their signs have shown is billed once, to the right customer.
#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <map>
#include <random>
#include <set>

#include <gtest/gtest.h>

#include "libs/runlog/replicas.h"
#include "libs/runlog/runlog.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"

namespace {

using namespace std::chrono;
using platform::Database;
using platform::Format;
using platform::RecordSet;

// One numbering for all: 0 to 2 are the logs of computers that play, 3 is the office, which gets
// plays only by being made alike with others, and 4 to 7 are mere files, copied but never opened.
constexpr int kComputers = 3, kOffice = kComputers, kLogs = 4, kCopies = 4, kFiles = 5;
constexpr char kPaid[] = "paid";
constexpr sys_days kFirstDay = 2026y / March / 1, kWrongDays[] = {2001y / January / 1, 2040y / June / 1};

std::tm At(sys_days day) {
    const std::time_t noon = system_clock::to_time_t(day + 12h);
    std::tm time{};
    gmtime_r(&noon, &time);
    return time;
}

std::string DayOf(const std::tm& time) {
    return Format("%04d-%02d-%02d", time.tm_year + 1900, time.tm_mon + 1, time.tm_mday);
}

// Computers with signs, an office, and copies of their logs here and there, beside what each should have: the plays as
// such, which nobody counts.
class Trial {
public:
    explicit Trial(unsigned seed) : m_random(seed), m_isPurged(seed % 2) {
        Reopen(0);
        for (int log = 1; log < kLogs; ++log) {
            EXPECT_EQ(MakeReplica(m_databases[0], Path(log)), 0u);
            Reopen(log);
        }
    }

    void Step() {
        const int log = Any(kComputers), other = Any(kLogs), copy = kLogs + Any(kCopies);
        switch (Any(18)) {
            case 0:
                m_today += days(Any(3));
                break;
            case 1:
                m_today += days(Any(40));
                break;
            case 2:
                Note("service %d starts again", log);
                // What WriteLogEntries keeps from one call to the next is gone, while the log
                // stays as it was.
                m_own[log] = {};
                break;
            case 3:
                CopyFile(log, copy);
                break;
            case 4:
                // The copy may be old or come from another computer, so the log can lose plays and
                // gain those of others.
                if (platform::Exists(Path(copy))) CopyFile(copy, log);
                break;
            case 5:
                LoseFile(log, Any(kFiles));
                break;
            case 6:
                Note("log %d forgets what it is", log);
                EXPECT_EQ(m_databases[log].Run("DELETE FROM [s_Replica]"), 0u);
                Reopen(log);
                break;
            case 7:
                m_isPurged ? Purge(log, m_today) : GiveCustomer(other, Any(kFiles));
                break;
            case 8:  // somebody notices it within days
                for (int i = Any(3); i >= 0; --i) {
                    const sys_days day = kWrongDays[Any(2)] + days(i);
                    Play(log, day);
                    // This must delete nothing. On 2040-06-01 the limit is 2040-05-01; the last
                    // play before it, say of 2026-03-01, moved on by a year, is still earlier than
                    // the next one, of 2040-06-01, so HasOldPlays finds a gap. In 2001 there is no
                    // older play at all.
                    Purge(log, day);
                    if (Any(2) && log != other) MakeAlike(log, other, day);
                }
                break;
            case 9:
            case 10:
                if (log != other) MakeAlike(log, other, m_today);
                break;
            default:
                // The numbers 11 to 17 come here, 7 of 18, which makes playing the commonest step.
                Play(log, m_today);
        }
    }

    void Finish() {
        for (int log = 0; log < kComputers; ++log) Play(log, m_today);
        // In the first round log 0 meets the office before logs 1 and 2 have brought their plays
        // there. Only the second round takes these back to log 0, and those of log 2 to log 1.
        for (int round = 0; round < 2; ++round)
            for (int log = 0; log < kComputers; ++log) EXPECT_TRUE(MakeAlike(log, kOffice, m_today));
    }

    // What is old enough to have been purged somewhere may be missing.
    bool IsRight() {
        for (int log = 0; log < kLogs; ++log) {
            const Bill is = ReadBill(log);
            Bill should;
            for (const int play : m_plays[log]) ++should[m_all[play]];
            for (const int file : m_paid[log]) should[{kPaid, File(file)}] = 1;
            if (IsSame(is, should)) continue;
            ADD_FAILURE() << m_story << "Log " << log << " has\n" << TextOf(is) << "instead of\n" << TextOf(should);
            return false;
        }
        return true;
    }

private:
    using Bill = std::map<std::pair<std::string, std::string>, int64_t>;  // by day and file

    // A plain remainder, as the standard fixes the numbers of mt19937 but not those of its
    // distributions: a seed that failed gives the same steps anywhere.
    int Any(int count) { return static_cast<int>(m_random() % count); }
    static std::string Path(int log) { return Format("C:\\%d.mdb", log); }
    static std::string File(int file) { return Format("C:\\%c.SQX", 'A' + file); }
    void Reopen(int log) { EXPECT_EQ(OpenRunTimeLog(m_databases[log], RunLog::Counts, Path(log)), 0u); }

    template <class... Values>
    void Note(const char* text, Values... values) {
        m_story += DayOf(At(m_today)) + ": " + Format(text, values...) + "\n";
    }

    void Play(int log, sys_days day) {
        const int file = Any(kFiles), times = 1 + Any(3);
        const std::tm time = At(day);
        Note("%d plays %c %d times on %s", log, 'A' + file, times, DayOf(time).c_str());
        const std::vector<LogEntry> entries(times, {"Main", File(file), 5000, time});
        EXPECT_EQ(WriteLogEntries(m_databases[log], RunLog::Counts, entries, m_own[log]), 0u);
        for (int i = 0; i < times; ++i) {
            // A play's number is its index in m_all, so it is taken before the play is added
            // there.
            m_plays[log].insert(static_cast<int>(m_all.size()));
            m_all.emplace_back(DayOf(time), File(file));
        }
    }

    void CopyFile(int from, int to) {
        Note("%d is copied to %d", from, to);
        // Both are closed first, so that the file is copied and replaced while neither database
        // has it open. m_own stays as it is: the service goes on with counts from before, though
        // its log may now be another one.
        m_databases[from].Close();
        m_databases[to].Close();
        std::ignore = platform::Delete(Path(to));
        EXPECT_EQ(platform::Copy(Path(from), Path(to)), 0u);
        m_plays[to] = m_plays[from];
        m_paid[to] = m_paid[from];
        for (const int log : {from, to})
            if (log < kLogs) Reopen(log);
    }

    void LoseFile(int log, int file) {
        Note("%d loses the plays of %c", log, 'A' + file);
        EXPECT_EQ(m_databases[log].Run("DELETE FROM [Event] WHERE [FID] = ?", {KeyOf(File(file))}), 0u);
        std::erase_if(m_plays[log], [&](int play) { return m_all[play].second == File(file); });
        if (m_isPurged) return;
        EXPECT_EQ(m_databases[log].Run("DELETE FROM [File] WHERE [FID] = ?", {KeyOf(File(file))}), 0u);
        // Synchronize deletes in both logs whatever [s_Deleted] names. If the loss stood there, it
        // would spread; with the table empty, the file can come back from a log that still has it.
        EXPECT_EQ(m_databases[log].Run("DELETE FROM [s_Deleted]"), 0u);  // nobody did
        m_paid[log].erase(file);
    }

    // As somebody does in a bill. A log that lost the file gets it back without a customer, when it plays again.
    void GiveCustomer(int log, int file) {
        Note("%c gets a customer in %d", 'A' + file, log);
        Database& database = m_databases[log];
        EXPECT_EQ(database.Run("UPDATE [File] SET [Cust Acct] = 7 WHERE [Filename] = ?", {File(file)}), 0u);
        // No row is changed where the log doesn't know the file, and then no customer is expected
        // either.
        if (database.Changes()) m_paid[log].insert(file);
    }

    void Purge(int log, sys_days day) {
        const std::tm today = At(day);
        Note("%d is purged on %s", log, DayOf(today).c_str());
        EXPECT_EQ(PurgeRunTimeLog(m_databases[log], RunLog::Counts, today, 1), 0u);
        // Purging goes back one month, which is never less than 28 days: on 2026-04-15 it deletes
        // what is before 2026-03-15, and m_purged becomes 2026-03-18. Days written this way sort
        // as text. A purge under a wrong clock doesn't count, as it must leave all plays.
        if (day == m_today) m_purged = std::max(m_purged, DayOf(At(m_today - days(28))));
    }

    bool MakeAlike(int log, int other, sys_days day) {
        // Synchronize drops a [Purged] that is later than today, so it has to see the same day as
        // the rest of this step, even a wrong one.
        platform::DrivenClock clock(platform::FileTimeOf(At(day)));
        const platform::Error error = Synchronize(m_databases[log], Path(other));
        Note("%d and %d are made alike on %s: %u", log, other, DayOf(At(day)).c_str(), error);
        Reopen(log);
        // Two logs with the same number, for example, are refused before anything is written, so
        // what is expected of them stays.
        if (error) return false;
        // Sets of numbers, so a play that both logs know is still one play. That is what the
        // merged counts have to match.
        m_plays[log].insert(m_plays[other].begin(), m_plays[other].end());
        m_plays[other] = m_plays[log];
        m_paid[log].insert(m_paid[other].begin(), m_paid[other].end());
        m_paid[other] = m_paid[log];
        return true;
    }

    bool IsSame(const Bill& is, Bill should) const {
        for (const auto& [what, plays] : is) {
            // Set to 0 once it is compared, so that what is left in the end is what the log lacks.
            const int64_t shown = std::exchange(should[what], 0);
            // Before m_purged a log may have fewer plays than were shown, but never more.
            // Customers must agree exactly: their "paid" sorts after every date and so is never
            // before m_purged.
            if (what.first < m_purged ? plays > shown : plays != shown) return false;
        }
        return std::ranges::all_of(should, [&](auto& left) { return left.second == 0 || left.first.first < m_purged; });
    }

    Bill ReadBill(int log) {
        Bill bill;
        RecordSet rows(m_databases[log]), files(m_databases[log]);
        EXPECT_EQ(rows.Open("Event"), 0u);
        for (; !rows.AtEnd(); rows.MoveNext()) {
            EXPECT_EQ(files.Open("File", "[FID] = ?", {rows.Get("FID")}), 0u);
            // Several rows may have the same day and file; their counts add up.
            bill[{rows.GetText("Date").substr(0, 10), files.GetText("Filename")}] += rows.GetNumber("Count");
        }
        EXPECT_EQ(files.Open("File", "[Cust Acct] = 7"), 0u);
        for (; !files.AtEnd(); files.MoveNext()) bill[{kPaid, files.GetText("Filename")}] = 1;
        return bill;
    }
    static std::string TextOf(const Bill& bill) {
        std::string text;
        for (const auto& [what, plays] : bill)
            text += Format("    %s %s %d\n", what.first.c_str(), what.second.c_str(), static_cast<int>(plays));
        return text;
    }

    platform::TestRoot m_root;
    std::mt19937 m_random;
    const bool m_isPurged;  // files that are purged lose their customers
    sys_days m_today = kFirstDay;
    std::string m_purged;  // no log has to go back beyond this day
    Database m_databases[kLogs + kCopies];
    OwnCounts m_own[kComputers];
    std::vector<std::pair<std::string, std::string>> m_all;           // plays: day and file
    std::set<int> m_plays[kLogs + kCopies], m_paid[kLogs + kCopies];  // and files with a customer
    std::string m_story;
};

TEST(Bills, HaveEachPlayOnce) {
    const char* more = std::getenv("TRIALS");
    // Three trials unless TRIALS says otherwise: seeds 1 and 3 purge, seed 2 gives customers.
    const unsigned trials = more ? std::atoi(more) : 3;
    for (unsigned seed = 1; seed <= trials; ++seed) {
        Trial trial(seed);
        for (int i = 0; i < 40; ++i) {
            trial.Step();
            // Checked after each step, so the last line of the story is the step that went wrong.
            if (!trial.IsRight()) FAIL() << seed;
        }
        trial.Finish();
        if (!trial.IsRight()) FAIL() << seed;
    }
}

}  // namespace
