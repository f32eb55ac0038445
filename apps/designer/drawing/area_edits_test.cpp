/*
 * Draws area and block edits on small pictures and compares the outcome with an expected one,
 * mostly as text with '#' for a lit bulb and '.' for a dark one. An edit first gets its place,
 * through Over or setters of its own, and After then draws it on a new picture and reads the text
 * back. Where colours matter, ColorAt is asked for single bulbs. Rectangles leave out their right
 * column and bottom row.
 */
#include "apps/designer/drawing/area_edits.h"

#include <string>

#include <gtest/gtest.h>

#include "apps/designer/drawing/block_edit.h"
#include "apps/designer/drawing/drawn_testing.h"
#include "libs/bulbconv/bulb_testing.h"

namespace designer {
namespace {

const SLxBulbLayout kLayout(8, 12, LX_MONO4);

// What an edit makes of a picture of lit and dark bulbs.
std::string After(CLxEditObj& edit, const std::string& before) {
    FramePicture picture = PictureOf(kLayout, before, {.red = 3});
    edit.Draw(picture);
    const BulbRect all = WholeOf(kLayout);
    // As many rows are read back as `before` has line ends, so the expected text needs the same
    // height, and rows below go unchecked.
    return TextOf(picture.Shown(), {0, 0, all.right, static_cast<int>(std::count(before.begin(), before.end(), '\n'))});
}

template <class Edit>
Edit& Over(Edit& edit, const BulbRect& area, bool inQuads = false) {
    edit.StartAt({area.left, area.top});
    edit.ExtendTo({area.right, area.bottom});
    edit.SetQuadMode(inQuads);
    return edit;
}

TEST(AreaEdits, MirrorAndTurnOverWithinTheirArea) {
    CLxMirrorRect mirror;
    // Columns 3 and 10 change places, as do 4 and 9, since both pairs add up to 13. Columns 0 and
    // 11 and row 1 lie outside.
    EXPECT_EQ(After(Over(mirror, {3, 0, 11, 1}), "#..##......#\n#..##......#\n"), "#........###\n#..##......#\n");
    EXPECT_EQ(After(Over(mirror, {4, 0, 10, 2}, true), "...##....#..\n...##....#..\n"), "...#....##..\n...#....##..\n")
        << "columns 4 and 8 change places, 9 stays";

    CLxUpsideDownRect over;
    EXPECT_EQ(After(Over(over, {1, 0, 40, 3}), "##..........\n............\n..#.........\n"),
              "#.#.........\n............\n.#..........\n");
    // Row 1 goes to row 3 and not to row 2, because even and odd rows hold different lamps of a
    // square.
    EXPECT_EQ(After(Over(over, {0, 0, 12, 4}, true), "#...........\n.#..........\n............\n............\n"),
              "#...........\n............\n............\n.#..........\n")
        << "row 0 stays";
}

TEST(AreaEdits, InvertEveryFormatBetweenDarkAndBrightest) {
    for (const tag_LX_SIGN_COLOR color : kAllFormats) {
        const auto most = static_cast<uint8_t>(MaxLevel(color));
        const SLxBulbLayout layout(4, 16, color);
        FramePicture picture = PictureOf(layout, "##\n##\n", {1, 1, 1, 1});
        CLxInvertRect invert;
        Over(invert, {0, 0, 4, 2}).Draw(picture);
        const SLxBulbValue lit = ColorAt(picture.Shown(), 0, 0), dark = ColorAt(picture.Shown(), 0, 2);
        // Level 1 has to become most - 1, which is dark again in a format whose brightest level is
        // 1. Row 2 lies below the area and must stay dark.
        EXPECT_EQ(lit.red, most - 1) << kSignColorNames[color];
        EXPECT_EQ(dark.red, most) << kSignColorNames[color];
        EXPECT_EQ(ColorAt(picture.Shown(), 2, 0), SLxBulbValue{});
    }
}

TEST(AreaEdits, QuarterTurnsKeepEveryBulb) {
    const std::string before =
        "............\n"
        "............\n"
        "....####....\n"
        "....#.......\n"
        "............\n"
        "............\n";
    const auto turned = [&](int degrees) {
        CLxRotateRect edit;
        edit.SetRect({4, 2, 8, 4});
        edit.SetAngle(degrees);
        return After(edit, before);
    };
    // The area is 4 bulbs wide and 2 high around (6, 3), so upright it takes columns 5 and 6 of
    // rows 1 to 4. Its top row becomes the left column, with the left end at the bottom.
    EXPECT_EQ(turned(90),
              "............\n"
              ".....#......\n"
              ".....#......\n"
              ".....#......\n"
              ".....##.....\n"
              "............\n");
    EXPECT_EQ(turned(-90),
              "............\n"
              ".....##.....\n"
              "......#.....\n"
              "......#.....\n"
              "......#.....\n"
              "............\n");
    EXPECT_EQ(turned(180),
              "............\n"
              "............\n"
              ".......#....\n"
              "....####....\n"
              "............\n"
              "............\n");
    EXPECT_EQ(turned(360), before);

    // A whole sign of single-coloured bulbs turned over and over: the lamps of a square stay what they are.
    const SLxBulbLayout quads(8, 16, LX_QUAD256);
    FramePicture picture = PictureOf(quads, "##..\n##..\n", {1, 2, 3, 0});
    CLxRotateRect half;
    half.SetRect(WholeOf(quads));
    half.SetQuadMode(1);
    half.SetAngle(180);
    half.Draw(picture);
    // Turned singly, the bulb at row 0, column 0 would come to row 7, column 15, another lamp of a
    // square. Here the whole square comes to row 6, column 14.
    EXPECT_EQ(ColorAt(picture.Shown(), 6, 14), (SLxBulbValue{1, 2, 3, 0}));
    EXPECT_EQ(ColorAt(picture.Shown(), 0, 0), SLxBulbValue{});
}

TEST(AreaEdits, OtherAnglesTurnAroundTheMiddle) {
    CLxRotateRect edit;
    edit.SetRect({0, 0, 7, 7});
    edit.SetAngle(45);
    // The ends of the line lie 3 bulbs from the middle one, at 45 degrees 3 * 0.71 = 2.1 along
    // each axis. So the diagonal reaches 2 bulbs each way and has 5 bulbs, not 7.
    EXPECT_EQ(After(edit,
                    "............\n"
                    "............\n"
                    "............\n"
                    "#######.....\n"
                    "............\n"
                    "............\n"
                    "............\n"),
              "............\n"
              ".....#......\n"
              "....#.......\n"
              "...#........\n"
              "..#.........\n"
              ".#..........\n"
              "............\n");
}

TEST(AreaEdits, ShadowsFillTheirAreaAndNothingElse) {
    const SLxBulbLayout layout(8, 12, LX_RGB64);
    FramePicture picture = PictureOf(layout, "\n\n...#\n", {.red = 3});
    CLxShadowRect shadow;
    shadow.SetShadowColor(BulbPattern(LX_RGB64, {.green = 3}));
    shadow.SetBackgroundColor(BulbPattern(LX_RGB64, {.blue = 3}));
    shadow.SetArea({1, 1, 9, 7});
    shadow.SetOutlineSize(1);
    shadow.SetDirection(3);
    shadow.Draw(picture);
    std::string colors;
    for (uint32_t row = 0; row < 8; ++row) {
        for (uint32_t column = 0; column < 12; ++column) {
            const SLxBulbValue value = ColorAt(picture.Shown(), row, column);
            colors += value.red ? 'R' : value.green ? 'g' : value.blue ? 'b' : '.';
        }
        colors += '\n';
    }
    // The outline of the lit bulb takes rows 1 to 3 and columns 2 to 4, and direction 3 adds the
    // same square one bulb further right and down. The background fills the rest of rows 1 to 6,
    // columns 1 to 8.
    EXPECT_EQ(colors,
              "............\n"
              ".bgggbbbb...\n"
              ".bgRggbbb...\n"
              ".bggggbbb...\n"
              ".bbgggbbb...\n"
              ".bbbbbbbb...\n"
              ".bbbbbbbb...\n"
              "............\n");
}

TEST(Blocks, MoveStretchAndLeaveNoRecordWhereTheyWere) {
    const std::string before =
        "##..........\n"
        "#...........\n"
        "............\n"
        "............\n";
    CLxMoveRect block;
    block.LiftBlock({0, 0, 2, 2});
    EXPECT_TRUE(block.IsEmpty());
    block.MoveRightEdge(1);  // still selecting
    block.MoveLeftEdge(5);   // nothing would be left
    EXPECT_EQ(block.Selection(), (BulbRect{0, 0, 3, 2}));
    block.MoveRightEdge(-1);

    block.StartAt({6, 1});
    EXPECT_EQ(After(block, before),
              "............\n"
              "......##....\n"
              "......#.....\n"
              "............\n");
    // The block now lies at {6, 1, 8, 3}. Its upper right corner (8, 1) goes to (6, 1), which
    // gives {4, 1, 6, 3}, and two more columns stretch it to twice its width.
    block.Replay();
    block.StartAt({6, 1});  // by its other upper corner
    block.ToggleResizeMode();
    block.MoveRightEdge(2);
    EXPECT_EQ(After(block, before),
              "............\n"
              "....####....\n"
              "....##......\n"
              "............\n");
    block.MoveBlock({0, 0, 2, 2});
    EXPECT_TRUE(block.IsEmpty());
}

TEST(Blocks, ComeFromSignsOfOtherFormats) {
    FramePicture other = PictureOf({8, 24, LX_QUAD256}, "\n\n....##\n....##\n", {3, 3, 3, 3});
    // The left edge 3 is odd, so the copy starts at column 2 and the block one column into it.
    // Placed at column 1, it shows the clipboard's columns 4 and 5 in columns 2 and 3.
    CLxClipboardEdit block(other.Shown(), {3, 2, 7, 4}, LX_QUAD256);
    block.StartAt({1, 0});
    FramePicture frame({8, 16, LX_QUAD256});
    block.Draw(frame);
    EXPECT_EQ(ColorAt(frame.Shown(), 0, 2), (SLxBulbValue{3, 3, 3, 3}));
    EXPECT_EQ(TextOf(frame.Shown(), {0, 0, 6, 3}), "..##..\n..##..\n......\n");

    FramePicture mono = PictureOf({8, 24, LX_MONO1}, ".....##\n", {.red = 1});
    CLxClipboardEdit white(mono.Shown(), {5, 0, 7, 1}, LX_RGB16MB);
    white.StartAt({3, 1});
    FramePicture colours({8, 16, LX_RGB16MB});
    white.Draw(colours);
    EXPECT_EQ(ColorAt(colours.Shown(), 1, 4), (SLxBulbValue{255, 255, 255, 0}));
    EXPECT_EQ(TextOf(colours.Shown(), {0, 0, 8, 3}), "........\n...##...\n........\n");
}

}  // namespace
}  // namespace designer
