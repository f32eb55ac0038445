/*
 * Takes one inquiry through repeated asking, a late answer to a kept or dropped question, and a
 * new question while the former is stuck, with time driven by the test.
 */
#include "platform/files/file_inquiry.h"

#include <memory>

#include <gtest/gtest.h>

#include "platform/files/slow_folders.h"

namespace platform {
namespace {

TEST(FileInquiry, AsksUntilTheAnswerIsYes) {
    const DrivenClock clock;
    FileInquiry inquiry;
    int looks = 0;
    inquiry.Ask([&] { return ++looks == 3; }, 1000);
    // Looks at 1000 and 2000 say no, and the third, at 3000, says yes: 2999 is just before it.
    Sleep(2999);
    EXPECT_FALSE(inquiry.TakeYes());
    EXPECT_TRUE(inquiry.Yes().Wait());
    EXPECT_TRUE(inquiry.TakeYes());
    EXPECT_FALSE(inquiry.TakeYes());
    Sleep(5000);
    EXPECT_EQ(looks, 3);

    for (const bool isWanted : {true, false}) {
        Event answer;
        inquiry.Ask([&] { return answer.Wait(); }, 1);
        Sleep(10);
        EXPECT_FALSE(inquiry.TakeYes());
        EXPECT_TRUE(inquiry.IsOpen());
        if (!isWanted) inquiry.Drop();
        answer.Set();
        Sleep(10);
        EXPECT_EQ(inquiry.TakeYes(), isWanted);
        EXPECT_FALSE(inquiry.IsOpen());
    }

    // Shared, since the thread left behind still waits on it when the next question is asked.
    const auto answer = std::make_shared<Event>();
    inquiry.Ask([answer] { return answer->Wait(); }, 1);
    Sleep(10);
    inquiry.Ask([] { return true; }, 1);
    Sleep(10);
    EXPECT_TRUE(inquiry.TakeYes()) << "though the folder before has not answered";
    answer->Set();
    Sleep(1);
    EXPECT_TRUE(DoInFolder("C:\\B.SQX", [] {}));
}

}  // namespace
}  // namespace platform
