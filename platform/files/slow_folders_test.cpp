#include "platform/files/slow_folders.h"

#include <memory>
#include <optional>
#include <string>

#include <gtest/gtest.h>

#include "platform/time/event.h"

namespace platform {
namespace {

TEST(SlowFolders, HoldNobodyUpForLong) {
    const DrivenClock clock;
    const auto read = [](const char* path) { return ReadInTime(path, [] { return std::optional(1); }).has_value(); };
    const auto answer = std::make_shared<Event>();
    const int64_t start = Ticks();
    EXPECT_FALSE(DoInFolder("\\\\NORTH\\Data\\A.SQX", [answer] { answer->Wait(); }));
    EXPECT_EQ(Ticks() - start, 3 * kTicksPerSecond);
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
    worker.Do("\\\\EAST\\Data\\C.SQX", [isDestroyed] {});
    EXPECT_FALSE(worker.Await(1000));
    worker.LetGo();
    EXPECT_FALSE(worker.IsBusy());
    worker.Do("C:\\D.SQX", [&] { done += 'd'; });
    EXPECT_TRUE(worker.Await(1));
    EXPECT_EQ(done, "abd");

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

}  // namespace
}  // namespace platform
