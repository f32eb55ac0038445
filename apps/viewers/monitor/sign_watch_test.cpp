/*
 * Runs a SignWatch against a test service in the same program, on a clock that the tests drive.
 * Each test selects something to watch, lets a given time go by with Pictures(), and then compares
 * the view, the number of new pictures and the number of questions with what the pauses in
 * SignWatch allow. The service is made to lose its signs or to hold back its answers to bring
 * about failures.
 */
#include "apps/viewers/monitor/sign_watch.h"

#include <gtest/gtest.h>

#include "apps/viewers/monitor/service_testing.h"
#include "libs/datafile/registry.h"
#include "platform/testing/test_root.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"

namespace monitor {

namespace {

class SignWatchTest : public testing::Test {
protected:
    // This runs before the members go, so that work still under way does not meet a service or a
    // watch that is gone.
    ~SignWatchTest() override { platform::FinishWork(); }

    // Lets time go by, and counts the pictures that come.
    int Pictures(int milliseconds) {
        pictures = 0;
        platform::RunWindows(milliseconds);
        return pictures;
    }

    platform::TestRoot root;
    platform::DrivenClock clock;
    TestService service;
    int pictures = 0;
    // Declared after the counter that its callback changes and before the view that refers into
    // it; the order of these members matters.
    SignWatch watch{[this](bool isNewPicture) { pictures += isNewPicture; }};
    const MonitorView& view = watch.View();
};

TEST_F(SignWatchTest, TakesEachPictureWhenItComes) {
    ASSERT_EQ(service.server.Start(), 0u);
    watch.SelectSign({"Local", "Main"});
    EXPECT_EQ(Pictures(30), 1);
    EXPECT_TRUE(view.isConnected);
    EXPECT_EQ(view.setup.columns, 16);
    EXPECT_EQ(view.status.sequence, "Main.SQX");
    EXPECT_EQ(view.frame.frameCount, 5);
    EXPECT_EQ(view.effectPhase, 2);
    EXPECT_EQ(watch.Bulbs().size(), 16u);

    service.asked = 0;
    EXPECT_EQ(Pictures(400), 0);  // the same again
    // Ten questions in 400 ms are one every 40 ms, so the pause follows the time left that the
    // service tells, not the usual 100.
    EXPECT_EQ(service.asked, 10);
    service.bulbs[1] = 1;
    EXPECT_EQ(Pictures(40), 1);
    EXPECT_EQ(watch.Bulbs()[1], std::byte{1});

    // 1000 is just above the longest pause of 999, so 100 ms apply and the next second brings ten
    // questions.
    service.millisecondsLeft = 1000;  // the usual pause then
    Pictures(100);
    service.asked = 0;
    Pictures(1000);
    EXPECT_EQ(service.asked, 10);
    watch.SetVisible(false);
    Pictures(1000);
    EXPECT_EQ(service.asked, 10);
}

TEST_F(SignWatchTest, KeepsTheLastPictureOfALostSignUntilItConnectsAgain) {
    watch.SelectSign({"Local", "Main"});
    Pictures(500);
    EXPECT_FALSE(view.isConnected);
    ASSERT_EQ(service.server.Start(), 0u);
    // The server runs now, but the next try is due only 2000 ms after the failure. Reconnect()
    // does not wait for it.
    EXPECT_EQ(Pictures(500), 0);
    watch.Reconnect();
    EXPECT_EQ(Pictures(1000), 1);
    EXPECT_TRUE(view.isConnected);

    service.hasSigns = false;
    Pictures(1000);
    EXPECT_FALSE(view.isConnected);
    EXPECT_EQ(view.frame.frameCount, 5);
    EXPECT_EQ(watch.Bulbs().size(), 16u);
    EXPECT_EQ(view.faults, "There is no sign \"Main\".") << "the picture is an old one";
    service.hasSigns = true;
    // 2500 ms cover the pause of 2000 after a loss. The bulbs are the same as before, yet the
    // picture counts as new because Connect() asked for it.
    EXPECT_EQ(Pictures(2500), 1);
    EXPECT_TRUE(view.isConnected);
    EXPECT_EQ(view.faults, "");
}

TEST_F(SignWatchTest, FollowsTheSignThatTheOperatorWorksWith) {
    ASSERT_EQ(service.server.Start(), 0u);
    watch.Track(true);
    Pictures(100);
    EXPECT_EQ(view.watched, (WatchedSign{"Local", ""}));
    // The "." is stored here and "Local" is expected in the view.
    CLxRegistry::SetSignControlCurrent(".", "Main");
    Pictures(100);
    EXPECT_EQ(view.watched, (WatchedSign{"Local", "Main"}));
    EXPECT_TRUE(view.isConnected && view.isTracking);

    CLxRegistry::SetSignControlCurrent("Local", "");
    Pictures(300);
    ASSERT_TRUE(view.report);
    ASSERT_EQ(view.report->size(), 2u);
    EXPECT_EQ(view.report->at(1).name, "Hall");
    EXPECT_EQ(view.report->at(1).status.sequence, "Hall.SQX");
    EXPECT_EQ(view.report->at(1).setup.dimLevel, 200);
    service.hasSigns = false;
    Pictures(300);
    // An empty report differs from none: the service answered that it has no signs.
    EXPECT_TRUE(view.report && view.report->empty()) << "the service is there";
    service.hasSigns = true;

    watch.SelectSign({"Local", "Hall"});
    // Tracking ended with SelectSign(), so this change has no effect until Track(true) reads it.
    CLxRegistry::SetSignControlCurrent("Local", "Main");
    Pictures(100);
    EXPECT_EQ(view.watched.sign, "Hall");
    EXPECT_FALSE(view.isTracking);
    watch.Track(true);
    Pictures(100);
    EXPECT_EQ(view.watched.sign, "Main");

    watch.SelectSign({"Nobody", ""});
    Pictures(1000);
    EXPECT_FALSE(view.report);
    EXPECT_FALSE(view.isConnected);
}

TEST_F(SignWatchTest, NobodyWaitsForASilentService) {
    ASSERT_EQ(service.server.Start(), 0u);
    platform::Event answers;
    service.holds = &answers;
    watch.SelectSign({"Local", "Main"});
    Pictures(100);
    watch.SelectSign({"Local", "Hall"});
    // The question for the first sign is still held, and yet the view already names the second.
    EXPECT_EQ(view.watched.sign, "Hall");
    EXPECT_FALSE(view.isConnected);

    // Cleared before the event is set, so that questions after the held one are answered at once.
    service.holds = nullptr;
    answers.Set();
    Pictures(100);
    EXPECT_TRUE(view.isConnected);
    EXPECT_EQ(view.status.sequence, "Hall.SQX");
}

TEST_F(SignWatchTest, KnowsThatAServiceHangsWhenItAsksForAllSigns) {
    ASSERT_EQ(service.server.Start(), 0u);
    watch.SelectSign({"Local", ""});
    Pictures(500);
    EXPECT_TRUE(view.report);
    platform::Event answers;
    service.holds = &answers;
    // Longer than the patience of 3000 ms, after which the report is dropped although the server
    // still runs.
    Pictures(5000);
    EXPECT_FALSE(view.report);
    EXPECT_FALSE(view.isConnected);

    service.holds = nullptr;
    answers.Set();
    Pictures(500);
    EXPECT_TRUE(view.report);
}

}  // namespace

}  // namespace monitor
