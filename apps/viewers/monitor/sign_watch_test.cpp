#include "apps/viewers/monitor/sign_watch.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "libs/datafile/registry.h"
#include "platform/link/call_server.h"
#include "platform/testing/test_root.h"

namespace {

using namespace signclient;
using testing::ElementsAre;

// A sign service with the signs "Main" and "Hall", 8 rows of 16 white lamps each.
struct Service {
    std::string bulbs = std::string(16, '\0');
    int32_t millisecondsLeft = 40;
    bool hasSigns = true;
    int asked = 0;                     // for bulbs
    platform::Event* holds = nullptr;  // keeps whoever asks how a frame stands

    platform::CallServer server{kSignService};

    Service() {
        const auto has = [this](Text sign) { return hasSigns && (sign == "Main" || sign == "Hall"); };
        server.Answer(lxssPing, [] {});
        server.Answer(lxssListSigns, [](OutBytes& signs) { signs.SetText("Main\tHall"); });
        server.Answer(lxssGetConfig, [=](Text sign, OutBytes& text) {
            text.SetText("8\t16\t0\t3\t\t5\t5\t200\t0");
            return has(sign);
        });
        server.Answer(lxssGetStatus, [=](Text sign, OutBytes& text) {
            text.SetText("Week.SDX\t" + std::string(sign) + ".SQX\t2\t4\t3\t0");
            return has(sign);
        });
        server.Answer(lxssGetFrameStatus,
                      [=, this](Text sign, OutBytes& sequence, Long& frame, Long&, Long&, Long& frameCount, Long&) {
                          if (holds) holds->Wait();
                          sequence.SetText("Intro.SQX");
                          frame = 2;
                          frameCount = 5;
                          return has(sign);
                      });
        server.Answer(lxssGetEffectStatus, [=](Text sign, Long& phase, OutBytes&) { return phase = 2, has(sign); });
        server.Answer(lxssGetBulbEx, [=, this](Text sign, OutBytes& to, Long& left) {
            ++asked;
            to.SetBytes(bulbs);
            left = millisecondsLeft;
            return has(sign);
        });
    }
};

class SignWatchTest : public testing::Test {
protected:
    // Lets time go by, and counts the pictures that come.
    int Pictures(int milliseconds) {
        int pictures = 0;
        for (int64_t until = platform::Ticks() + milliseconds * platform::kTicksPerMillisecond;
             platform::Ticks() < until; platform::Sleep(1))
            pictures += watch->Take(view, bulbs);
        return pictures;
    }

    platform::TestRoot root;
    platform::DrivenClock clock;
    Service service;
    SignView view;
    OutBytes bulbs;
    std::optional<SignWatch> watch{[] {}};
};

TEST_F(SignWatchTest, TakesEachPictureWhenItComes) {
    ASSERT_EQ(service.server.Start(), 0u);
    watch->SelectSign({"Local", "Main"});
    EXPECT_EQ(Pictures(30), 1);
    EXPECT_TRUE(view.isConnected);
    EXPECT_EQ(view.setup.columns, 16);
    EXPECT_EQ(view.status.sequence, "Main.SQX");
    EXPECT_EQ(view.frame.frameCount, 5);
    EXPECT_EQ(view.effectPhase, 2);
    EXPECT_EQ(bulbs.Size(), 16u);

    service.asked = 0;
    EXPECT_EQ(Pictures(400), 0);  // the same again
    EXPECT_EQ(service.asked, 10);
    service.bulbs[1] = 1;
    EXPECT_EQ(Pictures(40), 1);
    EXPECT_EQ(bulbs.Data()[1], 1);

    service.millisecondsLeft = 1000;  // the usual pause then
    Pictures(100);
    service.asked = 0;
    Pictures(1000);
    EXPECT_EQ(service.asked, 10);
    watch->SetVisible(false);
    Pictures(1000);
    EXPECT_EQ(service.asked, 10);
}

TEST_F(SignWatchTest, KeepsTheLastPictureOfALostSignUntilItConnectsAgain) {
    watch->SelectSign({"Local", "Main"});
    Pictures(1000);
    EXPECT_FALSE(view.isConnected);
    ASSERT_EQ(service.server.Start(), 0u);
    EXPECT_EQ(Pictures(1000), 0);
    watch->Reconnect();
    EXPECT_EQ(Pictures(1000), 1);
    EXPECT_TRUE(view.isConnected);

    service.hasSigns = false;
    Pictures(1000);
    EXPECT_FALSE(view.isConnected);
    EXPECT_EQ(view.frame.frameCount, 5);
    EXPECT_EQ(bulbs.Size(), 16u);
    service.hasSigns = true;
    service.asked = 0;
    Pictures(1000);
    EXPECT_EQ(service.asked, 0);
    watch->Reconnect();
    Pictures(1000);
    EXPECT_TRUE(view.isConnected);
}

TEST_F(SignWatchTest, FollowsTheSignThatTheOperatorWorksWith) {
    ASSERT_EQ(service.server.Start(), 0u);
    watch->Track(true);
    Pictures(100);
    EXPECT_EQ(view.watched, WatchedSign());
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

    watch->SelectSign({"Local", "Hall"});
    CLxRegistry::SetSignControlCurrent("Local", "Main");
    Pictures(100);
    EXPECT_EQ(view.watched.sign, "Hall");
    EXPECT_FALSE(view.isTracking);
    watch->Track(true);
    Pictures(100);
    EXPECT_EQ(view.watched.sign, "Main");

    watch->SelectSign({"Nobody", ""});
    Pictures(1000);
    EXPECT_FALSE(view.report);
    EXPECT_FALSE(view.isConnected);
}

TEST_F(SignWatchTest, NobodyWaitsForASilentService) {
    ASSERT_EQ(service.server.Start(), 0u);
    platform::Event answers;
    service.holds = &answers;
    watch->SelectSign({"Local", "Main"});
    Pictures(100);
    const int64_t before = platform::Ticks();
    watch->SelectSign({"Local", "Hall"});
    watch->Take(view, bulbs);
    EXPECT_EQ(platform::Ticks(), before);
    EXPECT_EQ(view.watched.sign, "Hall");
    EXPECT_FALSE(view.isConnected);

    service.holds = nullptr;
    answers.Set();
    Pictures(100);
    EXPECT_TRUE(view.isConnected);
    EXPECT_EQ(view.status.sequence, "Hall.SQX");
}

}  // namespace
