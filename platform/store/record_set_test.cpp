/*
 * Tries record sets and databases on real files, with a `TestRoot` for each test. Tests of the
 * fixture `RecordSets` begin with one open database and an empty table, and mostly follow a set
 * through moves, edits and changes by others. The `Databases` tests open files of their own and
 * often start a second process, which holds a lock or is killed in the middle of a change.
 * `AskPlainSqlite` plays the program that knows nothing of the suite's own rules.
 */
#include "platform/store/record_set.h"

#include <chrono>
#include <filesystem>
#include <thread>

#include <gmock/gmock.h>

#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/files/trash.h"
#include "platform/testing/other_process.h"
#include "platform/testing/plain_sqlite.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/testing/with_mounts.h"
#include "platform/time/clock.h"

namespace platform {
namespace {

using testing::ElementsAre;

constexpr char kPath[] = "C:\\Log.mdb";

// Gives a test an open database with an empty [Time Slot]. [Active] has no type, so it keeps
// values as they are given.
class RecordSets : public testing::Test {
protected:
    RecordSets() {
        // Not ASSERT, which returns from the function and can't be used in a constructor.
        EXPECT_EQ(m_database.Open(kPath, DbOpen::Create), 0u);
        Run("CREATE TABLE [Time Slot] ([TID] INTEGER PRIMARY KEY AUTOINCREMENT, [Rate Code] TEXT (255), "
            "[Start] REAL, [Active])");
    }

    void Run(std::string_view sql, std::initializer_list<DbValue> values = {}) {
        EXPECT_EQ(m_database.Run(sql, values), 0u) << sql << ": " << m_database.Message();
    }
    // In a new table the codes get the [TID] 1, 2, 3 and so on, in the order given.
    void Add(std::initializer_list<const char*> codes) {
        for (const char* code : codes) Run("INSERT INTO [Time Slot] ([Rate Code]) VALUES (?)", {code});
    }
    // Moves the set that it is given: afterwards there is no current row, and edits that waited
    // are dropped.
    std::string Codes(RecordSet& rows) {
        std::string codes;
        for (rows.MoveFirst(); !rows.AtEnd(); rows.MoveNext()) codes += rows.GetText("Rate Code") + " ";
        return codes;
    }

