/*
 * Lets copies of the database of counts go apart and checks that they come to agree again. A test
 * starts with replica 0, makes others of it with MakeReplica, plays and edits in them separately,
 * and brings pairs together with Synchronize. Bill turns a replica into one line of text, so that
 * agreement is a comparison of strings. MakeAlike opens a database again once it has been
 * synchronized, since its former connection must not be used any further.
 */
#include "libs/runlog/replicas.h"

#include <chrono>
#include <thread>

#include <gmock/gmock.h>

#include "libs/runlog/runlog.h"
#include "platform/base/error.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace {

using platform::Database;
using platform::Error;
using platform::Format;
using platform::RecordSet;

class Replicas : public testing::Test {
protected:
    Replicas() { Open(0); }

    void Open(int replica) { EXPECT_EQ(OpenRunTimeLog(m_databases[replica], RunLog::Counts, Path(replica)), 0u); }
    static std::string Path(int replica) { return Format("C:\\%d.mdb", replica); }

    void Make(int from, int replica) {
        ASSERT_EQ(MakeReplica(m_databases[from], Path(replica)), 0u) << m_databases[from].Message();
        Open(replica);
    }
    void MakeAlike(int replica, int other) {
        ASSERT_EQ(Synchronize(m_databases[replica], Path(other)), 0u) << m_databases[replica].Message();
        Open(replica);
    }

    // The entries of one call are alike, so they end up in one row of [Event] with `times` added
    // to its count.
    void Play(int replica, const char* file, int times = 1, const char* date = "1998-07-04") {
        LogEntry entry = {"Main", file, 5000, {}};
        strptime(date, "%Y-%m-%d", &entry.time);
        entry.time.tm_hour = 12;
        const std::vector<LogEntry> entries(times, entry);
        ASSERT_EQ(WriteLogEntries(m_databases[replica], RunLog::Counts, entries, m_own[replica]), 0u);
    }
    void Run(int replica, std::string_view sql) {
        ASSERT_EQ(m_databases[replica].Run(sql), 0u) << m_databases[replica].Message();
    }

    // Files with their customers and plays, "A 7 12", and the customers' names.
    std::string Bill(int replica) {
        // Sorted by names, not by keys, so that the text is the same however the rows came into a
        // replica. Plays are summed over all rows of a file, whichever replica counted them.
        std::string bill;
        RecordSet files(m_databases[replica]), events(m_databases[replica]), customers(m_databases[replica]);
        EXPECT_EQ(files.Open("File", "", {}, "[Filename]"), 0u);
        for (; !files.AtEnd(); files.MoveNext()) {
            int64_t plays = 0;
            EXPECT_EQ(events.Open("Event", "[FID] = ?", {files.Get("FID")}), 0u);
            for (; !events.AtEnd(); events.MoveNext()) plays += events.GetNumber("Count");
            bill += files.GetText("Filename") + " " + files.GetText("Cust Acct") + " " + std::to_string(plays) + ", ";
        }
        EXPECT_EQ(customers.Open("Customer", "", {}, "[Cust Name]"), 0u);
        for (; !customers.AtEnd(); customers.MoveNext()) bill += customers.GetText("Cust Name") + " ";
        return bill;
    }

    platform::TestRoot m_root;
    Database m_databases[3];
    // One for each replica, as each plays the part of a separate service. A shared one would
    // remember the number and the plays of another database, and FindOwnRows would start new rows
    // at each change of replica.
    OwnCounts m_own[3];
};

