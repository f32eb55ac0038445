/*
 * These tests run a whole sign on a driven clock, so minutes of waiting can be checked to the
 * millisecond. Commands are added as a sequence would add them, and light is set on a virtual
 * card; the results are read back from the sign's dimming state. Settings and the card's light are
 * set before Resume, because the threads begin their work there.
 */
#include "services/sign/sign_workers.h"

#include "platform/testing/virtual_line.h"
#include "services/sign/sign_testing.h"

namespace signservice {

namespace {

TEST(SignWorkers, RunCommandsWhenTheirFrameIsShown) {
    SignComputer computer({.isDriven = true});
    computer.SetSign("Main");
    CSign& sign = computer.StartSign("Main");
    computer.Resume();
    const int64_t start = platform::Ticks();
    const auto at = [&](int milliseconds) { return start + milliseconds * platform::kTicksPerMillisecond; };
    const auto levelAt = [&](int milliseconds) {
        platform::SleepUntil(at(milliseconds));
        return int{sign.Dimming()->level};
    };
    sign.Workers().AddTimedCommand(at(200'000), "SetDimming Local THIS M 1");
    sign.Workers().AddTimedCommand(at(100'000), "SetDimming Local THIS M 2");  // in its turn
    sign.Workers().AddTimedCommand(at(300'000), "SetDimming Local THIS M 3");
    // The front command starts 60 ms early, at 199,940 ms. The one due at 100,000 ms has waited
    // behind it and follows in the same round, so the level goes from 127 to 2 and the 1 is not
    // seen here.
    EXPECT_EQ(levelAt(199'939), 127);
    EXPECT_EQ(levelAt(199'941), 2);
    EXPECT_EQ(levelAt(299'939), 2);
    EXPECT_EQ(levelAt(299'941), 3);
}

TEST(SignWorkers, LeaveOutCommandsWhereTooManyWait) {
    SignComputer computer({.isDriven = true});
    computer.SetSign("Main");
    CSign& sign = computer.StartSign("Main");
    computer.Resume();
    // A second ahead, so that no command leaves the queue while it is being filled.
    const int64_t due = platform::Ticks() + platform::kTicksPerSecond;
    for (int i = 0; i < 1000; ++i) sign.Workers().AddTimedCommand(due, "SetDimming Local THIS M 1");
    // The queue is full with 1000. Were this one taken, it would run last and leave the level at
    // 2.
    sign.Workers().AddTimedCommand(due, "SetDimming Local THIS M 2");
    platform::Sleep(2000);
    EXPECT_EQ(int{sign.Dimming()->level}, 1);
}

TEST(SignWorkers, CommandsDoNotWaitBehindThoseForASilentVideoUnit) {
    SignComputer computer({.isDriven = true});
    computer.SetSign("Main");
    SuiteKey("Signs\\Main").SetText("RAVEX_Port", "COM5");
    const platform::VirtualLine line("COM5");  // where nobody answers
    CSign& sign = computer.StartSign("Main");
    computer.Resume();
    platform::Sleep(20'000);
    // These 600 commands are due at once and stay below the limit of 1000, so the dimming command
    // behind them is accepted. It has to run within ten seconds, which leaves the others less than
    // 17 ms each on average.
    for (int i = 0; i < 300; ++i)
        for (const char* command : {"RxSetSource Local THIS VIDEO", "RxSetBrightness Local THIS 50"})
            sign.Workers().AddTimedCommand(0, command);
    sign.Workers().AddTimedCommand(0, "SetDimming Local THIS M 1");
    platform::Sleep(10'000);
    EXPECT_EQ(int{sign.Dimming()->level}, 1);
}

TEST(SignWorkers, DimTheSignByItsPhotocell) {
    SignComputer computer({.isDriven = true});
    computer.SetSign("Main", {.hasCard = true});
    CSign& sign = computer.StartSign("Main");
    VirtualCard& card = *computer.CardOf("Main");
    // Set before Resume, so that the first reading, which becomes the average as it is, is 0.
    card.SetPhotocell(0);
    sign.SetDimming(LX_DIM_PHOTOCELL, 0);
    computer.Resume();
    platform::Sleep(20'000);
    EXPECT_EQ(sign.GetPhotocell(), 0);
    const auto dark = card.Dimming();

    card.SetPhotocell(200);  // counts as 127
    std::vector<int> readings;
    // Looks every 100 ms, far more often than the photocell is read, so no step of the average is
    // missed.
    while (readings.size() < 4) {
        platform::Sleep(100);
        const int reading = sign.GetPhotocell();
        if (reading != (readings.empty() ? 0 : readings.back())) readings.push_back(reading);
    }
    // From 0 the steps are (0 * 3 + 127) / 4 = 31, (31 * 3 + 127) / 4 = 55, then 73 and 86.
    EXPECT_EQ(readings, (std::vector<int>{31, 55, 73, 86}));
    // Eight more readings bring 86 to 121. At one every five seconds they fit into this minute.
    platform::Sleep(60'000);
    EXPECT_GT(sign.GetPhotocell(), 120);
    EXPECT_GT(card.Dimming()[0], dark[0]);
}

TEST(SignWorkers, TheSignIsAsBrightAsTheDayFromItsStartOn) {
    SignComputer computer({.isDriven = true});
    computer.SetSign("Main", {.hasCard = true});
    SuiteKey("Signs\\Main").SetText("DimmingData", "P, 0, 0");
    CSign& sign = computer.StartSign("Main");
    VirtualCard& card = *computer.CardOf("Main");
    card.SetPhotocell(127);
    computer.Resume();
    platform::Sleep(10'000);
    // The first reading counts in full. An average that began at 0 would stand at 31 after it and
    // still be climbing now.
    EXPECT_EQ(sign.GetPhotocell(), 127);
    EXPECT_EQ(int{sign.Dimming()->level}, 255);
}

}  // namespace

}  // namespace signservice
