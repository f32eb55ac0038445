/*
 * Exercises named locks, events and shared blocks between real processes, each test under a root
 * of its own. A second process runs a lambda, lets the test go on at a chosen point, and reports
 * through its result or is killed. The tests look at exclusion, at signals that are taken back at
 * once, and at what remains after a death.
 */
#include "platform/time/named.h"

#include <fstream>
#include <sstream>

#include <gtest/gtest.h>
#include <unistd.h>

#include "platform/base/root.h"
#include "platform/testing/other_process.h"
#include "platform/testing/test_root.h"
#include "platform/testing/with_mounts.h"
#include "platform/time/lock_file.h"
#include "platform/time/thread.h"
#include "platform/time/waits.h"

namespace platform {
namespace {

// For a second process: lets the test go on as soon as somebody waits for the event.
Thread LetGoOnOnceAwaited(Event& event) {
    return Thread("watching", [&event] {
        for (bool isAwaited = false; !isAwaited; Sleep(1)) {
            Waits waits;
            isAwaited = Waits::Of(event)->first;
        }
        OtherProcess::LetGoOn();
    });
}

TEST(NamedLock, KeepsProcessesApart) {
    TestRoot root;
    constexpr int kRounds = 2'000;
    // Opened before the processes start, so they inherit the mapping and need not open the block
    // themselves.
    SharedBlock block;
    ASSERT_EQ(block.Open("count", sizeof(int)), 0u);
    auto* count = reinterpret_cast<volatile int*>(block.Data());
    auto work = [&] {
        OtherProcess::LetGoOn();
        NamedLock lock("LXSS_RUN");
        for (int i = 0; i < kRounds; ++i) {
            std::lock_guard guard(lock);
            std::lock_guard again(lock);
            *count = *count + 1;
        }
        return 0;
    };
    OtherProcess one(work), two(work), three(work);
    for (OtherProcess* process : {&one, &two, &three}) EXPECT_EQ(process->Result(), 0);
    // 6'000 when no increment was lost; two processes inside at once could read the same number
    // and write it back twice.
    EXPECT_EQ(*count, 3 * kRounds);
}

TEST(NamedLock, IsFreeWhenItsOwnerDies) {
    TestRoot root;
    OtherProcess owner([]() -> int {
        NamedLock lock("LXSTDIO");
        lock.lock();
        OtherProcess::Rest();
    });
    NamedLock lock("LXSTDIO");
    EXPECT_FALSE(lock.try_lock());
    EXPECT_FALSE(lock.LockFor(20));
    owner.Kill();
    // The kernel drops the file lock with its last descriptor, so one try without waiting is
    // enough.
    EXPECT_TRUE(lock.try_lock());
}

TEST(NamedLock, EndsNobodyWhenOthersCutItsFile) {
    TestRoot root;
    NamedLock lock("LXSTDIO");
    lock.lock();
    std::filesystem::resize_file(RootFolder("locks") / "LXSTDIO", 0);
    lock.unlock();
    EXPECT_TRUE(lock.try_lock());
}

TEST(NamedLock, KeepsProcessesApartOnAFullDisk) {
    TestRoot root;
    const std::filesystem::path disk = RootFolder("locks");
    TestOnSmallDisk(disk, 1, [&] {
        FillDisk(disk);
        NamedLock lock("LXSTDIO");
        lock.lock();
        OtherProcess other([] {
            NamedLock same("LXSTDIO");
            // A result of 1 means the lock was free while the test held it, 2 that it did not come
            // within 5 seconds. LetGoOn follows the first refusal, so that the test unlocks only
            // after it.
            if (same.LockFor(50)) return 1;
            OtherProcess::LetGoOn();
            return same.LockFor(5000) ? 0 : 2;
        });
        lock.unlock();
        return other.Result();
    });
}

TEST(NamedEvent, EveryProcessThatWaitsLearnsOfASignalThatIsTakenBackAtOnce) {
    TestRoot root;
    auto wait = [] {
        NamedEvent pulse("LxRemoteNotificationEvent"), stays("stays");
        Event other;
        Thread watching = LetGoOnOnceAwaited(pulse);
        // Index 1 is the pulse; `other` is never set.
        EXPECT_EQ(WaitAny({&other, &pulse}, 60'000), 1);
        EXPECT_TRUE(stays.Wait(60'000));
        EXPECT_TRUE(stays.IsSet());
        EXPECT_FALSE(pulse.IsSet());
        // Expectations that fail here are known to this process alone, so its result carries them
        // to the test.
        return testing::Test::HasFailure() ? 1 : 0;
    };
    OtherProcess one(wait), two(wait);
    NamedEvent pulse("LxRemoteNotificationEvent"), stays("stays");
    pulse.Set();
    pulse.Reset();
    // Manual and left set, so a process that is still busy with the pulse finds it later.
    stays.Set();
    EXPECT_EQ(one.Result(), 0);
    EXPECT_EQ(two.Result(), 0);
}

TEST(SharedBlock, LivesAsLongAsItsLastUser) {
    TestRoot root;
    SharedBlock block;
    bool existed = true;
    EXPECT_EQ(block.Open("LXSS_PERF_DATA", 5772, false), kErrorFileNotFound);
    ASSERT_EQ(block.Open("LXSS_PERF_DATA", 5772, true, &existed), 0u);
    EXPECT_FALSE(existed);
    block.Data()[5771] = std::byte(7);

    OtherProcess other([&] {
        // Drops only this process's inherited attachment, so that what follows finds the block by
        // name.
        block.Close();
        SharedBlock mine;
        if (mine.Open("LXSS_PERF_DATA", 5772, false) || mine.Data()[5771] != std::byte(7)) return 1;
        OtherProcess::Rest();
    });
    block.Close();
    // More than the 5772 bytes of the living segment is refused, while 100 fit into it.
    EXPECT_EQ(block.Open("LXSS_PERF_DATA", 6000, true), kErrorInvalidParameter);
    ASSERT_EQ(block.Open("LXSS_PERF_DATA", 100, true, &existed), 0u);
    EXPECT_TRUE(existed);
    block.Close();
    other.Kill();
    ASSERT_EQ(block.Open("LXSS_PERF_DATA", 5772, true, &existed), 0u);
    EXPECT_FALSE(existed);
    EXPECT_EQ(block.Data()[5771], std::byte(0));
}

TEST(SharedBlock, IsRefusedWhileSomebodyKeepsItsFileLocked) {
    TestRoot root;
    LockFile file("shared", "LXSS_PERF_DATA");
    // The lock belongs to this open file, so Open meets it even in the same process and gives up
    // after its 2 seconds.
    ASSERT_TRUE(file.TryLock());
    EXPECT_EQ(SharedBlock().Open("LXSS_PERF_DATA", 100), kErrorSharingViolation);
    file.Unlock();
    EXPECT_EQ(SharedBlock().Open("LXSS_PERF_DATA", 100), 0u);
}

// Whenever a process is killed, others find the lock free and the memory gone, and the system keeps none of it.
TEST(NamedObjects, EndWithAProcessThatIsKilledAtAnyMoment) {
    TestRoot root;
    const size_t size = 10'000 + getpid();  // tells its segments from those of tests that run beside it
    for (int i = 0; i < 200; ++i) {
        OtherProcess process([size]() -> int {
            OtherProcess::LetGoOn();
            for (;;) {
                NamedLock lock("lock");
                std::lock_guard guard(lock);
                SharedBlock block;
                block.Open("block", size);
            }
        });
        // From 0 to 1393 microseconds in steps of 7, so that the kills fall on different points of
        // the loop.
        usleep(i * 7);
        process.Kill();

        NamedLock lock("lock");
        ASSERT_TRUE(lock.LockFor(1000)) << "what looks at processes, like ps, keeps their memory for a moment";
        lock.unlock();
        ASSERT_EQ(SharedBlock().Open("block", size, false), kErrorFileNotFound);
    }
    SharedBlock().Open("block", size);  // also clears away what a process had no time to mark
    std::ifstream segments("/proc/sysvipc/shm");
    std::string line;
    // The first line holds the headings; the fourth column is the size.
    for (std::getline(segments, line); std::getline(segments, line);) {
        long key, number, rights;
        size_t itsSize = 0;
        std::istringstream(line) >> key >> number >> rights >> itsSize;
        EXPECT_NE(itsSize, size) << line;
    }
}

}  // namespace
}  // namespace platform
