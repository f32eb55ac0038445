#include "services/sign/slow_folders.h"

#include <optional>

#include <gtest/gtest.h>

#include "platform/time/event.h"

namespace signservice {

namespace {

TEST(SlowFolders, HoldNobodyUpForLong) {
    const platform::DrivenClock clock;
    const auto read = [](const char* path) { return ReadInTime(path, [] { return std::optional(1); }).has_value(); };
    const auto answer = std::make_shared<platform::Event>();
    const int64_t start = platform::Ticks();
    EXPECT_FALSE(DoInFolder("\\\\NORTH\\Data\\A.SQX", [answer] { answer->Wait(); }));
    EXPECT_EQ(platform::Ticks() - start, 3 * platform::kTicksPerSecond);
    EXPECT_FALSE(read("\\\\North\\Data\\B.SQX")) << "refused at once";
    EXPECT_TRUE(read("\\\\NORTH\\Data\\Other\\B.SQX"));
    EXPECT_TRUE(read("C:\\B.SQX"));
    EXPECT_EQ(platform::Ticks() - start, 3 * platform::kTicksPerSecond);
    answer->Set();
    platform::Sleep(1);
    EXPECT_TRUE(read("\\\\NORTH\\Data\\B.SQX"));
}

}  // namespace

}  // namespace signservice
