/*
 * Tests the writing, opening, mending and purging of both run-time logs. The fixture opens a
 * database of counts and one of plays; Play writes the same entry to both, and Counts and Rows
 * turn tables into lists of strings to compare. Time slots are inserted with SQL, after a first
 * play has made the sign that they belong to. Where a test changes a file from outside, it closes
 * the database before and opens it again with OpenRunTimeLog.
 */
#include "libs/runlog/runlog.h"

#include <gmock/gmock.h>

#include "platform/files/file.h"
#include "platform/files/native.h"
#include "platform/files/path.h"
#include "platform/testing/old_database.h"
#include "platform/testing/plain_sqlite.h"
#include "platform/testing/test_root.h"
#include "platform/testing/with_mounts.h"

namespace {

using platform::Database;
using platform::RecordSet;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

std::tm At(const char* text) {
    std::tm moment{};
    strptime(text, "%Y-%m-%d %H:%M:%S", &moment);
    return moment;
}

// 1998-07-04 is a Saturday.
class RunTimeLog : public testing::Test {
protected:
    RunTimeLog() {
        EXPECT_EQ(OpenRunTimeLog(m_counts, RunLog::Counts, "C:\\LXRTL.mdb"), 0u) << m_counts.Message();
        EXPECT_EQ(OpenRunTimeLog(m_plays, RunLog::Plays, "C:\\LXRTLEvt.mdb"), 0u) << m_plays.Message();
    }

    void Play(const char* sign, const char* file, const char* time, uint32_t runTime = 5000) {
        const LogEntry entry = {sign, file, runTime, At(time)};
        EXPECT_EQ(WriteLogEntries(m_counts, RunLog::Counts, {&entry, 1}, m_own), 0u) << m_counts.Message();
        // The same m_own can serve here, since WriteLogEntries leaves its values as they are for
        // the log of plays.
        EXPECT_EQ(WriteLogEntries(m_plays, RunLog::Plays, {&entry, 1}, m_own), 0u) << m_plays.Message();
    }

    static std::vector<std::string> Rows(Database& database, const char* table,
                                         std::initializer_list<const char*> columns) {
        std::vector<std::string> all;
        RecordSet rows(database);
        EXPECT_EQ(rows.Open(table), 0u) << database.Message();
        for (; !rows.AtEnd(); rows.MoveNext()) {
            std::string row;
            // A separator goes in only once the row has text: "Ann" without a city gives "Ann|",
            // but an empty first column leaves no trace.
            for (const char* column : columns) row += (row.empty() ? "" : "|") + rows.GetText(column);
            all.push_back(row);
        }
        return all;
    }

    // "rate code count" of each row.
    std::vector<std::string> Counts() {
        // An entry stands for a row of [Event], not for a rate code: plays on two days in one slot
        // appear as two entries, as "NIGHT 1" and "NIGHT 2" do below.
        std::vector<std::string> counts;
        RecordSet events(m_counts), slots(m_counts);
        EXPECT_EQ(events.Open("Event"), 0u);
        for (; !events.AtEnd(); events.MoveNext()) {
            EXPECT_EQ(slots.Open("Time Slot", "[TID] = ?", {events.Get("TID")}), 0u);
            counts.push_back(slots.GetText("Rate Code") + " " + events.GetText("Count"));
        }
        return counts;
    }

