#include "services/sign/card/card_dimming.h"

#include "platform/base/text.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

TEST(CardDimming, FollowsWhatDecidesIt) {
    using platform::Format;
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
        {LX_LED, {.mode = LX_DIM_SCHEDULED, .level = 9, .effective = 1}, 1, 9},
        {LX_LED, {.mode = LX_DIM_SCHEDULED, .level = 9, .effective = 7}, 0, 9},
        {LX_LED, {.mode = LX_DIM_SCHEDULED, .level = 100, .isScheduled = true}, 7, 100},
        {LX_INCANDESCENT, {.mode = LX_DIM_SCHEDULED, .level = 100, .isScheduled = true}, 1, 100},
        {LX_LED, {.mode = LX_DIM_MANUAL_LEVEL, .level = 255}, 3, 255},
        {LX_INCANDESCENT, {.mode = LX_DIM_MANUAL_LEVEL, .level = 128}, 0, 128},
    };
    for (const auto& each : cases) {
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

// While a frame stays for ever, too.
TEST(CardDimming, ReachesTheCardAtOnce) {
    SignComputer computer({.isDriven = true});
    computer.SetSign("Main", {.hasCard = true});
    SaveSequence("C:\\A.SQX", computer.ConfigOf("Main"), 1);
    CSign& sign = computer.StartSign("Main");
    computer.Resume();
    platform::Sleep(10'000);
    sign.PlaySequence("C:\\A.SQX", LX_PLAY_SINGLE_STEP, 1, Store::No);
    platform::Sleep(10'000);
    const auto dimmed = [&](int32_t level) {
        sign.SetDimming(LX_DIM_MANUAL_LEVEL, level);
        platform::Sleep(10);
        return computer.CardOf("Main")->Dimming();
    };
    const auto dark = dimmed(0);
    EXPECT_NE(dimmed(255), dark);
    EXPECT_EQ(dimmed(0), dark);
    computer.Service().options.withDimming = false;
    EXPECT_EQ(dimmed(255), dark);
}

}  // namespace

}  // namespace signservice
