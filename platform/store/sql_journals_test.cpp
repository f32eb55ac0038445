// What others put beside a database, and what crashes leave there.
#include <array>
#include <chrono>
#include <fstream>
#include <thread>

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/store/record_set.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr char kWeek[] = "C:\\Week.SDX", kLog[] = "C:\\Log.mdb";

std::string BigEndian(uint32_t number) {
    return {static_cast<char>(number >> 24), static_cast<char>(number >> 16), static_cast<char>(number >> 8),
            static_cast<char>(number)};
}

// A journal as after a crash, without a page to bring back, that names a common one:
//
//   0 magic number    8 pages of it    12 start of their sums    16 pages of the database    20 512    24 page size
//   512 page number of the common journal's name, the name, its length, the sum of its bytes, magic number
std::string JournalNaming(const std::string& common) {
    const std::string magic = "\xD9\xD5\x05\xF9\x20\xA1\x63\xD7";
    std::string journal =
        magic + BigEndian(0) + BigEndian(0) + BigEndian(2) + BigEndian(512) + BigEndian(4096) + std::string(484, '\0');
    uint32_t sum = 0;
    for (const char c : common) sum += static_cast<int8_t>(c);
    return journal + BigEndian(0x40000000 / 4096 + 1) + common + BigEndian(static_cast<uint32_t>(common.size())) +
           BigEndian(sum) + magic;
}

class Journals : public testing::Test {
protected:
    void SetUp() override { Make(kWeek); }

    static void Make(const char* path) {
        Database database;
        ASSERT_EQ(database.Open(path, DbOpen::Create), 0u);
        ASSERT_EQ(database.Run("CREATE TABLE Event (Number INTEGER)"), 0u);
        ASSERT_EQ(database.Run("INSERT INTO Event VALUES (0)"), 0u);
    }

    fs::path File(const std::string& name) const { return m_root.Folder() / "drive_c" / name; }

    static std::string Contents(const fs::path& file) {
        std::ifstream stream(file, std::ios::binary);
        return {std::istreambuf_iterator(stream), {}};
    }

    TestRoot m_root;
};

// Reads the schedule and writes to it: 1 or 2 when that fails, -1 when it takes for ever.
int Use() {
    OtherProcess program([] {
        alarm(5);
        Database week;
        RecordSet events(week);
        if (week.Open(kWeek, DbOpen::ReadWrite) || events.Open("Event") || events.Count() == 0) return 1;
        return week.Run("INSERT INTO Event VALUES (1)") ? 2 : 0;
    });
    return program.Result();
}

TEST_F(Journals, AreNotBelievedWhenTheyNameOtherFiles) {
    const std::string secret = File("calls.key"), pipe = File("pipe-journal"), common = File("Week.SDX-mj01234567F");
    std::ofstream(secret) << "secret";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    fs::create_directory(File("folder"));
    Make(kLog);
    const std::string other = File("Log.mdb-journal");
    std::ofstream(other) << JournalNaming("");
    const std::string otherJournal = Contents(other);

    const struct {
        std::string named;
        const char* inCommon = nullptr;  // what a planted common journal names in turn
    } cases[] = {{secret},          {pipe}, {File("folder")}, {other}, {common, "pipe-journal"}, {common, "calls.key"},
                 {common, "folder"}};
    for (const auto& [named, inCommon] : cases) {
        if (inCommon) std::ofstream(common) << File(inCommon).string() << '\0';
        std::ofstream(File("Week.SDX-journal"), std::ios::binary) << JournalNaming(named);
        EXPECT_EQ(Use(), 0) << named;
        EXPECT_EQ(Contents(secret), "secret") << named;
        EXPECT_EQ(Contents(other), otherJournal) << named;
        EXPECT_TRUE(fs::exists(pipe) && fs::exists(File("folder"))) << named;
        EXPECT_FALSE(fs::exists(File("Week.SDX-journal"))) << named;
    }
    EXPECT_FALSE(fs::exists(common));
}

TEST_F(Journals, AreNeverReadUnlessTheyArePlainFiles) {
    const fs::path journal = File("Week.SDX-journal"), other = File("other");
    const std::string before(1000, '\0');  // it looks like a journal that is over, which the next one is written into
    std::ofstream(other) << before;
    const std::function<void()> plants[] = {[&] { mkfifo(journal.c_str(), 0600); },
                                            [&] { fs::create_directory(journal); },
                                            [&] { fs::create_symlink(other, journal); }};
    for (const auto& plant : plants) {
        plant();
        EXPECT_EQ(Use(), 2);
        EXPECT_EQ(Contents(other), before);
        fs::remove(journal);
    }
    EXPECT_EQ(Use(), 0);
}

// Whoever is killed while he writes to two databases leaves the change in both or in none.
TEST_F(Journals, OfTwoDatabasesAreFollowedTogether) {
    Make(kLog);
    int common = 0;
    for (int round = 0; round < 60; ++round) {
        OtherProcess writer([] {
            Database week;
            if (week.Open(kWeek, DbOpen::ReadWrite) || week.OpenOther(kLog)) return 1;
            OtherProcess::LetGoOn();
            for (;;) {
                if (week.Begin() || week.Run("UPDATE main.Event SET Number = Number + 1") ||
                    week.Run("UPDATE other.Event SET Number = Number + 1") || week.Commit())
                    return 2;
            }
        });
        std::this_thread::sleep_for(std::chrono::microseconds(137 * round));
        writer.Kill();
        for (const auto& entry : fs::directory_iterator(File("")))
            common += entry.path().native().find("-mj") != std::string::npos;
        int64_t numbers[2] = {-1, -2};
        const char* paths[] = {kWeek, kLog};
        for (const int i : {round % 2, 1 - round % 2}) {
            Database database;
            RecordSet events(database);
            ASSERT_EQ(database.Open(paths[i], DbOpen::Read), 0u);
            ASSERT_EQ(events.Open("Event"), 0u);
            numbers[i] = events.GetNumber("Number");
        }
        ASSERT_EQ(numbers[0], numbers[1]) << round;
    }
    EXPECT_GT(common, 0) << "none was killed in the middle";
}

}  // namespace
}  // namespace platform
