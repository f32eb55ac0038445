/*
 * Answers the effect dialogs as a person would and checks the settings that come out. What is to
 * be done in a dialog is handed to InNextDialog before the call that opens it. One PictureEffects
 * lasts through a test, so a step starts from what the steps before it left, and their order
 * matters.
 */
#include "libs/commondlg/effect_dialogs.h"

#include <QCheckBox>
#include <QListWidget>

#include <gtest/gtest.h>

#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;

class EffectDialogs : public testing::Test {
protected:
    // Asks for an effect and answers with what `answer` does, then OK.
    template <class Answer>
    EffectSetting Asked(Effect effect, Answer answer) {
        InNextDialog([=](QDialog& dialog) {
            answer(dialog);
            Click(dialog, 1);
        });
        EXPECT_TRUE(AskForEffect(nullptr, effect, m_effects));
        return m_effects[effect];
    }

    TestRoot m_root;
    PictureEffects m_effects;
};

TEST_F(EffectDialogs, TakeWhatIsAnswered) {
    const EffectSetting noise = Asked(Effect::AddNoise, [](QDialog& dialog) {
        Click(dialog, 1085);
        Type(dialog, 2681, "30");
        SavePicture(dialog, "noise");
    });
    EXPECT_TRUE(noise.isOn);
    EXPECT_EQ(noise.value, 30);
    // Starts from the 30 stored above. The 0 switches noise off, but AskForValue returns before it
    // would overwrite the value.
    const EffectSetting none = Asked(Effect::AddNoise, [](QDialog& dialog) { Type(dialog, 2681, "0"); });
    EXPECT_FALSE(none.isOn);
    EXPECT_EQ(none.value, 30);

    // Nothing switches the effect on here: for Rotate a value other than 0 does that.
    EXPECT_TRUE(Asked(Effect::Rotate, [](QDialog& dialog) { Type(dialog, 2681, "-45"); }).isOn);
    EXPECT_FALSE(Asked(Effect::Rotate, [](QDialog& dialog) { Type(dialog, 2681, "0"); }).isOn);

    const EffectSetting gradient = Asked(Effect::Gradient, [](QDialog& dialog) {
        Click(dialog, 1085);
        auto* list = dialog.findChild<QListWidget*>();
        EXPECT_EQ(list->count(), 8);
        // Rows count from 0, so 7 is the last of the eight.
        list->setCurrentRow(7);
    });
    EXPECT_TRUE(gradient.isOn);
    EXPECT_EQ(gradient.choice, 7);

    EXPECT_TRUE(Asked(Effect::CorrectGamma, [](QDialog& dialog) { Click(dialog, 1085); }).isOn);
    // Prepares no dialog, as Invert has no questions: the first call switches it on, the second
    // off.
    EXPECT_TRUE(AskForEffect(nullptr, Effect::Invert, m_effects));
    EXPECT_TRUE(m_effects[Effect::Invert].isOn);
    EXPECT_TRUE(AskForEffect(nullptr, Effect::Invert, m_effects));
    EXPECT_FALSE(m_effects[Effect::Invert].isOn);
}

TEST_F(EffectDialogs, ColorsKeepTheirMethods) {
    ColorResolution colors{.bits = 4, .palette = Palette::Identity, .dither = Dither::Jarvis};
    // The 24 bits stand in the middle on purpose: AskForColors then leaves dither and palette
    // alone, and both must still be there when 8 bits follow.
    for (int button : {1101, 1103, 1102}) {  // 4, 24 and 8 bits
        InNextDialog([=](QDialog& dialog) {
            Click(dialog, button);
            if (button == 1102) Click(dialog, 1116), Click(dialog, 1122);
            Click(dialog, 1);
        });
        EXPECT_TRUE(AskForColors(nullptr, colors));
        EXPECT_EQ(colors.dither, Dither::Jarvis);
        EXPECT_EQ(colors.palette, Palette::Identity);
    }
    EXPECT_EQ(colors.bits, 8);
}

}  // namespace
