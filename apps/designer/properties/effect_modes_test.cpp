/*
 * Checks that stored effects and rates lead back to the right list entries, that the lists adjust
 * a rate when the mode changes, and that rate changes and typed seconds are applied as expected.
 * Several cases use plain effect numbers or mode positions, so they also fail if the numbering or
 * the order of the tables shifts.
 */
#include "apps/designer/properties/effect_modes.h"

#include <gtest/gtest.h>

#include "apps/designer/document/seconds.h"
#include "apps/designer/properties/effect_lists.h"
#include "apps/designer/properties/transition_changes.h"
#include "libs/transitions/effects.h"
#include "platform/window/layout.h"

namespace designer {
namespace {

// Gives "" for an effect that is nowhere. A mode without a choice leaves the space behind its
// name, hence "STAY " below.
std::string NameOf(const EffectModes& modes, int32_t effect, std::string_view mask = {}) {
    const EffectPlace place = PlaceOf(modes, effect, mask);
    if (place.mode < 0) return "";
    const EffectMode& mode = modes[static_cast<size_t>(place.mode)];
    return mode.name + " " + mode.directions[static_cast<size_t>(place.direction)].name;
}

TEST(EffectModes, EveryEffectHasItsPlace) {
    const EffectModes entry = EntryModes({"Clouds", "Waves"}, true), exit = ExitModes();
    for (int32_t effect = 0; effect < kTransEffectCount; ++effect) {
        const auto found = [&](const EffectModes& modes) {
            const EffectPlace place = PlaceOf(modes, effect, "Waves");
            if (place.mode < 0) return -1;
            return modes[static_cast<size_t>(place.mode)].directions[static_cast<size_t>(place.direction)].effect;
        };
        // Entry has no BLANK, so that effect falls back to the first mode, CHANGE. Exit falls back
        // to STAY for gradients, which has the same effect number, while a fade is nowhere there.
        EXPECT_EQ(found(entry), effect == kTransBlank ? kTransChange : effect);
        EXPECT_EQ(found(exit), effect == kTransGradient ? kTransChange : effect == kTransFade ? -1 : effect);
    }
    // Masks match regardless of case, and the name comes back as the list spells it.
    EXPECT_EQ(NameOf(entry, kTransGradient, "WAVES"), "GRADIENT Waves");
    EXPECT_EQ(NameOf(entry, 51), "WAND DIAMOND IN");
    EXPECT_EQ(NameOf(entry, 18), "WAND DOWN");
    EXPECT_EQ(NameOf(exit, 35), "ZOOM CENTER IN");
    EXPECT_EQ(NameOf(exit, 99), "STAY ");
    EXPECT_EQ(NameOf(EntryModes({}, false), kTransFade), "");
    EXPECT_EQ(NameOf(HoldModes(), kHoldBijouDblCCW), "BIJOU Double CCW");
    EXPECT_EQ(NameOf(HoldModes(), 7), "STEADY ");
}

TEST(EffectModes, EveryRateIsFoundAgain) {
    for (const uint32_t rate : kEffectRates) {
        uint32_t multiplier = 0;
        const int32_t delay = TransSpeedToDelay(rate, &multiplier);
        const int place = PlaceOfRate(delay, multiplier);
        ASSERT_GE(place, 0) << rate;
        uint32_t sameMultiplier = 0;
        // Compares what is stored, not the rate itself, so two rates with the same delay and
        // multiplier may stand for each other.
        EXPECT_EQ(TransSpeedToDelay(kEffectRates[static_cast<size_t>(place)], &sameMultiplier), delay) << rate;
        EXPECT_EQ(sameMultiplier, multiplier) << rate;
    }
    EXPECT_EQ(PlaceOfRate(10000, 1), -1);
}

TEST(EffectModes, ARateThatIsTooFastForAModeGivesWay) {
    EffectLists lists(EntryModes({}, false), 1, 2, 3);
    QWidget page;
    // The layout makes the page the parent of the three boxes. The page is declared after the
    // lists and so goes first, taking the boxes along while the object their handler uses still
    // exists.
    page.setLayout(platform::Row({lists.Mode(), lists.Direction(), lists.Rate()}));
    const auto choose = [&](int mode) { lists.Mode()->setCurrentIndex(mode); };
    // Positions in the entry table, behind CHANGE at 0 and COALESCE at 1.
    constexpr int kVenetian = 2, kRoll = 3, kScroll = 4;
    uint32_t multiplier = 0;
    const int32_t delay = TransSpeedToDelay(60, &multiplier);
    lists.Show(kTransRollUp, delay, multiplier);
    EXPECT_EQ(lists.StepsPerSecond(), 60u);
    choose(kScroll);
    EXPECT_EQ(lists.StepsPerSecond(), 60u);
    EXPECT_TRUE(lists.HasNewEffect());
    EXPECT_FALSE(lists.HasNewRate());
    choose(kVenetian);
    // 60 is at place 21 of the rates and VENETIAN offers 18, so the choice drops to ten steps.
    EXPECT_EQ(lists.StepsPerSecond(), 10u);
    EXPECT_TRUE(lists.HasNewRate());
    choose(kRoll);
    // The former 60 is not remembered: going back to ROLL keeps the ten.
    EXPECT_EQ(lists.StepsPerSecond(), 10u);
}

TEST(TransitionChanges, RatesGoByTheEffectsOfEachFrame) {
    const TransitionChanges fast{.entryRate = 60}, slow{.entryRate = 10};
    for (const int32_t effect : {kTransChange, kTransBlank, kTransVenetianUp, kTransRollLeft, kTransRadar}) {
        tag_LX_GRP_HDR header = {};
        header.entryEffect = effect;
        // 77 is a marker: a delay that still has this value was not written.
        header.entryDelay = 77;
        fast.ApplyTo(header);
        // Of these effects, ROLL alone offers 60 steps. VENETIAN and RADAR end at 30, and the
        // other two have no rates.
        EXPECT_EQ(header.entryDelay != 77, effect == kTransRollLeft) << effect;
        slow.ApplyTo(header);
        EXPECT_EQ(header.entryDelay != 77, effect > kTransBlank) << effect;
    }
}

// A second has 120 ticks, so 0.5 gives 60 and 1/24 gives 5. A comma or a backslash is accepted,
// while division by zero, negative numbers and plain text give 0.
TEST(Seconds, AreReadAsPeopleWriteThem) {
    const struct {
        const char* text;
        uint32_t ticks;
        const char* shown;
    } cases[] = {{"1/30", 4, "1/30"}, {"1/24", 5, "1/24"},     {"1/15", 8, "1/15"},  {"0.5", 60, "0.50"},
                 {"0,5", 60, "0.50"}, {" 1\\2 s", 60, "0.50"}, {"0.10", 12, "0.10"}, {"60", 7200, "60.00"},
                 {"0", 0, "0.00"},    {"1/0", 0, "0.00"},      {"-5", 0, "0.00"},    {"x", 0, "0.00"}};
    for (const auto& one : cases) {
        EXPECT_EQ(TicksOf(one.text), one.ticks) << one.text;
        EXPECT_EQ(HoldText(one.ticks), one.shown);
    }
    // 0.033 seconds are 3.96 ticks and are cut to 3, not rounded, yet 0.0083333 seconds, a hair
    // under one tick, still count as 1.
    EXPECT_EQ(TicksOf("0.033", 1e-7), 3u);
    EXPECT_EQ(TicksOf("0.0083333", 1e-7), 1u);
}

}  // namespace
}  // namespace designer
