/*
 * Runs the area commands through a whole designer window and checks the bulbs, the selection and
 * the records of edits that result. One test makes random edits in a range of sign formats and
 * compares undo and redo with remembered pictures; the others follow fixed examples with few lit
 * bulbs, so that the expected counts can be worked out by hand. Dialog controls are addressed by
 * their numbers, and Answers collects the messages that come up meanwhile.
 */
#include "apps/designer/areas/area_commands.h"

#include <QLabel>

#include <gmock/gmock.h>

#include "apps/designer/drawing/edit_testing.h"
#include "apps/designer/main_frame_testing.h"
#include "apps/designer/view/frame_commands.h"
#include "libs/bulbconv/bulb_testing.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/find_part.h"

namespace designer {
namespace {

using namespace platform;

class AreaCommandsTest : public DesignerWindow {
protected:
    // The modeless dialog of that type that a command has opened.
    template <class Kind>
    Kind& Dialog(int command) {
        // EXPECT and not ASSERT, as ASSERT can only be used in functions that return void.
        EXPECT_TRUE(Do(command));
        auto* dialog = FindPart<Kind>(View());
        EXPECT_TRUE(dialog && dialog->isVisible());
        return *dialog;
    }
    // A copy of the bytes, so later edits cannot change what a test has remembered.
    static std::vector<uint8_t> BulbsOf(CLxeditView& view, int frame) {
        const ConstBulbView shown = view.Sequence().Edits(frame)->Picture().Shown();
        const auto* bulbs = static_cast<const uint8_t*>(shown.bulbs);
        return {bulbs, bulbs + shown.layout.size};
    }
};

std::string SignOf(tag_LX_SIGN_COLOR format) {
    return std::string("30x76.") + kSignColorNames[static_cast<size_t>(format)] + ".L";
}

class EveryFormat : public AreaCommandsTest, public testing::WithParamInterface<tag_LX_SIGN_COLOR> {};
INSTANTIATE_TEST_SUITE_P(AreaCommands, EveryFormat, testing::ValuesIn(kAllFormats),
                         [](const auto& color) { return std::string(kSignColorNames[color.param]); });

// Every command on the whole frame and on selections, undone and done again by chance.
TEST_P(EveryFormat, UndoesAndRedoesAreaCommands) {
    CLxeditView& view = Open(SignOf(GetParam()));
    RandomEdits random(view.Sequence().Layout(), 7);
    const int commands[] = {kClearArea, kFillArea,   kClearColor,          kFillColor,       kInvert,
                            kMirror,    kUpsideDown, kRotateAnticlockwise, kRotateClockwise, kRotateHalf};
    // looks[n] is the picture after n edits and at is the number of edits in force, so the
    // pictures to undo and redo to are both at hand.
    std::vector<std::vector<uint8_t>> looks = {BulbsOf(view, 1)};
    size_t at = 0;
    for (int i = 0; i < 1000; ++i) {
        const int what = random.Number(0, 99);
        if (what < 25) {
            view.Select({});
            // Undo is refused just when no edit is left, and then at stays 0.
            EXPECT_EQ(Do(kEditUndo), at > 0);
            at -= at > 0;
        } else if (what < 45) {
            view.Select({});
            EXPECT_EQ(Do(kEditRedo), at + 1 < looks.size());
            at += at + 1 < looks.size();
        } else if (what < 50) {
            Do(kQuadMode);
        } else {
            view.Bench().palette.SetColor(kForeground, random.Pattern());
            view.Select(random.Number(0, 1) ? random.Area() : BulbRect{});
            ASSERT_TRUE(Do(commands[random.Number(0, std::size(commands) - 1)]));
            // A new edit ends what could be redone: with four looks and at 1, two are kept and the
            // new one becomes looks[2].
            looks.resize(++at);
            looks.push_back(BulbsOf(view, 1));
        }
        ASSERT_EQ(BulbsOf(view, 1), looks[at]) << i;
        ASSERT_EQ(view.Sequence().Edits(1)->Records().size(), at);
    }
}

TEST_F(AreaCommandsTest, FillTheSelectionAndKeepIt) {
    CLxeditView& view = Open("16x80.RGB16M.L");
    view.Select({10, 2, 14, 4});
    Do(kFillArea);
    EXPECT_EQ(LitBulbs(), 8);
    EXPECT_EQ(view.Area(), (BulbRect{10, 2, 14, 4}));
    Do(kRotateClockwise);
    EXPECT_EQ(view.Area(), (BulbRect{11, 1, 13, 5}));
    EXPECT_EQ(LitBulbs(), 8);
    EXPECT_EQ(view.Sequence().Edits(1)->Records().size(), 2u);
    // The arrow key moves the selection on by one column, which needs the caret at the corner of
    // the turned area.
    QTest::keyClick(&view, Qt::Key_Right);
    EXPECT_EQ(view.Area(), (BulbRect{12, 1, 14, 5}));
}

TEST_F(AreaCommandsTest, ColoursAreTakenOutAndAdded) {
    CLxeditView& view = Open("16x80.RGB64.L");
    const auto color = [&] { return ColorAt(view.Sequence().Edits(1)->Picture().Shown(), 5, 5); };
    Palette& palette = view.Bench().palette;
    palette.SetColor(kForeground, BulbPattern(LX_RGB64, SLxBulbValue{1, 2, 3, 0}));
    Do(kFillArea);
    // Green 1 also takes out the green 2 that is there: any level of a colour counts.
    palette.SetColor(kForeground, BulbPattern(LX_RGB64, SLxBulbValue{.green = 1}));
    Do(kClearColor);
    EXPECT_EQ(color(), (SLxBulbValue{1, 0, 3, 0}));
    Do(kFillColor);
    EXPECT_EQ(color(), (SLxBulbValue{1, 1, 3, 0}));
}

TEST_F(AreaCommandsTest, RotationByAnAngleCanBeMadeAnew) {
    CLxeditView& view = Open("16x80.Mono1.L");
    view.Bench().palette.Select(kForeground, 15);
    view.Select({20, 8, 31, 9});
    Do(kFillArea);
    view.Select({18, 0, 33, 16});
    auto& dialog = Dialog<CDlgArbitraryRotate>(kRotateByAngle);
    const auto before = BulbsOf(view, 1);
    // 360 is refused with a message and changes nothing; 45 and 90 are drawn.
    for (const auto& [angle, messages] : {std::pair{"360", 1}, {"45", 0}, {"90", 0}}) {
        const Answers answers;
        Type(dialog, 2681, angle);
        Click(dialog, 1);
        EXPECT_EQ(std::ssize(answers.Texts()), messages);
        EXPECT_EQ(BulbsOf(view, 1) != before, messages == 0);
    }
    // The line has its 11 bulbs again at 90, as each angle starts from the unturned area and not
    // from the result at 45.
    EXPECT_EQ(LitBulbs(), 11);
    // Still the fill alone: the live rotation becomes a record when the dialog closes, and one
    // undo then takes all tries back.
    EXPECT_EQ(view.Sequence().Edits(1)->Records().size(), 1u);
    Click(dialog, 2);
    EXPECT_EQ(view.Sequence().Edits(1)->Records().size(), 2u);
    Do(kEditUndo);
    EXPECT_EQ(BulbsOf(view, 1), before);
}

TEST_F(AreaCommandsTest, ShadowsOneFrameOrMany) {
    CLxeditView& view = Open("16x80.Mono1.L");
    view.Bench().palette.Select(kForeground, 15);
    view.Select({20, 8, 21, 9});
    Do(kFillArea);
    for (int i = 0; i < 3; ++i) Do(kCopyFrame);
    Do(kFirstFrame);
    auto& dialog = Dialog<CDlgShadow>(kShadow);
    Click(dialog, 1);
    // An outline of 2 around one bulb is a square of 5 x 5.
    EXPECT_EQ(LitBulbs(), 25);
    Click(dialog, 2616);  // to the lower right
    Type(dialog, 2610, "0");
    Click(dialog, 1);
    EXPECT_EQ(LitBulbs(), 9) << "anew, and not a shadow of the outline";
    Do(kEditUndo);
    EXPECT_EQ(LitBulbs(), 1);

    Click(dialog, 2612);
    Type(dialog, 2617, "3");
    // The first frame is 3 here, so 2 is too small, and 60 is more than the four frames there are.
    const struct {
        const char *last, *text;
    } cases[] = {{"2", "The first frame in the range of frames to shadow cannot be greater than the last frame."},
                 {"60", "The last frame in the range of frames to shadow must be between 1 and 4."}};
    for (const auto& [last, text] : cases) {
        const Answers answers;
        Type(dialog, 2618, last);
        Click(dialog, 1);
        EXPECT_THAT(answers.Texts(), testing::ElementsAre(text));
    }
    Type(dialog, 2618, "4");
    Click(dialog, 1);
    EXPECT_EQ(view.CurrentFrame(), 4);
    EXPECT_EQ(LitBulbs(), 9);
    // Each frame of the range has its own edit to undo, and frame 2, before the range, keeps its
    // single bulb.
    Do(kPreviousFrame);
    EXPECT_EQ(LitBulbs(), 9);
    Do(kEditUndo);
    EXPECT_EQ(LitBulbs(), 1);
    Do(kPreviousFrame);
    EXPECT_EQ(LitBulbs(), 1);
    // A shadow is tried on frame 2 alone, then the range from 2 is made over it.
    Click(dialog, 2611);
    Click(dialog, 1);
    Click(dialog, 2612);
    Type(dialog, 2617, "2");
    Click(dialog, 1);
    Do(kPreviousFrame);
    Do(kPreviousFrame);
    EXPECT_EQ(LitBulbs(), 9) << "the range begins with the frame that was tried, without its shadow";
    SavePicture(dialog, "shadow");
}

TEST_F(AreaCommandsTest, ShadowsTheSameAreaOnManyFramesEachTime) {
    CLxeditView& view = Open("16x80.Mono1.L");
    view.Bench().palette.Select(kForeground, 15);
    // The bulb at column 60 lies outside the area selected later and must stay without outline.
    for (const BulbRect& bulb : {BulbRect{20, 8, 21, 9}, {60, 8, 61, 9}}) {
        view.Select(bulb);
        Do(kFillArea);
    }
    Do(kCopyFrame);
    const BulbRect area{10, 0, 30, 16};
    view.Select(area);
    auto& dialog = Dialog<CDlgShadow>(kShadow);
    Click(dialog, 2612);
    Type(dialog, 2617, "1");
    Type(dialog, 2610, "1");
    // An outline of 1 makes 3 x 3 bulbs out of one, then 5 x 5 out of those; the 1 added is the
    // bulb outside.
    for (const int lit : {9 + 1, 25 + 1}) {
        Click(dialog, 1);
        EXPECT_EQ(view.Area(), area);
        EXPECT_EQ(LitBulbs(), lit);
    }
}

TEST_F(AreaCommandsTest, DialogsKeepToTheirSequence) {
    CLxeditView& view = Open("16x80.Mono1.L");
    view.Select({20, 8, 21, 9});
    Do(kFillArea);
    view.Select({});
    auto& dialog = Dialog<CDlgShadow>(kShadow);
    ASSERT_TRUE(m_window->OpenOrCreate(PathFor("16x80.RGB16M.L")));
    // The palette is shared by both sequences and follows the one in front; the dialog's button
    // brings the first one back.
    EXPECT_EQ(view.Bench().palette.Format(), LX_RGB16M);
    Click(dialog, 1);
    EXPECT_EQ(view.Bench().palette.Format(), LX_MONO1);
    const auto before = BulbsOf(view, 1);
    // The frame has 80 columns, so nothing of this area lies in it: the commands are accepted but
    // change no bulb.
    view.Select({100, 0, 110, 10});  // beside the frame
    Click(dialog, 1);
    for (const int command : {kClearArea, kInvert, kMirror, kRotateHalf, kAreaZoom}) EXPECT_TRUE(Do(command));
    EXPECT_EQ(BulbsOf(view, 1), before);
}

TEST_F(AreaCommandsTest, ColoursAreFoundAndChanged) {
    CLxeditView& view = Open("16x80.RGB16M.L");
    Palette& palette = view.Bench().palette;
    const auto fill = [&](const BulbRect& area, uint8_t red) {
        palette.SetColor(kForeground, BulbPattern(LX_RGB16M, SLxBulbValue{.red = red}));
        view.Select(area);
        Do(kFillArea);
    };
    // Ten bulbs of 100 and five of 104, copied to three frames.
    fill({0, 0, 10, 1}, 100);
    fill({10, 0, 15, 1}, 104);
    for (int i = 0; i < 2; ++i) Do(kCopyFrame);
    const auto changed = [&] {
        int count = 0;
        for (uint32_t column = 0; column < 80; ++column)
            count += ColorAt(view.Sequence().Edits(view.CurrentFrame())->Picture().Shown(), 0, column).blue == 9;
        return count;
    };
    palette.SetColor(kBackground, BulbPattern(LX_RGB16M, SLxBulbValue{.blue = 9}));
    auto& dialog = Dialog<CDlgFindChangeColor>(kFindChangeColor);  // 104, which the palette has
    Click(dialog, 2793);
    EXPECT_EQ(changed(), 5);
    Do(kEditUndo);
    Click(dialog, 2819);
    // A tolerance of 4 around 104 also finds 100, so all 15 bulbs change on frames 2 and 3.
    Type(dialog, 2840, "4");
    SavePicture(dialog, "find_color");
    // The range starts at frame 2: 1 is before it, 9 is past the last frame, 3 is valid.
    for (const auto& [last, messages] : {std::pair{"1", 1}, {"9", 1}, {"3", 0}}) {
        const Answers answers;
        Type(dialog, 2681, "2");
        Type(dialog, 2682, last);
        Click(dialog, 2788);
        EXPECT_EQ(std::ssize(answers.Texts()), messages) << last;
    }
    EXPECT_EQ(view.CurrentFrame(), 3);
    EXPECT_EQ(changed(), 15);
    Do(kFirstFrame);
    EXPECT_EQ(changed(), 0);
    Click(dialog, 2792);  // grab what is drawn with
    Click(dialog, 2);

    // The foreground has another colour by now, so the 104 comes from what the closed dialog had
    // grabbed.
    palette.SetColor(kForeground, BulbPattern(LX_RGB16M));
    EXPECT_EQ(Dialog<CDlgFindChangeColor>(kFindChangeColor).Control<CPaletteButton>(1070)->toolTip(),
              QStringLiteral("R: 104\nG: 0\nB: 0"));
}

TEST_F(AreaCommandsTest, LampsAreMeasuredBetweenMarks) {
    CLxeditView& view = Open("16x80.RGB16M.L");
    view.Bench().palette.SetColor(kForeground, BulbPattern(LX_RGB16M, SLxBulbValue{.red = 100}));
    view.Select({10, 2, 20, 12});
    Do(kFillArea);
    auto& dialog = Dialog<CDlgFindChangeColor>(kFindChangeColor);
    Click(dialog, 2819);
    Click(dialog, 6603);
    SavePicture(dialog, "calibration");
    const auto divide = [&] {
        InNextDialog([](QDialog& plan) {
            for (const auto& [control, value] : {std::pair{2894, "2"}, {2895, "3"}, {2906, "2"}, {2905, "2"}})
                Type(plan, control, value);
            Click(plan, 1);
        });
        Click(dialog, 2913);
    };
    {
        const Answers answers;
        divide();
        EXPECT_EQ(answers.Texts().size(), 1u) << "nothing is marked";
    }
    // The marks are the corners of a field 30 bulbs wide and 10 high, which makes three by two
    // parts of 10 x 5.
    for (const QPoint bulb : {QPoint(9, 1), {39, 1}, {9, 11}, {39, 11}}) {
        view.SetCaret(bulb);
        QTest::keyClick(&view, Qt::Key_Insert);
    }
    EXPECT_EQ(dialog.Control<QLabel>(2909)->text(), QStringLiteral("Done"));
    std::string text;
    EXPECT_EQ(ReadWhole("C:\\TiePoints.txt", text), 0u);
    EXPECT_EQ(text, "   9    1   39    1 \n   9   11   39   11 \n");
    divide();
    EXPECT_EQ(ReadWhole("C:\\Red.txt", text), 0u);
    // The lit square covers the first of the three parts across, so both rows begin with 100 and
    // go on with 0.
    EXPECT_EQ(text, "100.00 0.00 0.00 \n100.00 0.00 0.00 \n");
    EXPECT_EQ(ReadWhole("C:\\Count.txt", text), 0u);
    EXPECT_EQ(text, "50.00 50.00 45.00 \n40.00 40.00 36.00 \n");
    // Dividing leaves one edit on the frame; one undo brings back the 10 x 10 lit bulbs.
    Do(kEditUndo);
    EXPECT_EQ(LitBulbs(), 100);
}

TEST_F(AreaCommandsTest, TheAreaFillsTheWindowUntilAskedAgain) {
    CLxeditView& view = Open("16x80.Mono1.L");
    const int zoom = view.BulbView::Zoom();
    // So small an area would have room for more than the largest zoom, which limits it.
    view.Select({60, 4, 70, 10});
    Do(kAreaZoom);
    EXPECT_EQ(view.BulbView::Zoom(), BulbView::kMostZoom);
    EXPECT_TRUE(view.viewport()->rect().contains(view.PlaceOf({60, 4, 10, 6})));
    Do(kAreaZoom);
    EXPECT_EQ(view.BulbView::Zoom(), zoom);
}

}  // namespace
}  // namespace designer
