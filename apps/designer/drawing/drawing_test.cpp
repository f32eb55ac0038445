// What the drawing tools cover.
#include <string>
#include <vector>

#include <gmock/gmock-matchers.h>
#include <gtest/gtest.h>

#include "apps/designer/drawing/drawn_testing.h"
#include "apps/designer/drawing/fill_edit.h"
#include "apps/designer/drawing/footprint.h"
#include "apps/designer/drawing/pick_color.h"
#include "apps/designer/drawing/shapes.h"
#include "apps/designer/drawing/strokes.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/drawing/tool_table.h"
#include "libs/bulbconv/bulb_testing.h"

namespace platform {
// Both operators stand in the namespace of Point, where argument-dependent lookup finds them from
// within the matchers and the failure messages.
bool operator==(const Point& a, const Point& b) {
    return a.x == b.x && a.y == b.y;
}
std::ostream& operator<<(std::ostream& out, const Point& point) {
    return out << '(' << point.x << ", " << point.y << ')';
}
}  // namespace platform

namespace designer {
namespace {

using testing::ElementsAre;

// The pencil may step diagonally, as from {1, 0} to {2, 1}, while the brush moves along one axis
// at a time. The pencil's first bulb is expected twice, once for the first call and once more at
// the start of the way to {5, 2}.
TEST(Strokes, LeaveNoGapsHoweverFastThePointerMoves) {
    CLxPointEdit pencil;
    pencil.ExtendTo({0, 0});
    pencil.ExtendTo({5, 2});
    EXPECT_THAT(pencil.Stroke(),
                ElementsAre(Point{0, 0}, Point{0, 0}, Point{1, 0}, Point{2, 1}, Point{3, 1}, Point{4, 2}, Point{5, 2}));

    CLxBrushEdit brush(kToolBrush);
    brush.ExtendTo({10, 10});
    brush.ExtendTo({14, 12});
    EXPECT_THAT(brush.Stroke(), ElementsAre(Point{10, 10}, Point{11, 10}, Point{12, 10}, Point{12, 11}, Point{13, 11},
                                            Point{14, 11}, Point{14, 12}));
    // Steep, flat and diagonal ways, which go on with the same stroke from {14, 12}.
    for (const Point to : {Point{3, 40}, Point{50, 33}, Point{49, 2}, Point{0, 0}, Point{60, 60}}) brush.ExtendTo(to);
    const std::vector<Point>& stroke = brush.Stroke();
    // A sum of at most 1 rules out diagonal steps but lets a bulb be repeated.
    for (size_t i = 1; i < stroke.size(); ++i)
        EXPECT_LE(std::abs(stroke[i].x - stroke[i - 1].x) + std::abs(stroke[i].y - stroke[i - 1].y), 1) << stroke[i];
    EXPECT_EQ(stroke.back(), (Point{60, 60}));
}

// The size is in the upper half of the draw mode. Sizes 2, 4 and 8 are expected to be one bulb
// wider than they are high.
TEST(Strokes, AnEraserHasTheSizeThatItsTipTells) {
    const auto size = [](uint32_t eraserSize) {
        CLxBrushEdit eraser(kToolErase);
        eraser.SetDrawMode(eraserSize << 16 | 12);
        eraser.StartAt({20, 20});
        eraser.ExtendTo({20, 20});
        const std::string lines = Drawn(eraser, {0, 0, 64, 64});
        // The lit bulbs form a rectangle, so their count divided by the width of the first lit row
        // is the height: size 2 lights 6 bulbs in rows of 3, which makes 2 rows.
        const auto lit = static_cast<size_t>(std::count(lines.begin(), lines.end(), '#'));
        // The tip is far from the right border, so the next dark bulb is still in the same row.
        const size_t first = lines.find('#'), width = lines.find('.', first) - first;
        return std::pair(lit / width, width);
    };
    EXPECT_EQ(size(1), std::pair(size_t{1}, size_t{1}));
    EXPECT_EQ(size(2), std::pair(size_t{2}, size_t{3}));
    EXPECT_EQ(size(4), std::pair(size_t{4}, size_t{5}));
    EXPECT_EQ(size(8), std::pair(size_t{8}, size_t{9}));
}

// In channel mode the eraser takes out the colour that it was given and leaves the other levels.
// Red is the third level of a value written without names, so {most, most, 0, 0} is the bright
// colour without its red.
TEST(Strokes, AnEraserTakesSingleColoursOut) {
    for (const tag_LX_SIGN_COLOR color : {LX_RGB16M, LX_QUAD256}) {
        const auto most = static_cast<uint8_t>(MaxLevel(color));
        const SLxBulbLayout layout(16, 32, color);
        FramePicture picture(layout);
        const SLxBulbValue bright{most, most, most, 0};
        DrawBulbRect(picture.Change(WholeOf(layout)), WholeOf(layout), {}, {most, most, most, 0, kReplaceLevels});
        picture.Settle();

        CLxBrushEdit eraser(kToolErase);
        eraser.SetDrawMode(4u << 16 | 12);
        eraser.SetForegroundColor(BulbPattern(color, {.red = 1}));
        eraser.SetChannelMode(1);
        eraser.StartAt({10, 8});
        eraser.ExtendTo({10, 8});
        eraser.Render(picture);
        // ColorAt takes the row first: with the pointer at {10, 8}, this is two rows up and two
        // columns to the left. The bulbs of the last two checks, one four rows up and one two
        // columns to the right, lie out of reach.
        EXPECT_EQ(ColorAt(picture.Shown(), 6, 8), (SLxBulbValue{most, most, 0, 0}));
        EXPECT_EQ(ColorAt(picture.Shown(), 8, 10), (SLxBulbValue{most, most, 0, 0}));
        EXPECT_EQ(ColorAt(picture.Shown(), 4, 8), bright);
        EXPECT_EQ(ColorAt(picture.Shown(), 8, 12), bright);

        eraser.SetChannelMode(0);  // Shift is up: it paints after all
        eraser.SetForegroundPattern(BulbPattern(color));
        // No bulb was reached since the last Render, so this one has to draw the same stroke again
        // in its new manner.
        eraser.Render(picture);
        EXPECT_EQ(ColorAt(picture.Shown(), 8, 10), SLxBulbValue{});
    }
}

// Compares the ends as they are drawn, in reading order, whichever of them was pressed first.
TEST(Lines, KeepTheirDirectionWithShiftAndTheirMiddleWithCtrl) {
    const auto ends = [](Point start, Point end, bool shift, bool ctrl) {
        CLxLineEdit line;
        line.SetConstrain(shift);
        line.SetFromCentre(ctrl);
        line.SetDrawMode(1);
        line.StartAt(start);
        line.ExtendTo(end);
        const std::string lines = Drawn(line, {0, 0, 64, 64});
        // A row of the text is 64 bulbs and a line break, 65 characters, so character 657 is the
        // bulb {7, 10}.
        const auto at = [&](size_t i) { return Point{static_cast<int>(i % 65), static_cast<int>(i / 65)}; };
        if (lines.find('#') == std::string::npos) return std::pair(start, start);
        return std::pair(at(lines.find('#')), at(lines.rfind('#')));
    };
    EXPECT_EQ(ends({10, 10}, {20, 13}, true, false), std::pair(Point{10, 10}, Point{20, 10}));
    // 10 across and 6 down is near enough to the diagonal; both distances become 8, the mean of
    // the two. With 3 down, as above, the line becomes level.
    EXPECT_EQ(ends({10, 10}, {20, 16}, true, false), std::pair(Point{10, 10}, Point{18, 18}));
    EXPECT_EQ(ends({10, 10}, {13, 13}, true, false), std::pair(Point{10, 10}, Point{13, 13}));
    // With both keys the line turns upright and still begins at the press: Shift wins over Ctrl.
    EXPECT_EQ(ends({10, 10}, {12, 19}, true, true), std::pair(Point{10, 10}, Point{10, 19}));
    // With Ctrl the line goes on beyond the press. The level line below reaches the mirrored
    // place, 2 * 10 - 14 = 6, while this slanting one is expected to begin one bulb nearer than
    // {6, 8} on both axes.
    EXPECT_EQ(ends({10, 10}, {14, 12}, false, true), std::pair(Point{7, 9}, Point{14, 12}));
    EXPECT_EQ(ends({10, 10}, {14, 10}, false, true), std::pair(Point{6, 10}, Point{14, 10}));
}

// Going right, the released bulb lies at the right edge of the line; going left, the pressed one
// does. Hence the opposite directions, for several widths.
TEST(Lines, ReachFromPressToReleaseWhicheverWayTheyGo) {
    for (uint32_t width = 0; width < 6; ++width) {
        for (const Point end :
             {Point{30, 20}, Point{10, 20}, Point{20, 30}, Point{20, 10}, Point{27, 27}, Point{13, 16}}) {
            CLxLineEdit line;
            line.SetDrawMode(width);
            line.StartAt({20, 20});
            line.ExtendTo(end);
            for (const Point at : {Point{20, 20}, end})
                EXPECT_EQ(Drawn(line, {at.x, at.y, at.x + 1, at.y + 1}), "#\n") << width << ' ' << end << ' ' << at;
        }
    }
    // CLxEditObj::ExtendTo alone would end the emptiness, but a line whose ends are the same bulb
    // has to stay empty and leave no record.
    CLxLineEdit click;
    click.StartAt({20, 20});
    click.ExtendTo({20, 20});
    EXPECT_TRUE(click.IsEmpty());
}

TEST(Boxes, FollowThePointerThenTheirHandles) {
    struct Case {
        Point start, end;
        uint32_t mode;
        bool shift, ctrl;
        BulbRect shape;
    };
    // Shapes are half-open, so a release at {5, 4} gives 6 and 5. A drag to the left and up is not
    // turned round: left stays 5 and right is 2 + 1. With Shift the shorter distance, 4, becomes
    // the side. With Ctrl the distances 3 and 2 are laid off on both sides of the press. The last
    // mode has no line width in its upper half, and its box ends one bulb further.
    const Case cases[] = {{{2, 2}, {5, 4}, 1 << 16, false, false, {2, 2, 6, 5}},
                          {{5, 4}, {2, 2}, 1 << 16, false, false, {5, 4, 3, 3}},
                          {{0, 0}, {10, 4}, 1 << 16, true, false, {0, 0, 4, 4}},
                          {{10, 10}, {13, 12}, 1 << 16, false, true, {7, 8, 14, 13}},
                          {{0, 0}, {3, 3}, 2, false, false, {0, 0, 5, 5}}};
    for (const Case& c : cases) {
        CLxFillRect box;
        box.SetDrawMode(c.mode);
        box.SetConstrain(c.shift);
        box.SetFromCentre(c.ctrl);
        box.StartAt(c.start);
        box.ExtendTo(c.end);
        EXPECT_EQ(box.Shape(), c.shape);
    }

    CLxFillRect box;
    box.SetDrawMode(1 << 16);
    box.StartAt({2, 2});
    box.ExtendTo({5, 4});
    // The text begins at {1, 1}, so its lit frame is columns 2 to 5 and rows 2 to 4, as the shape
    // {2, 2, 6, 5} says.
    EXPECT_EQ(Drawn(box, {1, 1, 8, 7}),
              ".......\n"
              ".####..\n"
              ".#..#..\n"
              ".####..\n"
              ".......\n"
              ".......\n");
    ASSERT_TRUE(box.Release({5, 4}));
    EXPECT_FALSE(box.SelectHandle({30, 30}));
    // One bulb off the handle at {5, 4}, which still counts, as handles are 3 x 3 bulbs.
    ASSERT_TRUE(box.SelectHandle({6, 5}));
    // The pointer stays one bulb beyond the handle: at {8, 8} the last bulb of the box is {7, 7},
    // so right and bottom are 8.
    box.MovePointer({8, 8});
    EXPECT_EQ(box.Shape(), (BulbRect{2, 2, 8, 8}));
    EXPECT_THAT(box.Handles(), ElementsAre(Point{2, 2}, Point{7, 2}, Point{2, 7}, Point{7, 7}));
    // Takes away the handles and leaves the shape as it was dragged.
    box.Finish();
    EXPECT_THAT(box.Handles(), ElementsAre());
    EXPECT_EQ(box.Shape(), (BulbRect{2, 2, 8, 8}));
}

// Draws the same ellipse as an outline and filled, and compares them row by row. Both patterns are
// lit, so line and fill look alike and a difference can only be one of shape.
TEST(Boxes, FillsStayWithinOutlinesOfEveryWidth) {
    for (int width = 0; width < 8; ++width) {
        for (int size = 3; size < 30; ++size) {
            const auto covered = [&](uint32_t style) {
                CLxEllipseEdit ellipse;
                ellipse.SetDrawMode(static_cast<uint32_t>(width) << 16 | style);
                ellipse.StartAt({12, 12});
                ellipse.ExtendTo({12 + size, 12 + size / 2});
                FramePicture picture({64, 64, LX_MONO1});
                ellipse.SetForegroundPattern(BulbPattern(LX_MONO1, {.red = 1}));
                ellipse.SetBackgroundPattern(BulbPattern(LX_MONO1, {.red = 1}));
                ellipse.Draw(picture);
                return TextOf(picture.Shown(), {0, 0, 64, 64});
            };
            // Seen from outside, a filled ellipse is its outline.
            const std::string outline = covered(0), filled = covered(1);
            // 65 characters make a row; taking 64 leaves out the line break.
            for (size_t row = 0; row < 64; ++row) {
                const std::string a = outline.substr(row * 65, 64), b = filled.substr(row * 65, 64);
                ASSERT_EQ(a.find('#'), b.find('#')) << filled;
                ASSERT_EQ(a.rfind('#'), b.rfind('#')) << filled;
                // Rows that the ellipse does not reach have passed the two checks above with npos
                // on both sides. They must be left here, since substr throws for a start beyond
                // the end.
                if (b.find('#') == std::string::npos) continue;
                ASSERT_EQ(b.substr(b.find('#'), b.rfind('#') - b.find('#')).find('.'), std::string::npos) << filled;
            }
        }
    }
}

// A click alone leaves the curve empty. It then gathers a point with each release, and the fourth
// ends the gathering.
TEST(Curves, TakeFourPointsOrEndEarly) {
    CLxBezierEdit curve;
    curve.SetDrawMode(1);
    curve.StartAt({0, 10});
    curve.ExtendTo({0, 10});
    EXPECT_TRUE(curve.IsEmpty());
    for (const Point point : {Point{0, 10}, Point{5, 0}, Point{10, 20}, Point{15, 10}}) {
        // Asked before the release, so that the curve has to be still waiting for the fourth
        // point.
        EXPECT_TRUE(curve.IsCollecting());
        EXPECT_TRUE(curve.Release(point));
    }
    EXPECT_FALSE(curve.IsCollecting());
    EXPECT_THAT(curve.Handles(), ElementsAre(Point{0, 10}, Point{5, 0}, Point{10, 20}, Point{15, 10}));
    // Rows 7 to 13 of the frame. The ends are lit in row 10, at columns 0 and 15, while the two
    // middle points, in rows 0 and 20, merely pull the curve and lie outside of this text.
    EXPECT_EQ(Drawn(curve, {0, 7, 16, 14}),
              "...##...........\n"
              "..#..#..........\n"
              ".#....##........\n"
              "#.......#......#\n"
              ".........#....#.\n"
              ".........#....#.\n"
              "..........####..\n");

    // Ended after two points, the curve is a straight line: the text begins at column 2, so the
    // seven lit bulbs are 3 to 9.
    CLxBezierEdit straight;
    straight.StartAt({3, 3});
    straight.ExtendTo({3, 3});
    straight.Release({3, 3});
    straight.Release({9, 3});
    EXPECT_TRUE(straight.FinishAt({9, 3}));
    EXPECT_EQ(Drawn(straight, {2, 3, 11, 4}), ".#######.\n");
}

// The fill paints with a dark colour, so what it took shows as dots where the picture had lit
// bulbs.
TEST(Fills, TakeWhatHangsTogetherOrAllOfAColour) {
    const std::string before =
        "##....#\n"
        "#.#...#\n"
        "#..####\n";
    const auto filled = [&](Point start, bool all, uint32_t mode) {
        FramePicture picture = PictureOf({3, 7, LX_RGB16MB}, before, {.green = 9});
        CLxFillEdit fill;
        fill.SetForegroundColor(BulbPattern(LX_RGB16MB));
        fill.SetDrawMode(mode);
        fill.SetReplaceAll(all);
        fill.StartAt(start);
        fill.ExtendTo(start);
        fill.Draw(picture);
        return TextOf(picture.Shown(), {0, 0, 7, 3});
    };
    EXPECT_EQ(filled({0, 0}, false, 0),
              "......#\n"
              "..#...#\n"
              "...####\n");
    EXPECT_EQ(filled({2, 1}, false, 0),
              "##....#\n"
              "#.....#\n"
              "#..####\n")
        << "corners do not connect";
    // With all of a colour, the separate group on the right goes too.
    EXPECT_EQ(filled({0, 0}, true, 0), ".......\n.......\n.......\n");
    // The square of columns 0 and 1 and rows 0 and 1 goes as a whole. The lit bulb below it, {0,
    // 2}, belongs to the next square and stays, although it went in the first case.
    EXPECT_EQ(filled({1, 0}, false, 1),
              "......#\n"
              "..#...#\n"
              "#..####\n")
        << "squares of four";
}

// Button colours, erased colour and earlier picture all differ, so a wrong choice of pattern shows
// in the result. The edits come from CreateEditObject, which makes this a test of the order of its
// settings as well.
TEST(Tools, DrawInTheColourOfTheirButton) {
    const SLxBulbValue left{.red = 3}, right{.green = 3}, erased{.blue = 3}, before{3, 3, 3, 0};
    struct Case {
        uint32_t tool, mode;
        SLxBulbValue left, right;
    };
    const Case cases[] = {{kToolPencil, 0, left, right},
                          {kToolErase, 4 << 16 | 12, erased, {3, 3, 0, 0}},  // the right button clears the red
                          {kToolLine, 1, left, right},
                          {kToolBrush, 0, left, right},
                          {kToolFill, 0, left, right},
                          {kToolRectangle, 1 << 16, left, right},
                          {kToolRectangle, 2, right, left},  // the inside has the other colour
                          {kToolEllipse, 9 << 16, left, right}};
    for (const Case& c : cases) {
        for (const bool isLeft : {true, false}) {
            ToolOptions options;
            options.drawMode = c.mode;
            options.isLeftButton = isLeft;
            options.foreground = BulbPattern(LX_RGB64, left);
            options.background = BulbPattern(LX_RGB64, right);
            options.erased = BulbPattern(LX_RGB64, erased);
            FramePicture picture({16, 32, LX_RGB64});
            // Rows 2 and 3 over the full width, so that the fill too finds the pressed bulb and
            // the checked one in one area.
            picture.Paint({{2, 0, 32}, {3, 0, 32}}, BulbPattern(LX_RGB64, before));
            picture.Settle();
            const auto edit = CreateEditObject(c.tool, options, {4, 2});
            // The pressed bulb is reached first, then the pointer moves on; the bulb checked
            // below, row 2 and column 6, lies between the two.
            edit->ExtendTo({4, 2});
            edit->ExtendTo({10, 2});
            edit->Render(picture);
            EXPECT_EQ(ColorAt(picture.Shown(), 2, 6), isLeft ? c.left : c.right) << c.tool << ' ' << isLeft;
        }
    }
    // A tool that is not dragged to draw gives no edit.
    EXPECT_EQ(CreateEditObject(kToolBlock, {}, {0, 0}), nullptr);
}

// Checks the footprint against a picture of it, then against what a brush edit with the same mode
// covers after a single press, so that the two cannot drift apart.
TEST(Footprints, AreWhatTheToolTakes) {
    const struct {
        uint32_t tool, mode;
        const char* bulbs;  // around the fourth one of the fourth row
    } cases[] = {
        {kToolPencil, 0, ".......\n.......\n.......\n...#...\n"},
        {kToolErase, 2 << 16 | kEraserShape, ".......\n.......\n..###..\n..###..\n"},
        {kToolBrush, 8, ".......\n.......\n..#....\n...#...\n"},
        {kToolGetColor, 4 << 16 | kEraserShape, ".......\n.......\n..####.\n..####.\n"},
    };
    for (const auto& each : cases) {
        FramePicture picture({64, 64, LX_MONO4});
        picture.Paint(FootprintOf(each.tool, each.mode, {3, 3}, false), BulbPattern(LX_MONO4, {.red = 3}));
        EXPECT_EQ(TextOf(picture.Shown(), {0, 0, 7, 4}), each.bulbs) << each.tool;
        // Tools without a footprint and the one that picks colours have no brush stroke to compare
        // with.
        if (!HasFootprint(each.tool) || each.tool == kToolGetColor) continue;
        CLxBrushEdit stroke(each.tool);
        stroke.SetDrawMode(each.mode);
        stroke.StartAt({3, 3});
        stroke.ExtendTo({3, 3});
        EXPECT_EQ(Drawn(stroke, {0, 0, 7, 4}), each.bulbs) << each.tool;
    }
}

// The picked square is repeated over the pattern from its top left corner: at {3, 1} with size 2
// it has three lit bulbs and a dark one, which gives the rows of the second text.
TEST(GetColor, TakesOneBulbOrASquareOfThem) {
    const FramePicture picture = PictureOf({8, 20, LX_MONO4}, "\n...##\n...#.\n", {.red = 3});
    const auto picked = [&](Point at, int size) { return TextOf(PickColor(picture.Shown(), at, size), {0, 0, 6, 2}); };
    EXPECT_EQ(picked({3, 1}, 1), "######\n######\n");
    EXPECT_EQ(picked({3, 1}, 2), "######\n#.#.#.\n");

    // A single bulb of a square of four gives one level, here blue, while size 2 gives the whole
    // square with its four levels, even when its last bulb, {1, 1}, is the one pointed at.
    const FramePicture quads = PictureOf({8, 20, LX_QUAD16}, "##\n##\n", {1, 1, 1, 1});
    EXPECT_EQ(ColorAt(PickColor(quads.Shown(), {1, 0}, 1), 4, 6), (SLxBulbValue{.blue = 1}));
    EXPECT_EQ(ColorAt(PickColor(quads.Shown(), {1, 1}, 2), 4, 6), (SLxBulbValue{1, 1, 1, 1}));
}

}  // namespace
}  // namespace designer
