// Sectors of the settings that a disk has damaged, at random.
#include <array>
#include <fstream>
#include <random>

#include <gtest/gtest.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/store/settings.h"
#include "platform/store/settings_copy.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/testing/with_mounts.h"

namespace platform {
namespace {

// One computer with its own root folder. The seed fixes what is drawn, so a failed run can be
// repeated by its number.
class Computer {
public:
    explicit Computer(uint32_t seed) : m_random(seed) {}

    // From 0 to end - 1. `end` must not be 0, since the subtraction would wrap and allow every
    // number.
    uint32_t Below(uint32_t end) { return std::uniform_int_distribution<uint32_t>(0, end - 1)(m_random); }

    std::string Bytes(uint32_t size) {
        std::string bytes(size, '\0');
        for (char& c : bytes) c = static_cast<char>(Below(256));
        return bytes;
    }

    void SetUpSigns() {
        // Sixty rounds over 24 keys and a few names, so later ones often write over earlier ones.
        // The records have up to 1999 bytes.
        for (int i = 0; i < 60; ++i) {
            const Setting settings[] = {Setting::Number(Format("Value%u", Below(30)), Below(1000)),
                                        Setting::Text(Format("Name%u", Below(10)), std::string(Below(40), 'x')),
                                        {Format("Record%u", Below(4)), SettingType::Binary, Bytes(Below(2000))}};
            ASSERT_EQ(WriteSettings(Hive::Machine, Format("Signs\\Sign%u", Below(24)), settings, OnDisk::Soon), 0u);
        }
    }

