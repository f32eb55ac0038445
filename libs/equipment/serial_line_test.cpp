/*
 * Checks how line settings are written as text, and holds exchanges with a virtual unit on COM5.
 * The fixture drives the clock, and the tests measure waits in its ticks.
 */
#include "libs/equipment/serial_line.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/testing/video_unit.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"

namespace {

TEST(SerialLine, IsSetAsItIsStored) {
    EXPECT_EQ(LineSettings().Text(), "baud=9600 parity=E data=8 stop=1");
    EXPECT_EQ((LineSettings{2400, "Odd", 7}.Text()), "baud=2400 parity=O data=7 stop=1");
    EXPECT_EQ((LineSettings{2400, "", 7}.Text()), "baud=2400 parity=N data=7 stop=1");
}

class VideoUnit : public testing::Test {
protected:
    platform::TestRoot root;
    platform::DrivenClock clock;
    VirtualVideoUnit unit{"COM5"};
    platform::Event stop;
    // The port keeps a reference to the event, so `stop` has to be declared before it and outlive
    // it.
    VideoUnitPort port{stop};
    std::string reply;
};

TEST_F(VideoUnit, AnswersCommandsAndTellsItsSettings) {
    EXPECT_EQ(port.Transact("VB 50\r", 40, "OK", reply), kUnitNotThere);
    ASSERT_EQ(port.Open("COM5", 9600), 0u);
    EXPECT_EQ(port.Transact("VB 50\r", 40, "OK", reply), 0u);
    EXPECT_EQ(reply, "VB 50\r\nOK\r\n");
    EXPECT_EQ(port.Transact("QQ 50\r", 40, "OK", reply), kUnitSyntaxError);

    unit.Set("CS", "64 128");
    ASSERT_EQ(port.Transact("GC\r", 200, "OK", reply), 0u);
    EXPECT_EQ(FindNumbers<3>(reply, "CS"), (std::array{64, 128, 0}));
    EXPECT_EQ(FindNumbers<1>(reply, "CD1"), std::nullopt);
}

// A video unit may be gone, or think for long; nobody waits for it when it is time to end.
TEST_F(VideoUnit, IsWaitedForAsLongAsItMayTake) {
    unit.AnswerWith("VB", "");
    // Besides the patience, an exchange spends 30 ms on the pauses between 6 bytes, 70 ms before
    // reading and 200 ms for 40 bytes of room. The division drops these fractions of a second:
    // about 550 ms gives 0, about 10,300 ms gives 10.
    const auto seconds = [&](int patience) {
        EXPECT_EQ(port.Open("COM5", 9600, {.patience = patience}), 0u);
        const int64_t start = platform::Ticks();
        EXPECT_EQ(port.Transact("VB 50\r", 40, "OK", reply), kUnitNoEcho);
        port.Close();
        return (platform::Ticks() - start) / platform::kTicksPerSecond;
    };
    EXPECT_EQ(seconds(250), 0);
    EXPECT_EQ(seconds(10'000), 10);
    stop.Set();
    // Opening doesn't look at the event; the exchange does, and fails.
    EXPECT_EQ(port.Open("COM5"), 0u);
    EXPECT_NE(port.Transact("VB 50\r", 40, "OK", reply), 0u);
}

}  // namespace
