/*
 * Checks that stored settings, databases and files outlast a power failure, by shutting down a
 * real ext4 file system under the test root. WithPowerFailure makes a disk image, mounts it over
 * the root folder, runs one function in a process of its own, mounts the disk anew and runs a
 * second function to look at what is left. The first test cuts the power right after a single
 * store, the second while several processes are writing. Results travel as exit codes, with 0 for
 * success; kNoSmallDisk skips the test.
 */
#include <array>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <functional>
#include <thread>

#include <gtest/gtest.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/mman.h>
#include <sys/mount.h>

#include "platform/base/descriptor.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/store/record_set.h"
#include "platform/store/settings.h"
#include "platform/store/settings_copy.h"
#include "platform/testing/other_process.h"
#include "platform/testing/small_disk.h"
#include "platform/testing/test_root.h"

namespace platform {
namespace {

constexpr char kSign[] = "Signs\\Main";
constexpr char kSchedule[] = "C:\\Week.SDX";
constexpr char kSequence[] = "C:\\Intro.SQX";

bool Does(const std::string& command) {
    return std::system((command + " 2> /dev/null").c_str()) == 0;
}

// What had not reached the disk by now never will.
bool CutPower() {
    constexpr unsigned long kShutDown = 0x8004587D;  // of ext4
    uint32_t withoutItsLog = 2;
    // The root folder is the mount point, so its descriptor reaches the file system that the
    // test's files lie on.
    const OwnedFd disk(open(RootFolder().c_str(), O_RDONLY | O_CLOEXEC));
    return ioctl(*disk, kShutDown, &withoutItsLog) == 0;
}

// Stores a state that differs from what the cases store (7 against 8, no event against one, "old"
// against "new"), so a case cannot pass on what was there before.
bool Prepare() {
    Database schedule;
    return !WriteSettings(Hive::Machine, kSign, std::array{Setting::Number("Rows", 7)}) &&
           !schedule.Open(kSchedule, DbOpen::Create) && !schedule.Run("CREATE TABLE Events (Name TEXT)") &&
           !WriteWhole(kSequence, "old");
}

const struct {
    const char* what;
    std::function<Error()> store;
    std::function<bool()> isThere;
} kCases[] = {
    {"a setting", [] { return SettingsKey::Open(Hive::Machine, kSign)->SetNumber("Rows", 8); },
     [] { return ReadNumber(Hive::Machine, kSign, "Rows") == 8u; }},
    {"an event",
     [] {
         Database schedule;
         const Error error = schedule.Open(kSchedule, DbOpen::ReadWrite);
         return error ? error : schedule.Run("INSERT INTO Events VALUES ('Noon')");
     },
     [] {
         Database schedule;
         RecordSet events(schedule);
         return !schedule.Open(kSchedule, DbOpen::Read) && !events.Open("Events") && events.Count() == 1;
     }},
    {"a sequence", [] { return WriteWhole(kSequence, "new"); },
     [] {
         std::string bytes;
         return ReadWhole(kSequence, bytes) == 0 && bytes == "new";
     }},
};

// Runs `before` on a computer whose root lies on a disk of its own, and `after` on the same once its power is back.
// Each gives 0 when all is well. Without such disks the result is kNoSmallDisk.
int WithPowerFailure(const std::function<int()>& before, const std::function<int()>& after) {
    TestRoot root;
    const std::string folder = root.Folder(), disk = folder + ".disk";
    const int result = OtherProcess([&] {
                           // The process gets mounts of its own, and making them private keeps the
                           // loop disk from showing up outside. They go away with the process,
                           // even when it returns early.
                           if (unshare(CLONE_NEWNS) || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr))
                               return kNoSmallDisk;
                           const std::string mountDisk = "mount -o loop " + disk + " " + folder;
                           if (!Does("truncate -s 16M " + disk + " && mkfs.ext4 -q " + disk + " && " + mountDisk))
                               return kNoSmallDisk;
                           // A process of its own, because files it left open would keep the disk
                           // busy and umount would fail.
                           if (const int fault = OtherProcess(before).Result()) return fault;
                           // Mounting again makes ext4 recover from its log, and what was only in
                           // the memory of the old mount is gone.
                           if (!Does("umount " + folder + " && " + mountDisk)) return 90;
                           return OtherProcess(after).Result();
                       }).Result();
    std::filesystem::remove(disk);
    return result;
}

// Each case fails its power at once: a later flush would save it, too.
TEST(PowerFailure, TakesNothingThatWasStored) {
    for (const auto& c : kCases) {
        const auto store = [&] {
            if (!Prepare()) return 1;
            // Brings the prepared state to the disk, so that a missing result can only be the
            // fault of the store that follows.
            sync();
            if (c.store()) return 2;
            return CutPower() ? 0 : kNoSmallDisk;
        };
        const int result = WithPowerFailure(store, [&] { return c.isThere() ? 0 : 4; });
        if (result == kNoSmallDisk) GTEST_SKIP() << "this machine lets nobody mount a disk";
        EXPECT_EQ(result, 0) << c.what;
    }
}

constexpr char kLog[] = "C:\\Log.mdb";

// Lies in memory that the processes share. The writers raise the atomic counters after each
// success; the other two fields are copies taken just before the cut, which Compare uses as lower
// limits.
struct Counts {
    std::atomic<uint32_t> settings, databases;  // what both last said to have stored
    uint32_t settingsBefore, databasesBefore;   // the power failed
};

// Counts in the settings, which are written back and copied meanwhile, and in two databases together.
int Count(Counts& stored, std::chrono::microseconds time) {
    for (const char* path : {kSchedule, kLog}) {
        Database database;
        if (database.Open(path, DbOpen::Create) || database.Run("CREATE TABLE Count (Number INTEGER)") ||
            database.Run("INSERT INTO Count VALUES (0)"))
            return 1;
    }
    const OtherProcess settings([&] {
        SettingsKey key = *SettingsKey::Create(Hive::Machine, kSign);
        OtherProcess::LetGoOn();
        // The counter follows the successful store, so it never claims a number that was not yet
        // reported as stored. The loop ends with the first store that fails.
        for (uint32_t i = 1; !key.SetNumber("Count", i); ++i) stored.settings = i;
        OtherProcess::Rest();
        return 0;
    });
    const OtherProcess service([] {
        OtherProcess::LetGoOn();
        // Every fourth turn, beginning with the first, calls KeepSettings; the three between call
        // WriteBackSettings.
        for (int i = 0;; ++i) i % 4 ? WriteBackSettings() : KeepSettings();
        return 0;
    });
    const OtherProcess databases([&] {
        Database both;
        if (both.Open(kSchedule, DbOpen::ReadWrite) || both.OpenOther(kLog)) return 1;
        OtherProcess::LetGoOn();
        // Both updates belong to one transaction over two files, and the counter moves only after
        // its commit. After a failure the two numbers must therefore be equal.
        for (uint32_t i = 1; !both.Begin() && !both.Run("UPDATE main.Count SET Number = Number + 1") &&
                             !both.Run("UPDATE other.Count SET Number = Number + 1") && !both.Commit();
             ++i)
            stored.databases = i;
        OtherProcess::Rest();
        return 0;
    });
    std::this_thread::sleep_for(time);
    // Must be read before the power is cut: what is stored in between may survive or not, but
    // these numbers have to.
    stored.settingsBefore = stored.settings;
    stored.databasesBefore = stored.databases;
    return CutPower() ? 0 : kNoSmallDisk;
}

// More than the noted number is fine, since a store may reach the disk before it is counted. With
// 40 noted, 41 passes and 39 gives 13. Each check has its own code, which tells from the test's
// output what went wrong.
int Compare(const Counts& stored) {
    if (HaveSettingsLostChanges()) return 11;
    if (CheckSettings(Hive::Machine)) return 12;
    if (ReadNumber(Hive::Machine, kSign, "Count").value_or(0) < stored.settingsBefore) return 13;
    int64_t numbers[2];
    for (int i = 0; i < 2; ++i) {
        Database database;
        RecordSet count(database);
        if (database.Open(i ? kSchedule : kLog, DbOpen::Read) || count.Open("Count")) return 14;
        numbers[i] = count.GetNumber("Number");
    }
    // Once both numbers are known to be equal, comparing one of them with the limit covers both
    // databases.
    return numbers[0] != numbers[1] ? 15 : numbers[0] < stored.databasesBefore ? 16 : 0;
}

TEST(PowerFailure, InTheMiddleOfWritingLeavesAllWhole) {
    // Shared memory, since the counters are written in other processes; in ordinary memory each
    // would change its own copy. It also lies outside the disk that fails.
    void* const shared = mmap(nullptr, sizeof(Counts), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    Counts& stored = *new (shared) Counts;
    for (int round = 0; round < 5; ++round) {
        stored.settings = stored.databases = 0;
        // The five rounds wait 0, 7,321, 14,642, 21,963 and 29,284 microseconds, so the cut falls
        // at different points of the work.
        const std::chrono::microseconds time(round * 7'321 % 60'000);
        const int result = WithPowerFailure([&] { return Count(stored, time); }, [&] { return Compare(stored); });
        if (result == kNoSmallDisk) GTEST_SKIP() << "this machine lets nobody mount a disk";
        EXPECT_EQ(result, 0) << round;
    }
    munmap(shared, sizeof(Counts));
}

}  // namespace
}  // namespace platform