    void DamageSector() {
        const std::filesystem::path file = m_root.Folder() / "settings/settings.db";
        const uint32_t size = Below(2) ? 512 : 4096;
        // Counts whole sectors only, so the place drawn below always lies within the file and the
        // file doesn't grow.
        const auto sectors = static_cast<uint32_t>(std::filesystem::file_size(file) / size);
        // Opening for reading as well keeps the rest of the file, which opening for writing alone
        // would empty. Half of the time the sector gets random bytes, otherwise zeros.
        std::fstream(file, std::ios::in | std::ios::out | std::ios::binary).seekp(Below(sectors) * size)
            << (Below(2) ? Bytes(size) : std::string(size, '\0'));
    }

private:
    TestRoot m_root;
    std::mt19937 m_random;
};

TEST(SettingsDamage, LeavesAllOfThemOrTheCopy) {
    int copies = 0;
    constexpr int kRuns = 15;
    for (int run = 0; run < kRuns; ++run) {
        Computer computer(run);
        computer.SetUpSigns();
        KeepSettings();
        // This is what the copy holds; the signs set after it are missing there.
        const auto kept = ExportSettings(Hive::Machine, "");
        computer.SetUpSigns();
        // Brings the changes from the log into the database file, which is the one that
        // DamageSector strikes.
        WriteBackSettings();
        const auto last = ExportSettings(Hive::Machine, "");

        ForgetRootFolder();  // the computer starts anew
        computer.DamageSector();
        // Damaged settings must not replace the copy here: below, the text is expected to be that
        // of `kept`.
        KeepSettings();
        const bool isDamaged = CheckSettings(Hive::Machine) != 0;
        EXPECT_EQ(ExportSettings(Hive::Machine, "").has_value(), !isDamaged) << run;
        // Gives a time in both cases, since settings that pass the check stay in place and only
        // the age of the copy is returned.
        EXPECT_TRUE(TakeBackSettings()) << run;
        EXPECT_TRUE(ExportSettings(Hive::Machine, "") == (isDamaged ? kept : last)) << run;
        copies += isDamaged;
    }
    // With 15 runs, 4 to 14 have to end with the copy. Otherwise the test would hardly have seen
    // one of the two outcomes.
    EXPECT_GT(copies, kRuns / 4);
    EXPECT_LT(copies, kRuns);
}

TEST(SettingsDamage, IsMendedOnAFullDisk) {
    TestRoot root;
    const std::filesystem::path disk = root.Folder();
    TestOnSmallDisk(disk, 1, [&] {
        const auto store = [] {
            const Error error = WriteSettings(Hive::Machine, "Sign", std::array{Setting::Number("Rows", 7)});
            KeepSettings();
            return error ? 1 : 0;
        };
        // Another process writes and ends, so this one meets the settings for the first time when
        // they are damaged.
        if (OtherProcess(store).Result()) return 1;
        std::fstream(disk / "settings/settings.db", std::ios::in | std::ios::out) << std::string(4096, 'x');
        // From here on the copy has to be put back without free room on the disk.
        FillDisk(disk);
        return TakeBackSettings() && ReadNumber(Hive::Machine, "Sign", "Rows") == 7u ? 0 : 2;
    });
}

// Whoever shares them can make their files larger than any memory. That takes no room on the disk.
TEST(SettingsDamage, OfFilesThatGrowEndsNobody) {
    for (const char* name : {"settings.db", "settings.db-wal", "settings.sum"}) {
        TestRoot root;
        ASSERT_FALSE(WriteSettings(Hive::Machine, "Sign", std::array{Setting::Number("Rows", 7)}));
        KeepSettings();
        // Makes the file a tebibyte long, so whoever read it whole would run out of memory.
        std::filesystem::resize_file(root.Folder() / "settings" / name, 1ull << 40);
        ForgetRootFolder();
        // All the calls that services make have to return in spite of such a file, and the value
        // must still be there at the end.
        EXPECT_FALSE(HaveSettingsLostChanges()) << name;
        WriteBackSettings();
        KeepSettings();
        EXPECT_TRUE(TakeBackSettings()) << name;
        EXPECT_EQ(ReadNumber(Hive::Machine, "Sign", "Rows"), 7u) << name;
        EXPECT_EQ(CheckSettings(Hive::Machine), 0u) << name;
    }
}

// All programs have the index of the log in memory.
TEST(SettingsDamage, OfTheIndexEndsNobodyAndLosesNothing) {
    TestRoot root;
    const auto store = [&](uint32_t rows) {
        const Error error = WriteSettings(Hive::Machine, "Sign", std::array{Setting::Number("Rows", rows)});
        // Programs that have the index mapped would be ended by a signal if they touched a page
        // behind its new end.
        std::filesystem::resize_file(root.Folder() / "settings/settings.db-shm", 0);
        return error ? 1 : 0;
    };
    // This process writes the even numbers and another one the odd ones. Each is read here, though
    // the index was emptied right after it was written.
    for (uint32_t rows = 0; rows < 10; rows += 2) {
        EXPECT_EQ(store(rows), 0);
        EXPECT_EQ(ReadNumber(Hive::Machine, "Sign", "Rows"), rows);
        EXPECT_EQ(OtherProcess([&] { return store(rows + 1); }).Result(), 0);
        EXPECT_EQ(ReadNumber(Hive::Machine, "Sign", "Rows"), rows + 1);
    }
    const std::filesystem::path disk = root.Folder();
    TestOnSmallDisk(disk, 1, [&] {
        if (store(16)) return 1;
        // The index is empty and there is no room to let it grow again, yet the value has to be
        // read.
        FillDisk(disk);
        return ReadNumber(Hive::Machine, "Sign", "Rows") == 16u ? 0 : 2;
    });
}

// Behind the damage there are others; only the last change may go without a word, as one that a crash has cut short.
TEST(SettingsDamage, OfTheLogIsNoticed) {
    TestRoot root;
    const auto store = [] {
        for (uint32_t i = 0; i < 6; ++i)
            if (WriteSettings(Hive::Machine, "Playing", std::array{Setting::Number("Sequence", i)})) return 1;
        return 0;
    };
    ASSERT_EQ(OtherProcess(store).Result(), 0);
    const std::filesystem::path log = root.Folder() / "settings/settings.db-wal";
    std::ifstream file(log, std::ios::binary);
    const std::string whole(std::istreambuf_iterator<char>(file), {});
    const uint64_t last = SettingsStamp(Hive::Machine);
    EXPECT_FALSE(HaveSettingsLostChanges());
    // Damages one sector at a time. Each pass starts from the whole log, so damage doesn't add up.
    for (size_t at = 0; at < whole.size(); at += 512) {
        ForgetRootFolder();
        SettingsStamp(Hive::User);  // lets the store go
        // Without the index SQLite has to go through the log itself, and so meets the damage.
        std::filesystem::remove(root.Folder() / "settings/settings.db-shm");
        std::ofstream(log, std::ios::binary) << std::string(whole).replace(at, 512, 512, '\x55');
        const uint64_t lost = last - SettingsStamp(Hive::Machine);
        // Damage in the third of the six changes loses four, which has to be noticed. If none is
        // lost, nothing may be reported, and if only the last one is, either answer will do.
        EXPECT_TRUE(lost == 1 || HaveSettingsLostChanges() == (lost > 1)) << lost << " behind " << at;
    }
}

}  // namespace
}  // namespace platform
