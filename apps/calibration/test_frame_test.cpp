/*
 * Steers the frame with the program's own commands and compares the edges of the area, the lamps
 * in the picture and the settings with fixed expectations. The cases on one frame build on each
 * other, so their order counts.
 */
#include "apps/calibration/test_frame.h"

#include <gtest/gtest.h>

#include "apps/calibration/commands.h"
#include "platform/testing/test_root.h"

namespace calibration {
namespace {

class TestFrame : public testing::Test {
protected:
    // From the top left on.
    BulbRect After(std::initializer_list<int> commands) {
        m_frame.ResetArea();
        // A command counts as handled even if the area is already at the edge and stays there.
        for (const int command : commands) EXPECT_TRUE(ChangeArea(m_frame, command));
        return m_frame.GetArea();
    }

    // Declared before the frame, so it exists when the frame loads its settings and still does
    // when the frame saves them on destruction.
    platform::TestRoot m_root;
    CLxCalTestFrame m_frame;
};

TEST_F(TestFrame, TheAreaMovesInStepsAndStaysOnTheSign) {
    // With modules of 8 the 24 rows hold three, but the 20 columns only two and a half. A second
    // step to the right therefore stops at 12, and a step back from there leads to 4.
    m_frame.SetSignConfig(24, 20, LX_RGB16M);
    const struct {
        std::initializer_list<int> commands;
        BulbRect area;
    } modules[] = {
        {{kMoveRight}, {8, 0, 16, 8}},
        {{kMoveRight, kMoveRight}, {12, 0, 20, 8}},
        {{kMoveRight, kMoveRight, kMoveLeft}, {4, 0, 12, 8}},
        {{kAlignBottom, kAlignRight, kMoveDown}, {12, 16, 20, 24}},
        {{kCenterHorz, kCenterVert}, {0, 8, 8, 16}},
        {{kStretchRight, kStretchDown, kStretchDown, kStretchUp}, {0, 0, 16, 16}},
        {{kStretchLeft, kStretchUp}, {0, 0, 8, 8}},
        {{kReverseLeft}, {0, 0, 8, 8}},
        {{kMoveRight, kReverseLeft}, {0, 0, 16, 8}},
        {{kReverseRight, kReverseDown}, {8, 8, 16, 16}},
        {{kMoveRight, kReverseRight}, {12, 0, 20, 8}},
        {{kModeFree, kMoveRight, kMoveDown}, {1, 1, 9, 9}},
    };
    for (const auto& [commands, area] : modules) {
        // The last case switches to free mode, which would otherwise stay in force. That case also
        // shows that the area keeps its 8 by 8 lamps while it moves by one.
        m_frame.SetAreaMode(kSingleModule);
        const BulbRect found = After(commands);
        EXPECT_EQ(found, area) << found.left << ", " << found.top << " to " << found.right << ", " << found.bottom;
    }
    // Marking does not change the area, so ChangeArea declines it.
    EXPECT_FALSE(ChangeArea(m_frame, kMark));

    m_frame.SetAreaMode(kModuleGroup);
    // A group is larger than this sign and is cut to the whole of it.
    EXPECT_EQ(After({}), (BulbRect{0, 0, 20, 24}));
    m_frame.SetAreaMode(kSingleModule);
    m_frame.SetSignConfig(7, 16, LX_RGB16M);
    EXPECT_EQ(After({kMoveDown, kMoveRight}), (BulbRect{8, 0, 16, 7})) << "the sign is lower than a module";
}

TEST_F(TestFrame, SettingsThatAreNotStoredAreThoseOfTheFirstStart) {
    m_frame.SetAreaSettings({.mode = kFree});
    m_frame.Display() = {{.showsCross = false}, false};
    m_frame.ReloadSettings();
    EXPECT_EQ(m_frame.GetAreaMode(), kSingleModule);
    EXPECT_TRUE(m_frame.Display().showsCross);
    EXPECT_FALSE(m_frame.Display().isFullSign) << "it is no setting";
}

TEST_F(TestFrame, ShowsTheAreaAndTheMarks) {
    // There is no sign yet, so this must return without drawing.
    m_frame.Render();
    m_frame.SetSignConfig(8, 32, LX_RGB16MB);
    m_frame.SetAreaSettings({.moduleHeight = 4, .moduleWidth = 8});
    m_frame.Display() = {{.outlineWidth = 1, .showsCross = false}};
    EXPECT_TRUE(m_frame.MarkArea());
    EXPECT_FALSE(m_frame.MarkArea());
    ChangeArea(m_frame, kAlignRight);
    // Where the upper row is lit, in pieces of four lamps.
    const auto row = [&] {
        m_frame.Render();
        std::string lit;
        // Looks at one lamp in four, three bytes each: column 1 is byte 5. That byte is full for
        // the red ink, so the green one at the end reads as dark.
        for (size_t column = 1; column < 32; column += 4)
            lit += m_frame.GetBulbData()[column * 3 + 2] == std::byte{255} ? '#' : '.';
        return lit;
    };
    EXPECT_EQ(row(), "########");
    m_frame.Display().isFullSign = false;
    EXPECT_EQ(row(), "##....##");
    EXPECT_TRUE(m_frame.RemoveMark({0, 0, 8, 4}));
    EXPECT_FALSE(m_frame.RemoveMark({0, 0, 8, 4}));
    EXPECT_EQ(row(), "......##");
    m_frame.SetOnColor(kGreen);
    EXPECT_EQ(row(), "........");
}

TEST(CalibrationSettings, ComeBack) {
    platform::TestRoot root;
    {
        // The inner block ends the first frame, whose destructor stores what the second one loads.
        CLxCalTestFrame frame;
        frame.SetAreaSettings({.moduleHeight = 16, .mode = kModuleGroup});
        frame.Display().customColor = kAmber;
    }
    CLxCalTestFrame frame;
    EXPECT_EQ(frame.GetAreaSettings().moduleHeight, 16u);
    EXPECT_EQ(frame.GetAreaMode(), kModuleGroup);
    EXPECT_EQ(frame.Display().customColor, kAmber);

    auto import = Loaded<CLxCalImportSettings>();
    EXPECT_EQ(import.path, "C:\\ORVID");
    import.percentChange = 0.25;
    import.path = "C:\\Measured";
    EXPECT_TRUE(Save(import));
    // A quarter is exact in binary, so plain equality will do.
    EXPECT_EQ(Loaded<CLxCalImportSettings>().percentChange, 0.25);
    EXPECT_EQ(Loaded<CLxCalImportSettings>().path, "C:\\Measured");
}

}  // namespace
}  // namespace calibration
