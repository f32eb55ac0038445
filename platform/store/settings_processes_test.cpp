// The settings as several processes see them at once.
#include <chrono>
#include <fstream>
#include <thread>

#include <gtest/gtest.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/store/settings.h"
#include "platform/store/settings_copy.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/testing/with_mounts.h"

namespace platform {
namespace {

constexpr char kKey[] = "Software\\Tavrion\\Orvid\\V5.0\\Signs\\North";

// Takes for granted that Create succeeds. Where the key exists it writes nothing, so this also
// works for a process that may only read.
SettingsKey Make(Hive hive = Hive::Machine) {
    return *SettingsKey::Create(hive, kKey);
}

TEST(SettingsProcesses, WriteAtOnceAndLoseNothing) {
    constexpr int kWrites = 300;
    TestRoot root;
    // Each writer has names of its own and shares "Both", so the two also meet at a single value.
    // The first error ends it with 1.
    auto write = [](const char* writer) {
        SettingsKey key = Make();
        for (int i = 0; i < kWrites; ++i)
            if (key.SetNumber(Format("%s %d", writer, i), i) || key.SetNumber("Both", i)) return 1;
        return 0;
    };
    OtherProcess other([&] {
        OtherProcess::LetGoOn();
        return write("Other");
    });
    EXPECT_EQ(write("This"), 0);
    EXPECT_EQ(other.Result(), 0);
    // 300 names from each of the two writers and the shared one make 601.
    EXPECT_EQ(Make().Values().size(), 2 * kWrites + 1u);
    for (const char* writer : {"This", "Other"})
        for (int i = 0; i < kWrites; ++i) EXPECT_EQ(Make().GetNumber(Format("%s %d", writer, i)), i);
}

// A power failure leaves no index beside the store.
TEST(SettingsProcesses, AreStoredOnAFullDiskInTheRoomThatTheirLogKeepsAndElseOnlyRead) {
    TestRoot root;
    const std::filesystem::path disk = root.Folder(), log = disk / "settings/settings.db-wal";
    // Each step that fails returns a number of its own, which tells how far the process came.
    TestOnSmallDisk(disk, 1, [&] {
        const int written = OtherProcess([] {
                                const Error error = Make().SetNumber("Rows", 1);
                                KeepSettings();
                                return error ? 1 : 0;
                            }).Result();
        if (written || !std::filesystem::remove(disk / "settings/settings.db-shm")) return 2;
        FillDisk(disk);
        // The disk is full and the index is gone, yet the old value can be read and a new one
        // still finds room.
        if (ReadNumber(Hive::Machine, kKey, "Rows") != 1u || Make().SetNumber("Rows", 2)) return 3;

        ForgetRootFolder();
        SettingsStamp(Hive::User);  // lets the store go
        std::filesystem::remove(disk / "settings/settings.db-shm");
        // The log keeps its length, and the disk is then filled once more.
        std::filesystem::resize_file(log, std::filesystem::file_size(log));
        FillDisk(disk);
        if (ReadNumber(Hive::Machine, kKey, "Rows") != 2u || CheckSettings(Hive::Machine)) return 4;
        if (ExportSettings(Hive::Machine, kKey)->find("Rows") == std::string::npos) return 5;
        // This write has to fail, whereas reading, the check and the export went well just before.
        if (!Make().SetNumber("Rows", 3)) return 6;
        EmptyDisk(disk);
        // The same process can write again as soon as there is room, so a full disk leaves no
        // lasting refusal.
        if (Make().SetNumber("Rows", 4)) return 7;
        return ReadNumber(Hive::Machine, kKey, "Rows") == 4u ? 0 : 8;
    });
}

TEST(SettingsProcesses, AreReadOnAWriteProtectedDisk) {
    TestRoot root;
    const std::filesystem::path disk = root.Folder();
    TestOnSmallDisk(disk, 1, [&] {
        const auto store = [] {
            if (Make().SetNumber("Rows", 1)) return 1;
            KeepSettings();
            return 0;
        };
        if (OtherProcess(store).Result()) return 1;
        // In the second round the first 4096 bytes are overwritten before the disk is protected.
        // The value and the check have to come out as in the first.
        for (const bool isDamaged : {false, true}) {
            if (isDamaged)
                std::fstream(disk / "settings/settings.db", std::ios::in | std::ios::out) << std::string(4096, 'x');
            if (mount(nullptr, disk.c_str(), nullptr, MS_REMOUNT | MS_RDONLY, nullptr)) return 2;
            if (ReadNumber(Hive::Machine, kKey, "Rows") != 1u || CheckSettings(Hive::Machine)) return 3;
            // Open makes no write, so the error is that of SetNumber alone.
            if (SettingsKey::Open(Hive::Machine, kKey)->SetNumber("Rows", 2) != kErrorWriteProtect) return 4;
            // Makes the disk writable again, without which the next round couldn't damage the
            // file.
            if (mount(nullptr, disk.c_str(), nullptr, MS_REMOUNT, nullptr)) return 5;
        }
        return 0;
    });
}

TEST(SettingsProcesses, ThreadsOfOneShareTheStore) {
    TestRoot root;
    std::vector<std::thread> threads;
    // Four threads write to one key, each under its own name. The number is captured by value
    // because the loop changes it while they run.
    for (int number = 0; number < 4; ++number)
        threads.emplace_back([number] {
            std::string name = Format("Thread %d", number);
            SettingsKey key = Make();
            for (uint32_t i = 0; i < 50; ++i) {
                EXPECT_EQ(key.SetNumber(name, i), 0u);
                // Reads right after the write, three times, and must find this thread's latest
                // number each time.
                for (int again = 0; again < 3; ++again) EXPECT_EQ(key.GetNumber(name), i);
            }
        });
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(Make().Values().size(), 4u);
}

TEST(SettingsProcesses, AWriteIsThereForEveryReaderWhenItReturns) {
    constexpr uint32_t kRounds = 500;
    TestRoot root;
    // Each answers the other's number with its own and must never see an older one again.
    auto answer = [](const char* heard, const char* said, uint32_t round) {
        for (;;) {
            // Nothing has been said before the first round, so a missing value counts as 0, the
            // number before round 1.
            uint32_t number = ReadNumber(Hive::Machine, kKey, heard).value_or(0);
            if (number == round) return !Make().SetNumber(said, round);
            // The number of the former round means that the other hasn't answered yet, so reading
            // goes on. In round 5, a 5 is answered, a 4 waits and a 3 fails as a step back.
            if (number + 1 != round) return false;
        }
    };
    OtherProcess other([&] {
        // The key is there before the first round begins.
        Make();
        OtherProcess::LetGoOn();
        for (uint32_t round = 1; round <= kRounds; ++round)
            if (!answer("Call", "Answer", round)) return 1;
        return 0;
    });
    for (uint32_t round = 1; round <= kRounds; ++round) {
        // One round: this process writes "Call", the other one answers it with "Answer", and this
        // one confirms that with "Heard".
        ASSERT_EQ(Make().SetNumber("Call", round), 0u);
        ASSERT_TRUE(answer("Answer", "Heard", round));
    }
    EXPECT_EQ(other.Result(), 0);
}

TEST(SettingsProcesses, AWriterKilledAtAnyMomentLeavesTheStoreWholeAndFree) {
    using namespace std::chrono;
    for (int round = 0; round < 40; ++round) {
        TestRoot root;
        OtherProcess other([&] {
            OtherProcess::LetGoOn();  // before the store exists: its making is interrupted as well
            // Has no end of its own: only Kill or a failed import stops it.
            for (int i = 1;; ++i) {
                // Both values get the same number in one import, so a difference between them
                // would show a change that was seen half done.
                std::string pair =
                    Format("REGEDIT4\n[HKEY_LOCAL_MACHINE\\%s]\n\"A\"=dword:%08x\n\"B\"=dword:%08x\n", kKey, i, i);
                if (ImportSettings(Hive::Machine, kKey, pair)) return 1;
            }
        });
        // The moment of the kill moves from 0 to 9750 microseconds, in steps of 250 from round to
        // round.
        auto end = steady_clock::now() + microseconds(250 * round);
        while (steady_clock::now() < end) ReadNumber(Hive::Machine, kKey, "A");
        other.Kill();

        auto killed = steady_clock::now();
        ASSERT_EQ(CheckSettings(Hive::Machine), 0u) << round;
        auto a = ReadNumber(Hive::Machine, kKey, "A"), b = ReadNumber(Hive::Machine, kKey, "B");
        EXPECT_EQ(a, b) << round;
        auto values = Make().Values();
        // If the writer died before its first import was complete, there may be no value at all,
        // not just one of the two.
        EXPECT_EQ(values.size(), a ? 2u : 0u) << round;
        EXPECT_TRUE(!a || values[0].data == values[1].data) << round;
        // Shows that the dead writer has left nothing locked.
        EXPECT_EQ(Make().SetNumber("A", 0), 0u) << round;
        EXPECT_EQ(ReadNumber(Hive::Machine, kKey, "A"), 0u) << round;
        // The check, the reads and the write together must take less than a second, so nobody
        // waits long for a process that is gone.
        EXPECT_LT(steady_clock::now() - killed, seconds(1)) << round;
    }
}

TEST(SettingsProcesses, WithoutTheRightTheMachineCanBeReadButNotWritten) {
    // Whoever has the right is using the store, or has gone.
    for (bool inUse : {true, false}) {
        TestRoot root;
        // Lets other users enter the folder, so that only the rights set below keep them from
        // writing.
        chmod(root.Folder().c_str(), 0755);
        OtherProcess owner([&] {
            if (Make().SetNumber("Rows", 7)) return 1;
            // After its own write the owner takes the right to write from the files and then from
            // their folder, where new files couldn't be made, either.
            for (auto& entry : std::filesystem::directory_iterator(root.Folder() / "settings"))
                chmod(entry.path().c_str(), 0444);
            chmod((root.Folder() / "settings").c_str(), 0555);
            // Stays alive in the first case, so that the readers come while the store is in use.
            if (inUse) OtherProcess::Rest();
            return 0;
        });
        OtherProcess operators([&] {
            // Root may write in spite of these rights, so a test that runs as root gives that up
            // first.
            if (geteuid() == 0 && setuid(65534) != 0) return 1;
            for (int i = 0; i < 2; ++i)
                if (ReadNumber(Hive::Machine, kKey, "Rows") != 7) return 2;
            // Make finds the key and needs no write, so the refusal comes from SetNumber. Create
            // below has a new key to write, and gives nothing.
            if (Make().SetNumber("Rows", 8) != kErrorAccessDenied) return 3;
            if (SettingsKey::Create(Hive::Machine, "More")) return 4;
            return 0;
        });
        EXPECT_EQ(operators.Result(), 0) << inUse;
    }
}

}  // namespace
}  // namespace platform
