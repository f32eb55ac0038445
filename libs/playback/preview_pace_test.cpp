/*
 * Tests PreviewPace on a driven clock, where the time moves by Sleep and waits can be foretold to
 * the millisecond.
 */
#include "libs/playback/preview_pace.h"

#include <gtest/gtest.h>

#include "platform/testing/test_root.h"
#include "platform/time/clock.h"

namespace {

constexpr int64_t kStep = platform::kTicksPerSecond / 30;

TEST(PreviewPace, WorkIsPartOfThePicturesTime) {
    platform::DrivenClock clock;
    PreviewPace pace;
    int waited = 0;
    for (int i = 0; i < 300; ++i) {
        platform::Sleep(7);
        const auto wait = pace.Next(kStep);
        ASSERT_TRUE(wait);
        platform::Sleep(*wait);
        waited += 7 + *wait;
    }
    // 300 thirtieths of a second. Waits of 26 and 27 ms even out, because each is rounded from the
    // exact due time.
    EXPECT_EQ(waited, 10'000);
}

TEST(PreviewPace, LatePicturesAreFollowedAtOnceAndNothingIsMadeUpFor) {
    platform::DrivenClock clock;
    PreviewPace pace;
    platform::Sleep(1000);
    EXPECT_EQ(pace.Next(kStep), 0);
    EXPECT_EQ(pace.Next(kStep), 33);
}

TEST(PreviewPace, SkipsTenPicturesInARowAtMost) {
    platform::DrivenClock clock;
    PreviewPace pace(true);
    platform::Sleep(500);  // fifteen pictures
    // Ten skips bring the due time to 333 ms and the picture that is seen to 367; four more reach
    // 500, which is now.
    for (int i = 0; i < 10; ++i) EXPECT_FALSE(pace.Next(kStep)) << i;
    EXPECT_EQ(pace.Next(kStep), 0) << "is seen";
    for (int i = 0; i < 4; ++i) EXPECT_FALSE(pace.Next(kStep)) << i;
    EXPECT_EQ(pace.Next(kStep), 33);
}

}  // namespace
