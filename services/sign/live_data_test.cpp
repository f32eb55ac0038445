/*
 * Feeds one input and reads it through three views: a sign, its preview and captured texts. It
 * checks that changes are noted per view and that prepared data stays off the live sign.
 */
#include "services/sign/live_data.h"

#include <gtest/gtest.h>

#include "services/sign/rtd_testing.h"
#include "services/sign/sign_testing.h"

namespace {

TEST(LiveData, PreviewsShowWhatIsPrepared) {
    SignComputer computer({.isDriven = true});
    SetInput(3, {});
    // Input 3 is element 2, and the reads below use that index, from 0.
    CRtdInput& input = computer.Service().inputs[2];
    ASSERT_TRUE(input.Start(computer.Service(), 3));
    computer.SetSign("Main");
    CSign& sign = computer.StartSign("Main");
    CSign& preview = computer.StartSign("_PREVIEW_Main");
    SignLiveData live(sign), previewed(preview), captured(sign, SignLiveData::Texts::Captured);

    const auto read = [](SignLiveData& data) {
        std::string text;
        // Three characters from offset 1: "12345" gives "234".
        EXPECT_TRUE(data.GetData(2, 1, 3, text));
        return text;
    };
    input.SetDisplayData(0, "12345");
    platform::Sleep(1000);
    EXPECT_TRUE(live.TestAndClearChange(2));
    EXPECT_FALSE(live.TestAndClearChange(2));
    EXPECT_TRUE(previewed.TestAndClearChange(2)) << "each sign has its own";
    EXPECT_FALSE(live.TestAndClearChange(99));

    input.SetPreviewMode(true);
    input.SetDisplayData(0, "abcde");
    // The live sign keeps the text from before preview mode; the other two already see "abcde".
    EXPECT_EQ(read(live), "234");
    EXPECT_EQ(read(previewed), "bcd");
    EXPECT_EQ(read(captured), "bcd");
    std::string text;
    EXPECT_FALSE(live.GetData(2, 30, 3, text));
    EXPECT_FALSE(live.GetData(99, 0, 1, text));
    EXPECT_EQ(live.GetTemperatureFreq(99), 0u);
    input.Stop();
}

}  // namespace
