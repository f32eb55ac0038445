/*
 * Checks how a sign's dimming level is worked out and when it reaches the card. A table runs
 * UpdateDimming alone, while the DimmedSign tests run a whole sign with a virtual card. Those call
 * Start first, then change the dimming through the sign and look at what the card holds a moment
 * later. The card's values are compared with one another, so no test depends on how the card
 * stores a level.
 */
#include "services/sign/card/card_dimming.h"

#include "platform/base/text.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

TEST(CardDimming, FollowsWhatDecidesIt) {
    using platform::Format;
    // `value` is what UpdateDimming returns, `level` what it leaves in the state. In the photocell
    // rows reading and offset count together: 20 - 64 is below zero and gives 0, 127 + 64 gives
    // 255. The incandescent rows return 1 for levels up to 127 and 0 from 128 on.
    const struct {
        tag_LX_PIXEL_TECH pixels;
        SignDimState state;
        int32_t value;
        int level;
    } cases[] = {
        {LX_LED, {.mode = LX_DIM_MANUAL_DIM}, 1, 127},
        {LX_LED, {.mode = LX_DIM_MANUAL_BRIGHT, .level = 3}, 0, 255},
        {LX_LED, {.mode = LX_DIM_PHOTOCELL, .offset = 10, .photocell = 100}, 4, 219},
        {LX_LED, {.mode = LX_DIM_PHOTOCELL, .offset = -64, .photocell = 20}, 10, 0},
        {LX_INCANDESCENT, {.mode = LX_DIM_PHOTOCELL, .photocell = 40}, 1, 127},
        {LX_INCANDESCENT, {.mode = LX_DIM_PHOTOCELL, .offset = 64, .photocell = 127}, 0, 255},
        {LX_LED, {.mode = LX_DIM_REMOTE_PHOTOCELL, .level = 9}, 2, 9},
        {LX_LED, {.mode = LX_DIM_SCHEDULED, .level = 100}, 7, 100},
        {LX_LED, {.mode = LX_DIM_SCHEDULED, .level = 3, .scheduled = 100}, 7, 100},
        {LX_INCANDESCENT, {.mode = LX_DIM_SCHEDULED, .level = 3, .scheduled = 100}, 1, 100},
        {LX_LED, {.mode = LX_DIM_MANUAL_LEVEL, .level = 255, .scheduled = 0}, 3, 255},
        {LX_INCANDESCENT, {.mode = LX_DIM_MANUAL_LEVEL, .level = 128}, 0, 128},
    };
    for (const auto& each : cases) {
        // Copied outside the rounds, so the second round starts from the level that the first one
        // wrote.
        SignDimState state = each.state;
        SignConfig config;
        config.pixelTech = each.pixels;
        for (int i = 0; i < 2; ++i) {  // what was worked out does not change what decides
            SCOPED_TRACE(Format("mode %u, level %d, round %d", each.state.mode, each.state.level, i));
            EXPECT_EQ(UpdateDimming(state, config), each.value);
            EXPECT_EQ(int{state.level}, each.level);
        }
    }
}

class DimmedSign : public testing::Test {
protected:
    void Start() {
        computer.SetSign("Main", {.hasCard = true});
        SaveSequence("C:\\A.SQX", computer.ConfigOf("Main"), 1);
        sign = &computer.StartSign("Main");
        computer.Resume();
        platform::Sleep(10'000);
        // With a picture that stays, a change on the card comes from the dimming calls and not
        // from the next picture.
        sign->PlaySequence("C:\\A.SQX", LX_PLAY_SINGLE_STEP, 1, Store::No);  // which stays for ever
        platform::Sleep(10'000);
    }
    // What the card then has.
    auto Dimmed(uint32_t mode, int32_t value) {
        sign->SetDimming(mode, value);
        // These 10 ms are the limit for "at once": a level that came later would be missed, and
        // the old value returned.
        platform::Sleep(10);
        return computer.CardOf("Main")->Dimming();
    }

    SignComputer computer{{.isDriven = true}};
    // Null until Start, so Dimmed must not be called before it.
    CSign* sign = nullptr;
};

TEST_F(DimmedSign, TellsItsCardAtOnce) {
    Start();
    const auto dark = Dimmed(LX_DIM_MANUAL_LEVEL, 0);
    EXPECT_NE(Dimmed(LX_DIM_MANUAL_LEVEL, 255), dark);
    EXPECT_EQ(Dimmed(LX_DIM_MANUAL_LEVEL, 0), dark);
}

TEST_F(DimmedSign, FollowsTheScheduleInItsOwnModeOnly) {
    Start();
    const auto dark = Dimmed(LX_DIM_MANUAL_LEVEL, 0);
    // Noted but not sent, since the sign is in manual mode.
    sign->SetDimLevel(255);
    platform::Sleep(10);
    EXPECT_EQ(computer.CardOf("Main")->Dimming(), dark);
    // The 0 given here must not count: the card has to get the 255 from the call above.
    const auto bright = Dimmed(LX_DIM_SCHEDULED, 0);
    EXPECT_NE(bright, dark) << "what the schedule asked for meanwhile";
    sign->SetDimLevel(0);
    platform::Sleep(10);
    EXPECT_EQ(computer.CardOf("Main")->Dimming(), dark);
}

TEST_F(DimmedSign, TellsACardAgainThatWasSilent) {
    Start();
    const auto dark = Dimmed(LX_DIM_MANUAL_LEVEL, 0);
    const auto bright = Dimmed(LX_DIM_MANUAL_LEVEL, 255);
    VirtualCard& card = *computer.CardOf("Main");
    card.SetAnswerTime(platform::kForever);
    // The silent card still holds the old level.
    EXPECT_EQ(Dimmed(LX_DIM_MANUAL_LEVEL, 0), bright);
    platform::Sleep(5000);
    card.SetAnswerTime(0);
    // Nobody sets the level again; the sign itself has to bring the card up to date.
    platform::Sleep(60'000);
    EXPECT_EQ(card.Dimming(), dark);
}

TEST_F(DimmedSign, StaysAsItIsWithoutDimming) {
    computer.Service().options.withDimming = false;
    Start();
    // The two calls may be evaluated in either order, which is harmless here because both must
    // give the same.
    EXPECT_EQ(Dimmed(LX_DIM_MANUAL_LEVEL, 0), Dimmed(LX_DIM_MANUAL_LEVEL, 255));
}

}  // namespace

}  // namespace signservice