    // Stands before the database, which is therefore closed before its folder goes.
    TestRoot m_root;
    Database m_database;
};

TEST_F(RecordSets, RowsAreAddedEditedFoundAndDeleted) {
    RecordSet rows(m_database);
    ASSERT_EQ(rows.Open("Time Slot"), 0u);
    EXPECT_THAT(rows.Columns(), ElementsAre("TID", "Rate Code", "Start", "Active"));
    EXPECT_TRUE(rows.AtEnd());
    // There is no row yet that could be deleted.
    EXPECT_NE(rows.Delete(), 0u);

    rows.AddNew();
    // Brackets and another case still mean the column [Rate Code].
    rows.Set("[rate code]", "21\xB0");
    rows.Set("Start", 0.5);
    EXPECT_EQ(rows.Update(), 0u);
    EXPECT_EQ(rows.GetNumber("TID"), 1);
    rows.AddNew();
    // The first row, with its code, was current until now, but nothing of it may show in the new
    // one.
    EXPECT_EQ(rows.Get("Rate Code"), DbValue());
    // Nothing was set, so this adds a row of defaults alone; [TID] still gets its number.
    EXPECT_EQ(rows.Update(), 0u);
    EXPECT_EQ(rows.GetNumber("TID"), 2);
    EXPECT_EQ(rows.Get("[Rate Code]"), DbValue());
    EXPECT_EQ(rows.GetText("Rate Code"), "");

    EXPECT_TRUE(rows.FindFirst("[Rate Code] is null"));
    rows.Edit();
    rows.Set("Active", 1);
    rows.Set("Rate Code", "7 up");
    // The new value can be read before it is written.
    EXPECT_EQ(rows.GetText("Rate Code"), "7 up");
    EXPECT_EQ(rows.Update(), 0u);
    // The text "7 up" counts as the number that it begins with.
    EXPECT_EQ(rows.GetNumber("Rate Code"), 7);
    // A search without a match must not move the set, which stands on the second of two rows.
    EXPECT_FALSE(rows.FindFirst("[Rate Code] = 'none'"));
    EXPECT_EQ(rows.Position(), 1u);  // where it was

    rows.Edit();
    rows.Set("Rate Code", "dropped by the move");
    EXPECT_TRUE(rows.MoveFirst());
    EXPECT_EQ(rows.Get("Start"), DbValue(0.5));
    EXPECT_EQ(Codes(rows), "21\xB0 7 up ");
    // The moves in `Codes` ended the editing, so there is nothing to write.
    EXPECT_EQ(rows.Update(), kErrorNoMoreItems);

    while (rows.MoveFirst()) EXPECT_EQ(rows.Delete(), 0u);
    EXPECT_EQ(rows.Count(), 0u);
    // Both rows are gone, and their numbers were 1 and 2. Without AUTOINCREMENT SQLite would begin
    // at 1 again, and a key kept somewhere could then mean another row.
    Add({"next"});
    ASSERT_EQ(rows.Requery(), 0u);
    EXPECT_EQ(rows.GetNumber("TID"), 3) << "no number is given twice";
}

TEST_F(RecordSets, TextsAndNamesCompareWithoutRegardToCase) {
    // \xC9 and \xE9 are the same letter in two cases, so a search for either finds the first two.
    // The plain e of "cafe" is another letter, so 'CAFE' finds just the third.
    Add({"Caf\xC9", "caf\xE9", "cafe", "B", "a"});
    // A column that is added later must follow the same rule; the default puts 'Text' into all
    // five rows.
    Run("ALTER TABLE [Time Slot] ADD COLUMN [Text] TEXT DEFAULT 'Text'");
    // A collation that the statement names itself is kept, so 'A' doesn't find 'a' here.
    Run("CREATE TABLE Exact ([Name] TEXT COLLATE BINARY)");
    Run("INSERT INTO Exact VALUES ('a')");
    // The last value would change the condition if it were pasted into the statement. Bound, it is
    // a code that no row has.
    const struct {
        const char* table;
        const char* filter;
        std::vector<DbValue> values;
        size_t count;
    } cases[] = {
        {"[time slot]", "[Rate Code] = ?", {"CAF\xE9"}, 2},
        {"Time Slot", "[rate code] = 'CAFE'", {}, 1},
        {"Time Slot", "([Rate Code] = ?) and (TID < ?)", {"B", 9}, 1},
        {"Time Slot", "[TEXT] = 'TEXT'", {}, 5},
        {"Exact", "[Name] = 'A'", {}, 0},
        {"Time Slot", "[Rate Code] = ?", {"x' OR 1 = 1 --"}, 0},
    };
    RecordSet rows(m_database);
    for (auto& c : cases) {
        EXPECT_EQ(rows.Open(c.table, c.filter, c.values), 0u) << c.filter;
        EXPECT_EQ(rows.Count(), c.count) << c.filter;
    }
    EXPECT_EQ(rows.Open("Time Slot", "", {}, "[Rate Code] DESC"), 0u);
    // The first two codes compare as equal, so their keys decide, and those go upwards even under
    // DESC.
    EXPECT_EQ(Codes(rows), "Caf\xC9 caf\xE9 cafe B a ");
}

// The index was made with plain SQLite's NOCASE, which knows only the case of ASCII letters. The
// set must still find \xE9 by \xC9, and after both ways of opening plain SQLite must find its
// index in order.
TEST_F(RecordSets, FilesOfAnOlderVersionAreTakenOver) {
    const auto file = m_root.Folder() / "drive_c" / "Old.mdb";
    AskPlainSqlite(file,
                   "CREATE TABLE [File] ([Name] TEXT (255) COLLATE NOCASE); CREATE INDEX [By name] ON [File] "
                   "([Name]); INSERT INTO [File] VALUES ('Caf\xC3\xA9')");
    for (const DbOpen how : {DbOpen::Read, DbOpen::ReadWrite}) {
        Database old;
        ASSERT_EQ(old.Open("C:\\Old.mdb", how), 0u);
        RecordSet rows(old);
        EXPECT_EQ(rows.Open("File", "[Name] = ?", {"CAF\xC9"}), 0u) << old.Message();
        EXPECT_EQ(rows.Count(), 1u);
    }
    EXPECT_EQ(AskPlainSqlite(file, "PRAGMA integrity_check"), "ok");
}

// In both rounds the file is switched to a write-ahead log from outside. Opening it, even just to
// read, must bring back the journal that is deleted after use.
TEST_F(RecordSets, AFileToWhichAnotherProgramHasGivenALogIsUsedAllTheSame) {
    const auto file = m_root.Folder() / "drive_c" / "Log.mdb";
    for (const DbOpen how : {DbOpen::Read, DbOpen::ReadWrite}) {
        m_database.Close();
        EXPECT_EQ(AskPlainSqlite(file, "INSERT INTO [Time Slot] ([Start]) VALUES (1); PRAGMA journal_mode = WAL"),
                  "wal");
        ASSERT_EQ(m_database.Open(kPath, how), 0u) << m_database.Message();
        EXPECT_EQ(AskPlainSqlite(file, "INSERT INTO [Time Slot] ([Start]) VALUES (1); PRAGMA journal_mode"), "delete");
    }
    RecordSet rows(m_database);
    EXPECT_EQ(rows.Open("Time Slot"), 0u);
    // Two rounds with two rows each.
    EXPECT_EQ(rows.Count(), 4u);
}

// A second connection deletes and adds rows while the set stands on "b". The keys were read before
// that, so "f" stays unseen until `Requery`, and "c" is passed over when the move comes to it.
TEST_F(RecordSets, WhatOthersAddAndDeleteDoesNotMoveIt) {
    Add({"a", "b", "c", "d", "e"});
    RecordSet rows(m_database);
    ASSERT_EQ(rows.Open("Time Slot"), 0u);
    rows.MoveTo(1);

    Database other;
    ASSERT_EQ(other.Open(kPath, DbOpen::ReadWrite), 0u);
    EXPECT_EQ(other.Run("DELETE FROM [Time Slot] WHERE [Rate Code] IN ('a', 'c')"), 0u);
    EXPECT_EQ(other.Run("INSERT INTO [Time Slot] ([Rate Code]) VALUES ('f')"), 0u);
    // "b" is read from memory, and its place holds although "a" before it is gone.
    EXPECT_EQ(rows.GetText("Rate Code"), "b");
    EXPECT_TRUE(rows.MoveNext());
    EXPECT_EQ(rows.GetText("Rate Code"), "d");
    EXPECT_EQ(Codes(rows), "b d e ");
    EXPECT_EQ(rows.Requery(), 0u);
    EXPECT_EQ(Codes(rows), "b d e f ");

    rows.MoveFirst();
    // The row goes between the move and the `Update`, which then changes nothing and has to say
    // so.
    EXPECT_EQ(other.Run("DELETE FROM [Time Slot] WHERE [Rate Code] = 'b'"), 0u);
    rows.Edit();
    rows.Set("Rate Code", "B");
    EXPECT_EQ(rows.Update(), kErrorNoMoreItems);
}

// A failed `Open` still remembers its table, so the set can be used once that exists.
TEST_F(RecordSets, ColumnsThatComeLateAreFound) {
    RecordSet rows(m_database);
    EXPECT_EQ(rows.Open("Sign"), kErrorInvalidParameter);
    Run("CREATE TABLE Sign ([Name] TEXT)");
    rows.AddNew();
    rows.Set("Name", "North");
    EXPECT_EQ(rows.Update(), 0u);
    EXPECT_EQ(rows.GetText("Name"), "North");
    // The set knows one name, but the next row comes with two columns, which makes it read the
    // names again.
    Run("ALTER TABLE Sign ADD COLUMN [Rows] DEFAULT 64");
    rows.MoveFirst();
    EXPECT_EQ(rows.GetNumber("Rows"), 64);
}

// After a `Delete` the set stands between rows, and `MoveNext` must reach the row right behind,
// not the one after that.
TEST_F(RecordSets, RowsCanBeDeletedOnTheWay) {
    Add({"a", "b", "c", "d"});
    RecordSet rows(m_database);
    ASSERT_EQ(rows.Open("Time Slot"), 0u);
    rows.MoveNext();
    EXPECT_EQ(rows.Delete(), 0u);
    EXPECT_TRUE(rows.AtEnd());
    EXPECT_TRUE(rows.MoveNext());
    EXPECT_EQ(rows.GetText("Rate Code"), "c");
    EXPECT_EQ(rows.Delete(), 0u);
    EXPECT_TRUE(rows.MoveNext());
    EXPECT_EQ(rows.GetText("Rate Code"), "d");
    // "d" was the last row; the set is now at the end, and `MoveFirst` still finds "a".
    EXPECT_FALSE(rows.MoveNext());
    EXPECT_TRUE(rows.MoveFirst());
    EXPECT_EQ(rows.GetText("Rate Code"), "a");
}

TEST_F(RecordSets, FailuresHaveANumberAndAText) {
    Run("CREATE TABLE Sign ([Name] TEXT UNIQUE)");
    Run("INSERT INTO Sign VALUES ('North')");
    // The first four messages are SQLite's own. COLLATE appears in one although the statement has
    // no such word, because it is put behind TEXT before SQLite sees it. Two statements in one
    // text are refused without a message from SQLite, so the text for the number stands in.
    const struct {
        const char* sql;
        Error error;
        const char* message;
    } cases[] = {
        {"INSERT INTO Sign VALUES ('NORTH')", kErrorAlreadyExists, "UNIQUE constraint failed: Sign.Name"},
        {"DELETE FROM Sing", kErrorInvalidParameter, "no such table: Sing"},
        {"CREATE TABLE [Sing", kErrorInvalidParameter, "unrecognized token: \"[Sing\""},
        {"CREATE TABLE Sing (a TEXT (2", kErrorInvalidParameter, "near \"COLLATE\": syntax error"},
        {"DELETE FROM Sign WHERE 0; DROP TABLE Sign", kErrorInvalidParameter, "A parameter is not valid."},
    };
    for (auto& c : cases) {
        EXPECT_EQ(m_database.Run(c.sql), c.error) << c.sql;
        EXPECT_EQ(m_database.Message(), c.message);
    }
    // Blanks and a line end behind the semicolon are no second statement.
    EXPECT_EQ(m_database.Run("DELETE FROM Sign WHERE 0 ; \n"), 0u);

    RecordSet rows(m_database);
    EXPECT_EQ(rows.Open("Sing"), kErrorInvalidParameter);
    EXPECT_TRUE(rows.AtEnd());
    ASSERT_EQ(rows.Open("Sign"), 0u);
    rows.AddNew();
    // Clashes with 'North', as UNIQUE doesn't regard case either.
    rows.Set("Name", "north");
    EXPECT_EQ(rows.Update(), kErrorAlreadyExists);
    rows.Set("Name", "South");  // the new row is still being edited
    EXPECT_EQ(rows.Update(), 0u);
    rows.Edit();
    // The quotation mark must stay a part of the name. So this is a column that doesn't exist, and
    // not the end of a name with more SQL behind it.
    rows.Set("Nam\" = 1 --", "x");
    EXPECT_EQ(rows.Update(), kErrorInvalidParameter);

    // The `Database` object lives on without its file, so the set can still be asked and answers
    // with an error.
    m_database.Close();
    EXPECT_FALSE(rows.MoveFirst());
    EXPECT_EQ(rows.Failure(), kErrorInvalidHandle);
    EXPECT_EQ(m_database.Run("DELETE FROM Sign"), kErrorInvalidHandle);
}

// Event is dropped and made again, which puts it last. The first round looks at the tables before
// compacting, the second at what compacting has left.
TEST_F(RecordSets, TablesKeepTheOrderOfTheirMakingWhenCompacted) {
    for (const char* name : {"Customer", "Event", "File", "Rates"}) Run("CREATE TABLE " + std::string(name) + " (a)");
    Run("DROP TABLE Event");
    Run("CREATE TABLE Event (a)");
    for (int i = 0; i < 2; ++i) {
        EXPECT_THAT(m_database.Tables(), ElementsAre("Time Slot", "Customer", "File", "Rates", "Event"));
        EXPECT_EQ(m_database.Compact(), 0u);
        EXPECT_EQ(m_database.Check(), 0u);
    }
}

// Fills 100 rows with 8,000 characters each, as `hex` writes two for each byte. Compacting is
// asked for only when at least a quarter of the file is free.
TEST_F(RecordSets, GiveBackRoomWhereItIsWorthTheWork) {
    Run("INSERT INTO [Time Slot] ([Rate Code]) WITH n(i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n WHERE i < 100) "
        "SELECT hex(zeroblob(4000)) FROM n");
    const auto sizeWithout = [&](const char* rows) {
        Run(std::string("DELETE FROM [Time Slot] WHERE ") + rows);
        EXPECT_EQ(m_database.Compact(0.25), 0u);
        FileInfo file;
        EXPECT_EQ(GetInfo(kPath, file), 0u);
        return file.size;
    };
    // Deletes nothing, for the size to compare with.
    const auto size = sizeWithout("0");
    // Ten rows of 100 are about a tenth of the file, too little to be worth it.
    EXPECT_EQ(sizeWithout("[TID] % 10 = 0"), size);
    // Takes 40 more, those whose numbers end in 1 to 4. Now about half is free, and the file must
    // shrink.
    EXPECT_LT(sizeWithout("[TID] % 10 < 5"), size * 2 / 3);
}

// Spoils one sector after another and copies over a good copy each time. Either the damage is
// noticed and the good copy stays, or the sector held nothing that matters and the new copy has
// the same bytes.
TEST_F(RecordSets, ADamagedSectorComesIntoNoCopy) {
    constexpr char kCopy[] = "C:\\Copy.mdb";
    constexpr size_t kSector = 512;
    Run("CREATE INDEX Codes ON [Time Slot] ([Rate Code])");
    Run("WITH n(i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n WHERE i < 300) "
        "INSERT INTO [Time Slot] ([Rate Code]) SELECT 'Customer ' || i FROM n");
    ASSERT_EQ(m_database.CopyTo(kCopy), 0u);
    m_database.Close();
    std::string whole, copied, now;
    ASSERT_EQ(ReadWhole(kPath, whole), 0u);
    ASSERT_EQ(ReadWhole(kCopy, copied), 0u);
    int refused = 0;
    for (size_t at = 0; at < whole.size(); at += kSector) {
        // Begins from the whole file each time, so that one sector at a time is damaged.
        ASSERT_EQ(WriteWhole(kPath, std::string(whole).replace(at, kSector, kSector, '\x55')), 0u);
        Database damaged;
        // When opening fails already, no copy is tried; both count as refused.
        refused += damaged.Open(kPath, DbOpen::ReadWrite) || damaged.CopyTo(kCopy, true);
        ASSERT_EQ(ReadWhole(kCopy, now), 0u);
        EXPECT_TRUE(now == copied) << at;
    }
    // Without this the test would also pass if no damage were ever noticed.
    EXPECT_GT(refused, 0);
}

TEST_F(RecordSets, OneThatWasCutOffIsRefused) {
    for (int i = 0; i < 100; ++i) Add({"A rate code that takes some room"});
    m_database.Close();
    std::string whole;
    ASSERT_EQ(ReadWhole(kPath, whole), 0u);
    // The first piece is 100 bytes long, just the header of an SQLite file; the others end at many
    // places behind it.
    for (size_t size = 100; size < whole.size(); size += 1000) {
        ASSERT_EQ(WriteWhole(kPath, whole.substr(0, size)), 0u);
        Database cut;
        EXPECT_NE(cut.Open(kPath, DbOpen::Read), 0u) << size << " of " << whole.size();
    }
}

// 30,000 rows of 100 characters make 3 million, more than the small disk holds. The copy must fail
// with that reason and leave no half-written file.
TEST_F(RecordSets, ACopyWithoutRoomLeavesNothing) {
    Run("WITH n(i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n WHERE i < 30000) "
        "INSERT INTO [Time Slot] ([Rate Code]) SELECT hex(randomblob(50)) FROM n");
    ASSERT_EQ(MakeFolder("C:\\Small"), 0u);
    m_database.Close();
    TestOnSmallDisk(m_root.Folder() / "drive_c" / "Small", 1, [&] {
        Database own;
        // The numbers tell which step went wrong: opening, the kind of failure, or something left
        // in the folder.
        if (own.Open(kPath, DbOpen::ReadWrite)) return 1;
        if (own.CopyTo("C:\\Small\\Log.mdb") != kErrorDiskFull) return 2;
        return Find("C:\\Small\\*").empty() ? 0 : 3;
    });
}

// Of three transactions one is rolled back, one committed and one left open when the database
// closes. Only the second may be found afterwards.
TEST_F(RecordSets, ATransactionIsKeptOrLostAsOne) {
    EXPECT_EQ(m_database.Begin(), 0u);
    Add({"lost"});
    m_database.Rollback();
    EXPECT_EQ(m_database.Begin(), 0u);
    Add({"a", "b"});
    EXPECT_EQ(m_database.Commit(), 0u);
    EXPECT_EQ(m_database.Begin(), 0u);
    Add({"lost, too"});
    m_database.Close();
    ASSERT_EQ(m_database.Open(kPath, DbOpen::Read), 0u);
    RecordSet rows(m_database);
    EXPECT_EQ(rows.Open("Time Slot"), 0u);
    EXPECT_EQ(Codes(rows), "a b ");
    // This time the file was opened to read.
    EXPECT_EQ(m_database.Run("DELETE FROM [Time Slot]"), kErrorAccessDenied);
}

TEST(Databases, OpenAsFarAsOthersAllow) {
    TestRoot root;
    EXPECT_EQ(WriteWhole("C:\\Text.mdb", std::string(5000, 'x')), 0u);
    EXPECT_EQ(WriteWhole("C:\\Marked.mdb", ""), 0u);
    EXPECT_EQ(SetReadOnly("C:\\Marked.mdb", true), 0u);
    Database database;
    // `Create` must not put a new database in place of a file that is something else. An empty
    // file is an empty database to SQLite, so the marked one can be read. The last case also shows
    // that success clears the message of the failure before it.
    const struct {
        const char* path;
        DbOpen how;
        Error error;
        const char* message;
    } cases[] = {
        {"C:\\None.mdb", DbOpen::ReadWrite, kErrorFileNotFound, "The file was not found."},
        {"C:\\None\\None.mdb", DbOpen::Create, kErrorPathNotFound, "The folder was not found."},
        {"C:\\Text.mdb", DbOpen::Read, kErrorInvalidData, "The data is damaged."},
        {"C:\\Text.mdb", DbOpen::Create, kErrorInvalidData, "The data is damaged."},
        {"C:\\Marked.mdb", DbOpen::ReadWrite, kErrorAccessDenied, "Access is denied."},
        {"C:\\Marked.mdb", DbOpen::Read, 0, ""},
    };
    for (auto& c : cases) {
        EXPECT_EQ(database.Open(c.path, c.how), c.error) << c.path;
        EXPECT_EQ(database.Message(), c.message) << c.path;
        EXPECT_EQ(database.IsOpen(), !c.error) << c.path;
    }

    // Another process holds the file in each of the three ways. Read and ReadWrite let others in,
    // Exclusive lets nobody in, and asking for Exclusive or deleting the file fails even beside a
    // mere reader.
    for (DbOpen held : {DbOpen::Read, DbOpen::ReadWrite, DbOpen::Exclusive}) {
        OtherProcess editor([&] {
            Database database;
            // The first `Open` makes the file, the second holds it in the way that is tried.
            if (database.Open(kPath, DbOpen::Create) || database.Open(kPath, held)) return 1;
            OtherProcess::Rest();
        });
        Error shared = held == DbOpen::Exclusive ? kErrorSharingViolation : 0;
        EXPECT_EQ(database.Open(kPath, DbOpen::Read), shared);
        EXPECT_EQ(database.Open(kPath, DbOpen::ReadWrite), shared);
        EXPECT_EQ(database.Open(kPath, DbOpen::Exclusive), kErrorSharingViolation);
        EXPECT_EQ(Delete(kPath), kErrorSharingViolation);
        // Killed, not closed: what it held must go with the process.
        editor.Kill();
        EXPECT_EQ(database.Open(kPath, DbOpen::Exclusive), 0u);
        database.Close();
    }
}

TEST(Databases, ProcessesWaitForEachOtherAndNotForever) {
    using namespace std::chrono;
    TestRoot root;
    Database database;
    ASSERT_EQ(database.Open(kPath, DbOpen::Create), 0u);
    EXPECT_EQ(database.Run("CREATE TABLE T (n INTEGER)"), 0u);
    database.Close();
    // Each row is a change of its own, so two processes doing this have 20 chances each to meet.
    auto add = [](Database& database) {
        for (int i = 0; i < 20; ++i)
            if (Error error = database.Run("INSERT INTO T VALUES (?)", {i})) return error;
        return Error{0};
    };
    {
        OtherProcess other([&] {
            Database own;
            if (own.Open(kPath, DbOpen::ReadWrite)) return 1;
            OtherProcess::LetGoOn();
            return add(own) ? 2 : 0;
        });
        ASSERT_EQ(database.Open(kPath, DbOpen::ReadWrite), 0u);
        EXPECT_EQ(add(database), 0u);
        EXPECT_EQ(other.Result(), 0);
        RecordSet rows(database);
        EXPECT_EQ(rows.Open("T"), 0u);
        // 20 rows from each process: whoever came second has waited, and no row was lost.
        EXPECT_EQ(rows.Count(), 40u);
        database.Close();
    }

    // Leaves a transaction open that has deleted all rows but never ends.
    OtherProcess holder([&] {
        Database own;
        if (own.Open(kPath, DbOpen::ReadWrite) || own.Begin() || own.Run("DELETE FROM T")) return 1;
        OtherProcess::Rest();
    });
    ASSERT_EQ(database.Open(kPath, DbOpen::ReadWrite), 0u);
    database.SetBusyLimit(50);
    auto start = steady_clock::now();
    EXPECT_EQ(database.Run("INSERT INTO T VALUES (1)"), kErrorSharingViolation);
    // It has waited its 50 milliseconds, but not the 2,000 that hold without `SetBusyLimit`.
    EXPECT_GE(steady_clock::now() - start, milliseconds(50));
    EXPECT_LT(steady_clock::now() - start, seconds(1));
    EXPECT_EQ(database.Message(), "The file is in use by another program.");
    RecordSet rows(database);
    EXPECT_EQ(rows.Open("T"), 0u);  // readers go on
    // The deletion next door isn't committed, so readers still find every row.
    EXPECT_EQ(rows.Count(), 40u);
    holder.Kill();
    // The kill has freed the file for writers.
    EXPECT_EQ(database.Run("INSERT INTO T VALUES (1)"), 0u);
}

// A reader finds the last whole state, also right after a writer was killed while it put another one in place.
TEST(Databases, AWriterKilledAtAnyMomentIsUndone) {
    TestRoot root;
    const std::string filling(20000, 'x');
    // The kill comes after 0, 300, 600 and up to 7,200 microseconds, to meet the writer at
    // different points. The file is kept from round to round.
    for (int round = 0; round < 25; ++round) {
        OtherProcess writer([&] {
            Database own;
            if (own.Open(kPath, DbOpen::Create)) return 1;
            if (own.Tables().empty() && own.Run("CREATE TABLE T (n INTEGER, filling TEXT)")) return 2;
            OtherProcess::LetGoOn();
            // Has no end of its own; the process leaves this loop by the kill or with the number
            // of the step that failed.
            for (int i = 0;; ++i) {
                if (own.Begin() || own.Run("DELETE FROM T")) return 3;
                for (int row = 0; row < 3; ++row)
                    if (own.Run("INSERT INTO T VALUES (?, ?)", {i, filling})) return 4;
                if (own.Commit()) return 5;
            }
        });
        std::this_thread::sleep_for(std::chrono::microseconds(300 * round));
        writer.Kill();
        Database database;
        ASSERT_EQ(database.Open(kPath, DbOpen::Read), 0u) << database.Message();
        EXPECT_EQ(database.Check(), 0u);
        RecordSet rows(database);
        ASSERT_EQ(rows.Open("T"), 0u) << database.Message();
        // Three rows from a finished transaction, or none when no round has come to a commit yet.
        // One or two would be half a change.
        EXPECT_TRUE(rows.Count() == 3 || rows.Count() == 0) << rows.Count();
        int64_t first = rows.GetNumber("n");
        // The rows of one transaction share their n, so two different ones would be a mixture of
        // two states.
        for (; !rows.AtEnd(); rows.MoveNext()) EXPECT_EQ(rows.GetNumber("n"), first);
    }
}

// Before its file goes elsewhere: there, and to the next file of that name, nothing is left to undo.
TEST(Databases, AKilledWriterIsUndoneWhereverItsFileGoes) {
    TestRoot root;
    // Commits the rows, then begins to delete them and stops. With a cache of one page SQLite has
    // to write changed pages to the file before the commit, so after the kill the file is half
    // changed and its journal is needed.
    const auto crash = [](int rows) {
        return OtherProcess([rows] {
            Database own;
            if (own.Open(kPath, DbOpen::Create) || own.Run("CREATE TABLE T (filling TEXT)") || own.Begin()) return 1;
            for (int row = 0; row < rows; ++row)
                if (own.Run("INSERT INTO T VALUES (?)", {std::string(4000, 'x')})) return 2;
            if (own.Commit() || own.Run("PRAGMA cache_size = 1") || own.Begin() || own.Run("DELETE FROM T")) return 3;
            OtherProcess::Rest();
        });
    };
    // The whole state is the one before the deletion: 200 rows in a file that passes `Check`.
    const auto count = [](std::string_view path) {
        Database database;
        EXPECT_EQ(database.Open(path, DbOpen::Read), 0u) << database.Message();
        EXPECT_EQ(database.Check(), 0u);
        RecordSet rows(database);
        EXPECT_EQ(rows.Open("T"), 0u);
        return rows.Count();
    };
    // Keeps the trash inside the test's own folder.
    setenv("XDG_DATA_HOME", root.Folder().c_str(), 1);
    // `place` is where the file is found afterwards, empty when it is gone. The last way uses up
    // the copy that the second has left, so their order matters: it puts a sound file in the place
    // of the half-changed one.
    const struct {
        std::string place;
        std::function<Error()> go;
    } ways[] = {
        {"C:\\Moved", [] { return Move(kPath, "C:\\Moved"); }},
        {"C:\\Copy", [] { return Copy(kPath, "C:\\Copy"); }},
        {*StoredPath(root.Folder() / "Trash/files/Log.mdb"), [] { return MoveToTrash(*NativePath(kPath)) ? 0 : 1; }},
        {"", [] { return Delete(kPath); }},
        {kPath, [] { return Move("C:\\Copy", "C:\\Next") || Replace("C:\\Next", kPath); }},
    };
    for (const auto& [place, go] : ways) {
        SCOPED_TRACE(place);
        std::ignore = Delete(kPath);
        crash(200).Kill();
        const std::string journal = std::string(kPath) + "-journal";
        // Works only if both files are there, so the round really begins with a journal left over.
        for (const std::string& file : {std::string(kPath), journal})
            ASSERT_EQ(SetWriteTime(file, 0x01D0000000000000), 0u);
        EXPECT_EQ(go(), 0u);
        // A journal that stayed would be applied to the next file of that name, one that went
        // along to the file in its new place.
        EXPECT_FALSE(Exists(journal));
        EXPECT_FALSE(Exists(place + "-journal"));
        EXPECT_EQ(place.empty() ? 200 : count(place), 200u);
    }
}

// A copy of the database as it was when the last change to it began.
void PutBackupInPlace() {
    const std::filesystem::path file = *NativePath(kPath), copy = file.string() + ".copy";
    std::filesystem::copy_file(file, copy);
    // Gives the name to the copy. Whoever has the former file open keeps it, though it no longer
    // has a name.
    std::filesystem::rename(copy, file);
}

// Both files belong to the same path and so to the same name for a journal. The second writer must
// therefore wait, although its file is another one.
TEST(Databases, AChangeThatIsBeingMadeToTheFormerFileLeavesItsSuccessorAlone) {
    TestRoot root;
    Database former, next;
    ASSERT_EQ(former.Open(kPath, DbOpen::Create), 0u);
    ASSERT_EQ(former.Run("CREATE TABLE T (n)"), 0u);
    ASSERT_EQ(former.Run("INSERT INTO T VALUES ('backup')"), 0u);
    ASSERT_EQ(former.Begin(), 0u);
    // Not committed, so the copy made next still says 'backup'.
    ASSERT_EQ(former.Run("UPDATE T SET n = 'former'"), 0u);
    PutBackupInPlace();
    ASSERT_EQ(next.Open(kPath, DbOpen::ReadWrite), 0u);
    next.SetBusyLimit(0);
    EXPECT_EQ(next.Run("UPDATE T SET n = 'next'"), kErrorSharingViolation);
    // Goes to the file without a name; the text at the end shows that nothing of it reached the
    // new one.
    EXPECT_EQ(former.Commit(), 0u);
    EXPECT_EQ(next.Run("UPDATE T SET n = n || ' and next'"), 0u) << next.Message();
    RecordSet rows(next);
    EXPECT_EQ(rows.Open("T"), 0u);
    EXPECT_EQ(rows.GetText("n"), "backup and next");
}

// Here the successor is in the middle of a change, and the reader of the former file finds a
// journal beside its path. It must not take that for one left by a killed writer and undo it.
TEST(Databases, WhoeverHasTheFormerFileOpenLeavesTheChangesOfItsSuccessorAlone) {
    TestRoot root;
    Database former, next;
    ASSERT_EQ(former.Open(kPath, DbOpen::Create), 0u);
    ASSERT_EQ(former.Run("CREATE TABLE T (n)"), 0u);
    PutBackupInPlace();
    ASSERT_EQ(next.Open(kPath, DbOpen::ReadWrite), 0u);
    // Ten pages are at most 655,360 bytes, since SQLite's largest page has 65,536, so the million
    // bytes can't wait in memory for the commit.
    ASSERT_EQ(next.Run("PRAGMA cache_size = 10"), 0u);  // some of it is written at once
    ASSERT_EQ(next.Begin(), 0u);
    ASSERT_EQ(next.Run("INSERT INTO T VALUES (randomblob(1000000))"), 0u);
    RecordSet rows(former);
    EXPECT_EQ(rows.Open("T"), 0u);
    // Fails if the reader has taken the journal away.
    EXPECT_EQ(next.Commit(), 0u);
}

// A row written to the replaced file would be lost without a word, so the change has to fail.
// Opening the path again leads to the new file.
TEST(Databases, NothingIsWrittenToAFileThatNobodyFindsAnyMore) {
    TestRoot root;
    Database database;
    ASSERT_EQ(database.Open(kPath, DbOpen::Create), 0u);
    ASSERT_EQ(database.Run("CREATE TABLE T (n)"), 0u);
    PutBackupInPlace();
    EXPECT_EQ(database.Run("INSERT INTO T VALUES (1)"), kErrorFileInvalid);
    ASSERT_EQ(database.Open(kPath, DbOpen::ReadWrite), 0u);
    EXPECT_EQ(database.Run("INSERT INTO T VALUES (1)"), 0u);
}

// Whatever else a process does with the file of a database that it writes, other processes are kept out.
TEST(Databases, ClosingTheFileElsewhereLeavesTheLocks) {
    TestRoot root;
    OtherProcess other([] {
        // Tries to write only after the other side has closed its handles, for which the file
        // Closed is the sign. With no time to wait, `Begin` then shows at once whether the lock
        // still holds.
        OtherProcess::LetGoOn();
        while (!Exists("C:\\Closed")) Sleep(1);
        Database own;
        if (own.Open(kPath, DbOpen::ReadWrite)) return 1;
        own.SetBusyLimit(0);
        return own.Begin() == kErrorSharingViolation ? 0 : 2;
    });
    Database writes, closes;
    ASSERT_EQ(writes.Open(kPath, DbOpen::Create), 0u);
    EXPECT_EQ(writes.Run("CREATE TABLE T (n INTEGER)"), 0u);
    ASSERT_EQ(closes.Open(kPath, DbOpen::Read), 0u);
    EXPECT_EQ(writes.Begin(), 0u);
    Database refused;
    EXPECT_EQ(refused.Open(kPath, DbOpen::Exclusive), kErrorSharingViolation);
    EXPECT_EQ(Copy(kPath, "C:\\Copy.mdb"), 0u);
    closes.Close();
    EXPECT_EQ(WriteWhole("C:\\Closed", ""), 0u);
    EXPECT_EQ(other.Result(), 0);
}

// A share that stops answering must cost a caller a few seconds and an error, not hold it for
// good.
TEST(DatabaseOnAShare, HoldsNoWindowUpWhileItHangs) {
    const TestRoot root;
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    {
        // Made through B: and read through S:, which lead to the same file. The block closes it
        // before the share hangs.
        Database database;
        ASSERT_EQ(database.Open("B:\\Log.mdb", DbOpen::Create), 0u);
        ASSERT_EQ(database.Run("CREATE TABLE Played (Name)"), 0u);
    }
    Thread window("window", [&] {
        WaitForNoFolder();
        Database database;
        ASSERT_EQ(database.Open("S:\\Log.mdb", DbOpen::Read), 0u);
        share.Hang();
        const int64_t start = Ticks();
        EXPECT_EQ(RecordSet(database).Open("Played"), kErrorNoAnswer);
        // Less than eight seconds from the question to the error.
        EXPECT_LT(Ticks() - start, 8 * kTicksPerSecond);
        share.Answer();
        Sleep(100);
        // The same open database works again once the share answers, without another `Open` of the
        // file.
        EXPECT_EQ(RecordSet(database).Open("Played"), 0u);
    });
    window.Join();
}

}  // namespace
}  // namespace platform
