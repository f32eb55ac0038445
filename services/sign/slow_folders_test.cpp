/*
 * On a driven clock the tests show who waits, and for how long, when a folder doesn't answer. An
 * event that nobody has set yet plays the silent folder, and setting it lets the held up work end.
 */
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
    // The work outlasts this call, so it shares ownership of the event.
    EXPECT_FALSE(DoInFolder("\\\\NORTH\\Data\\A.SQX", [answer] { answer->Wait(); }));
    EXPECT_EQ(platform::Ticks() - start, 3 * platform::kTicksPerSecond);
    EXPECT_FALSE(read("\\\\North\\Data\\B.SQX")) << "refused at once";
    EXPECT_TRUE(read("\\\\NORTH\\Data\\Other\\B.SQX"));
    EXPECT_TRUE(read("C:\\B.SQX"));
    // The refusal and both reads took no time on the clock.
    EXPECT_EQ(platform::Ticks() - start, 3 * platform::kTicksPerSecond);
    answer->Set();
    // Lets the held up thread end, so that the next call clears it away and accepts the folder.
    platform::Sleep(1);
    EXPECT_TRUE(read("\\\\NORTH\\Data\\B.SQX"));
}

TEST(SlowFolders, AreAskedAboutAside) {
    const platform::DrivenClock clock;
    FileInquiry inquiry;
    int looks = 0;
    inquiry.Ask([&] { return ++looks == 3; }, 1000);
    // Looks come at 1000, 2000 and 3000 ms, so only two have been made by now.
    platform::Sleep(2999);
    EXPECT_FALSE(inquiry.TakeYes());
    EXPECT_TRUE(inquiry.Yes().Wait());
    EXPECT_TRUE(inquiry.TakeYes());
    EXPECT_FALSE(inquiry.TakeYes());
    platform::Sleep(5000);
    EXPECT_EQ(looks, 3);

    for (const bool isWanted : {true, false}) {
        platform::Event answer;
        inquiry.Ask([&] { return answer.Wait(); }, 1);
        platform::Sleep(10);
        EXPECT_FALSE(inquiry.TakeYes());
        EXPECT_TRUE(inquiry.IsOpen());
        // Dropped while its answer is still awaited, so the yes that follows must be discarded.
        if (!isWanted) inquiry.Drop();
        answer.Set();
        // Also lets the thread finish with `answer`, which it holds by reference, before the round
        // destroys it.
        platform::Sleep(10);
        EXPECT_EQ(inquiry.TakeYes(), isWanted);
        EXPECT_FALSE(inquiry.IsOpen());
    }
}

}  // namespace

}  // namespace signservice
