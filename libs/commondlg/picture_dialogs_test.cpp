/*
 * Runs the picture dialogs as a person would and checks what they leave in the structs. A test
 * first hands InNextDialog the steps and then makes the DoGet call, which comes back only once the
 * dialog is closed. Controls are found by number: 1 accepts, 2 cancels, and 1085 is the check box
 * for whether the step is enabled.
 */
#include "libs/commondlg/picture_dialogs.h"

#include <QCheckBox>
#include <QScrollBar>

#include <gtest/gtest.h>

#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;

TEST(PictureDialogs, AskForANumber) {
    TestRoot root;
    CLxCmnDlgLTRange range{.caption = "Posterize",
                           .label = "Levels:",
                           .value = 95,
                           .choicesLabel = "Method:",
                           .choices = {"First", "Second"},
                           .choice = 1,
                           .isEnabled = true};
    InNextDialog([](QDialog& dialog) {
        auto* scroll = Control<QScrollBar>(dialog, 2682);
        // A page is 10 by default, so 95 would go to 105, and the maximum of 100 holds it.
        scroll->triggerAction(QAbstractSlider::SliderPageStepAdd);
        EXPECT_EQ(scroll->value(), 100);
        Type(dialog, 2681, "42");
        EXPECT_EQ(scroll->value(), 42);
        SavePicture(dialog, "range");
        Click(dialog, 1);
    });
    EXPECT_TRUE(range.DoGetRange());
    EXPECT_EQ(range.value, 42);
    EXPECT_EQ(range.choice, 1);

    range.canBeLeftOut = false;
    InNextDialog([](QDialog& dialog) {
        EXPECT_FALSE(Control<QWidget>(dialog, 1085)->isVisible());
        Type(dialog, 2681, "7");
        Click(dialog, 2);
    });
    // The 7 was typed but the dialog was cancelled, so the 42 of the first round has to remain.
    EXPECT_FALSE(range.DoGetRange());
    EXPECT_EQ(range.value, 42);
}

TEST(PictureDialogs, AskForGamma) {
    TestRoot root;
    CLxCmnDlgLTGamma gamma{.gamma = 0.29};
    InNextDialog([](QDialog& dialog) {
        EXPECT_FALSE(Control<QWidget>(dialog, 2823)->isEnabled());
        Click(dialog, 1085);
        // The bar counts hundredths. In doubles 0.29 * 100 falls just short of 29, so cutting off
        // the fraction would show 28.
        EXPECT_EQ(Control<QScrollBar>(dialog, 2823)->value(), 29);
        Control<QScrollBar>(dialog, 2823)->triggerAction(QAbstractSlider::SliderSingleStepSub);
        SavePicture(dialog, "gamma");
        Click(dialog, 1);
    });
    EXPECT_TRUE(gamma.DoGetGammaCorrection());
    EXPECT_DOUBLE_EQ(gamma.gamma, 0.28);
    EXPECT_TRUE(gamma.isEnabled);
}

TEST(PictureDialogs, AskForColors) {
    TestRoot root;
    CLxCmnDlgLTColorRes colors{.bitsPerPixel = 8, .dithering = 0x20000, .palette = CLxCmnDlgLTColorRes::Optimized};
    // Both rounds share one struct, so their order matters: 8 bits must come back unchanged before
    // 24 bits clear dithering and palette.
    for (bool isFull : {false, true}) {
        InNextDialog([=](QDialog& dialog) {
            SavePicture(dialog, "color_resolution");
            if (isFull) Click(dialog, 1103);
            EXPECT_EQ(Control<QWidget>(dialog, 1112)->isEnabled(), !isFull);
            Click(dialog, 1);
        });
        EXPECT_TRUE(colors.DoGetColorRes());
        EXPECT_EQ(colors.bitsPerPixel, isFull ? 24 : 8);
        EXPECT_EQ(colors.dithering, isFull ? 0 : 0x20000);
        EXPECT_EQ(colors.palette, isFull ? 0 : 2);
    }
}

TEST(PictureDialogs, AskForAnEntry) {
    TestRoot root;
    CLxCmnDlgLTList list{
        .caption = "Flip", .label = "Direction:", .entries = {"Up", "Down"}, .selection = 1, .isEnabled = true};
    InNextDialog([](QDialog& dialog) {
        SavePicture(dialog, "list_entry");
        // Leaving the step out is still an OK: the call returns true and the selection stays 1.
        Click(dialog, 1085);
        Click(dialog, 1);
    });
    EXPECT_TRUE(list.DoGetListItem());
    EXPECT_EQ(list.selection, 1);
    EXPECT_FALSE(list.isEnabled);
}

}  // namespace
