/*
 * Tests the group monitor with a real frame, a grouping database in a test folder and a scripted
 * service that writes its log into the shared block. The fixture logs one line, starts the service
 * and opens the window, which then clears the log. The tests add lines or stop the service, let
 * RunWindows pass some time for the timers and requests, and read the tabs and pages.
 */
#include "apps/viewers/groups/main_frame.h"

#include <QScrollBar>
#include <cstring>

#include <gmock/gmock.h>

#include "common/group_log.h"
#include "libs/datafile/group_database.h"
#include "libs/datafile/registry.h"
#include "platform/files/file.h"
#include "platform/link/call_server.h"
#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "platform/window/loop.h"
#include "platform/window/testing/window_testing.h"

namespace groupmonitor {
namespace {

using namespace groupclient;
using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// A group service that serves one group and is asked for nothing else.
class ScriptedService : public CallServer {
public:
    ScriptedService() : CallServer(kGroupService) {
        Answer(lxgsPing, [] {});
        Answer(lxgsClearGroupLogMMF, [this] { Clear(); });
        Answer(lxgsGetFirstConnectedGroupStatus,
               [this](Long& port, Long& group, Long& mode, OutBytes& signs, Long& found) {
                   // No served group, 0, makes found -1, which ends the walk through the
                   // connections at its start.
                   port = 7001, group = served, mode = LX_GROUP_SERVER_AND_CLIENT, found = served ? 1 : -1;
                   signs.SetText("Main\tNorth");
               });
        Answer(lxgsGetNextConnectedGroupStatus, [](Long&, Long&, Long&, OutBytes&, Long& found) { found = -1; });
        Answer(lxgsGetFailedSigns, [](Long, Long, OutBytes& signs) {
            return signs.SetText("4\tGate\tWest\tGROUP NOT CURRENTLY CONNECTED\n");
        });
        // The service's side opens the block before the window exists, so the reader finds it
        // there.
        log.Open(kGroupLogName, kGroupLogSize);
    }

    void Clear() {
        std::memset(log.Data(), 0, kGroupLogSize);
        end = 0;
    }
    void Log(const std::string& text) {
        // Copies no closing zero: the reader stops at the zeros that Clear has left behind the
        // text.
        std::memcpy(log.Data() + end, text.data(), text.size());
        end += text.size();
    }

    Long served = 0;
    SharedBlock log;
    size_t end = 0;
};

class GroupMonitor : public testing::Test {
protected:
    GroupMonitor() {
        CLxRegistry::SetFileLocations("C:\\Orvid", "C:\\Orvid\\Data");
        MakeFolder("C:\\Orvid");
        MakeFolder("C:\\Orvid\\Data");
        Add("Stadium");
        // Written before the window opens, so that a test can check that the constructor clears
        // the log.
        service.Log("0\tBefore the monitor was opened\n");
        EXPECT_EQ(service.Start(), 0u);
        window.emplace();
        window->show();
        RunWindows(2000);
    }
    ~GroupMonitor() override {
        // The window goes first, while the service, the clock and the folders that it uses are
        // still there.
        window.reset();
        FinishWork();
    }

    int32_t Add(const char* group) {
        int32_t id = 0;
        EXPECT_TRUE(CLxFileGroup(false).AddGroup({group, 16, 80, LX_TRI3}, &id));
        return id;
    }
    std::vector<std::string> Tabs() {
        std::vector<std::string> titles;
        for (int i = 0; i < Pages()->count(); ++i) titles.push_back(FromQt(Pages()->tabText(i)));
        return titles;
    }
    // Not for tab 0, whose page is no text page, so the cast would be wrong there.
    std::string Page(int tab) { return FromQt(static_cast<QPlainTextEdit*>(Pages()->widget(tab))->toPlainText()); }
    QTabWidget* Pages() { return Control<QTabWidget>(*window, CMainFrame::kTabs); }

