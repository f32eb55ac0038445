/*
 * Checks that a `Query` refuses texts that write, attach or load, reads the others, and stops when
 * the database's watch says so. A refusal shows as no row, an error number and a message.
 */
#include "platform/store/query.h"

#include <gmock/gmock.h>

#include "platform/files/file.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

TEST(Queries, ReadAndDoNothingElse) {
    TestRoot root;
    Database database;
    ASSERT_EQ(database.Open("C:\\Log.mdb", DbOpen::Create), 0u);
    for (const char* sql : {"CREATE TABLE [File] ([Name] TEXT, n INTEGER)", "INSERT INTO [File] VALUES ('Caf\xE9', 2)",
                            "DELETE FROM [File] WHERE n = 0"})  // known to the connection already
        ASSERT_EQ(database.Run(sql), 0u);
    // Besides forbidden commands, these are two statements in one text, a table that doesn't
    // exist, and no statement at all.
    const char* const refused[] = {
        "DELETE FROM [File] WHERE n = 0",
        "DELETE FROM [File]",
        "DROP TABLE [File]",
        "ATTACH 'other.mdb' AS x",
        "VACUUM INTO 'other.mdb'",
        "PRAGMA user_version = 7",
        "SELECT load_extension('x')",
        "SELECT 1; DELETE FROM [File]",
        "SELECT * FROM [Fiel]",
        "",
    };
    for (const char* sql : refused) {
        Query query(database, sql);
        EXPECT_FALSE(query.Next()) << sql;
        EXPECT_NE(query.Failure(), 0u) << sql;
        EXPECT_NE(database.Message(), "") << sql;
    }
    {
        // The one row has n = 2, so x is 2 * 1.5 = 3.0, a real. `upper` turns f into F but leaves
        // \xE9 as it is.
        Query query(database, "WITH f AS (SELECT * FROM [File])\nSELECT upper([Name]) AS Title, n * 1.5 AS x FROM f");
        EXPECT_THAT(query.Columns(), testing::ElementsAre("Title", "x"));
        ASSERT_TRUE(query.Next()) << database.Message();
        EXPECT_EQ(query.Get(0), DbValue("CAF\xE9"));
        EXPECT_EQ(query.Get(1), DbValue(3.0));
        EXPECT_FALSE(query.Next());
        EXPECT_EQ(query.Failure(), 0u);
    }
    EXPECT_EQ(database.Run("DELETE FROM [File]"), 0u);  // afterwards it may be changed again

    database.SetWatch([] { return false; });
    // `count(*)` needs the last row of a recursion that has none, so only the watch can end this.
    Query endless(database, "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) SELECT count(*) FROM n");
    EXPECT_FALSE(endless.Next());
    EXPECT_EQ(endless.Failure(), kErrorOperationAborted);
}

}  // namespace
}  // namespace platform
