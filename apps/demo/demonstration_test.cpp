/*
 * Tests the demonstration as a whole: some tests call its functions, others run the built program
 * through the shell and judge its exit code. Those that start it work in a TestRoot of their own
 * and check what remains afterwards, such as files, settings and the state of the service. The
 * comparison of lamps is tested by itself, on plain bitmaps.
 */
#include "apps/demo/demonstration.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <utility>

#include <gtest/gtest.h>

#include "apps/demo/lamps.h"
#include "apps/demo/scenes.h"
#include "driver/card/sign_view.h"
#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/raster.h"
#include "platform/service/service_manager.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"

namespace demo {

namespace {

TEST(Demonstration, ShowsItsFirstFrameAndLeavesNothingBehind) {
    const platform::TestRoot root;
    ASSERT_TRUE(CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Mine"));
    // Set before the run, so that the end of the test can tell whether the demonstration overwrote
    // it.
    ASSERT_TRUE(CLxRegistry::SetAdvSignConfig("Demonstration", {.maxFrameRate = 25}));

    const std::filesystem::path file = root.Folder() / "sign.png";
    EXPECT_TRUE(PictureDemonstration(file));
    EXPECT_EQ(platform::ServiceManager::State("LxSign"), platform::ServiceState::Stopped);

    std::ifstream stream(file, std::ios::binary);
    const auto picture = platform::ReadPicture(std::string(std::istreambuf_iterator<char>(stream), {}));
    ASSERT_TRUE(picture);
    // The file shows lamps several pixels wide, so the expected picture has to go through
    // DrawLamps as well.
    EXPECT_EQ(WrongLamps(*picture, DrawLamps(DrawWelcome())), 0);

    SignPlaySettings settings;  // what the user had set is still there
    EXPECT_TRUE(CLxRegistry::GetAdvSignConfig("Demonstration", settings) && settings.maxFrameRate == 25);
    EXPECT_TRUE(platform::Exists("C:\\Mine\\64x256.RGB16MB.L.Sign\\Default.Lib\\Demonstration.SQX"));
}

// Programs stand in for the monitor and the launcher: those that the user closes, one that fails, and those that are
// open when the user ends the demonstration.
TEST(Demonstration, LastsAsLongAsItIsWatched) {
    const platform::TestRoot root;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "demonstration";
    const auto write = [&](const char* name, const char* does) {
        const std::filesystem::path file = root.Folder() / name;
        // The stream is a temporary and closes at the end of this statement, so the script is
        // complete before it is run.
        std::ofstream(file) << "#!/bin/sh\n" << does << "\n";
        std::filesystem::permissions(file, std::filesystem::perms::owner_all);
        return " " + file.string();
    };
    // In the second case the failing monitor must bring down a launcher that would sleep for ten
    // minutes. In the third the monitor interrupts its parent, the demonstration, which counts as
    // success. With exec, sleep takes the place of the shell, so a request to end reaches it
    // directly.
    const struct {
        const char *monitor, *launcher;
        bool succeeds;
    } cases[] = {{"exit 0", "exit 0", true},
                 {"exit 1", "exec sleep 600", false},
                 {"kill -INT $PPID; exec sleep 600", "exec sleep 600", true}};
    for (const auto& [monitor, launcher, succeeds] : cases) {
        const std::string windows = write("monitor", monitor) + write("launcher", launcher);
        // The status is 0 only when the program ran and gave success.
        EXPECT_EQ(std::system((program + " --watch" + windows).c_str()) == 0, succeeds) << monitor;
        EXPECT_EQ(platform::ServiceManager::State("LxSign"), platform::ServiceState::Stopped) << monitor;
    }
}

TEST(Demonstration, TakesNoOptionForAPicture) {
    const platform::TestRoot root;
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "demonstration";
    // Run from within the root folder, so that an option taken for a file name would leave its
    // file where the test counts.
    const std::string there = "cd " + root.Folder().string() + " && " + program;
    const auto files = std::distance(std::filesystem::directory_iterator(root.Folder()), {});
    EXPECT_EQ(std::system((there + " --help").c_str()), 0);
    EXPECT_NE(std::system((there + " --watch").c_str()), 0);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(root.Folder()), {}), files);
}

TEST(Demonstration, CountsTheLampsThatShowSomethingElse) {
    const platform::Bitmap drawn = DrawRoad();
    platform::Bitmap shown = drawn;
    EXPECT_EQ(WrongLamps(shown, drawn), 0);
    platform::SetPixel(shown, 0, 0, 1);
    // The last column of the last row, after the first of both: together they show that the count
    // covers the picture from corner to corner.
    platform::SetPixel(shown, 255, 63, 0x800000);
    EXPECT_EQ(WrongLamps(shown, drawn), 2);
    // An empty bitmap has another size, so all 16384 lamps count as wrong.
    EXPECT_EQ(WrongLamps(platform::Bitmap(), drawn), 64 * 256);
}

TEST(Demonstration, GoesOnWhenItsServiceIsStartedAnew) {
    const platform::TestRoot root;
    EXPECT_TRUE(PictureDemonstration(root.Folder() / "sign.png"));
    // The first run has left the service installed and stopped. Nobody tells it to play this time,
    // so a picture can come only from what was stored.
    ASSERT_EQ(platform::ServiceManager::Start("LxSign"), 0u);
    const auto isLit = [] {
        const auto shown = SignView("\\\\.\\Mavec_0").Look();
        return shown && !shown->bulbs.empty();
    };
    // Gives the service about ten seconds, and goes on as soon as the card has a picture.
    for (int i = 0; i < 1000 && !isLit(); ++i) platform::Sleep(10);
    EXPECT_TRUE(isLit());
    // The service was started by hand here, so no RunningService stops it.
    EXPECT_EQ(platform::ServiceManager::Stop("LxSign"), 0u);
}

}  // namespace

}  // namespace demo