    TestRoot root;
    DrivenClock clock;
    ScriptedService service;
    std::optional<CMainFrame> window;
};

TEST_F(GroupMonitor, ShowsEachAnswerUnderItsGroup) {
    EXPECT_THAT(Tabs(), ElementsAre("Status", "Control", "All Groups", "Stadium"));
    // Added after the window has its report, so the first line about Hall names an unknown group
    // and FollowLog must ask again before it can show it.
    const int32_t hall = Add("Hall");
    service.served = hall;
    for (int sign = 1; sign <= 30; ++sign)
        service.Log("3\t" + std::to_string(hall) + "\tBLANK SIGN\t7\t0\tSUCCESS\tNorth\tSign" + std::to_string(sign) +
                    "\t10.0.0.7\n");
    // Group 1 is Stadium, the first that the fixture added. Group -1 is served elsewhere and shows
    // up under All Groups alone.
    service.Log("1\t1\tWaiting\n3\t-1\tPLAY SEQ\t8\t4\tGROUP NOT CURRENTLY CONNECTED\tWest\tGate\t10.0.0.8\n");
    // Kind 9 is unknown and gets dropped, and the last line has no line break yet, so it is not
    // read.
    service.Log("2\tJOIN GROUP\t7001\t0\tSUCCESS\tNorth\t10.0.0.7\n9\tWhatever\n0\tIncompl");
    RunWindows(2000);

    EXPECT_THAT(Tabs(), ElementsAre("Status", "Control", "All Groups", "Stadium", "Hall"));
    EXPECT_THAT(Page(4), HasSubstr("Hall                 Command : BLANK SIGN       Param   : 7\n"
                                   "                     Sign    : Sign30           Machine : North, 10.0.0.7        \n"
                                   "                     Result  : SUCCESS\n---"));
    EXPECT_THAT(Page(3), HasSubstr("Stadium              Message : Waiting\n"));
    EXPECT_THAT(Page(2), HasSubstr("Client Group         Command : PLAY SEQ"));
    EXPECT_THAT(Page(3) + Page(4), Not(HasSubstr("PLAY SEQ")));
    EXPECT_THAT(Page(1), HasSubstr("CONTROL          Command : JOIN GROUP  Param : 7001\n"));
    EXPECT_THAT(Page(1), Not(HasSubstr("Incompl"))) << "a line counts when it is complete";
    EXPECT_THAT(Page(1), Not(HasSubstr("Before"))) << "what was there is cleared";
    auto* connected = Control<ListView>(*window, CMainFrame::kConnected);
    EXPECT_EQ(connected->GetCellText(0, 2), "16x80  Tri3");
    EXPECT_EQ(connected->GetCellText(0, 5), "Main,North");
    // The service gave the reason as number 4, and the text for it comes from the facade, not from
    // the log.
    EXPECT_EQ(connected->GetCellText(0, 6), "Gate on West: did not answer");
    SavePicture(*window, "status");
    Pages()->setCurrentIndex(4);
    SavePicture(*window, "group");
    service.served = 0;  // which the log doesn't tell
    // Turning to the status page is what asks for the new report, as no line was logged.
    Pages()->setCurrentIndex(0);
    RunWindows(100);
    EXPECT_EQ(connected->RowCount(), 0);

    service.Clear();
    // Stands at the start of the block, before the reader's offset. It is found because the last
    // line read is gone from its old place.
    service.Log("1\t1\tAfter the log was full\n");
    RunWindows(500);
    EXPECT_THAT(Page(3), HasSubstr("After the log was full"));
}

TEST_F(GroupMonitor, FollowsTheEndUnlessSomebodyReadsFurtherUp) {
    Pages()->setCurrentIndex(3);
    auto* bar = static_cast<QPlainTextEdit*>(Pages()->currentWidget())->verticalScrollBar();
    const auto log = [&](size_t length) {
        // Every message makes two lines, itself and the rule, so a round adds 80. The five rounds
        // make 400, below the 1000 that a page keeps, so no old line drops out and moves the text.
        for (int i = 0; i < 40; ++i) service.Log("1\t1\t" + std::string(length, 'x') + "\n");
        RunWindows(500);
    };
    // The 300 characters are wider than the window and bring a horizontal scroll bar, which takes
    // height from the page.
    for (size_t length : {10, 300, 10}) {
        log(length);
        EXPECT_GT(bar->maximum(), 0);
        EXPECT_EQ(bar->value(), bar->maximum()) << length;
    }
    // Less height makes the range longer without new text, and the page must follow that too.
    window->resize(window->width(), window->height() / 2);
    log(10);
    EXPECT_EQ(bar->value(), bar->maximum());
    bar->setValue(5);
    log(10);
    EXPECT_EQ(bar->value(), 5);
}

TEST_F(GroupMonitor, FollowsAServiceThatComesAndGoes) {
    Pages()->setCurrentIndex(3);
    service.Log("1\t1\tWaiting\n");
    RunWindows(500);
    EXPECT_TRUE(window->GetCommands().Run(CMainFrame::kClear));
    EXPECT_EQ(Page(3), "");
    // The page is empty now, so the command is disabled and does not run.
    EXPECT_FALSE(window->GetCommands().Run(CMainFrame::kClear));
    service.Stop(kForever);
    RunWindows(3000);
    EXPECT_THAT(Tabs(), ElementsAre("Status"));
    SavePicture(*window, "no service");
    EXPECT_EQ(service.Start(), 0u);
    RunWindows(3000);
    EXPECT_THAT(Tabs(), ElementsAre("Status", "Control", "All Groups", "Stadium"));
    // The page outlived its tab, and RebuildTabs chose it again once the tab was back.
    EXPECT_EQ(Pages()->currentIndex(), 3) << "as before";
}

}  // namespace
}  // namespace groupmonitor
