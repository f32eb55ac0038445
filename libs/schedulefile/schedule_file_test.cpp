/*
 * Checks that schedules come back from a save as they were given, apart from their numbers, and
 * that files which are damaged, foreign, too large or in use are refused. Each test works in a
 * TestRoot of its own, mostly on one path, and goes through SaveSchedule and LoadSchedule. Where a
 * file must be in a state that SaveSchedule does not produce, the test changes it through Database
 * or as plain bytes. Other processes stand for an editor that holds or rewrites the file at the
 * same time.
 */
#include "libs/schedulefile/schedule_file.h"

#include <filesystem>

#include <gmock/gmock.h>

#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/store/record_set.h"
#include "platform/testing/old_database.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace {

using platform::Database;
using platform::DbOpen;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kPath[] = "C:\\Week.SDX";

// The index is 7 on purpose: a save has to replace it with the row's position. The days marked are
// Sunday, Wednesday and Saturday.
ScheduleRow Row(const std::string& event) {
    return {"7", "SQX", event, " 8:00", " 17:30", "7/4/1998", "12/31/2098", "x", " ", " ", "x", " ", " ", "x", ""};
}

// Number and event in one text, so that one comparison covers both the order and the numbering. A
// blank event in the third row gives "3" and two spaces.
std::vector<std::string> Events(const std::vector<ScheduleRow>& rows) {
    std::vector<std::string> events;
    for (const ScheduleRow& row : rows) events.push_back(row[kScheduleIndex] + " " + row[kScheduleEvent]);
    return events;
}

TEST(ScheduleFile, KeepsItsRowsInOrder) {
    platform::TestRoot root;
    std::vector<ScheduleRow> rows;
    // No rows are no failure: the file is made with an empty table, and loading it succeeds.
    ASSERT_EQ(SaveSchedule(kPath, {}), 0u);
    EXPECT_EQ(LoadSchedule(kPath, rows), 0u);
    EXPECT_THAT(rows, IsEmpty());

    // The byte E9 is outside ASCII and has to come back unchanged, as does the path that leads out
    // of the folder.
    ASSERT_EQ(SaveSchedule(kPath, {Row("Caf\xE9.SQX"), Row("..\\Other.Lib\\B.SQX"), Row(" ")}), 0u);
    EXPECT_EQ(LoadSchedule(kPath, rows), 0u);
    EXPECT_THAT(Events(rows), ElementsAre("1 Caf\xE9.SQX", "2 ..\\Other.Lib\\B.SQX", "3  "));
    ScheduleRow first = Row("Caf\xE9.SQX");
    first[kScheduleIndex] = "1";
    EXPECT_EQ(rows[0], first);

    // The rows now carry the numbers 3, 2, 1. They are saved in their new order and numbered 1, 2,
    // 3 again.
    std::swap(rows[0], rows[2]);
    ASSERT_EQ(SaveSchedule(kPath, rows), 0u);
    EXPECT_EQ(LoadSchedule(kPath, rows), 0u);
    EXPECT_THAT(Events(rows), ElementsAre("1  ", "2 ..\\Other.Lib\\B.SQX", "3 Caf\xE9.SQX"));

    Database database;
    ASSERT_EQ(database.Open(kPath, DbOpen::ReadWrite), 0u);
    EXPECT_EQ(database.Run("UPDATE LxSched SET Rot = NULL"), 0u);
    EXPECT_EQ(LoadSchedule(kPath, rows), 0u);
    // A missing value becomes the text "NULL", while an empty text stays empty, as the comparison
    // of the whole first row above shows.
    EXPECT_EQ(rows[0][kScheduleRot], "NULL");
}

