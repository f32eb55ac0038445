/*
 * Checks the conversion of sizes and drives the font dialog as a person would. Choose opens the
 * dialog on a copy of a font, lets the test act on the controls by number, accepts, and returns
 * what was written. Comparing whole records also catches fields that should have stayed as they
 * were.
 */
#include "libs/commondlg/font_dialog.h"

#include <QCheckBox>
#include <QComboBox>

#include <gmock/gmock.h>

#include "common/record_text.h"
#include "libs/commondlg/font_choice.h"
#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::ElementsAre;

TEST(FontChoice, CountsInPoints) {
    const struct {
        int32_t height;
        int points;
    } cases[] = {{-5, 4}, {-8, 6}, {-11, 8}, {-13, 10}, {-16, 12}, {-19, 14}, {-96, 72}, {-133, 100}};
    // Both directions are checked, so these heights must survive the round trip: -133 gives 2005 /
    // 20 = 100 points, and 100 points give -2007 / 15 = -133.
    for (const auto& c : cases) {
        EXPECT_EQ(PointsOf(c.height), c.points);
        EXPECT_EQ(PointsOf(-c.height), c.points);
        EXPECT_EQ(HeightOf(c.points), c.height);
    }
    EXPECT_THAT(SizesOf("lx fixed  5 wide"), ElementsAre(4, 6, 12));
    // Arial has no fixed heights, so the 16 common sizes are offered.
    EXPECT_EQ(SizesOf("Arial").size(), 16u);
}

FontRecord MakeFont(std::string_view face, int32_t height) {
    FontRecord font;
    SetFieldText(font.face, face);
    font.height = height;
    font.weight = 400;
    return font;
}

// What `act` makes of the font in the dialog.
FontRecord Choose(FontRecord font, const std::function<void(QDialog&)>& act) {
    // The dialog keeps a reference to the parameter, so the returned font is what SaveData wrote.
    CLxCmnDlgFontSel dialog(font);
    // Registered before exec, which doesn't return until the dialog is closed.
    InNextDialog([&](QDialog& open) {
        act(open);
        Click(open, 1);
    });
    EXPECT_EQ(dialog.exec(), QDialog::Accepted);
    return font;
}

TEST(FontDialog, ChangesOnlyWhatThePersonChanges) {
    TestRoot root;
    // A height of -14 shows as 11 points, and 11 points alone would become -15. An unchanged font
    // therefore proves that the exact height is kept.
    FontRecord old = MakeFont("Verdana", -14);
    old.width = 5;
    old.underline = 1;
    old.charSet = 2;
    EXPECT_EQ(Choose(old, [](QDialog&) {}), old);

    const FontRecord changed = Choose(old, [](QDialog& open) {
        Control<QComboBox>(open, 1136)->setCurrentText(ToQt("Arial Narrow"));
        Control<QComboBox>(open, 1137)->setCurrentText(ToQt("Bold Italic"));
        Click(open, 1040);
        SavePicture(open, "font");
    });
    FontRecord expected = old;
    SetFieldText(expected.face, "Arial Narrow");
    // The new face drops the width, while the height stays at -14.
    expected.width = 0;
    expected.weight = 700;
    expected.italic = 1;
    expected.strikeOut = 1;
    EXPECT_EQ(changed, expected);

    // An empty record gets the face selected at first and the default of 12 points, which is -16.
    EXPECT_EQ(Choose({}, [](QDialog&) {}), MakeFont("Arial", -16));
}

TEST(FontDialog, TakesOnlySizes) {
    TestRoot root;
    Answers answers;
    const FontRecord font = Choose(MakeFont("Terminal", -8), [](QDialog& open) {
        EXPECT_FALSE(Control<QComboBox>(open, 1137)->isEnabled()) << "it has no styles";
        // Each of these is refused and leaves the dialog open, so three messages are collected.
        // Only the 12 typed afterwards lets the final click in Choose succeed.
        for (const char* size : {"", "0", "769"}) {
            Type(open, 1138, size);
            Click(open, 1);
        }
        Type(open, 1138, "12");
        SavePicture(open, "font_terminal");
    });
    EXPECT_EQ(font, MakeFont("Terminal", -16));
    EXPECT_EQ(answers.Texts(), std::vector<std::string>(3, "Enter a whole number from 1 to 768."));
}

TEST(FontDialog, MayOfferColors) {
    TestRoot root;
    FontRecord font;
    CLxCmnDlgFontSel dialog(font);
    // Shown without exec, since visibility and GetColor can be checked without accepting.
    dialog.show();
    auto* colors = Control<QComboBox>(dialog, 1139);
    EXPECT_TRUE(colors->isVisible());
    colors->setCurrentText(ToQt("Maroon"));
    EXPECT_EQ(dialog.GetColor(), (Color{0, 0, 128}));
    dialog.ShowColor(false);
    EXPECT_FALSE(colors->isVisible());
}

}  // namespace
