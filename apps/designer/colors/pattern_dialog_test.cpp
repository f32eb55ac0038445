/*
 * Tests the pattern editor by itself, then the dialogs through their controls, which are found by
 * number and driven with clicks, keys and slider values. Results are read back from labels, tool
 * tips, the dialogs' getters and the callback. The dialogs refer to the palette of the fixture,
 * which outlives them.
 */
#include "apps/designer/colors/pattern_dialog.h"

#include <QCheckBox>
#include <QLabel>
#include <QSlider>
#include <QTest>

#include "apps/designer/colors/color_bars.h"
#include "apps/designer/designer_testing.h"
#include "platform/window/testing/window_testing.h"

namespace designer {
namespace {

using namespace platform;

// Bulb 3, 7 has the white lamp of its square, so white is the one level it can take. Setting it to
// 9 leaves the square at 0, 0 alone until SetSolid spreads the colour of the selected square.
// Values are in the order blue, green, red, white.
TEST(PatternEditor, ChangesABulbOrAllOfThem) {
    PatternEditor editor(BulbPattern(LX_QUAD64K, SLxBulbValue{1, 2, 3, 4}));
    EXPECT_TRUE(editor.IsSolid());
    editor.SetSolid(false);
    editor.Select(3, 7);
    EXPECT_TRUE(editor.HasLevel(&SLxBulbValue::white));
    EXPECT_FALSE(editor.HasLevel(&SLxBulbValue::red));
    editor.SetLevel(&SLxBulbValue::white, 9);
    EXPECT_EQ(editor.Color(), (SLxBulbValue{1, 2, 3, 9}));
    EXPECT_EQ(ColorAt(editor.Pattern(), 0, 0), (SLxBulbValue{1, 2, 3, 4}));

    editor.SetSolid(true);
    EXPECT_EQ(editor.Pattern(), BulbPattern(LX_QUAD64K, SLxBulbValue{1, 2, 3, 9}));
    editor.SetLevel(&SLxBulbValue::blue, 0);
    EXPECT_EQ(editor.Pattern(), BulbPattern(LX_QUAD64K, SLxBulbValue{0, 2, 3, 9}));
}

class ColorDialogs : public DesignerTest {
protected:
    Palette m_palette{[](Choice) {}};
};

TEST_F(ColorDialogs, EditAPatternBulbByBulb) {
    m_palette.SetFormat(LX_RGB64);
    CDlgEditPattern dialog(nullptr, m_palette.Color(kBackground), m_palette);
    dialog.show();
    const auto levels = [&] { return FromQt(dialog.Control<QLabel>(2548)->text()); };
    EXPECT_EQ(levels(), "Red = 0\nGreen = 0\nBlue = 0");
    Click(dialog, 2586);  // no longer a single colour
    auto* grid = dialog.Control<QWidget>(1124);
    // The middle of the grid lies in bulb 8, 8. After the left arrow the label shows bulb 8, 7,
    // which is still black, while the change stays in the pattern.
    QTest::mouseClick(grid, Qt::LeftButton, {}, grid->rect().center());
    dialog.Control<QSlider>(2542)->setValue(3);
    EXPECT_EQ(levels(), "Red = 0\nGreen = 3\nBlue = 0");
    QTest::keyClick(grid, Qt::Key_Left);
    EXPECT_EQ(levels(), "Red = 0\nGreen = 0\nBlue = 0");
    EXPECT_EQ(ColorAt(dialog.GetPattern(), 8, 8), SLxBulbValue{.green = 3});
    SavePicture(dialog, "edit_pattern");
    Click(dialog, 102);
    EXPECT_EQ(dialog.GetPattern(), m_palette.Color(kForeground));
}

// The levels are cut to 15, the highest in LX_TRI256; blue and white come back as 0 from a format
// without them.
TEST_F(ColorDialogs, SelectASingleColour) {
    CDlgEditPattern dialog(nullptr, LX_TRI256, {0xFF, 0xFF, 0xFF, 0xFF});
    dialog.show();
    EXPECT_EQ(dialog.Control<QLabel>(2548)->text(), QStringLiteral("Red = 15\nGreen = 15"));
    dialog.Control<QSlider>(2541)->setValue(4);
    EXPECT_EQ(dialog.Color(), (SLxBulbValue{.green = 15, .red = 4}));
    SavePicture(dialog, "select_single_color");
}

TEST_F(ColorDialogs, SelectColoursOfThePalette) {
    m_palette.SetFormat(LX_TRI3);
    std::vector<std::pair<PaletteSide, int>> chosen;
    const auto choose = [&](PaletteSide side, int slot) { chosen.emplace_back(side, slot); };
    // The second run has no background, so its right click adds nothing: two entries come from the
    // first run and one from the second.
    for (const bool hasBackground : {true, false}) {
        CDlgSelectColor dialog(nullptr, m_palette, 1, hasBackground ? std::optional(0) : std::nullopt, choose);
        dialog.show();
        SavePicture(dialog, "select_color");
        const auto click = [&](int slot, Qt::MouseButton button) {
            QTest::mouseClick(dialog.Control<CPaletteButton>(1034 + slot), button);
        };
        click(3, Qt::LeftButton);
        click(2, Qt::RightButton);
        click(9, Qt::LeftButton);  // no colour there
        EXPECT_EQ(dialog.Control<CPaletteButton>(33)->toolTip(), QStringLiteral("R: 1\nG: 1"));
    }
    EXPECT_EQ(chosen, (std::vector<std::pair<PaletteSide, int>>{{kForeground, 3}, {kBackground, 2}, {kForeground, 3}}));
}

}  // namespace
}  // namespace designer
