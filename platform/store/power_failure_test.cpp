#include <array>
#include <cstdlib>
#include <functional>

#include <gtest/gtest.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/mount.h>

#include "platform/base/descriptor.h"
#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/store/record_set.h"
#include "platform/store/settings.h"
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
    const OwnedFd disk(open(RootFolder().c_str(), O_RDONLY | O_CLOEXEC));
    return ioctl(*disk, kShutDown, &withoutItsLog) == 0;
}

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

// The root of the computer lies on a disk of its own. Each case fails its power at once: a later flush would save it,
// too.
TEST(PowerFailure, TakesNothingThatWasStored) {
    for (const auto& c : kCases) {
        TestRoot root;
        const std::string folder = root.Folder(), disk = folder + ".disk";
        const int result = OtherProcess([&] {
                               if (unshare(CLONE_NEWNS) || mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr))
                                   return kNoSmallDisk;
                               const std::string mountDisk = "mount -o loop " + disk + " " + folder;
                               if (!Does("truncate -s 16M " + disk + " && mkfs.ext4 -q " + disk + " && " + mountDisk))
                                   return kNoSmallDisk;
                               const int fault = OtherProcess([&] {
                                                     if (!Prepare()) return 1;
                                                     sync();
                                                     if (c.store()) return 2;
                                                     return CutPower() ? 0 : kNoSmallDisk;
                                                 }).Result();
                               if (fault) return fault;
                               if (!Does("umount " + folder + " && " + mountDisk)) return 3;
                               return OtherProcess([&] { return c.isThere() ? 0 : 4; }).Result();
                           }).Result();
        std::filesystem::remove(disk);
        if (result == kNoSmallDisk) GTEST_SKIP() << "this machine lets nobody mount a disk";
        EXPECT_EQ(result, 0) << c.what;
    }
}

}  // namespace
}  // namespace platform