TEST(ScheduleFile, OfFormerYearsIsReadAndSavedAnew) {
    platform::TestRoot root;
    // A file in the former format, with the same fifteen columns. It has to load as it is, without
    // being converted by a save first.
    const std::string old =
        platform::OldDatabase("LxSched",
                              {"Index", "EventType", "Event", "StartTime", "StopTime", "FirstDate", "LastDate",
                               "Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday", "Rot"},
                              {{"1", "SQX", "Caf\xE9.SQX", " 8:00", " 17:30", "7/4/1998", "12/31/2098", "x", " ", " ",
                                "x", " ", " ", "x", ""}});
    ASSERT_EQ(platform::WriteWhole(kPath, old), 0u);
    std::vector<ScheduleRow> rows;
    ASSERT_EQ(LoadSchedule(kPath, rows), 0u);
    ScheduleRow expected = Row("Caf\xE9.SQX");
    expected[kScheduleIndex] = "1";
    EXPECT_THAT(rows, ElementsAre(expected));

    rows.push_back(Row("B.SQX"));
    ASSERT_EQ(SaveSchedule(kPath, rows), 0u);
    EXPECT_EQ(LoadSchedule(kPath, rows), 0u);
    EXPECT_THAT(Events(rows), ElementsAre("1 Caf\xE9.SQX", "2 B.SQX"));
    // The save converts the schedule in place, so the former file has to remain beside it under
    // this name.
    EXPECT_TRUE(platform::Exists("C:\\Week.SDX.old"));
}

TEST(ScheduleFile, AFailedSaveChangesNothing) {
    platform::TestRoot root;
    std::vector<ScheduleRow> rows;
    // The Event column takes 255 characters, the second row has 256. The first row fits and is
    // inserted before the second is refused, so this also covers a save that fails halfway.
    const std::vector<ScheduleRow> tooLong = {Row("B.SQX"), Row(std::string(256, 'p'))};
    EXPECT_EQ(SaveSchedule(kPath, tooLong), platform::kErrorInvalidParameter);
    // The rows go into a temporary copy, and the path is written only after all of them are in.
    EXPECT_FALSE(platform::Exists(kPath));

    ASSERT_EQ(SaveSchedule(kPath, {Row("A.SQX")}), 0u);
    EXPECT_EQ(SaveSchedule(kPath, tooLong), platform::kErrorInvalidParameter);
    platform::OtherProcess editor([] {
        Database database;
        if (database.Open(kPath, DbOpen::Exclusive)) return 1;
        platform::OtherProcess::Rest();
    });
    // This save would succeed but for the lock: it opens the schedule itself before copying it,
    // and meets the other process there.
    EXPECT_EQ(SaveSchedule(kPath, {Row("B.SQX")}), platform::kErrorSharingViolation);
    // The lock has to go before the schedule can be loaded below.
    editor.Kill();
    EXPECT_EQ(LoadSchedule(kPath, rows), 0u);
    EXPECT_THAT(Events(rows), ElementsAre("1 A.SQX"));
}

// Or a sign would run a part of it while it is copied, and the editor would save that.
TEST(ScheduleFile, IsReadWhenItIsWhole) {
    platform::TestRoot root;
    // Sixty rows make the file large enough to be cut at many places, within its header as well as
    // within its rows.
    ASSERT_EQ(SaveSchedule(kPath, std::vector(60, Row("Intro.SQX"))), 0u);
    std::string whole;
    ASSERT_EQ(platform::ReadWhole(kPath, whole), 0u);
    std::vector<ScheduleRow> rows;
    // Sizes 0, 256, 512 and so on, but not the full one, which would load. Which error comes
    // depends on the cut, so any will do.
    for (size_t size = 0; size < whole.size(); size += 256) {
        ASSERT_EQ(platform::WriteWhole(kPath, whole.substr(0, size)), 0u);
        EXPECT_NE(LoadSchedule(kPath, rows), 0u) << size;
    }
}

// Whoever reads it would never come to an end, or take all of the memory.
TEST(ScheduleFile, HasNothingButRows) {
    // Each entry is a list of statements that turns a saved schedule into a valid database with
    // something besides plain rows. The view repeats its row without end, and the computed column
    // yields 800 million characters for each row, two for each byte. Both still show fifteen
    // columns, so counting them is not enough to refuse the file.
    for (const std::vector<std::string>& changes : std::vector<std::vector<std::string>>{
             {"ALTER TABLE LxSched RENAME TO Rows",
              "CREATE VIEW LxSched AS WITH RECURSIVE Again(Number) AS (SELECT 1 UNION ALL SELECT Number FROM Again) "
              "SELECT Rows.* FROM Rows, Again"},
             {"ALTER TABLE LxSched DROP COLUMN Rot",
              "ALTER TABLE LxSched ADD COLUMN Rot AS (hex(zeroblob(400000000)))"},
             {"CREATE INDEX Large ON LxSched (length(zeroblob(400000000)))"},
             {"CREATE INDEX Few ON LxSched (Event) WHERE length(zeroblob(400000000)) > 1"},
             {"CREATE VIRTUAL TABLE Words USING fts5 (Event)"}}) {
        platform::TestRoot root;
        ASSERT_EQ(SaveSchedule(kPath, {Row("A.SQX")}), 0u);
        Database database;
        ASSERT_EQ(database.Open(kPath, DbOpen::ReadWrite), 0u);
        // A statement that failed would leave an ordinary schedule, and the check below would then
        // say nothing about the change.
        for (const std::string& change : changes) ASSERT_EQ(database.Run(change), 0u) << database.Message();
        std::vector<ScheduleRow> rows;
        EXPECT_EQ(LoadSchedule(kPath, rows), platform::kErrorInvalidData) << changes.back();
    }
}

