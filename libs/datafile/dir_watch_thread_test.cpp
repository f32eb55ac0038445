#include "libs/datafile/dir_watch_thread.h"

#include <memory>

#include <gtest/gtest.h>

#include "platform/files/file.h"
#include "platform/testing/test_root.h"

namespace {

// Time stands still while the test writes, so a burst is as short as it looks.
TEST(DirWatchThread, TellsAtOnceAndAfterEachBurst) {
    platform::TestRoot root;
    platform::DrivenClock clock;
    ASSERT_EQ(platform::MakeFolder("C:\\Lists"), 0u);
    int told = 0;
    auto watch = std::make_unique<CLxFileDirWatchThread>("C:\\Lists", [&] { ++told; });
    platform::Sleep(1);
    EXPECT_EQ(told, 1);
    platform::Sleep(1000);
    EXPECT_EQ(told, 1);

    for (int i = 0; i < 10; ++i) {
        ASSERT_EQ(platform::WriteWhole("C:\\Lists\\" + std::to_string(i), "x"), 0u);
        platform::Sleep(60);
    }
    EXPECT_EQ(told, 1);  // no pause was long enough
    platform::Sleep(60);
    EXPECT_EQ(told, 2);

    ASSERT_EQ(platform::MakeFolder("C:\\Lists\\folder"), 0u);
    platform::Sleep(1000);
    EXPECT_EQ(told, 2);

    ASSERT_EQ(platform::WriteWhole("C:\\Lists\\last", "x"), 0u);
    platform::Sleep(50);
    watch.reset();
    platform::Sleep(1000);
    EXPECT_EQ(told, 2);
}

TEST(DirWatchThread, SaysNothingOfAMissingFolder) {
    platform::TestRoot root;
    platform::DrivenClock clock;
    int told = 0;
    CLxFileDirWatchThread watch("C:\\Missing", [&] { ++told; });
    platform::Sleep(1000);
    EXPECT_EQ(told, 0);
}

}  // namespace