TEST_F(Replicas, AgreeOnWhatPeopleAndSignsDidToEither) {
    Run(0, "INSERT INTO [Customer] ([Cust Acct], [Cust Name]) VALUES (1, 'Ann'), (2, 'Bob'), (3, 'Cid')");
    Play(0, "A", 2);
    Play(0, "B");
    Make(0, 1);

    // Plays don't undo what people chose elsewhere, and add up though both count the same file on the same day.
    Run(1, "UPDATE [File] SET [Cust Acct] = 2 WHERE [Filename] = 'A'");
    Play(0, "A", 10);
    Play(1, "A", 100);
    // Both get to know a file apart.
    Play(0, "New", 3);
    Play(1, "NEW", 4);
    // Deleted here, changed there: it stays deleted. Changed on both sides: whoever did it last.
    Run(0, "DELETE FROM [Customer] WHERE [Cust Acct] = 1");
    Run(1, "UPDATE [Customer] SET [Cust Name] = 'Anna' WHERE [Cust Acct] = 1");
    // Two changes here against one there: if their number decided, Bill would win over Ben.
    for (const char* name : {"Bert", "Bill"})
        Run(0, Format("UPDATE [Customer] SET [Cust Name] = '%s' WHERE [Cust Acct] = 2", name));
    // Ben has to be later by the clock, too, as the change made last holds.
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    Run(1, "UPDATE [Customer] SET [Cust Name] = 'Ben' WHERE [Cust Acct] = 2");
    // These two may fall into the same moment, so it is left open whether C0 or C1 holds, but not
    // that both replicas agree on it.
    for (int replica : {0, 1})
        Run(replica, Format("UPDATE [Customer] SET [Cust Name] = 'C%d' WHERE [Cust Acct] = 3", replica));

    MakeAlike(0, 1);
    const std::string bill = Bill(0);
    EXPECT_THAT(bill, testing::MatchesRegex("A 2 112, B 0 1, (New|NEW) 0 7, Ben C[01] "));
    EXPECT_EQ(Bill(1), bill);

    // A third one, made of the second, has the plays of the first by way of it.
    Make(1, 2);
    Play(0, "A", 1000);
    Play(2, "A", 10000);
    Run(2, "DELETE FROM [File] WHERE [Filename] = 'B'");
    // The first three pairs bring everything everywhere: the 1000 plays go from 0 to 1, then 1 and
    // 2 exchange them for the 10000 and the deletion of B, then 2 hands all on to 0. The last two
    // pairs must change nothing. A play taken over twice would show in 112 + 1000 + 10000 = 11112.
    for (const auto& [one, other] : {std::pair{0, 1}, {1, 2}, {2, 0}, {0, 1}, {1, 0}}) MakeAlike(one, other);
    for (int replica : {0, 1, 2})
        EXPECT_THAT(Bill(replica), testing::MatchesRegex("A 2 11112, (New|NEW) 0 7, Ben C[01] ")) << replica;
}

// As when people give another name to a file that hasn't played where they are.
TEST_F(Replicas, KeepWhatARowWithAnotherKeyWas) {
    Run(0, "INSERT INTO [File] ([FID], [Filename], [Cust Acct]) VALUES (1, 'Old', 7)");
    Make(0, 1);
    // This is the key that replica 1 will make of the name, so the renamed row here and the new
    // row there meet as one, with the customer from here and the play from there. Old, gone here,
    // must come back for its own play.
    Run(0, Format("UPDATE [File] SET [FID] = %lld, [Filename] = 'New'", static_cast<long long>(KeyOf("New"))));
    Play(1, "Old");
    Play(1, "New");
    MakeAlike(1, 0);
    for (int replica : {0, 1}) EXPECT_EQ(Bill(replica), "New 7 1, Old 7 1, ");
    Run(0, "DELETE FROM [File] WHERE [Filename] = 'Old'");
    MakeAlike(1, 0);
    for (int replica : {0, 1}) EXPECT_EQ(Bill(replica), "New 7 1, ");
}

// A former version took logs over so.
TEST_F(Replicas, KeepRowsWithoutAnIdWhenOneIsDeleted) {
    Run(0, "INSERT INTO [Customer] ([Cust Acct], [Cust Name], [s_GUID]) VALUES (1, 'Ann', ''), (2, 'Bob', '')");
    Play(0, "A");
    Run(0, "UPDATE [File] SET [Cust Acct] = 2, [s_GUID] = ''");
    Make(0, 1);
    Run(0, "DELETE FROM [Customer] WHERE [Cust Acct] = 1");
    MakeAlike(1, 0);
    for (int replica : {0, 1}) EXPECT_EQ(Bill(replica), "A 2 1, Bob ");
}

TEST_F(Replicas, AgreeOnWhatWasPurged) {
    Play(0, "Old", 1, "1998-01-01");
    Play(0, "Kept", 1, "1998-01-01");
    Make(0, 1);
    Play(1, "Kept", 5, "1998-06-30");
    std::tm today{};
    strptime("1998-07-04", "%Y-%m-%d", &today);
    // Three months before 4 July is 4 April, so both plays of January go from replica 0. Replica 1
    // still has them and must lose them rather than give them back, while its five plays of June
    // keep the file.
    ASSERT_EQ(PurgeRunTimeLog(m_databases[0], RunLog::Counts, today, 3), 0u);
    Play(0, "New", 2);
    MakeAlike(1, 0);
    for (int replica : {0, 1}) EXPECT_EQ(Bill(replica), "Kept 0 5, New 0 2, ");

    // A day to come was set by a wrong clock.
    Run(0, "UPDATE [s_Replica] SET [Purged] = '9999-01-01'");
    MakeAlike(1, 0);
    for (int replica : {0, 1}) EXPECT_EQ(Bill(replica), "Kept 0 5, New 0 2, ");
}

