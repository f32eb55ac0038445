/*
 * Spoils a database in several ways and checks what RepairDatabase brings back. The test builds a
 * table of 20,000 rows with an index and a trigger, keeps the file's bytes in memory and writes
 * them back with other damage each time. The order of the steps matters, because each repair that
 * mends something leaves one more .damaged file behind.
 */
#include "platform/store/repair.h"

#include <gmock/gmock.h>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/store/record_set.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

constexpr char kPath[] = "C:\\Log.mdb";
constexpr size_t kRows = 20'000;

// The insert uses the index and the trigger of the mended database; its row is left out of the
// count.
size_t CountRows(std::string_view path) {
    Database database;
    EXPECT_EQ(database.Open(path, DbOpen::ReadWrite), 0u) << database.Message();
    EXPECT_EQ(database.Check(), 0u);
    EXPECT_EQ(database.Run("INSERT INTO T (Name) VALUES ('last')"), 0u);
    RecordSet triggers(database);
    EXPECT_EQ(triggers.Open("sqlite_master", "[type] = 'trigger'"), 0u);
    EXPECT_EQ(triggers.Count(), 1u);
    RecordSet rows(database);
    EXPECT_EQ(rows.Open("T", "Name <> 'last'"), 0u);
    return rows.Count();
}

TEST(Repair, BringsBackWhatCanBeRead) {
    TestRoot root;
    {
        Database database;
        ASSERT_EQ(database.Open(kPath, DbOpen::Create), 0u);
        for (const char* sql :
             {"CREATE TABLE T (Name TEXT)", "CREATE TABLE Changes (n)", "CREATE INDEX Names ON T (Name COLLATE NOCASE)",
              "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n LIMIT 20000) INSERT INTO T SELECT "
              "'Customer ' || i FROM n",
              "CREATE TRIGGER Added AFTER INSERT ON T BEGIN INSERT INTO Changes VALUES (1); END"})
            ASSERT_EQ(database.Run(sql), 0u) << database.Message();
        EXPECT_EQ(RepairDatabase(kPath), kErrorSharingViolation);  // while somebody uses it
    }
    std::string whole;
    ASSERT_EQ(ReadWhole(kPath, whole), 0u);
    EXPECT_EQ(RepairDatabase(kPath), 0u);
    EXPECT_FALSE(Exists("C:\\Log.mdb.damaged"));

    constexpr size_t kPage = 4096;
    const size_t pages = whole.size() / kPage;
    for (const std::vector<size_t>& bad : {std::vector{pages / 4}, {pages / 4, pages / 3}, {pages - 1}}) {
        std::string damaged = whole;
        // 0x55 is not the mark of a page with table rows, so VisitStoredRows passes over these
        // pages.
        for (const size_t page : bad) damaged.replace(page * kPage, kPage, kPage, '\x55');
        ASSERT_EQ(WriteWhole(kPath, damaged), 0u);
        EXPECT_EQ(RepairDatabase(kPath), 0u);
        // That is more than 19,750 rows with one bad page and more than 19,500 with two.
        EXPECT_GT(CountRows(kPath), kRows - 250 * bad.size());  // a page has some two hundred
    }

    // Nearly the whole table.
    ASSERT_EQ(WriteWhole(kPath, whole.substr(0, 8 * kPage) + std::string(whole.size() - 8 * kPage, '\x55')), 0u);
    RepairReport report;
    EXPECT_EQ(RepairDatabase(kPath, report), 0u);
    // The three repairs in the loop have taken .damaged, .damaged2 and .damaged3.
    EXPECT_EQ(report.damagedFile, "C:\\Log.mdb.damaged4");
    ASSERT_EQ(report.incomplete.size(), 1u);
    EXPECT_EQ(report.incomplete[0].name, "T");
    EXPECT_LT(report.incomplete[0].rows, 2000);
    EXPECT_EQ(RepairDatabase(kPath, report), 0u);
    EXPECT_EQ(report.damagedFile, "");
    EXPECT_TRUE(report.incomplete.empty());

    // SQLite finds nothing wrong with a part of a page at the end, but nobody can open that.
    ASSERT_EQ(WriteWhole(kPath, whole + "x"), 0u);
    EXPECT_EQ(RepairDatabase(kPath), 0u);
    EXPECT_EQ(CountRows(kPath), kRows);

    std::string kept;
    ASSERT_EQ(ReadWhole("C:\\Log.mdb.damaged", kept), 0u);
    // The first copy was not written over by the last repair, whose copy is longer by the extra
    // byte.
    EXPECT_EQ(kept.size(), whole.size());

    for (const size_t size : {0, 5000}) {
        // Size 0 is refused before SQLite opens the file. The 5,000 bytes name no tables, and no
        // `emptyOne` is given to supply them.
        ASSERT_EQ(WriteWhole(kPath, std::string(size, 'x')), 0u);
        EXPECT_EQ(RepairDatabase(kPath), kErrorInvalidData) << size;
    }
    EXPECT_TRUE(Find("C:\\new*").empty());
}

}  // namespace
}  // namespace platform
