/*
 * Clicks keys on the view of a designer window and checks where the caret, the lit bulbs, the
 * committed records, the selection and the palette end up. Each test starts from a new frame of 16
 * rows and 80 columns with the caret at column 20, row 8. Within a test the steps build on one
 * another, so moving one changes what the later ones expect.
 */
#include "apps/designer/view/key_drawing.h"

#include <QTest>

#include <gtest/gtest.h>

#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/main_frame_testing.h"
#include "platform/window/standard_commands.h"

namespace designer {
namespace {

using namespace platform;

class KeyDrawingTest : public DesignerWindow {
protected:
    KeyDrawingTest() {
        Open("16x80.RGB16M.L");
        View().SetCaret({20, 8});
    }
    void Press(std::initializer_list<Qt::Key> keys, Qt::KeyboardModifiers held = {}) {
        for (Qt::Key key : keys) QTest::keyClick(&View(), key, held);
    }
    // Counts what has become part of frame 1; a stroke that is still live is not in it.
    size_t Records() { return View().Sequence().Edits(1)->Records().size(); }
};

TEST_F(KeyDrawingTest, TheCaretGoesEverywhereAndStaysInTheFrame) {
    // Each case goes on from the caret of the one before. The four with Ctrl+Home walk round the
    // corners, and the arrows between them must leave the caret at (79, 15) for the last to reach
    // (0, 15). Tab and Space then add 8 columns each, which gives 16.
    const struct {
        std::vector<Qt::Key> keys;
        Qt::KeyboardModifiers held;
        QPoint caret;
    } cases[] = {
        {{Qt::Key_Left, Qt::Key_Up}, {}, {19, 7}},
        {{Qt::Key_Home}, {}, {18, 6}},
        {{Qt::Key_PageDown}, {}, {19, 7}},
        {{Qt::Key_Home}, Qt::ControlModifier, {0, 0}},
        {{Qt::Key_Home}, Qt::ControlModifier, {79, 0}},
        {{Qt::Key_Home}, Qt::ControlModifier, {79, 15}},
        {{Qt::Key_Right, Qt::Key_Down}, {}, {79, 15}},
        {{Qt::Key_Home}, Qt::ControlModifier, {0, 15}},
        {{Qt::Key_Tab, Qt::Key_Space}, {}, {16, 15}},
        {{Qt::Key_PageUp}, Qt::ControlModifier, {16, 0}},
        {{Qt::Key_Right}, Qt::ControlModifier, {79, 0}},
        {{Qt::Key_Return}, {}, {0, 13}},  // as high as letters are
    };
    for (const auto& [keys, held, caret] : cases) {
        for (Qt::Key key : keys) QTest::keyClick(&View(), key, held);
        EXPECT_EQ(View().Caret(), caret);
    }
    // Walking alone must not count as a change of the document.
    EXPECT_FALSE(View().GetDocument().IsModified());
    View().SetQuadMode(true);
    View().SetCaret({10, 10});
    Press({Qt::Key_Left});
    EXPECT_EQ(View().Caret(), QPoint(8, 10));
}

TEST_F(KeyDrawingTest, DrawsAlongTheWay) {
    Do(kPencilTool);
    // Three steps light four bulbs, columns 20 to 23, as the stroke includes the one it starts on.
    Press({Qt::Key_Right, Qt::Key_Right, Qt::Key_Right});
    EXPECT_EQ(LitBulbs(), 4);
    Press({Qt::Key_R});
    EXPECT_EQ(LitBulbs(), 0);
    EXPECT_EQ(Records(), 0u);

    // Right lights two bulbs, D commits them and begins again on the second, and Down adds the
    // third. That second stroke is still live, hence one record.
    Press({Qt::Key_Right, Qt::Key_D, Qt::Key_Down});
    EXPECT_EQ(Records(), 1u);
    // Choosing another tool commits the live stroke.
    Do(kLineTool);
    EXPECT_EQ(LitBulbs(), 3);
    EXPECT_EQ(Records(), 2u);
    // Insert paints a bulb that is lit already and Delete darkens it: two more records, one bulb
    // fewer.
    Press({Qt::Key_Insert});
    Press({Qt::Key_Delete});
    EXPECT_EQ(Records(), 4u);
    EXPECT_EQ(LitBulbs(), 2);

    Do(kRectangleTool);
    Press({Qt::Key_Right, Qt::Key_Down});
    // A rectangle is live here, so Delete drops it instead of erasing a bulb, and the count stays
    // at 2.
    Press({Qt::Key_Delete});
    EXPECT_EQ(m_window->GetCommands().State(kMoveTool).isChecked, true);
    EXPECT_EQ(LitBulbs(), 2);
}

TEST_F(KeyDrawingTest, SelectsAndStretchesABlock) {
    Do(kBlockTool);
    // Starts as {20, 8, 21, 9}; two steps take the right edge to 23 and one takes the bottom to
    // 10.
    Press({Qt::Key_Right, Qt::Key_Right, Qt::Key_Down}, Qt::ControlModifier);
    EXPECT_EQ(View().Area(), (BulbRect{20, 8, 23, 10}));
    Press({Qt::Key_Left}, Qt::ControlModifier);
    // Four steps inwards from 23 would reach the left edge at 19, but the right edge stops at 20.
    Press({Qt::Key_Right, Qt::Key_Right, Qt::Key_Right, Qt::Key_Right}, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_EQ(View().Area(), (BulbRect{19, 8, 20, 10})) << "one column stays";
    EXPECT_FALSE(View().GetDocument().IsModified());

    Press({Qt::Key_Up});
    EXPECT_EQ(View().Area(), (BulbRect{19, 7, 20, 9}));
    // After a move the edges stay fixed until M switches the block to resizing.
    Press({Qt::Key_Right}, Qt::ControlModifier);
    EXPECT_EQ(View().Area(), (BulbRect{19, 7, 20, 9})) << "it has moved";
    Press({Qt::Key_M});
    Press({Qt::Key_Right}, Qt::ControlModifier);
    EXPECT_EQ(View().Area(), (BulbRect{19, 7, 21, 9}));
}

TEST_F(KeyDrawingTest, ChangesColoursAndOptions) {
    const Palette& palette = View().Bench().palette;
    Press({Qt::Key_F6});
    EXPECT_EQ(palette.SlotOf(kForeground), 0);
    Press({Qt::Key_F7, Qt::Key_F7});
    EXPECT_EQ(palette.SlotOf(kBackground), 2);
    const auto green = [&] { return ColorAt(palette.Color(kForeground), 0, 0).green; };
    // F6 has chosen slot 0, whose green goes up twice and down once.
    Press({Qt::Key_G, Qt::Key_G}, Qt::ControlModifier);
    Press({Qt::Key_G}, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_EQ(green(), 1);
    Do(kRectangleTool);
    Press({Qt::Key_F9, Qt::Key_F9});
    EXPECT_EQ(View().Bench().tools.GetToolOption() & 0xFFFF, 2u);
    // The third press comes round from option 2 to 0.
    Press({Qt::Key_F9});
    EXPECT_EQ(View().Bench().tools.GetToolOption() & 0xFFFF, 0u);
}

TEST_F(KeyDrawingTest, EachLampHasAKeyInTheWindowInUse) {
    // Closes the fixture's document, so that exactly one is open when they are counted below.
    Do(kFileClose);
    Open("16x80.Quad256.I");
    // Shortcuts of a window work while it is active, so the keys have to prevail over them here.
    // Ctrl+W must raise white and leave the document open.
    m_window->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&*m_window));
    View().Bench().palette.Select(kForeground, 0);
    Press({Qt::Key_R, Qt::Key_G, Qt::Key_B, Qt::Key_W, Qt::Key_W}, Qt::ControlModifier);
    ASSERT_EQ(m_window->Documents().size(), 1u);
    EXPECT_EQ(ColorAt(View().Bench().palette.Color(kForeground), 0, 0), (SLxBulbValue{1, 1, 1, 2}));
}

}  // namespace
}  // namespace designer