// A journal that both had in common would be missed wherever one of them is opened next.
TEST_F(Replicas, NeedEachOtherForNothingThatWasLeftHalfDone) {
    Make(0, 1);
    for (int round = 0; round < 30; ++round) {
        platform::OtherProcess computer([&] {
            Database log;
            platform::OtherProcess::LetGoOn();
            for (int i = 0;; ++i) {
                if (OpenRunTimeLog(log, RunLog::Counts, Path(0)) || log.Run("INSERT INTO [Customer] DEFAULT VALUES") ||
                    Synchronize(log, Path(1)))
                    return 1;
            }
        });
        // Waits from 0 to 20.3 ms, so that the process is killed at different steps of its loop.
        // SQLite puts -mj into the name of a journal that several files have in common.
        std::this_thread::sleep_for(std::chrono::microseconds(700 * round));
        computer.Kill();
        ASSERT_TRUE(platform::Find("C:\\*-mj*").empty()) << round;
    }
}

// As when the pages that tell it couldn't be read any more.
TEST_F(Replicas, OneThatLostWhatItIsJoinsTheOthersAgain) {
    Play(0, "A");
    Make(0, 1);
    Run(0, "DELETE FROM [s_Replica]");
    Open(0);
    Play(0, "A", 10);
    Make(0, 2);
    Play(2, "A", 100);
    MakeAlike(2, 0);
    MakeAlike(0, 1);
    MakeAlike(2, 1);
    // One play from before the loss, 10 after it and 100 in the replica that was made later.
    for (int replica : {1, 2}) EXPECT_EQ(Bill(replica), "A 0 111, ");
    Database stranger;
    ASSERT_EQ(OpenRunTimeLog(stranger, RunLog::Counts, "C:\\Stranger.mdb"), 0u);
    EXPECT_EQ(Synchronize(stranger, Path(2)), platform::kErrorInvalidData);
}

TEST_F(Replicas, AMendedOneGetsBackWhatItLostAndSpreadsNoHalfRow) {
    for (int i = 10; i < 30; ++i)
        Run(0, Format("INSERT INTO [Customer] ([Cust Name]) VALUES ('Customer number %d')", i));
    Make(0, 1);
    const std::string whole = Bill(1);
    std::string bytes;
    ASSERT_EQ(platform::ReadWhole(Path(0), bytes), 0u);
    // The beginning of this row survives, and what follows it doesn't. Such a half row must not
    // win over the whole one in replica 1, which is why RepairRunTimeLog gives it another
    // generation and id.
    bytes.replace(bytes.find("number 20"), 512, 512, '\xAA');
    m_databases[0].Close();
    ASSERT_EQ(platform::WriteWhole(Path(0), bytes), 0u);
    platform::RepairReport report;
    ASSERT_EQ(RepairRunTimeLog(Path(0), report), 0u);
    Open(0);
    EXPECT_THAT(Bill(0), testing::HasSubstr("Customer ??"));
    MakeAlike(0, 1);
    for (int replica : {0, 1}) EXPECT_EQ(Bill(replica), whole);
}

TEST_F(Replicas, OthersAreRefusedAndStayAsTheyAre) {
    Play(0, "A");
    EXPECT_EQ(MakeReplica(m_databases[0], Path(0)), platform::kErrorAlreadyExists);
    ASSERT_EQ(platform::Copy(Path(0), "C:\\Copy.mdb"), 0u);
    Open(1);  // not made of the first one
    const std::pair<std::string, Error> cases[] = {
        {Path(0), platform::kErrorAlreadyExists},
        {"C:\\Copy.mdb", platform::kErrorAlreadyExists},
        {Path(1), platform::kErrorInvalidData},
        {"C:\\None.mdb", platform::kErrorFileNotFound},
    };
    for (const auto& [path, error] : cases) EXPECT_EQ(Synchronize(m_databases[0], path), error) << path;
    EXPECT_EQ(Bill(0), "A 0 1, ");
    EXPECT_EQ(Bill(1), "");
}

}  // namespace
