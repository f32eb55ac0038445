/*
 * Drives the preview through the main window's commands and checks what a person would see: lit
 * bulbs, title, status line and current frame. Each test starts with the four-frame sequence
 * Intro, whose third frame includes the one-frame sequence Part. Frames are told apart by how many
 * bulbs of the top row are lit, and RunWindows lets the playing time pass between checks.
 */
#include "apps/designer/view/preview_part.h"

#include <QLabel>
#include <QSpinBox>
#include <QTest>
#include <optional>

#include <gmock/gmock.h>

#include "apps/designer/designer_testing.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/main_frame.h"
#include "apps/designer/properties/properties_part.h"
#include "apps/designer/properties/properties_sheet.h"
#include "apps/designer/view/frame_commands.h"
#include "libs/datafile/data_frame.h"
#include "libs/datafile/frames_testing.h"
#include "platform/time/clock.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"

namespace designer {
namespace {

using namespace platform;

// Opens the window with Intro in the constructor. Part has to be saved before that, since Intro
// refers to it by file name.
class DesignerPreview : public DesignerTest {
protected:
    DesignerPreview() {
        m_window.emplace();
        m_window->resize(1000, 700);
        m_window->show();
        SaveLitFrames(PathFor(kSign, "Part"), {{30}});
        Open("Intro", {{10}, {-1}, {0, "Part.SQX"}, {20}});
    }
    ~DesignerPreview() override {
        m_window.reset();
        FinishWork();  // before the clock goes
    }

    // A failed ASSERT_TRUE returns from this method and not from the test that called it.
    void Open(const std::string& name, const std::vector<LitFrame>& frames) {
        SaveLitFrames(PathFor(kSign, name), frames);
        ASSERT_TRUE(m_window->OpenDocument(PathFor(kSign, name)));
    }
    // Needs an active sequence window, since the result of the cast is used unchecked.
    CLxeditView& View() { return *dynamic_cast<CLxeditView*>(m_window->ActiveView()); }
    bool Do(int command) { return m_window->GetCommands().Run(command); }
    // Counts from the left up to the first black pixel, so a frame made with {10} gives 10 and an
    // empty one 0.
    int Lit() {  // bulbs of the top row
        const QImage picture = View().Picture();
        int lit = 0;
        while (lit < picture.width() && picture.pixel(lit, 0) != qRgb(0, 0, 0)) ++lit;
        return lit;
    }
    std::string Title() { return View().Sequence().Title(); }
    std::string Status() { return FromQt(m_window->statusBar()->findChild<QLabel*>()->text()); }
    // Draws along the top row from column 50 to column 60 with whatever tool is chosen; PlaceOf
    // turns the bulbs into places in the viewport.
    void Drag() {
        QWidget* viewport = View().viewport();
        QTest::mousePress(viewport, Qt::LeftButton, {}, View().PlaceOf({50, 0, 1, 1}).center());
        QTest::mouseMove(viewport, View().PlaceOf({60, 0, 1, 1}).center());
        QTest::mouseRelease(viewport, Qt::LeftButton, {}, View().PlaceOf({60, 0, 1, 1}).center());
    }