    platform::TestRoot m_root;
    Database m_counts, m_plays;
    OwnCounts m_own;
};

TEST_F(RunTimeLog, HasTheTablesThatTheToolExpects) {
    EXPECT_TRUE(ValidateDatabase(m_counts));
    EXPECT_FALSE(ValidateDatabase(m_plays));
    // [Event] is the one without the s_ columns: nobody edits its rows, and replicas only copy
    // those of others.
    const std::pair<const char*, std::vector<const char*>> tables[] = {
        {"Customer",
         {"s_Generation", "s_GUID", "s_Lineage", "Cust Acct", "Cust Name", "Address Line 1", "Address Line 2", "City",
          "State", "ZIP"}},
        {"File", {"s_Generation", "s_GUID", "s_Lineage", "FID", "Filename", "Cust Acct", "Last Used"}},
        {"Rates", {"s_Generation", "s_GUID", "s_Lineage", "RID", "Cust Acct", "Rate Code", "Price"}},
        {"Sign", {"s_Generation", "s_GUID", "s_Lineage", "SID", "Sign Name"}},
        {"Time Slot",
         {"s_Generation", "s_GUID", "s_Lineage", "TID", "SID", "Start", "End", "Sun", "Mon", "Tue", "Wed", "Thu", "Fri",
          "Sat", "Rate Code", "Active"}},
        {"Event", {"EID", "FID", "TID", "Count", "Duration", "Date"}},
    };
    for (const auto& [table, columns] : tables) {
        RecordSet rows(m_counts);
        ASSERT_EQ(rows.Open(table), 0u);
        EXPECT_THAT(rows.Columns(), testing::UnorderedElementsAreArray(columns)) << table;
    }
}

TEST_F(RunTimeLog, OtherProgramsOfSqliteCanUseIt) {
    // Bytes E9 and C9 are the small and the capital é of Latin-1, so the first two are one file,
    // and five plays make four rows. The underscore lies between the capitals and the small
    // letters of ASCII: an index sorted by capitals has AZ before A_B, one sorted by small letters
    // has it after. SQLite's own NOCASE goes by small letters, and the integrity check below would
    // report another order.
    for (const char* file : {"C:\\Caf\xE9.SQX", "C:\\CAF\xC9.SQX", "C:\\A_B.SQX", "C:\\AZ.SQX", "C:\\a.SQX"})
        Play("Main", file, "1998-07-04 08:00:00");
    EXPECT_THAT(Rows(m_counts, "File", {"Filename"}),
                UnorderedElementsAre("C:\\Caf\xE9.SQX", "C:\\A_B.SQX", "C:\\AZ.SQX", "C:\\a.SQX"));
    for (const char* name : {"LXRTL.mdb", "LXRTLEvt.mdb"})
        EXPECT_EQ(platform::AskPlainSqlite(m_root.Folder() / "drive_c" / name, "PRAGMA integrity_check"), "ok") << name;
}

TEST_F(RunTimeLog, CountsPlaysByFileDayAndDuration) {
    Play("Main", "C:\\A.SQX", "1998-07-04 08:00:00");
    Play("MAIN", "c:\\a.sqx", "1998-07-04 23:59:59");
    Play("Main", "C:\\A.SQX", "1998-07-04 09:00:00", 6000);
    Play("Main", "C:\\A.SQX", "1998-07-05 00:00:00");
    Play("North", "C:\\A.SQX", "1998-07-05 00:00:01");
    // Five plays, four rows: the first two share one in spite of the other case, while the
    // duration of 6000, the next day and the other sign have a row each. Nobody has made slots, so
    // each sign gets an UNKNOWN one.
    EXPECT_THAT(Counts(), UnorderedElementsAre("UNKNOWN 2", "UNKNOWN 1", "UNKNOWN 1", "UNKNOWN 1"));
    EXPECT_THAT(Rows(m_counts, "File", {"Filename", "Last Used"}), ElementsAre("C:\\A.SQX|1998-07-05 00:00:01"));
    m_counts.RunViews();
    ASSERT_EQ(m_counts.Run("CREATE TABLE Slots AS SELECT * FROM [Time Slot Query]"), 0u) << m_counts.Message();
    EXPECT_THAT(Rows(m_counts, "Slots", {"Sign Name", "Active", "Rate Code"}),
                UnorderedElementsAre("Main|0|UNKNOWN", "North|0|UNKNOWN"));
    // Nothing is summed up here: the same five plays are five rows, and names in another case
    // still lead to the same sign and file.
    EXPECT_THAT(
        Rows(m_plays, "tblEvent", {"FileID", "SignID", "Duration", "StartTime"}),
        ElementsAre("1|1|5000|1998-07-04 08:00:00", "1|1|5000|1998-07-04 23:59:59", "1|1|6000|1998-07-04 09:00:00",
                    "1|1|5000|1998-07-05 00:00:00", "1|2|5000|1998-07-05 00:00:01"));
}

TEST_F(RunTimeLog, PlaysFallIntoActiveSlots) {
    // Makes the sign, from which the statement below takes the SID. No slot exists yet, so this is
    // one of the UNKNOWN plays.
    Play("Main", "C:\\A.SQX", "1998-07-04 07:00:00");
    // FRIDAY isn't set for the Saturday of the plays and OLD isn't active, so both must stay
    // without plays although their hours fit.
    const struct {
        const char* code;
        const char* start;
        const char* end;
        int saturday, active;
    } slots[] = {{"FRIDAY", "00:00:00", "23:59:59", 0, 1},
                 {"OLD", "00:00:00", "23:59:59", 1, 0},
                 {"DAY", "08:00:00", "18:00:00", 1, 1},
                 {"NOON", "12:00:00", "13:00:00", 1, 1}};
    for (const auto& slot : slots)
        ASSERT_EQ(m_counts.Run("INSERT INTO [Time Slot] ([SID], [Rate Code], [Start], [End], [Fri], [Sat], [Active]) "
                               "SELECT [SID], ?, ?, ?, 1, ?, ? FROM [Sign]",
                               {slot.code, slot.start, slot.end, slot.saturday, slot.active}),
                  0u);
    for (const char* time : {"08:00:00", "08:00:01", "12:30:00", "18:00:00"})
        Play("Main", "C:\\A.SQX", (std::string("1998-07-04 ") + time).c_str());
    // The slots were made while Main was the only sign, so North has none of them.
    Play("North", "C:\\A.SQX", "1998-07-04 12:30:00");
    // Keys rise in the order in which rows were added, hence the fixed order. NOON has no row,
    // although 12:30 lies in it as well as in DAY: a play is counted once.
    EXPECT_THAT(Counts(), ElementsAre("UNKNOWN 3", "DAY 2", "UNKNOWN 1"));
}

TEST_F(RunTimeLog, ASlotMayGoOnPastMidnight) {
    Play("Main", "C:\\A.SQX", "1998-07-04 07:00:00");
    // NEVER starts and ends in the same second and must take no play.
    for (const char* slot : {"'NIGHT', '22:00:00', '02:00:00'", "'NEVER', '00:00:00', '00:00:00'"})
        ASSERT_EQ(m_counts.Run(std::string("INSERT INTO [Time Slot] ([SID], [Rate Code], [Start], [End], [Sat], "
                                           "[Active]) SELECT [SID], ") +
                               slot + ", 1, 1 FROM [Sign]"),
                  0u);
    // From Saturday to Sunday, but neither on Saturday's early morning nor on Sunday's evening.
    for (const char* time :
         {"07-04 01:00:00", "07-04 23:59:59", "07-05 00:00:00", "07-05 01:59:59", "07-05 02:00:00", "07-05 23:00:00"})
        Play("Main", "C:\\A.SQX", (std::string("1998-") + time).c_str());
    // On the 4th, 07:00 and 01:00 are outside and 23:59:59 is in NIGHT. On the 5th, 00:00:00 and
    // 01:59:59 belong to the night that began on Saturday, while 02:00:00, the end itself, and
    // 23:00:00 are outside. One night makes two rows, as a row is for one day.
    EXPECT_THAT(Counts(), UnorderedElementsAre("UNKNOWN 2", "NIGHT 1", "NIGHT 2", "UNKNOWN 2"));
}

TEST_F(RunTimeLog, NoSecondIsLostBetweenSlots) {
    Play("Main", "C:\\A.SQX", "1998-07-03 07:00:00");
    for (const char* slot : {"'DAY', '06:00:00', '18:00:00', 0", "'NIGHT', '18:00:00', '06:00:00', 0",
                             "'WHOLE', '00:00:00', '23:59:59', 1"})
        ASSERT_EQ(m_counts.Run(std::string("INSERT INTO [Time Slot] ([SID], [Rate Code], [Start], [End], [Sun], [Fri], "
                                           "[Sat], [Active]) SELECT [SID], ") +
                               slot + ", 1, 1, 1 FROM [Sign]"),
                  0u);
    // The statement above sets Friday and Saturday for all three slots, but WHOLE is to hold on
    // Sunday only.
    ASSERT_EQ(m_counts.Run("UPDATE [Time Slot] SET [Fri] = 0, [Sat] = 0 WHERE [Rate Code] = 'WHOLE'"), 0u);
    for (const char* time : {"03 18:00:00", "04 00:00:00", "04 06:00:00", "04 18:00:00", "05 00:00:00", "05 23:59:59"})
        Play("Main", "C:\\A.SQX", (std::string("1998-07-") + time).c_str());
    // Where one slot ends and another starts, the one that starts has the play: 18:00:00 counts as
    // NIGHT on both days, 06:00:00 as DAY. Sunday's 00:00:00 is still in Saturday's NIGHT,
    // although WHOLE starts there, and the last second of Sunday belongs to WHOLE, although it
    // ends there.
    EXPECT_THAT(Counts(), UnorderedElementsAre("UNKNOWN 1", "NIGHT 1", "NIGHT 2", "DAY 1", "NIGHT 1", "WHOLE 1"));
}

// Both had no defaults for what a sign leaves out, and the second other keys.
TEST_F(RunTimeLog, FilesOfEarlierVersionsAreTakenOver) {
    // The first set lets SQLite number the keys, the second only has them UNIQUE. The second also
    // brings a trigger and a view, the view under a name that the current database uses itself.
    const std::vector<const char*> formerTables[] = {
        {"CREATE TABLE [Sign] ([SID] INTEGER PRIMARY KEY AUTOINCREMENT, [Sign Name] char)",
         "CREATE TABLE [File] ([FID] INTEGER PRIMARY KEY AUTOINCREMENT, [Filename] char, [Cust Acct] int, [Last Used] "
         "TEXT, [s_GUID] char, [Remark] char)",
         "CREATE TABLE [Time Slot] ([TID] INTEGER PRIMARY KEY AUTOINCREMENT, [SID] int, [Start] TEXT, [End] TEXT, "
         "[Sun] "
         "int, [Mon] int, [Tue] int, [Wed] int, [Thu] int, [Fri] int, [Sat] int, [Rate Code] char, [Active] int)"},
        {"CREATE TABLE [Sign] ([SID] INTEGER UNIQUE, [Sign Name] TEXT)",
         "CREATE TABLE [File] ([FID] INTEGER UNIQUE, [Filename] TEXT, [Cust Acct] INTEGER, [Last Used] TEXT, [s_GUID] "
         "TEXT, [Remark])",
         "CREATE TABLE [Time Slot] ([TID] INTEGER UNIQUE, [SID] INTEGER, [Start] TEXT, [End] TEXT, [Sat] INTEGER, "
         "[Rate Code] TEXT, [Active] INTEGER)",
         "CREATE TRIGGER [File changes] AFTER UPDATE ON [File] BEGIN SELECT 1; END",
         "CREATE VIEW [Time Slot Query] AS SELECT * FROM [Time Slot]"},
    };
    for (const auto& tables : formerTables) {
        const std::string path = "C:\\Former" + std::to_string(tables.size()) + ".mdb";
        ASSERT_EQ(m_counts.Open(path, platform::DbOpen::Create), 0u);
        for (const char* table : tables) ASSERT_EQ(m_counts.Run(table), 0u) << m_counts.Message();
        ASSERT_EQ(m_counts.Run("INSERT INTO [Sign] VALUES (3, 'Main')"), 0u);
        ASSERT_EQ(m_counts.Run("INSERT INTO [File] VALUES (5, 'C:\\A.SQX', 7, '1998-07-01', '{1-2}', 'Mine')"), 0u);
        ASSERT_EQ(m_counts.Run("INSERT INTO [Time Slot] ([TID], [SID], [Start], [End], [Sat], [Rate Code], [Active]) "
                               "VALUES (9, 3, '08:00:00', '10:00:00', 1, 'DAY', 1)"),
                  0u);
        ASSERT_EQ(OpenRunTimeLog(m_counts, RunLog::Counts, path), 0u) << m_counts.Message();
        // Saturday at 08:30 falls into the slot that was in the file; the other two plays are
        // before it. In the second round m_own still speaks of three plays that this file doesn't
        // have, so FindOwnRows starts new rows.
        for (const char* time : {"08:30:00", "07:00:00", "07:30:00"})
            Play("Main", "C:\\a.sqx", (std::string("1998-07-04 ") + time).c_str());
        EXPECT_THAT(Counts(), ElementsAre("DAY 1", "UNKNOWN 2"));
        // The file is found under its old key 5 in spite of the other case. It keeps its customer,
        // its id and a column that the log doesn't know, and gets the time of the last play.
        EXPECT_THAT(Rows(m_counts, "File", {"FID", "Cust Acct", "Last Used", "s_GUID", "Remark"}),
                    ElementsAre("5|7|1998-07-04 07:30:00|{1-2}|Mine"));
    }
}

TEST_F(RunTimeLog, FilesOfFormerYearsAreTakenOver) {
    const std::string old =
        platform::OldDatabase("Customer", {"Cust Name", "City", "s_GUID"}, {{"Ann", "", ""}, {"Bob", "York", ""}});
    ASSERT_EQ(platform::WriteWhole("C:\\Old.mdb", old), 0u);
    ASSERT_EQ(OpenRunTimeLog(m_counts, RunLog::Counts, "C:\\Old.mdb"), 0u) << m_counts.Message();
    Play("Main", "C:\\A.SQX", "1998-07-04 08:00:00");
    EXPECT_THAT(Counts(), ElementsAre("UNKNOWN 1"));
    EXPECT_THAT(Rows(m_counts, "Customer", {"Cust Acct", "Cust Name", "City"}), ElementsAre("1|Ann|", "2|Bob|York"));
    EXPECT_THAT(Rows(m_counts, "Customer", {"s_GUID"}), testing::Each(testing::Not("")));
}

TEST_F(RunTimeLog, ADamagedSectorCostsOnlyWhatStoodThere) {
    constexpr int kPlays = 1000, kFewest = 850;
    std::vector<LogEntry> entries;
    // Different durations make 1000 rows of [Event] instead of one with a count of 1000, so that
    // lost rows can be counted.
    for (int i = 0; i < kPlays; ++i)
        entries.push_back({"Main", "C:\\A.SQX", static_cast<uint32_t>(i), At("1998-07-04 08:00:00")});
    const struct {
        RunLog log;
        const char* path;
        const char* plays;
        Database& database;
    } logs[] = {{RunLog::Counts, "C:\\LXRTL.mdb", "Event", m_counts},
                {RunLog::Plays, "C:\\LXRTLEvt.mdb", "tblEvent", m_plays}};
    for (const auto& [log, path, plays, database] : logs) {
        ASSERT_EQ(WriteLogEntries(database, log, entries, m_own), 0u);
        database.Close();
        std::string whole;
        ASSERT_EQ(platform::ReadWhole(path, whole), 0u);
        // The first pages say what there is, and where.
        for (const size_t sector : {0, 16, 80, 88, 160}) {
            // Damages the intact bytes anew in each round. With 8 sectors to a page of 4096 bytes,
            // the chosen ones are beginnings of pages, where SQLite keeps what it needs to find
            // the rows in them; sector 0 also has the header of the whole file.
            std::string damaged = whole;
            damaged.replace(sector * 512, 512, 512, '\x55');
            ASSERT_EQ(platform::WriteWhole(path, damaged), 0u);
            platform::RepairReport report;
            EXPECT_EQ(RepairRunTimeLog(path, report), 0u) << path << " " << sector;
            ASSERT_EQ(OpenRunTimeLog(database, log, path), 0u) << sector;
            EXPECT_GE(Rows(database, plays, {"Duration"}).size(), size_t{kFewest}) << path << " " << sector;
            database.Close();
        }
        // Without the indexes nothing tells how many plays there were, and an empty sector has rows like any other.
        constexpr size_t kPage = 4096;
        std::string damaged = whole;
        size_t lastRows = 0;
        // In SQLite's format a page that starts with 0A is a leaf of an index, and one that starts
        // with 0D holds rows. The former are made unreadable, and the last of the latter gets
        // zeros in its final 512 bytes. Rows fill a page from its end, so rows are hit, and the
        // report must have one entry for that.
        for (size_t page = 0; page < whole.size(); page += kPage) {
            if (whole[page] == '\x0A') damaged.replace(page, kPage, kPage, '\x55');
            if (whole[page] == '\x0D') lastRows = page;
        }
        damaged.replace(lastRows + kPage - 512, 512, 512, '\0');
        ASSERT_EQ(platform::WriteWhole(path, damaged), 0u);
        platform::RepairReport report;
        EXPECT_EQ(RepairRunTimeLog(path, report), 0u);
        EXPECT_EQ(report.incomplete.size(), 1u) << path;
    }
    ASSERT_EQ(OpenRunTimeLog(m_counts, RunLog::Counts, "C:\\LXRTL.mdb"), 0u);
    EXPECT_THAT(Rows(m_counts, "Event", {"Date"}), testing::Each("1998-07-04 08:00:00")) << "no half rows";
    // The empty database that RepairRunTimeLog makes next to the damaged one must be gone.
    EXPECT_TRUE(platform::Find("C:\\new*").empty());
}

TEST_F(RunTimeLog, WhatCannotAllBeWrittenIsNotWritten) {
    // The trigger refuses the second file. By then the sign, its slot and the first file are
    // already written within the transaction, so the rollback has something to undo.
    ASSERT_EQ(m_counts.Run("CREATE TRIGGER Full BEFORE INSERT ON [File] WHEN NEW.[Filename] = 'C:\\B.SQX' "
                           "BEGIN SELECT RAISE(ABORT, 'full'); END"),
              0u);
    const LogEntry entries[] = {{"Main", "C:\\A.SQX", 1, At("1998-07-04 08:00:00")},
                                {"Main", "C:\\B.SQX", 1, At("1998-07-04 08:00:05")}};
    EXPECT_NE(WriteLogEntries(m_counts, RunLog::Counts, entries, m_own), 0u);
    EXPECT_THAT(Counts(), IsEmpty());
    ASSERT_EQ(m_counts.Run("DROP TRIGGER Full"), 0u);
    EXPECT_EQ(WriteLogEntries(m_counts, RunLog::Counts, entries, m_own), 0u);
    EXPECT_THAT(Counts(), ElementsAre("UNKNOWN 1", "UNKNOWN 1"));
}

// Operators may write the files. Services would never come to an end, or do what others want.
TEST_F(RunTimeLog, RunsNothingThatOthersPutThere) {
    // Both triggers would stop the insertion that Play causes. The one for the counts takes the
    // name of a trigger that the database has itself, so opening can't go by the name alone.
    const struct {
        RunLog log;
        const char *name, *trigger;
        Database& database;
    } kLogs[] = {{RunLog::Counts, "LXRTL.mdb", "[File goes] BEFORE INSERT ON [Event]", m_counts},
                 {RunLog::Plays, "LXRTLEvt.mdb", "Late BEFORE INSERT ON [tblEvent]", m_plays}};
    for (const auto& [log, name, trigger, database] : kLogs) {
        database.Close();
        EXPECT_EQ(platform::AskPlainSqlite(m_root.Folder() / "drive_c" / name,
                                           "DROP TRIGGER IF EXISTS [File goes]; CREATE TRIGGER " +
                                               std::string(trigger) + " BEGIN SELECT RAISE(ABORT, 'held up'); END"),
                  "");
        ASSERT_EQ(OpenRunTimeLog(database, log, "C:\\" + std::string(name)), 0u) << database.Message();
    }
    Play("Main", "C:\\A.SQX", "1998-07-04 08:00:00");
    ASSERT_EQ(m_counts.Run("DELETE FROM [File]"), 0u);
    EXPECT_EQ(Rows(m_counts, "s_Deleted", {"s_GUID"}).size(), 1u) << "its own triggers run";
}

TEST_F(RunTimeLog, IsPurgedByWholeMonths) {
    const struct {
        const char* today;
        uint32_t months;
        size_t left;  // of those that were played on 1998-02-28, 1998-03-01 and 1998-05-30
    } cases[] = {
        {"1998-05-31 12:00:00", 0, 3},  {"1998-05-31 12:00:00", 3, 3},  // there is no 31 February
        {"1999-02-01 12:00:00", 14, 3},                                 // a year back at most
        {"1999-02-28 12:00:00", 12, 3}, {"1998-06-01 12:00:00", 3, 2},
        {"2040-06-01 12:00:00", 3, 2},  // the clock is wrong
        {"1999-01-30 12:00:00", 8, 1},  {"1999-01-31 12:00:00", 8, 0},
    };
    for (const char* day : {"1998-02-28", "1998-03-01", "1998-05-30"})
        Play("Main", (std::string("C:\\") + day).c_str(), (std::string(day) + " 00:00:00").c_str());
    // The cases build on each other, as what one purges is missing in the next. On 1999-02-28 with
    // 12 months the limit is 1998-02-28, and a play of that very day stays. On 1998-06-01 with 3
    // it is 1 March, so that 28 February goes alone. On 1999-01-30 with 8 it is 30 May, whose play
    // stays, and one day later that goes, too.
    for (const auto& c : cases) {
        EXPECT_EQ(PurgeRunTimeLog(m_counts, RunLog::Counts, At(c.today), c.months), 0u) << m_counts.Message();
        EXPECT_EQ(PurgeRunTimeLog(m_plays, RunLog::Plays, At(c.today), c.months), 0u) << m_plays.Message();
        // Each file was played on one day only, so its row in [File] has to go together with its
        // plays.
        for (const char* table : {"Event", "File"})
            EXPECT_EQ(Rows(m_counts, table, {"FID"}).size(), c.left) << c.today << " " << table;
        EXPECT_EQ(Rows(m_plays, "tblEvent", {"FileID"}).size(), c.left) << c.today;
    }
    EXPECT_EQ(Rows(m_plays, "tblFile", {"FilePath"}).size(), 3u);
}

// Most often that is why people have it purged.
TEST(RunTimeLogOnANearlyFullDisk, IsPurged) {
    const platform::TestRoot root;
    platform::TestOnSmallDisk(*platform::NativePath("C:\\"), 20, [] {
        Database plays;
        EXPECT_EQ(OpenRunTimeLog(plays, RunLog::Plays, "C:\\LXRTLEvt.mdb"), 0u);
        // These 250000 plays are of one day and before the limit of 1 September, so nothing is to
        // be left of them.
        EXPECT_EQ(plays.Run("INSERT INTO [tblEvent] ([StartTime]) WITH RECURSIVE play(number) AS (SELECT 1 UNION ALL "
                            "SELECT number + 1 FROM play WHERE number < 250000) SELECT '1998-02-28' FROM play"),
                  0u);
        EXPECT_EQ(PurgeRunTimeLog(plays, RunLog::Plays, At("1998-12-01 12:00:00"), 3), 0u) << plays.Message();
        // Deleting rows leaves a SQLite file as large as it was; the room has to go back to the
        // disk as well.
        EXPECT_TRUE(platform::HasRoom(*platform::NativePath("C:\\"), 19'000'000));
        return testing::Test::HasFailure();
    });
}

}  // namespace
