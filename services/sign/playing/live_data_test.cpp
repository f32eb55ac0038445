/*
 * Checks which text reaches whom: first through SignLiveData alone, read for a sign, for its
 * preview and for captured frames, then through a whole sign that plays a data frame, where only
 * the bulbs on its card are compared.
 */
#include "services/sign/playing/live_data.h"

#include <gtest/gtest.h>

#include "libs/datafile/data_frame.h"
#include "services/sign/data/rtd_preview.h"
#include "services/sign/data/rtd_testing.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

TEST(LiveData, PreviewsShowWhatIsPrepared) {
    SignComputer computer({.isDriven = true});
    CLxRegistry::SetInputParams(3, {.size = 32});
    CRtdInput& input = computer.Service().inputs[2];
    ASSERT_TRUE(StartInput(computer.Service(), 3));
    computer.SetSign("Main");
    CSign& sign = computer.StartSign("Main");
    CSign& preview = computer.StartSign("_PREVIEW_Main");
    // The captured reader belongs to the ordinary sign, not to the preview, so the prepared text
    // it gets below can only come from Texts::Captured.
    SignLiveData live(sign), previewed(preview), captured(sign, SignLiveData::Texts::Captured);

    const auto read = [](SignLiveData& data) {
        std::string text;
        EXPECT_TRUE(data.GetData(2, 1, 3, text));
        return text;
    };
    input.SetDisplayData(0, "12345");
    platform::Sleep(1000);
    EXPECT_TRUE(live.TestAndClearChange(2));
    EXPECT_FALSE(live.TestAndClearChange(2));
    EXPECT_TRUE(previewed.TestAndClearChange(2)) << "each sign has its own";
    EXPECT_FALSE(live.TestAndClearChange(99));

    // The order matters: "12345" is shown before preview mode begins, "abcde" is only prepared
    // after it. Three characters from offset 1 are then "234" for the live sign and "bcd" for the
    // other two.
    SetPreviewMode(computer.Service(), input, true);
    input.SetDisplayData(0, "abcde");
    EXPECT_EQ(read(live), "234");
    EXPECT_EQ(read(previewed), "bcd");
    EXPECT_EQ(read(captured), "bcd");
    std::string text;
    // 30 + 3 reaches past the 32 set as the size of the input.
    EXPECT_FALSE(live.GetData(2, 30, 3, text));
    EXPECT_FALSE(live.GetData(99, 0, 1, text));
    EXPECT_EQ(live.GetTemperatureFreq(99), 0u);
    input.Stop();
}

TEST(LiveData, ASignFollowsItsInput) {
    SignComputer computer({.isDriven = true});
    CLxRegistry::SetInputParams(1, {.size = 32});
    CRtdInput& input = computer.Service().inputs[0];
    ASSERT_TRUE(StartInput(computer.Service(), 1));
    computer.SetSign("Main", {.hasCard = true});
    const SignConfig config = computer.ConfigOf("Main");
    // Made with the sign's own size, colour and pixel type, because the loader refuses a sequence
    // meant for another sign.
    CLxSequenceFile file;
    ASSERT_TRUE(file.OpenCreate("C:\\Score.SQX", static_cast<uint16_t>(config.rows),
                                static_cast<uint16_t>(config.columns), config.color, config.pixelTech));
    ASSERT_EQ(file.AddFrame(FourCC("dat "), -1), 1);
    auto& frame = dynamic_cast<CLxDataFrame&>(*file.Frame(1));
    frame.SetFrameDefaults();
    // Held for an hour, so that a change of the bulbs within the few seconds of the test comes
    // from the input and not from a new pass of the sequence.
    frame.GphHdr()->holdTime = 3600 * kFrameTicksPerSecond;
    frame.DataHdr()->fields[0].kind = 1;
    frame.DataHdr()->fields[0].source = {1, 5};
    ASSERT_TRUE(file.Update());

    // The blank at the end makes it as long as "Guest", so that writing it again later covers all
    // five characters.
    input.SetDisplayData(0, "Home ");
    CSign& sign = computer.StartSign("Main");
    computer.Resume();
    platform::Sleep(30'000);
    ASSERT_TRUE(sign.PlaySequence("C:\\Score.SQX", LX_PLAY_CONTINUOUS, 0, Store::No));
    platform::Sleep(5'000);
    const auto home = computer.CardOf("Main")->Picture().bulbs;
    input.SetDisplayData(0, "Guest");
    platform::Sleep(1'000);
    const auto guest = computer.CardOf("Main")->Picture().bulbs;
    EXPECT_NE(home, guest);
    input.SetDisplayData(0, "Home ");
    platform::Sleep(1'000);
    EXPECT_EQ(computer.CardOf("Main")->Picture().bulbs, home);
    input.Stop();
}

}  // namespace

}  // namespace signservice
