/*
 * Takes one frame through its whole life on a small stage, once for each of four colors: it
 * enters, is held, is shown again and leaves, with the complete picture compared at each stage.
 */
#include "libs/transitions/effect_stage.h"

#include <vector>

#include <gtest/gtest.h>

#include "common/bulb_layout.h"
#include "libs/transitions/effects.h"

namespace {

using Buffer = std::vector<uint8_t>;

TEST(EffectStage, AFrameEntersHoldsAndLeaves) {
    for (const tag_LX_SIGN_COLOR color : {LX_MONO1, LX_RGB64, LX_RGB32KB, LX_RGB16MB}) {
        EffectStage stage(16, 32, color);
        const Buffer picture(BulbBytes(16, 32, color), 0x5A), dark(picture.size());
        const auto shown = [&] { return Buffer(stage.Picture(), stage.Picture() + stage.Size()); };
        EXPECT_EQ(shown(), dark);

        for (uint32_t step = 0; step < TransDisplayedSteps(kTransSlotMachine, 16, 32, 1); ++step) {
            // Checked before each step, so the picture has to be complete after the last step and
            // not sooner.
            EXPECT_NE(shown(), picture);
            stage.Step(kTransSlotMachine, step, 1, picture.data());
        }
        EXPECT_EQ(shown(), picture);

        stage.Hold(kHoldFlashOff, 1, picture.data());
        EXPECT_EQ(shown(), dark);
        // The hold left the stage dark, and the exit below needs a lit picture to start from.
        stage.Show(picture.data());
        EXPECT_EQ(shown(), picture);

        for (uint32_t step = 0; step < TransDisplayedSteps(kTransScrollLeft, 16, 32, 4); ++step) {
            EXPECT_NE(shown(), dark);
            // At 4 of 32 columns a step, step 7 covers 4 * 8 = 32 and pushes out the last lit
            // ones.
            stage.Step(kTransScrollLeft, step, 4, nullptr);
        }
        EXPECT_EQ(shown(), dark);
    }
}

}  // namespace
