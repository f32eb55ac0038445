/*
 * Writes small pictures into a test root and checks the levels that come back, or that none do.
 */
#include "libs/playback/gradient.h"

#include <gtest/gtest.h>

#include "platform/files/file.h"
#include "platform/picture/bitmap.h"
#include "platform/picture/picture_file.h"
#include "platform/picture/raster.h"
#include "platform/testing/test_root.h"

namespace {

using Levels = std::vector<uint8_t>;

TEST(Gradient, LevelsStandUprightInTheSizeOfTheSign) {
    const platform::TestRoot root;
    platform::MakeFolder("C:\\Data");
    platform::MakeFolder("C:\\Data\\Transitions");
    platform::Bitmap picture(3, 2, 8);
    // The levels are 0, 40, 80 in the top row and 120, 160, 200 below, so a picture that is upside
    // down or mirrored would show.
    for (int i = 0; i < 6; ++i) platform::SetPixel(picture, i % 3, i / 3, static_cast<uint32_t>(i * 40));
    ASSERT_EQ(platform::WriteWhole("C:\\Data\\Transitions\\Wipe.bmp", platform::WriteBmp(picture)), 0u);
    ASSERT_EQ(platform::WriteWhole("C:\\Data\\Secret.bmp", platform::WriteBmp(picture)), 0u);
    ASSERT_EQ(platform::WriteWhole("C:\\Data\\Transitions\\Broken.bmp", "BM"), 0u);

    EXPECT_EQ(LoadGradient("C:\\Data", "Wipe", 2, 3), (Levels{0, 40, 80, 120, 160, 200}));
    // Twice the height repeats each row without mixed levels; the folder's trailing backslash and
    // the name's case make no difference.
    EXPECT_EQ(LoadGradient("C:\\Data\\", "wipe", 4, 3), (Levels{0, 40, 80, 0, 40, 80, 120, 160, 200, 120, 160, 200}));
    for (const char* name : {"Missing", "Broken", "..\\Secret", "../Secret", ""})
        EXPECT_TRUE(LoadGradient("C:\\Data", name, 2, 3).empty()) << name;
}

}  // namespace
