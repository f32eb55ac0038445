/*
 * Checks how a video size is fitted to a sign, and drives the whole acquire window with a test
 * camera that plays a small AVI film. Dialog steps are handed over before the command that opens
 * the window, since they run while it is open. Waiting is done by letting the windows run until
 * something can be seen, because camera pictures arrive in their own time. The results are then
 * read from the sequence behind the window.
 */
#include "apps/designer/import/acquire_dialog.h"

#include <QCheckBox>
#include <QLabel>
#include <QSpinBox>
#include <filesystem>
#include <fstream>

#include <sys/stat.h>

#include "apps/designer/import/import_part.h"
#include "apps/designer/main_frame_testing.h"
#include "platform/camera/camera_testing.h"
#include "platform/picture/raster.h"
#include "platform/picture/video_testing.h"
#include "platform/window/testing/find_part.h"

namespace designer {
namespace {

using namespace platform;
using Dialog = CDlgAcquireVideo;

constexpr VideoBounds kBounds{{16, 80, LX_RGB16MB}, {{{400, 300}, {480, 360}}}};

TEST(VideoSizes, AreThoseThatFillTheSign) {
    struct Case {
        const char* what;
        int width, height;
        VideoSide changed;
        bool keepsAspect, isScaled;
        int fittedWidth, fittedHeight;
    };
    // The video is 4 to 3, so a height of 150 wants a width of 200. A width of 201 gives 150.75,
    // cut to 150, while the width itself ends at 204; like 101 and 104, that is the next multiple
    // of four.
    const Case cases[] = {
        {"as high as wanted", 80, 150, VideoSide::Height, true, true, 200, 150},
        {"as wide as wanted", 201, 16, VideoSide::Width, true, true, 204, 150},
        {"never smaller than the sign", 10, 10, VideoSide::Height, true, true, 80, 60},
        {"never larger than the video", 999, 999, VideoSide::Height, true, true, 400, 300},
        {"of any shape", 101, 20, VideoSide::Width, false, true, 104, 20},
        {"unscaled as it is", 80, 16, VideoSide::None, true, false, 80, 16},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        VideoChoice choice(kBounds.sign);
        choice.width = test.width;
        choice.height = test.height;
        choice.keepsAspect = test.keepsAspect;
        choice.isScaled = test.isScaled;
        // Far outside on purpose: the sign's part must be moved back to the last place where 80
        // columns fit, such as 120 for a width of 200, or 320 in the unscaled video.
        choice.x = choice.y = 9999;
        choice = Fitted(choice, kBounds, test.changed);
        EXPECT_EQ(choice.width, test.fittedWidth);
        EXPECT_EQ(choice.height, test.fittedHeight);
        EXPECT_EQ(choice.x, (test.isScaled ? choice.width : 400) - 80);
    }
    // This sign is larger than the video bounds, and covering the sign has to win over them.
    VideoChoice large({512, 1024, LX_RGB16M});
    large = Fitted(large, {{512, 1024, LX_RGB16M}, kBounds.most});
    EXPECT_GE(large.width, 1024);
    EXPECT_GE(large.height, 512);
}

class AcquireVideo : public DesignerWindow {
protected:
    // Five white pictures, so that a full first byte in a frame shows that it came from the
    // camera.
    static std::string Film() {
        Clip clip{.width = 160, .height = 120};
        Bitmap picture(160, 120, 24);
        Fill(picture, {0, 0, 160, 120}, 0xFFFFFF);
        clip.pictures.assign(5, Clip::Raw(picture));
        return clip.File();
    }
    // Gives up after 250 rounds. The last call decides, so a condition that is met in the final
    // round still counts.
    static bool Comes(const std::function<bool()>& what) {
        for (int i = 0; i < 250 && !what(); ++i) RunWindows(20);
        return what();
    }
    static int Number(QDialog& dialog, int control) { return Control<QLabel>(dialog, control)->text().toInt(); }
    // The window starts with dark bulbs; white means that a look has gone all the way from the
    // camera to the view.
    static bool IsLive(QDialog& dialog) {
        return Comes([&] { return FindPart<BulbView>(dialog)->Picture().pixel(5, 5) == qRgb(255, 255, 255); });
    }
    std::vector<uint32_t> Marks() {  // of the frames behind the first
        std::vector<uint32_t> marks;
        for (int number = 2; number <= View().Sequence().FrameCount(); ++number)
            marks.push_back(MarkOf(View().Sequence().Frame(number)));
        return marks;
    }
};

TEST_F(AcquireVideo, FramesAreCapturedAndRecorded) {
    const TestCamera camera(m_root.Folder(), Film());
    Open("16x80.RGB16MB.I");
    // Yes goes to the question about keeping the frames, which closing the window brings up.
    const Answers answers({PromptAnswer::Yes});
    InNextDialog([](QDialog& dialog) {
        ASSERT_TRUE(IsLive(dialog));
        SavePicture(dialog, "acquire");
        Control<QComboBox>(dialog, VideoPanel::kRate)->setCurrentIndex(2);
        Click(dialog, Dialog::kCapture);
        EXPECT_EQ(Number(dialog, Dialog::kCount), 1);
        Control<QComboBox>(dialog, VideoPanel::kRate)->setCurrentIndex(0);
        Click(dialog, Dialog::kRecord);
        // The panel locks the size while a recording runs.
        EXPECT_FALSE(Control<QSpinBox>(dialog, VideoPanel::kWidth)->isEnabled());
        EXPECT_TRUE(Comes([&] { return Number(dialog, Dialog::kCount) >= 4; }));
        Click(dialog, Dialog::kStop);
        // The label counts finished frames again: the one captured and at least four recorded.
        EXPECT_GE(Number(dialog, Dialog::kCount), 5);
        Click(dialog, 2);
    });
    EXPECT_TRUE(Do(kVideoImageReader));
    EXPECT_EQ(answers.Texts().size(), 1u);
    const std::vector<uint32_t> marks = Marks();
    ASSERT_GE(marks.size(), 6u);  // with the one on show in the end
    EXPECT_EQ(marks[0], 12u);     // ten a second
    // These came after the change of rate. A third of the 12 before means three times as many
    // frames a second.
    for (size_t i = 1; i < marks.size(); ++i) EXPECT_EQ(marks[i], 4u);
    for (int i = 2; i <= View().Sequence().FrameCount(); ++i)
        EXPECT_EQ(View().Sequence().Bulbs(i)[0], std::byte{0xFF}) << i;
}

TEST_F(AcquireVideo, TellsWhatIsWrongWithTheCamera) {
    Open("16x80.RGB16MB.I");
    {
        // No dialog steps are set here, as the camera cannot be opened and only the message is
        // expected.
        const CameraInput former = SetCameraInput({"avi", "/nowhere"});
        const Answers answers;
        EXPECT_TRUE(Do(kVideoImageReader));
        EXPECT_EQ(answers.Texts(), std::vector<std::string>{"Video frame grabber hardware error."});
        SetCameraInput(former);
    }
    TestCamera camera(m_root.Folder(), Film());
    const Answers answers;
    InNextDialog([&](QDialog& dialog) {
        ASSERT_TRUE(IsLive(dialog));
        camera.TakeAway();
        EXPECT_TRUE(Comes([&] { return !answers.Texts().empty(); }));
        // Time for further messages to turn up; there must be just one, however many ticks would
        // have followed.
        RunWindows(100);
        // Nothing was captured, so this closes without a question, which would show up among the
        // texts below.
        Click(dialog, 2);
    });
    EXPECT_TRUE(Do(kVideoImageReader));
    EXPECT_EQ(answers.Texts(), std::vector<std::string>{"Video frame grabber hardware error."});
    EXPECT_TRUE(Marks().empty());
}

TEST_F(AcquireVideo, ACameraThatComesAfterCancelIsClosed) {
    Clip clip{.width = 16, .height = 16};
    clip.pictures.assign(1, Clip::Raw(Bitmap(16, 16, 24)));
    const std::string path = (std::filesystem::path(m_root.Folder()) / "slow.avi").string();
    ASSERT_EQ(mkfifo(path.c_str(), 0600), 0);  // it opens when somebody writes there
    const CameraInput former = SetCameraInput({"avi", path});
    const Answers answers;
    InNextProgress([&](QDialog& progress) {
        // Cancel comes before anything is written to the pipe, so the camera can only open once
        // nobody waits for it any more.
        progress.reject();
        std::ofstream(path, std::ios::binary) << clip.File();
    });
    EXPECT_FALSE(OpenVideo(kBounds.sign, nullptr));
    EXPECT_TRUE(answers.Texts().empty());
    // That it is not open shows that the late camera has been closed already.
    EXPECT_EQ(LxvidClose(), kVideoNotOpen);
    SetCameraInput(former);
}

}  // namespace
}  // namespace designer
