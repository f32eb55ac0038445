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

TEST(SlowFolders, AreAskedAboutAside) {
    const platform::DrivenClock clock;
    FileInquiry inquiry;
    EXPECT_EQ(inquiry.Take(), std::nullopt);
    for (const bool isWanted : {true, false}) {
        platform::Event answer;
        inquiry.Begin([&] { return answer.Wait(); });
        platform::Sleep(10);
        EXPECT_EQ(inquiry.Take(), std::nullopt);
        EXPECT_TRUE(inquiry.IsOpen());
        if (!isWanted) inquiry.Drop();
        answer.Set();
        EXPECT_TRUE(inquiry.Answered().Wait());
        EXPECT_EQ(inquiry.Take(), isWanted ? std::optional(true) : std::nullopt);
        EXPECT_FALSE(inquiry.IsOpen());
    }
}

}  // namespace

}  // namespace signservice
