/*
 * Tests the capture calls against a film that plays as the camera. Its left half is white, so
 * counting lit columns tells which part is seen and at what scale. Pictures arrive in their own
 * time, so the tests poll for the first one before they compare numbers.
 */
#include "libs/video/video_capture.h"

#include <chrono>
#include <functional>
#include <thread>
#include <vector>

#include <gtest/gtest.h>

#include "platform/camera/camera_testing.h"
#include "platform/picture/raster.h"
#include "platform/picture/video_testing.h"
#include "platform/testing/test_root.h"

namespace {

using platform::Bitmap;
using platform::Clip;

// Half the picture is white, the left one. It is too large to be read ahead.
std::string Film() {
    Clip clip{.width = 160, .height = 120};
    Bitmap picture(160, 120, 24);
    Fill(picture, {0, 0, 80, 120}, 0xFFFFFF);
    clip.pictures.assign(10, Clip::Raw(picture));
    return clip.File();
}

// The capture state is static and outlasts a test, so the destructor closes the camera; otherwise
// the next LxvidOpen would return kVideoIsOpen. Its body runs before m_root is destroyed.
class VideoCapture : public testing::Test {
protected:
    ~VideoCapture() override { LxvidClose(); }

    static bool Comes(const std::function<bool()>& what) {
        // Gives up after 500 waits of 10 ms, so about 5 seconds plus the time of the checks.
        for (int i = 0; i < 500; ++i) {
            if (what()) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return false;
    }
    // Lit columns in the first row of what is seen.
    static int Lit() {
        Bitmap picture;
        EXPECT_EQ(LxvidGetDIB(picture), kVideoDone);
        int lit = 0;
        for (int x = 0; x < picture.Width(); ++x) lit += picture.ColorAt(x, 0).red > 200;
        return lit;
    }

    platform::TestRoot m_root;
};

TEST_F(VideoCapture, WithoutACameraThereIsNothing) {
    // The former input is put back right after the attempt, so that later tests open their own
    // camera.
    const platform::CameraInput former = platform::SetCameraInput({"video4linux2", "/dev/none"});
    EXPECT_NE(LxvidOpen(), kVideoDone);
    platform::SetCameraInput(former);
    Bitmap picture;
    VideoLimits ntsc, pal;
    EXPECT_EQ(LxvidGetDIB(picture), kVideoNotOpen);
    EXPECT_EQ(LxvidSetVidSize(1, 1, true), kVideoNotOpen);
    EXPECT_EQ(LxvidResetHW(), kNoVideoHardware);
    EXPECT_EQ(LxvidGetMaxVidSize(ntsc, pal), kVideoDone);
    EXPECT_FALSE(LxvidGotVideoSignal());
}

TEST_F(VideoCapture, ShowsThePartThatIsAskedFor) {
    const platform::TestCamera camera(m_root.Folder(), Film());
    ASSERT_EQ(LxvidOpen(), kVideoDone);
    EXPECT_EQ(LxvidOpen(), kVideoIsOpen);
    uint32_t width = 0, height = 0, level = 0;
    LxvidGetVidSize(width, height);
    EXPECT_EQ(std::pair(width, height), std::pair(320u, 240u));
    // Half of 320 columns; the margin allows for a blurred edge.
    ASSERT_TRUE(Comes([] { return std::abs(Lit() - 160) < 4; }));

    // The width becomes 100 and holds the whole picture, so 50 columns are lit. Starting at column
    // 20 then leaves 50 - 20 = 30.
    LxvidSetVidSize(97, 72, true);
    LxvidGetVidSize(width, height);
    EXPECT_EQ(width, 100u);
    EXPECT_NEAR(Lit(), 50, 1);
    LxvidSetVidPos(0, 20);
    EXPECT_NEAR(Lit(), 30, 1);
    // Columns 20 to 119 of 400 are seen now, and white reaches to 200, so the whole width is lit.
    LxvidSetVidSize(100, 72, false);  // of 400 columns
    EXPECT_EQ(Lit(), 100);
    // Clamped to the NTSC limits, the part starts beyond the last row and column, where nothing is
    // lit.
    LxvidSetVidPos(1000, 1000);
    uint32_t row = 0, column = 0;
    LxvidGetVidPos(row, column);
    EXPECT_EQ(std::pair(row, column), std::pair(300u, 400u));
    EXPECT_EQ(Lit(), 0);

    // 200 is stored as 63, which lifts even the dark columns above the 200 that Lit asks for. The
    // reset brings back 31.
    EXPECT_EQ(LxvidSetAdjust(kVideoBrightness, 200), kVideoDone);
    EXPECT_EQ(LxvidGetAdjust(kVideoBrightness, level), kVideoDone);
    EXPECT_EQ(level, 63u);
    EXPECT_EQ(Lit(), 100);  // the film has no controls, so its pictures get brighter
    LxvidResetHW();
    EXPECT_EQ(Lit(), 0);
    // 12 is kVideoAdjustments itself, the first number that is refused.
    EXPECT_EQ(LxvidGetAdjust(12, level), kVideoWrongValue);
}

TEST_F(VideoCapture, FillsSignsOfAnySize) {
    const platform::TestCamera camera(m_root.Folder(), Film());
    ASSERT_EQ(LxvidOpen(), kVideoDone);
    std::vector<std::byte> bulbs(100);
    EXPECT_EQ(LxvidGetBulbData(bulbs), kVideoLacksSign);
    for (const SignSize& sign : {SignSize{16, 100, LX_MONO1}, {512, 1024, LX_RGB16M}, {7, 9, LX_RGB16MB}}) {
        ASSERT_EQ(LxvidSetSignSize(sign), kVideoDone);
        LxvidSetVidSize(sign.columns, sign.rows, true);
        // One byte short must be refused; the byte added below makes the size exact.
        bulbs.assign(sign.FrameBytes() - 1, {});
        EXPECT_EQ(LxvidGetBulbData(bulbs), kVideoWrongValue);
        bulbs.emplace_back();
        // The film is white at the top left, so the first byte is full in these three formats.
        EXPECT_TRUE(Comes([&] { return LxvidGetBulbData(bulbs) == kVideoDone && bulbs[0] == std::byte{0xFF}; }))
            << sign.rows << " " << static_cast<int>(bulbs[0]);
    }
}

TEST_F(VideoCapture, TellsWhenTheCameraIsGone) {
    platform::TestCamera camera(m_root.Folder(), Film());
    ASSERT_EQ(LxvidOpen(), kVideoDone);
    // Waits until pictures have come, so that the change below is due to the camera being taken
    // away.
    ASSERT_TRUE(Comes([] { return Lit() > 0; }));
    camera.TakeAway();
    EXPECT_TRUE(Comes([] { return !LxvidGotVideoSignal(); }));
    Bitmap picture;
    // The camera still counts as open here, so the result is not kVideoNotOpen.
    EXPECT_EQ(LxvidGetDIB(picture), kVideoBroken);
}

}  // namespace