    static constexpr char kSign[] = "16x80.Mono1.L";
    DrivenClock m_clock;
    std::optional<CMainFrame> m_window;
};

// The last frame is on show at the start, so that playing from frame 1 and coming back to frame 4
// can both be seen.
TEST_F(DesignerPreview, PlaysOnceWhileNobodyCanChangeTheSequence) {
    Do(kLastFrame);
    Do(kPencilTool);
    ASSERT_TRUE(Do(kPreview));
    EXPECT_EQ(Lit(), 10);
    EXPECT_EQ(Title(), "Intro.SQX : 3.00 sec   16x80.Mono1.L");
    EXPECT_EQ(Status(), "Frame: 1 of 4");

    // These are refused for as long as the preview is on.
    for (const int command :
         std::initializer_list<int>{kAddFrame, kDeleteFrame, kNextFrame, kFrameProperties, kPencilTool, kPreviewRange})
        EXPECT_FALSE(Do(command)) << command;
    // The pencil is still the tool, but PreviewPart::Press takes the press before it can draw.
    // GoTo fails as well, because MayLeave answers no.
    Drag();
    View().GoTo(4);
    EXPECT_EQ(Lit(), 10);
    EXPECT_TRUE(Do(kFileSave));
    EXPECT_EQ(Title(), "Intro.SQX : 3.00 sec   16x80.Mono1.L");

    // After the first second comes 30 from Part. The second frame, given as -1, takes no time, so
    // three frames of one second make the 3.00 sec of the title.
    RunWindows(1000);
    EXPECT_EQ(Lit(), 30);
    EXPECT_EQ(Title(), "Intro.SQX <Part.SQX> : 3.00 sec   16x80.Mono1.L");
    // The status line counts within the included sequence, which has a single frame.
    EXPECT_EQ(Status(), "Frame: 1 of 1");
    SavePicture(*m_window, "preview");
    RunWindows(1000);
    EXPECT_EQ(Lit(), 20);
    // Three seconds have passed, so the preview has ended by itself and the view is back at frame
    // 4.
    RunWindows(1000);
    EXPECT_FALSE(View().Sequence().IsPlaying());
    EXPECT_EQ(View().CurrentFrame(), 4);
    EXPECT_EQ(Title(), "Intro.SQX   16x80.Mono1.L");
    EXPECT_TRUE(Do(kPencilTool));
    // Neither the drag nor the playing has left a change in the document.
    EXPECT_FALSE(View().GetDocument().IsModified());
}

// The file on disk has no lit bulbs, so a lit one in the preview must come from the unsaved
// document.
TEST_F(DesignerPreview, ShowsWhatWasJustDrawn) {
    Open("Empty", {{0}});
    Do(kLineTool);
    Drag();
    Do(kPreview);
    RunWindows(100);
    // Column 55 lies between the ends of the drag, 50 and 60.
    EXPECT_NE(View().Picture().pixel(55, 0), qRgb(0, 0, 0));
    Do(kStopPreview);
    EXPECT_NE(View().Picture().pixel(55, 0), qRgb(0, 0, 0));
    EXPECT_TRUE(View().GetDocument().IsModified());
}

// While a data frame is edited its fields show samples; in a preview they show live values, and
// afterwards the samples are back.
TEST_F(DesignerPreview, LiveFieldsTakeThePlaceOfTheirSamples) {
    Do(kAddDataFrame);
    View().Properties()->close();
    // Closing the sheet leaves its deletion to a later event, which is sent here so that the sheet
    // is gone before the fields are changed.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    auto& frame = dynamic_cast<CLxDataFrame&>(*View().Sequence().Frame(2));
    tag_LX_DATA_FLD& clock = frame.DataHdr()->fields[0];
    clock.kind = 2;
    clock.format = 5;  // hours and minutes
    clock.row = clock.column = clock.font = 1;
    clock.textColor = Color{255, 255, 255, 255};
    // The field was written directly into the header, so the sequence has to be told that frame 2
    // is different.
    View().Sequence().Changed(2);
    const QImage samples = View().Picture();
    ASSERT_TRUE(Do(kPreview));
    // Frame 1 takes the first 1000 ms, so 1500 is halfway through the new data frame, one of now
    // five.
    RunWindows(1500);
    ASSERT_EQ(Status(), "Frame: 2 of 5");
    EXPECT_NE(View().Picture(), samples);
    Do(kStopPreview);
    EXPECT_EQ(View().Picture(), samples);
}

// At 1500 ms the picture comes from Part, but the view can only stop at a frame of its own, the
// third.
TEST_F(DesignerPreview, PausesAtTheFrameThatIncludesAnother) {
    Do(kPreview);
    RunWindows(1500);
    ASSERT_TRUE(Do(kPausePreview));
    EXPECT_TRUE(m_window->GetCommands().State(kPausePreview).isChecked);
    EXPECT_EQ(View().CurrentFrame(), 3);
    EXPECT_FALSE(Do(kAddFrame));
    // Longer than the whole sequence lasts, so a preview that still ran would have moved on or
    // ended.
    RunWindows(5000);
    EXPECT_EQ(View().CurrentFrame(), 3);
    Do(kPausePreview);
    EXPECT_EQ(Lit(), 20) << "the next picture comes at once";
    Do(kStopPreview);
    // The frame from before the preview, not the one where it was paused.
    EXPECT_EQ(View().CurrentFrame(), 1);
    EXPECT_FALSE(Do(kPausePreview));
}

TEST_F(DesignerPreview, PlaysARangeAgainAndAgain) {
    Do(kNextFrame);
    // Set up before the command, which does not return until the dialog has closed.
    InNextDialog([](QDialog& dialog) {
        // Frame 2 is on show, and ten frames to either side are cut to the 1 to 4 that exist.
        EXPECT_EQ(Control<QSpinBox>(dialog, 2681)->value(), 1);
        EXPECT_EQ(Control<QSpinBox>(dialog, 2682)->value(), 4);
        const struct {
            const char *first, *last, *text;
        } cases[] = {
            {"0", "2", "Please enter a positive integer"},
            {"5", "2", "The start frame must be less than the total number of frames!"},
            {"1", "0", "Please enter a positive integer!"},
            {"1", "5", "The end frame must be less than the total number of frames!"},
            {"3", "2", "The start frame must be before or the same as the end frame!"},
        };
        // Each pair breaks one rule and must bring exactly one warning; the dialog stays open for
        // the next.
        for (const auto& [first, last, text] : cases) {
            const Answers answers;
            Type(dialog, 2681, first);
            Type(dialog, 2682, last);
            Click(dialog, 1);
            EXPECT_THAT(answers.Texts(), testing::ElementsAre(text));
        }
        SavePicture(dialog, "range");
        Type(dialog, 2681, "3");
        Type(dialog, 2682, "4");
        Click(dialog, 1);
    });
    ASSERT_TRUE(Do(kPreviewRange));
    // Frames 3 and 4 light 30 and 20 bulbs for a second each, and the range starts over after the
    // last.
    for (const int lit : {30, 20, 30, 20, 30}) {
        EXPECT_EQ(Lit(), lit);
        RunWindows(1000);
    }
    Do(kStopPreview);
    EXPECT_EQ(View().CurrentFrame(), 2);
}

// Covers the ways in which a window can go or lose its turn during a preview: another one is
// opened, it is closed, or the program exits.
TEST_F(DesignerPreview, EndsWithItsWindow) {
    CLxeditDoc& intro = View().Sequence();
    Do(kPreview);
    Open("Other", {{5}});
    EXPECT_FALSE(intro.IsPlaying()) << "the person has turned to another one";
    Do(kPreview);
    RunWindows(100);
    Do(kFileClose);
    ASSERT_EQ(&View().Sequence(), &intro);
    // With a second window the sequence outlives the view that played it, so closing that view has
    // to end the preview.
    Do(kNewWindow);
    Do(kPreview);
    Do(kFileClose);
    EXPECT_FALSE(intro.IsPlaying());
    Do(kPreview);
    Do(kExit);
}

}  // namespace
}  // namespace designer
