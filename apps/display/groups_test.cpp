// The console beside a sign service of its own and a group service that notes what it is told.
#include <gmock/gmock.h>

#include "apps/display/console_testing.h"
#include "libs/commondlg/groups/groups_testing.h"
#include "platform/window/testing/find_part.h"
#include "services/sign/schedule/schedule_testing.h"

namespace display {
namespace {

using testing::ElementsAre;

// Adds two groups and a scripted group service to the console with its pages. Tests give commands
// in the window and compare what the service has noted, or change its answers and wait until the
// window shows it.
class ConsoleGroups : public ConsolePages {
protected:
    // The window belongs to the base class and would outlive the members here. It is closed first
    // and its work finished, while the group service that this work may still ask exists.
    ~ConsoleGroups() override {
        m_window.reset();
        FinishWork();
    }

    // Among other things that the service is asked.
    void Told(const std::string& what) {
        // Take() empties the notes of the service, so they are gathered here over all polls.
        // Whatever came before the awaited order is used up too, and a later Take() shows only
        // what is new.
        std::vector<std::string> all;
        const auto isThere = [&] {
            std::ranges::move(groups.Take(), std::back_inserter(all));
            // The order must have come exactly once. Sent twice before the first look, it would
            // never match, and the test would fail after ten seconds with the whole list.
            return std::ranges::count(all, what) == 1;
        };
        EXPECT_TRUE(QTest::qWaitFor(isThere, 10'000)) << what << ": " << testing::PrintToString(all);
    }
    bool IsPossible(int command) { return m_window->GetCommands().State(command).isEnabled; }

    // Members are made in this order, so both groups are there before the service starts.
    const int32_t lobby = AddTestGroup("Lobby", 2), small = AddTestGroup("Small", 1, 8);
    ScriptedGroups groups;
};

TEST_F(ConsoleGroups, DoTogetherWhatTheOperatorWants) {
    Open();
    // The path runs from the group through service and file server to the library, so a file can
    // be selected while the group stays the target.
    Select({"Groups", "Lobby", "Main", "C:\\Orvid\\Data", "News"});
    auto* files = Control<ListView>(*m_window, FilesView::kFileList);
    Await("files", [&] { return files->RowCount() == 2; });
    files->SelectRow(0);
    Await("the group is known", [&] { return IsPossible(kConnectGroup); });
    EXPECT_FALSE(IsPossible(kDisconnectGroup));
    // Playing before the group is connected has to end in the failure window, with the group and
    // the file in its first two columns, and the service must have noted nothing.
    Press(Qt::Key_P);
    const auto failures = [&] { return FindPart<FailureWindow>(*m_window); };
    Await("it is not connected", [&] { return failures() != nullptr; });
    const auto* list = Control<ListView>(*failures(), FailureWindow::kList);
    EXPECT_EQ(list->GetCellText(0, 0) + ", " + list->GetCellText(0, 1), "Lobby, Intro");
    EXPECT_EQ(list->GetCellText(0, 2), "The group is not connected.");
    EXPECT_THAT(groups.Take(), ElementsAre());
    failures()->close();

    EXPECT_TRUE(Do(kConnectGroup));
    Press(Qt::Key_P);  // does not wait for it
    // The file travels as library and name, without the folder it has on this computer.
    Told(Format("play %d 1 0 News Intro.SQX", lobby));
    const auto isConnected = [&] { return Text(CMainFrame::kSelected).starts_with("Group:  Lobby  (connected)"); };
    Await("it is connected", isConnected);
    Press(Qt::Key_B);
    Told(Format("blank %d", lobby));
    SavePicture(*m_window, "console group");

    // A page has a sign of its own.
    OpenPage(1);
    Press(Qt::Key_B);
    Click(*m_window, 103);
    Await("the page's sign plays", [&] { return Text(SignPanel::kCurrent) == "Weather"; });
    // Told has already taken the blanking of the group, so an empty list proves that the key
    // pressed on the page did not reach the group. Waiting for the page's sign first gives a stray
    // order time to arrive.
    EXPECT_THAT(groups.Take(), ElementsAre());
    OpenPage(0);
    m_window->close();

    Open();
    // Nobody connects again here: the selection was kept when the window closed, and the
    // connection is a matter of the service, not of the window.
    Await("the group is selected again", isConnected);
    const auto hasIcon = [&](bool ofConnected) {
        // QIcon cannot be compared, so both are drawn at 16 pixels and their images compared.
        const auto picture = [](const QIcon& icon) { return icon.pixmap(16).toImage(); };
        return picture(Row({"Groups", "Lobby"})->icon(0)) == picture(GroupIcon(ofConnected));
    };
    Await("the tree shows it", [&] { return hasIcon(true); });
    // A service that is there but silent must look different from a group that was disconnected:
    // the title says so, and the tree drops the connected icon until answers come again.
    groups.mayAnswer.Reset();
    const auto isSilent = [&] {
        return Text(CMainFrame::kSelected).starts_with("Group:  Lobby  (the group service does");
    };
    Await("it is silent", isSilent);
    Await("the tree shows it", [&] { return hasIcon(false); });
    groups.mayAnswer.Set();
    Await("it answers again", isConnected);
    Await("the tree shows it", [&] { return hasIcon(true); });
    EXPECT_TRUE(Do(kDisconnectGroup));
    Await("it is on its own again", [&] { return IsPossible(kConnectGroup); });
    EXPECT_TRUE(Do(kConnectGroup));
    Await("it is connected again", isConnected);
    Await("the tree shows it", [&] { return hasIcon(true); });
    // Without any order to disconnect, the end of the service alone has to take the connected icon
    // away.
    groups.Stop(1000);
    Await("the tree shows that it has ended with its service", [&] { return hasIcon(false); });
}

TEST_F(ConsoleGroups, NameTheSignsThatFail) {
    // Fields are parted by tabs; the second and third make up the "Sign2 on Tower2" that the
    // message and the title show.
    groups.SetFailedSigns("4\tSign2\tTower2\tGROUP NOT CURRENTLY CONNECTED\n");
    Open();
    Select({"Groups", "Lobby"});
    Answers answers;
    EXPECT_TRUE(Do(kConnectGroup));
    Await("it tells", [&] { return !answers.Texts().empty(); });
    EXPECT_THAT(answers.Texts(), ElementsAre("These signs of the group do not answer:\nSign2 on Tower2"));
    const auto isShown = [&](const char* text) { return Text(CMainFrame::kSelected).starts_with(text); };
    Await("it is shown", [&] { return isShown("Group:  Lobby  (connected, missing: Sign2 on Tower2)"); });
    SavePicture(*m_window, "console group fails");
    // The group counts as connected even with a sign missing, so the title has to recover by
    // itself, without another kConnectGroup.
    groups.SetFailedSigns("");
    Await("all is well", [&] { return isShown("Group:  Lobby  (connected)"); });
}

TEST_F(ConsoleGroups, NameWhoLacksWhatAScheduleNeeds) {
    // Day names Night, which names Weather. That Weather is needed can be found only by following
    // the inner schedule.
    const std::string day = std::string(kLibrary) + "\\Day.SDX", night = std::string(kLibrary) + "\\Night.SDX";
    SaveSchedule(day, signservice::Rows({"SQX Intro.SQX 8:00 16:59", "SDX Night.SDX 17:00 23:59"}));
    SaveSchedule(night, signservice::Rows({"SQX Weather.SQX 17:00 23:59"}));
    // Character 7 of the state is the digit behind "Tower", as the first digit, the tab and the
    // five letters take places 0 to 6. This gives four rows, two for each tower.
    for (const char* state : {"9\tTower1", "0\tTower2"})
        for (const char* file : {"WEATHER.SQX", "OTHER.SQX"})
            groups.fileStates += std::string(state) + "\t10.0.0." + state[7] + "\tNews\t" + file + "\n";
    groups.fileStates += "1\tTower2\t10.0.0.2\tNews\tINTRO.SQX\n";
    Open();
    Select({"Groups", "Lobby", "Main", "C:\\Orvid\\Data", "News"});
    auto* type = Control<QComboBox>(*m_window, CMainFrame::kFileType);
    type->setCurrentIndex(static_cast<int>(FileType::Schedule));
    // Qt emits activated only for a choice by the user, not for setCurrentIndex, so the test emits
    // it.
    type->activated(type->currentIndex());
    auto* files = Control<ListView>(*m_window, FilesView::kFileList);
    // The library also holds two sequences, so the number of rows alone would be met before the
    // list has changed.
    Await("schedules", [&] { return files->RowCount() == 2 && files->GetCellText(0, 0) == "Day"; });
    files->SelectRow(0);
    EXPECT_TRUE(Do(kConnectGroup));
    Press(Qt::Key_P);
    Told(Format("schedule %d News Day.SDX", lobby));
    const auto failures = [&] { return FindPart<FailureWindow>(*m_window); };
    Await("who lacks something", [&] { return failures() != nullptr; });
    const auto* list = Control<ListView>(*failures(), FailureWindow::kList);
    // One row remains of five: Tower1 reports 9 for its files, Tower2 reports 1 for Intro, and
    // OTHER.SQX is in neither schedule although Tower2 reports 0 for it.
    ASSERT_EQ(list->RowCount(), 1);
    EXPECT_EQ(list->GetCellText(0, 0), "Tower2");
    EXPECT_EQ(list->GetCellText(0, 1), "Day");
    EXPECT_EQ(list->GetCellText(0, 2), "Not sent there yet: WEATHER.SQX");
    SavePicture(*m_window, "console group lacks files");
}

TEST_F(ConsoleGroups, HaveTheSignsOfTheirKind) {
    groups.canConnect = false;
    Open();
    QTreeWidgetItem* row = Row({"Groups", "Small", "No Signs"});
    // The row only tells that the group has no signs to offer, so it must not become a selected
    // place.
    EXPECT_FALSE(row->flags() & Qt::ItemIsSelectable);
    Select({"Groups", "Small"});
    Answers answers;
    EXPECT_TRUE(Do(kConnectGroup));
    Await("it fails", [&] { return !answers.Texts().empty(); });
    EXPECT_THAT(answers.Texts(), ElementsAre(Format("Error connecting group %d!", small)));
}

}  // namespace
}  // namespace display
