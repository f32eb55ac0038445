/*
 * Plays mouse drags and commands into a designer window, then checks the bulbs of the picture, the
 * selected area and the number of records. The fixture opens a picture, lights columns 4 to 7 of
 * row 4 with the pencil and takes the Block tool, so each test begins with one record and a short
 * line to select.
 */
#include "apps/designer/tools/block_tool.h"

#include <QDrag>
#include <QTest>

#include <gtest/gtest.h>

#include "apps/designer/areas/bulb_clip.h"
#include "apps/designer/drawing/area_edits.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/main_frame_testing.h"
#include "platform/window/standard_commands.h"

namespace designer {
namespace {

using namespace platform;

class BlockToolTest : public DesignerWindow {
protected:
    BlockToolTest() {
        Open("16x80.RGB16M.L");
        Do(kPencilTool);
        Drag({4, 4}, {7, 4});
        Do(kBlockTool);
    }
    // The first and the last lit bulb of a row, and how many there are.
    std::vector<int> LitIn(int row) {
        const QImage picture = View().Picture();
        std::vector<int> lit;
        for (int x = 0; x < picture.width(); ++x)
            if (picture.pixel(x, row) != qRgb(0, 0, 0)) lit.push_back(x);
        // A dark row gives an empty list, as front and back need an element. {4, 7, 4} is a line
        // without gaps: 7 - 4 + 1 = 4.
        return lit.empty() ? lit : std::vector{lit.front(), lit.back(), static_cast<int>(lit.size())};
    }
    size_t Records() { return View().Sequence().Edits(1)->Records().size(); }
};

TEST_F(BlockToolTest, MovesAndStretchesWhatIsSelected) {
    Drag({4, 2}, {8, 6});
    EXPECT_EQ(View().Area(), (BulbRect{4, 2, 8, 6}));
    EXPECT_EQ(LitIn(4), (std::vector{4, 7, 4}));
    // From (5, 4) to (25, 9) is 20 to the right and 5 down, so the line goes to columns 24 to 27
    // of row 9, and the area goes with it.
    Drag({5, 4}, {25, 9});
    EXPECT_EQ(LitIn(4), std::vector<int>());
    EXPECT_EQ(LitIn(9), (std::vector{24, 27, 4}));
    EXPECT_EQ(View().Area(), (BulbRect{24, 7, 28, 11}));
    EXPECT_EQ(Records(), 1u) << "it is still at hand";

    Drag({60, 2}, {60, 2});  // a click beside it
    EXPECT_EQ(Records(), 2u);
    EXPECT_EQ(View().Area(), (BulbRect{0, 0, 80, 16}));
    Do(kEditUndo);
    EXPECT_EQ(LitIn(4), (std::vector{4, 7, 4}));

    Drag({4, 2}, {8, 6});
    Drag({60, 2}, {70, 9});
    EXPECT_EQ(Records(), 1u) << "a selection that was not moved leaves no record";
}

TEST_F(BlockToolTest, AWholeBlockIsDraggedToOtherWindows) {
    Drag({4, 2}, {8, 6});
    const QPoint inside = View().PlaceOf({5, 4, 1, 1}).center(), last = View().PlaceOf({79, 4, 1, 1}).center();
    QTest::mousePress(View().viewport(), Qt::LeftButton, {}, inside);
    // The pointer passes the last column before it leaves the view. The clip and the area must
    // still name the place where the block was when the button went down.
    QTest::mouseMove(View().viewport(), last);
    QTest::mouseMove(View().viewport(), QPoint(View().viewport()->width() + 100, last.y()));
    const auto* drag = View().viewport()->findChild<QDrag*>();
    ASSERT_TRUE(drag);
    const auto clip = ReadClip(drag->mimeData());
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->area, (BulbRect{4, 2, 8, 6}));
    EXPECT_EQ(View().Area(), clip->area);
    QTest::mouseRelease(View().viewport(), Qt::LeftButton);  // or it would be down in the next test, too
}

TEST_F(BlockToolTest, ACommandKeepsTheSelection) {
    const auto invert = [&] {
        const BulbRect area = View().Area();
        auto edit = std::make_unique<CLxInvertRect>();
        edit->StartAt({area.left, area.top});
        edit->ExtendTo({area.right, area.bottom});
        View().Apply(std::move(edit));
    };
    // Right and bottom lie outside the area: columns 4 to 13 are inverted, so 4 to 7 go dark and 8
    // to 13 light up, six bulbs.
    Drag({4, 4}, {14, 5});
    invert();
    EXPECT_EQ(LitIn(4), (std::vector{8, 13, 6}));
    EXPECT_EQ(View().Area(), (BulbRect{4, 4, 14, 5}));
    invert();
    EXPECT_EQ(LitIn(4), (std::vector{4, 7, 4}));
    // The pencil line and two inversions; the selection adds none.
    EXPECT_EQ(Records(), 3u);
    Do(kMoveTool);
    EXPECT_EQ(View().Area(), (BulbRect{0, 0, 80, 16}));
}

}  // namespace
}  // namespace designer
