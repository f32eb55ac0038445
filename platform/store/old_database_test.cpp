/*
 * Writes databases of the old kind into a test root, opens them through Database, and checks the
 * rows as well as the files in the folder. Opening for reading leaves a single file; opening for
 * writing puts a new database in its place and keeps the old bytes beside it. Files that cannot be
 * read or replaced must give an error and leave no second file.
 */
#include "platform/testing/old_database.h"

#include <gmock/gmock.h>

#include "platform/files/file.h"
#include "platform/files/mapped_file.h"
#include "platform/store/record_set.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

using testing::ElementsAre;

constexpr char kPath[] = "C:\\Week.SDX";

std::string Names(Database& database) {
    RecordSet rows(database);
    // Table and column names are spelled in other cases than in the file and must match all the
    // same. The empty name sorts first, hence "/last " comes before the other row.
    EXPECT_EQ(rows.Open("sign", "[name] LIKE ? OR [Name] = ''", {"%\xE9%"}, "[Name]"), 0u) << database.Message();
    std::string names;
    for (; !rows.AtEnd(); rows.MoveNext()) names += rows.GetText("NAME") + "/" + rows.GetText("Place") + " ";
    return names;
}

std::vector<std::string> Files() {
    std::vector<std::string> names;
    for (const FileInfo& file : Find("C:\\*", FindWhat::Files)) names.push_back(file.name);
    return names;
}

TEST(OldDatabases, AreReadAsIfTheyWereOfThisKind) {
    TestRoot root;
    std::vector<std::vector<std::string>> signs(5000, {"North", "\"A\\B\""});  // on many pages
    signs[7] = {"Caf\xE9", " "};
    // The last of 5,000 rows, so a read that stops early fails the test.
    signs[4999] = {"", "last"};
    const std::string old = OldDatabase("Sign", {"Name", "Place"}, signs);
    ASSERT_EQ(WriteWhole(kPath, old), 0u);

    Database reader;
    ASSERT_EQ(reader.Open(kPath, DbOpen::Read), 0u);
    EXPECT_THAT(reader.Tables(), ElementsAre("Sign"));
    EXPECT_EQ(Names(reader), "/last Caf\xE9/  ");
    EXPECT_NE(reader.Run("DELETE FROM Sign"), 0u);
    reader.Close();
    EXPECT_THAT(Files(), ElementsAre("Week.SDX"));

    Database writer;
    ASSERT_EQ(writer.Open(kPath, DbOpen::ReadWrite), 0u);
    // \xC9 is the capital of the \xE9 in the row, so the comparison must ignore case beyond ASCII,
    // too.
    ASSERT_EQ(writer.Run("DELETE FROM Sign WHERE [Name] = 'CAF\xC9'"), 0u);
    writer.Close();
    ASSERT_EQ(reader.Open(kPath, DbOpen::Read), 0u);
    EXPECT_EQ(Names(reader), "/last ");
    std::string kept;
    EXPECT_EQ(ReadWhole("C:\\Week.SDX.old", kept), 0u);
    EXPECT_EQ(kept, old);
    EXPECT_EQ(Files().size(), 2u);
}

TEST(OldDatabases, ThatCannotBeReadStayAsTheyAre) {
    TestRoot root;
    const std::string whole = OldDatabase("Sign", {"Name"}, {{"North"}});
    // One file ends after 100 bytes; the other keeps its first 2,048 bytes and has nothing but
    // 0x7F after them.
    for (const std::string& bytes : {whole.substr(0, 100), whole.substr(0, 2048) + std::string(9000, '\x7F')}) {
        ASSERT_EQ(WriteWhole(kPath, bytes), 0u);
        Database database;
        for (const DbOpen how : {DbOpen::Read, DbOpen::ReadWrite, DbOpen::Create})
            EXPECT_EQ(database.Open(kPath, how), kErrorInvalidData);
        std::string after;
        EXPECT_EQ(ReadWhole(kPath, after), 0u);
        EXPECT_EQ(after, bytes);
        EXPECT_THAT(Files(), ElementsAre("Week.SDX"));
    }
    ASSERT_EQ(WriteWhole(kPath, whole), 0u);
    File copier;
    ASSERT_EQ(copier.Open(kPath, Access::Read, Share::ReadWrite), 0u);
    Database writer;
    EXPECT_EQ(writer.Open(kPath, DbOpen::ReadWrite), kErrorSharingViolation);

    MappedFile mapped;
    ASSERT_EQ(mapped.Map(copier, 0, false), 0u);
    // The mapping outlives the handle it was made from, so the file still cannot be replaced, now
    // with another error.
    copier.Close();
    EXPECT_EQ(writer.Open(kPath, DbOpen::ReadWrite), kErrorUserMappedFile);
    EXPECT_THAT(Files(), ElementsAre("Week.SDX"));
}

}  // namespace
}  // namespace platform
