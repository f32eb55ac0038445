/*
 * Pins step counts, speed conversion and frame descriptions to worked values. Each test walks a
 * table of cases, and the frame headers are built from a short list of timings with all other
 * fields left at zero.
 */
#include "libs/transitions/effects.h"

#include <gtest/gtest.h>

#include "common/frame_records.h"

namespace {

// The numbers on both sides of the valid range, -1 and kTransEffectCount, must give 0. Odd sizes
// check the rounding: 15 rows close in 8 steps, and the slot machine takes 16 for them.
TEST(Effects, StepCountsFollowTheSizeOfTheSign) {
    struct {
        int32_t effect;
        uint32_t rows, cols, steps;
    } cases[] = {
        {kTransFade, 3, 5, 255},           {kTransGradient, 64, 512, 255},      {-1, 16, 80, 0},
        {kTransEffectCount, 16, 80, 0},    {kTransChange, 16, 80, 0},           {kTransBlank, 16, 80, 0},
        {kTransRollLeft, 16, 80, 80},      {kTransRollUp, 16, 80, 16},          {kTransWandIn, 16, 80, 40},
        {kTransWandOpen, 16, 80, 8},       {kTransWandClose, 15, 80, 8},        {kTransZoomCenterOut, 16, 80, 5},
        {kTransZoomBottomIn, 16, 8, 0},    {kTransPageturnTopLeft, 16, 80, 12}, {kTransSlotMachine, 16, 80, 16},
        {kTransSlotMachine, 15, 80, 16},   {kTransRadar, 16, 80, 24},           {kTransKaleidoscopeSpiral, 16, 80, 16},
        {kTransWandDiamondIn, 16, 80, 48},
    };
    for (auto& c : cases)
        EXPECT_EQ(TransGetStepCount(c.effect, c.rows, c.cols), c.steps) << TransEntryName(c.effect) << ' ' << c.rows;
}

TEST(Effects, SpeedsAreStoredAsDelayAndMultiplier) {
    struct {
        uint32_t speed;
        int32_t delay;
        // `readsAs` is the speed after the way there and back, which need not be the one chosen:
        // 31 is stored as 240 / 31 - 4 = 3 with multiplier 2 and reads as 2 * (120 / 7) = 34.
        uint32_t multiplier, readsAs;
    } cases[] = {
        {0, 116, 1, 1},   {1, 116, 1, 1},   {21, 1, 1, 24},   {25, 0, 1, 30},   {30, 0, 1, 30},    {31, 3, 2, 34},
        {100, 0, 4, 120}, {120, 0, 4, 120}, {121, 3, 8, 136}, {240, 0, 8, 240}, {241, -1, 8, 320}, {961, -4, 8, 960},
    };
    for (auto& c : cases) {
        uint32_t multiplier = 0;
        EXPECT_EQ(TransSpeedToDelay(c.speed, &multiplier), c.delay) << c.speed;
        EXPECT_EQ(multiplier, c.multiplier) << c.speed;
        EXPECT_EQ(TransDelayToSpeed(c.delay, c.multiplier), c.readsAs) << c.speed;
    }
    EXPECT_EQ(TransDelayToSpeed(0, 3), 30u);
    // One below the lowest delay that counts, the ticks wrap to a huge number, so the speed is 0
    // and not negative.
    EXPECT_EQ(TransDelayToSpeed(-5, 1), 0u);
}

struct Timing {
    int32_t entry, entryDelay, hold, holdDelay;
    uint32_t holdTicks;
    int32_t exit, exitDelay;
    // Entry and exit share it; cases that leave it out get 1.
    uint16_t multiplier = 1;
};

tag_LX_GRP_HDR Header(const Timing& t) {
    tag_LX_GRP_HDR header{};
    header.entryEffect = t.entry, header.entryDelay = t.entryDelay, header.entryMultiplier = t.multiplier;
    header.holdEffect = t.hold, header.holdDelay = t.holdDelay, header.holdTime = t.holdTicks;
    header.exitEffect = t.exit, header.exitDelay = t.exitDelay, header.exitMultiplier = t.multiplier;
    return header;
}

TEST(Effects, AFrameIsDescribedInThreeTexts) {
    struct {
        Timing timing;
        const char *entry, *hold, *exit;
    } cases[] = {
        {{0, 0, 0, 0, 240, 0, 0}, "Change", "Steady for 2.00  ", "Stay"},
        {{1, 0, 0, 0, 0, 1, 0}, "Blank@30", "Steady for 0.00  ", "Blank"},
        {{2, 0, 33, 0, 120, 2, 0}, "Coalesce@30", "Flash On@30 for 1.00  ", "Dissolve@30"},
        {{11, 3, 0, 0, 6, 53, 0, 2}, "Scroll Left@34", "Steady for 1/20", "Fade@60"},
        {{99, 0, 40, 8, 1, -1, 0}, "Change@30", "Steady@10 for 1/120", "Stay"},
        {{0, 0, 0, 0, 11, 0, 0}, "Change", "Steady for 1/11", "Stay"},
        {{0, 0, 0, 0, 12, 0, 0}, "Change", "Steady for 0.10  ", "Stay"},
    };
    for (auto& c : cases) {
        // The old text shows that descriptions replace what was there instead of adding to it.
        std::string entry = "old", hold = "old", exit = "old";
        const tag_LX_GRP_HDR header = Header(c.timing);
        TransDescribeFrame(&header, &entry, &hold, &exit);
        EXPECT_EQ(entry, c.entry);
        EXPECT_EQ(hold, c.hold);
        EXPECT_EQ(exit, c.exit);
    }

    // Without a header the text must stay as it was; the last call checks that all three texts may
    // be null.
    std::string untouched = "old";
    TransDescribeFrame(nullptr, &untouched, nullptr, nullptr);
    EXPECT_EQ(untouched, "old");
    const tag_LX_GRP_HDR header{};
    TransDescribeFrame(&header, nullptr, nullptr, nullptr);
}

}  // namespace
