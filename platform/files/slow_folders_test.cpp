/*
 * Checks that a folder which hangs or fails costs its callers a bounded wait and nobody else more
 * than that. Two tests block a thread on an Event under a driven clock and so can count exact
 * times, while two others use a share that hangs or fails on demand, and are skipped where none
 * can be mounted. Work that is left behind outlives the call that began it, so what it touches is
 * held by shared pointers.
 */
#include "platform/files/slow_folders.h"

#include <cstdlib>
#include <memory>
#include <optional>
#include <string>

#include <gtest/gtest.h>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/testing/other_process.h"
#include "platform/testing/quiet_share.h"
#include "platform/testing/test_root.h"
#include "platform/time/event.h"

namespace platform {
namespace {

TEST(SlowFolders, HoldNobodyUpForLong) {
    const DrivenClock clock;
    // ReadInTime gives an empty optional when it gives up, so a value of 1 proves that the work
    // ran.
    const auto read = [](const char* path) { return ReadInTime(path, [] { return std::optional(1); }).has_value(); };
    const auto answer = std::make_shared<Event>();
    const int64_t start = Ticks();
    EXPECT_FALSE(DoInFolder("\\\\NORTH\\Data\\A.SQX", [answer] { answer->Wait(); }));
    EXPECT_EQ(Ticks() - start, 3 * kTicksPerSecond);
    // Work counts against its folder once it is 3000 ms old, which it is at this very moment. Case
    // doesn't matter, but the whole folder does: Other below it is still free.
    EXPECT_FALSE(read("\\\\North\\Data\\B.SQX")) << "refused at once";
    EXPECT_TRUE(read("\\\\NORTH\\Data\\Other\\B.SQX"));
    EXPECT_TRUE(read("C:\\B.SQX"));
    EXPECT_EQ(Ticks() - start, 3 * kTicksPerSecond);
    answer->Set();
    Sleep(1);
    EXPECT_TRUE(read("\\\\NORTH\\Data\\B.SQX"));
}

TEST(SlowFolders, AreWorkedInAside) {
    const DrivenClock clock;
    const auto answer = std::make_shared<Event>();
    std::string done;
    FileWorker worker;
    worker.Do("\\\\EAST\\Data\\A.SQX", [&] { done += 'a'; });
    worker.Do("\\\\EAST\\Data\\B.SQX", [&] { done += 'b'; });
    EXPECT_TRUE(worker.Await(1));
    EXPECT_EQ(done, "ab");

    worker.Do("\\\\EAST\\Data\\C.SQX", [answer] { answer->Wait(); });
    const auto isDestroyed = std::make_shared<int>();
    // Queued behind work that hangs, this never begins before the answer. Its copy of the pointer
    // shows how long the queue lives.
    worker.Do("\\\\EAST\\Data\\C.SQX", [isDestroyed] {});
    EXPECT_FALSE(worker.Await(1000));
    worker.LetGo();
    EXPECT_FALSE(worker.IsBusy());
    worker.Do("C:\\D.SQX", [&] { done += 'd'; });
    EXPECT_TRUE(worker.Await(1));
    EXPECT_EQ(done, "abd");

    // The work has hung for 1000 ms in Await and 100 ms in LetGo, short of the 3000 at which its
    // folder is refused. Two seconds more make it 3100.
    const auto isRefused = [] { return !DoInFolder("\\\\EAST\\Data\\E.SQX", [] {}); };
    EXPECT_FALSE(isRefused()) << "it may just be slow";
    Sleep(2000);
    EXPECT_TRUE(isRefused());
    EXPECT_EQ(isDestroyed.use_count(), 2);
    answer->Set();
    Sleep(1);
    EXPECT_FALSE(isRefused());
    EXPECT_EQ(isDestroyed.use_count(), 1);
}

// Work there goes on while a program ends, and still looks for files then.
TEST(SlowFolders, CrashNoProgramThatEndsMeanwhile) {
    const TestRoot root;
    const auto lookForFiles = [] {
        while (NativePath("Z:\\usr\\A.SQX")) continue;
    };
    // Whether a thread is caught in the middle of a look is a matter of chance, hence the many
    // rounds. Each program leaves three endless searches behind, after a millisecond each, and
    // exits under them.
    for (int i = 0; i < 20; ++i) {
        OtherProcess program([&]() -> int {
            for (const char* path : {"Z:\\a\\", "Z:\\b\\", "Z:\\c\\"}) DoInFolder(path, lookForFiles, 1);
            std::exit(0);
        });
        ASSERT_EQ(program.Result(), 0);
    }
}

TEST(SlowFolders, HoldNoWindowUpWhateverItDoesThere) {
    const TestRoot root;
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    ASSERT_EQ(WriteWhole("B:\\a.txt", "a"), 0u);
    const auto work = [&](bool isThere) {
        FileInfo info;
        std::string bytes;
        EXPECT_EQ(GetInfo("S:\\a.txt", info), isThere ? Error() : kErrorNoAnswer);
        EXPECT_EQ(ReadWhole("S:\\a.txt", bytes), isThere ? Error() : kErrorNoAnswer);
        EXPECT_EQ(Find("S:\\*").size(), isThere ? 1u : 0u);
        EXPECT_EQ(WriteWhole("C:\\b.txt", bytes), 0u);
    };
    // WaitForNoFolder holds for the rest of a thread's life, so it gets one of its own.
    Thread window("window", [&] {
        WaitForNoFolder();
        work(true);
        std::optional<File> held(std::in_place);
        EXPECT_EQ(held->Open("S:\\a.txt", Access::Read, Share::ReadWrite), 0u);
        share.Hang();
        const int64_t start = Ticks();
        work(false);
        EXPECT_EQ(WriteWhole("S:\\New\\c.txt", ""), kErrorNoAnswer);
        held.reset();
        EXPECT_LT(Ticks() - start, 9 * kTicksPerSecond);

        const int64_t known = Ticks();
        EXPECT_FALSE(DoInFolder("S:\\Other\\*", [] { Find("S:\\Other\\*"); }));
        FileInfo info;
        // At 100 ms for each, a hundred looks would take 10 s. They stay below one only if the
        // silent folder is refused without another wait.
        for (int i = 0; i < 100; ++i) EXPECT_EQ(GetInfo(Format("S:\\%d.txt", i), info), kErrorNoAnswer);
        EXPECT_LT(Ticks() - known, kTicksPerSecond);
        share.Answer();
        Sleep(100);
        work(true);
    });
    window.Join();
}

TEST(SlowFolders, HaveNotLostTheFilesThatCannotBeRead) {
    const TestRoot root;
    QuietShare share;
    if (!share.IsThere()) GTEST_SKIP() << "this machine lets nobody mount a share";
    ASSERT_EQ(WriteWhole("B:\\a.txt", "a"), 0u);
    EXPECT_FALSE(MayExist("S:\\b.txt"));
    File file;
    ASSERT_EQ(file.Open("S:\\a.txt", Access::Read, Share::ReadWrite), 0u);
    share.Fail();
    std::string bytes;
    EXPECT_EQ(ReadWhole(file, bytes), kErrorReadFault) << "it isn't empty";
    FileInfo info;
    // Only an error that says the file is missing makes MayExist false, and a read fault doesn't,
    // even for a folder that was never made.
    for (const char* path : {"S:\\a.txt", "S:\\A.TXT", "S:\\Dir\\a.txt"}) {
        EXPECT_EQ(GetInfo(path, info), kErrorReadFault) << path;
        EXPECT_TRUE(MayExist(path)) << "nobody is to replace it unasked";
    }
}

}  // namespace
}  // namespace platform
