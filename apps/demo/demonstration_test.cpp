#include "apps/demo/demonstration.h"

#include <fstream>
#include <iterator>

#include <gtest/gtest.h>

#include "apps/demo/lamps.h"
#include "apps/demo/scenes.h"
#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/raster.h"
#include "platform/service/service_manager.h"
#include "platform/testing/test_root.h"

namespace {

TEST(Demonstration, ShowsItsFirstFrameAndLeavesNothingBehind) {
    const platform::TestRoot root;
    CLxRegistry settings;
    ASSERT_TRUE(settings.CreateMachineRegistryKey("File Locations"));
    ASSERT_TRUE(settings.SetRegistryString("DataPath", "C:\\Mine"));
    ASSERT_TRUE(settings.CreateMachineRegistryKey("Signs", "Demonstration"));
    ASSERT_TRUE(settings.SetRegistryDword("MaxFrameRate", 25));

    const std::filesystem::path file = root.Folder() / "sign.png";
    EXPECT_TRUE(RunDemonstration(file));
    EXPECT_EQ(platform::ServiceManager::State("LxSign"), platform::ServiceState::Stopped);

    std::ifstream stream(file, std::ios::binary);
    const auto picture = platform::ReadPicture(std::string(std::istreambuf_iterator<char>(stream), {}));
    ASSERT_TRUE(picture);
    EXPECT_EQ(WrongLamps(*picture, DrawLamps(DrawWelcome())), 0);

    uint32_t rate = 0;  // what the user had set is still there
    EXPECT_TRUE(settings.GetRegistryDword("MaxFrameRate", rate) && rate == 25);
    EXPECT_TRUE(platform::Exists("C:\\Mine\\64x256.RGB16MB.L.Sign\\Default.Lib\\Demonstration.SQX"));
}

TEST(Demonstration, CountsTheLampsThatShowSomethingElse) {
    const platform::Bitmap drawn = DrawRoad();
    platform::Bitmap shown = drawn;
    EXPECT_EQ(WrongLamps(shown, drawn), 0);
    platform::SetPixel(shown, 0, 0, 1);
    platform::SetPixel(shown, 255, 63, 0x800000);
    EXPECT_EQ(WrongLamps(shown, drawn), 2);
    EXPECT_EQ(WrongLamps(platform::Bitmap(), drawn), 64 * 256);
}

}  // namespace