TEST(ScheduleFile, IsNoLargerThanItsRowsCanBe) {
    platform::TestRoot root;
    ASSERT_EQ(SaveSchedule(kPath, {Row("A.SQX")}), 0u);
    // Extends the file to 1 GiB, four times the 256 MiB that LoadSchedule accepts. The size is
    // looked at before the database is opened.
    std::filesystem::resize_file(*platform::NativePath(kPath), 1 << 30);
    std::vector<ScheduleRow> rows;
    EXPECT_EQ(LoadSchedule(kPath, rows), platform::kErrorInvalidData);
}

TEST(ScheduleFile, IsReadAsItWasBeforeOrAfterASave) {
    platform::TestRoot root;
    const auto save = [](const char* event) { return SaveSchedule(kPath, std::vector(60, Row(event))); };
    ASSERT_EQ(save("A.SQX"), 0u);
    // Saves two versions in turn for as long as it runs, and comes to an end by itself only when a
    // save fails.
    const platform::OtherProcess editor([&] {
        platform::OtherProcess::LetGoOn();
        for (;;)
            if (save("B.SQX") || save("A.SQX")) return 1;
    });
    std::vector<ScheduleRow> rows;
    for (int i = 0; i < 100; ++i) {
        ASSERT_EQ(LoadSchedule(kPath, rows), 0u);
        ASSERT_EQ(rows.size(), 60u);
        // SQLite keeps such a journal beside a database that it is changing. SaveSchedule changes
        // a temporary copy, so none may ever appear beside the schedule.
        ASSERT_FALSE(platform::Exists(std::string(kPath) + "-journal")) << "who sees no locks would undo the change";
        // All rows have to be of one version. A mixture would mean that the load saw a save
        // halfway.
        for (const ScheduleRow& row : rows) ASSERT_EQ(row[kScheduleEvent], rows[0][kScheduleEvent]);
    }
}

TEST(ScheduleFile, OtherFilesAreNeitherReadNorWritten) {
    platform::TestRoot root;
    std::vector<ScheduleRow> rows;
    EXPECT_EQ(LoadSchedule(kPath, rows), platform::kErrorFileNotFound);
    EXPECT_EQ(platform::WriteWhole("C:\\Text.SDX", "Monday: Intro"), 0u);
    // The first has no table of the right name, the second has one with two of the fifteen
    // columns. The scope closes each database before its bytes are compared.
    for (const char* table : {"Sign (Name TEXT)", "LxSched (EventType TEXT, Event TEXT)"}) {
        Database database;
        ASSERT_EQ(database.Open(table[0] == 'S' ? "C:\\Signs.SDX" : "C:\\Narrow.SDX", DbOpen::Create), 0u);
        ASSERT_EQ(database.Run(std::string("CREATE TABLE ") + table), 0u);
    }
    for (const char* path : {"C:\\Text.SDX", "C:\\Signs.SDX", "C:\\Narrow.SDX"}) {
        std::string before, after;
        platform::ReadWhole(path, before);
        EXPECT_EQ(LoadSchedule(path, rows), platform::kErrorInvalidData) << path;
        EXPECT_EQ(SaveSchedule(path, {Row("A.SQX")}), platform::kErrorInvalidData) << path;
        platform::ReadWhole(path, after);
        // Compared byte by byte: a refused save may not even touch the file.
        EXPECT_EQ(before, after) << path;
    }
}

}  // namespace
