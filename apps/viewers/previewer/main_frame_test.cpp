/*
 * Drives a whole previewer window on a clock of its own, with sequences written into a test
 * folder. A test saves files, starts the window, asks for a preview through the registry or by
 * Open(), lets time go by, and then reads title, status texts and the bulbs lit in the picture.
 * Each frame lights a number of bulbs of its own, so that Lit() tells which one is shown.
 */
#include "apps/viewers/previewer/main_frame.h"

#include <QLabel>
#include <QStatusBar>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/bulbconv/bulbconv.h"
#include "libs/datafile/frames_testing.h"
#include "libs/datafile/registry.h"
#include "libs/signclient/signclient.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/link/call_server.h"
#include "platform/testing/test_root.h"
#include "platform/window/loop.h"
#include "platform/window/program.h"
#include "platform/window/standard_commands.h"
#include "platform/window/testing/window_testing.h"

namespace previewer {

namespace {

using platform::Answers;
using platform::Profile;
using platform::RunWindows;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

// The name of the sign's folder carries its size and colour: 16 rows of 80 bulbs in one colour.
// The files saved here must agree with it.
constexpr char kFolder[] = "C:\\Orvid\\16x80.Mono1.L.Sign\\Default.Lib\\";

class PreviewerTest : public testing::Test {
protected:
    // The folders are made from the outermost inwards, since each lies in the one before it.
    PreviewerTest() {
        EXPECT_TRUE(CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Orvid"));
        for (const char* folder : {"C:\\Orvid", "C:\\Orvid\\16x80.Mono1.L.Sign", kFolder})
            EXPECT_EQ(platform::MakeFolder(folder), 0u);
    }
    // The window goes first, so that it starts no more work; then the work under way is finished
    // while root and clock still exist.
    ~PreviewerTest() override {
        window.reset();
        platform::FinishWork();
    }

    // Returns the full path, so that a call can stand where a path is wanted. Saving under the
    // same name again replaces the sequence.
    std::string Save(const std::string& name, const std::vector<LitFrame>& frames, tag_LX_SIGN_COLOR color = LX_MONO1) {
        SaveLitFrames(kFolder + name, frames, color);
        return kFolder + name;
    }

    // Can be called again in a test: emplace() destroys the former window before it makes the new
    // one.
    void Start() {
        window.emplace();
        window->show();
        RunWindows(100);
    }
    bool Do(int command) { return window->GetCommands().Run(command); }
    // Counts from the left up to the first black bulb, whatever colour the lit ones have. A frame
    // saved as {10} gives 10; no picture gives 0.
    int Lit() {  // bulbs of the top row
        const QImage picture = window->View().Picture();
        int lit = 0;
        while (lit < picture.width() && picture.pixel(lit, 0) != qRgb(0, 0, 0)) ++lit;
        return lit;
    }
    std::string Title() { return platform::FromQt(window->windowTitle()); }
    std::vector<std::string> Status() {
        std::vector<std::string> texts;
        for (auto* label : window->statusBar()->findChildren<QLabel*>())
            texts.push_back(platform::FromQt(label->text()));
        return texts;
    }

    platform::TestRoot root;
    platform::DrivenClock clock;
    std::optional<CMainFrame> window;
};

TEST_F(PreviewerTest, PlaysWhatOtherProgramsAskForFromTheStartOn) {
    // Saved first, as the sequence below has it as its third frame.
    Save("Part.SQX", {{30}});
    CLxRegistry::SetPreviewOptions(
        {Save("Intro.SQX", {{10}, {-1}, {0, "Part.SQX"}, {20}}), "Main", LX_PLAY_CONTINUOUS, 0});
    Start();
    EXPECT_EQ(Title(), "Intro.SQX");
    EXPECT_EQ(Lit(), 10);
    // The first picture already stands there, but playing has not begun, so the command can still
    // be used. After the next 750 ms it cannot.
    EXPECT_TRUE(window->GetCommands().State(CMainFrame::kPreview).isEnabled);
    RunWindows(750);
    EXPECT_FALSE(window->GetCommands().State(CMainFrame::kPreview).isEnabled);
    // Four frames, but three seconds: the one saved as -1 has no picture and takes no time.
    EXPECT_EQ(Title(), "Intro.SQX : 3.00 sec");
    EXPECT_THAT(Status(), ElementsAre("Frame: 1 of 4  --Continuous", "Change", "Steady for 1.00  ", "Stay"));
    RunWindows(1000);
    // The second frame is passed over, and the inner sequence shows its own name and its own count
    // of frames.
    EXPECT_EQ(Lit(), 30);
    EXPECT_EQ(Title(), "Intro.SQX <Part.SQX> : 3.00 sec");
    EXPECT_EQ(Status()[0], "Frame: 1 of 1  --Continuous");
    Do(platform::kZoomIn);
    SavePicture(*window, "playing");
    RunWindows(1000);
    EXPECT_EQ(Lit(), 20);
    EXPECT_EQ(Status()[0], "Frame: 4 of 4  --Continuous");
    RunWindows(1000);
    // After the last frame it begins again with the first.
    EXPECT_EQ(Lit(), 10);

    // A new request replaces the sequence while the former one is playing.
    CLxRegistry::SetPreviewOptions({Save("Next.SQX", {{5}}), "", LX_PLAY_CONTINUOUS, 0});
    RunWindows(50);
    EXPECT_EQ(Title(), "Next.SQX");
    EXPECT_EQ(Lit(), 5);

    // Whoever edits the sequence can save it, and sees it.
    Save("Next.SQX", {{7}});
    RunWindows(1000);
    EXPECT_EQ(Lit(), 7);
    // The write time is set to now, so that the age of the file counts from here. After 400 ms the
    // old picture still stands; after 1000 ms in all the new one is there.
    EXPECT_EQ(platform::SetWriteTime(Save("Next.SQX", {{9}}), platform::FileTimeNow()), 0u);
    RunWindows(400);
    EXPECT_EQ(Lit(), 7) << "it may still be written";
    RunWindows(600);
    EXPECT_EQ(Lit(), 9);
}

TEST_F(PreviewerTest, ComesBackWhenTheSameFileIsAskedForAgain) {
    Answers answers;
    const std::string path = std::string(kFolder) + "Intro.SQX";
    // Writes the same options each time, so the test shows that a request counts even when nothing
    // in it has changed.
    const auto ask = [&] {
        CLxRegistry::SetPreviewOptions({path, "", LX_PLAY_CONTINUOUS, 0});
        RunWindows(1000);
    };
    Start();
    ask();
    EXPECT_EQ(answers.Texts().size(), 1u) << "it is not there yet";
    Save("Intro.SQX", {{10}});
    ask();
    EXPECT_EQ(Lit(), 10);
    window->showMinimized();
    RunWindows(1000);
    EXPECT_TRUE(window->isMinimized());
    // Minimising ended the preview. Asking again both brings the window back and starts playing.
    ask();
    EXPECT_FALSE(window->isMinimized());
    EXPECT_TRUE(window->View().IsPlaying());
}

TEST_F(PreviewerTest, FollowsTheFrameThatRealTimeDataSelect) {
    const std::string path = Save("Scores.SQX", {{10}, {20}, {30}});
    int32_t selected = 0;
    // Stands in for the sign service within this program. It knows the selected frame for "Main"
    // and refuses other signs.
    platform::CallServer service(signclient::kSignService);
    service.Answer(signclient::lxssPing, [] {});
    service.Answer(signclient::lxssGetRTDLastSelectedFrame, [&](signclient::Text sign, signclient::Long& frame) {
        frame = selected;
        return sign == "Main";
    });
    ASSERT_EQ(service.Start(), 0u);

    CLxRegistry::SetPreviewOptions({path, "Main", LX_PLAY_SEL_FRAME, 0});
    Start();
    RunWindows(1000);
    EXPECT_EQ(Lit(), 0) << "none yet";
    EXPECT_THAT(Status()[0], HasSubstr("--Sel Frame"));
    // Frame 2 selected shows 20 bulbs. With none selected the preset 1 counts and shows 10. Frame
    // 99 lies past the end of three, so the last one with 30 is shown, not the preset.
    const struct {
        int32_t selected;
        uint32_t preset;
        int lit;
    } cases[] = {{2, 0, 20}, {0, 1, 10}, {99, 1, 30}};
    for (const auto& [frame, preset, lit] : cases) {
        selected = frame;
        CLxRegistry::SetPreviewOptions({path, "Main", LX_PLAY_SEL_FRAME, preset});
        RunWindows(3000);
        EXPECT_EQ(Lit(), lit);
    }
    // Without the service no selected frame can be learned, and the preview goes over to playing
    // continuously.
    service.Stop(platform::kForever);
    RunWindows(1000);
    EXPECT_THAT(Status()[0], HasSubstr("--Continuous"));
}

TEST_F(PreviewerTest, StopsAtTheFrameThatStandsForTheSequence) {
    Start();
    // Without a sequence each of these commands is refused. As all three give false, the || does
    // call every one of them.
    EXPECT_FALSE(Do(CMainFrame::kStop) || Do(platform::kZoomIn) || Do(CMainFrame::kPreview));
    for (const int thumbnail : {0, 2, 3, 4}) {
        const std::string path = Save(platform::Format("%d.SQX", thumbnail), {{10}, {-1}, {20}});
        CLxSequenceFile file;
        ASSERT_TRUE(file.Open(path, LxOpenEdit));
        // The number is written into the saved file itself, which is closed again before the
        // window opens it.
        file.SosData()->thumbnailFrame = static_cast<uint16_t>(thumbnail);
        ASSERT_TRUE(file.Update());
        file.Close();
        window->Open(path);
        RunWindows(1000);
        EXPECT_TRUE(Do(CMainFrame::kStop));
        // Frames count from 1, so 0 and 4 lie outside the three and give the first. Number 2 is
        // within them and stays, although that frame has no picture to count bulbs in.
        const int shown = thumbnail == 2 || thumbnail == 3 ? thumbnail : 1;
        EXPECT_EQ(Status()[0], platform::Format("Frame: %d of 3  --Thumbnail Frame", shown));
        if (thumbnail == 2)
            SavePicture(*window, "without a picture");
        else
            EXPECT_EQ(Lit(), thumbnail == 3 ? 20 : 10);
    }
}

TEST_F(PreviewerTest, SaysWhatIsWrongWithAFile) {
    Start();
    platform::WriteWhole("C:\\Text.SQX", "text");
    std::string sequence;
    platform::ReadWhole(Save("Intro.SQX", {{10}}), sequence);
    // A good sequence, but outside a folder that names a sign type, which brings the third
    // message.
    platform::WriteWhole("C:\\Intro.SQX", sequence);
    Answers answers;
    for (const char* path : {"C:\\Gone.SQX", "C:\\Text.SQX", "C:\\Intro.SQX"}) window->Open(path);
    EXPECT_THAT(answers.Texts(),
                ElementsAre("The file  C:\\Gone.SQX  does not exist!", "C:\\Text.SQX",
                            "The file's color technology or sign size does not match the specified sign directory "
                            "type."));
    // The mismatch is told, and the sequence is shown all the same.
    EXPECT_EQ(Lit(), 10);
    // A file that is not there clears what was shown before, so no sign is left.
    window->Open("C:\\Gone.SQX");
    EXPECT_FALSE(window->View().HasSign());
    RunWindows(1000);
    SavePicture(*window, "empty");
    EXPECT_FALSE(window->View().IsPlaying());
}

TEST_F(PreviewerTest, TellsOfAMissingPictureOnceAndGoesOn) {
    Start();
    Answers answers;
    window->Open(Save("Intro.SQX", {{10, "", "Waves"}, {20}}));
    // Long enough for the two frames to come round more than once, and still there is a single
    // message.
    RunWindows(5000);
    EXPECT_THAT(answers.Texts(), ElementsAre("Error loading bitmap C:\\Orvid\\Transitions\\Waves.bmp"));
    EXPECT_TRUE(window->View().IsPlaying());
}

TEST_F(PreviewerTest, KeepsZoomColourAndSkippingForTheNextTime) {
    const std::string path = Save("Intro.SQX", {{10}});
    constexpr char kSign[] = "16x80.Mono1.L";
    // A stored zoom outside the range is brought into it: 0 becomes 2 and 40 becomes 16.
    for (const auto& [stored, zoom] : {std::pair{0, 2}, {40, 16}}) {
        Profile().SetNumber("ZoomMode", kSign, stored);
        Start();
        window->Open(path);
        EXPECT_EQ(window->View().Zoom(), zoom);
    }
    // At 16 the command still runs but goes no further. The number stored is then 16, no longer
    // the 40 written above.
    EXPECT_TRUE(Do(platform::kZoomIn));
    EXPECT_EQ(Profile().GetNumber("ZoomMode", kSign, 0), 16);
    // Seven steps down from 16 give 9, and each step is stored.
    for (int i = 0; i < 7; ++i) EXPECT_TRUE(Do(platform::kZoomOut));
    EXPECT_EQ(Profile().GetNumber("ZoomMode", kSign, 0), 9);
    RunWindows(100);
    // The window has taken the size of the picture: 80 * 9 = 720 wide and 16 * 9 = 144 high.
    EXPECT_EQ(window->View().viewport()->size(), QSize(720, 144));

    EXPECT_TRUE(Do(CMainFrame::kMonoYellowBulbs) && Do(CMainFrame::kSkipFrames));
    EXPECT_EQ(window->View().Picture().pixel(0, 0), qRgb(255, 255, 0));
    window->close();
    Start();
    // The new window finds the file, the colour and the skipping again without Open() being
    // called.
    EXPECT_EQ(Title(), "Intro.SQX");
    EXPECT_EQ(window->View().Picture().pixel(0, 0), qRgb(255, 255, 0));
    EXPECT_TRUE(window->GetCommands().State(CMainFrame::kSkipFrames).isChecked);
    EXPECT_TRUE(Do(CMainFrame::kSkipFrames));
    // The default 7 differs from the expected 0, so the test would notice if nothing had been
    // stored.
    EXPECT_EQ(Profile().GetNumber("Settings", "SkipFrames", 7), 0);
}

TEST_F(PreviewerTest, OpensWhatThePersonChooses) {
    CLxRegistry::SetRegistryServers("C:\\Orvid\n");
    const std::string path = Save("Intro.SQX", {{10}});
    Start();
    // Set up before the command, because the command does not return until the dialog has closed.
    platform::InNextDialog([&](QDialog& dialog) {
        RunWindows(500);
        platform::SavePicture(dialog, "open");
    });
    EXPECT_TRUE(Do(platform::kFileOpen));
    EXPECT_FALSE(window->View().HasSign()) << "cancelled";
    platform::InNextDialog([](QDialog& dialog) { platform::SavePicture(dialog, "about"); });
    EXPECT_TRUE(Do(platform::kAbout));
    window->Open(path);
    // A second list object reads the same stored paths. It holds just this one, as the cancelled
    // dialog added none.
    EXPECT_EQ(platform::RecentFiles(8).List(), std::vector{path});
}

TEST_F(PreviewerTest, EndsThePreviewWhenItIsMinimised) {
    Start();
    window->Open(Save("Intro.SQX", {{10}}));
    RunWindows(1000);
    // Checked first, so that the end of the preview below can be put down to minimising.
    EXPECT_TRUE(window->View().IsPlaying());
    window->showMinimized();
    RunWindows(100);
    EXPECT_FALSE(window->View().IsPlaying());
}

}  // namespace

}  // namespace previewer
