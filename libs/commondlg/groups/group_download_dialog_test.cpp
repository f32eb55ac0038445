/*
 * Drives the download dialog and its progress window by clicks and control numbers, against
 * scripted services: one answers for the signs of this computer, the other plays the progress and
 * the file states of a group. A test sets the script first, then acts, then waits for prompts,
 * rows or the end of a window, because answers come through the event loop. SelectFiles leads down
 * the tree to a library, which the tests of the dialog's own buttons need before files can be
 * chosen.
 */
#include "libs/commondlg/groups/group_download_dialog.h"

#include <QPushButton>

#include <gmock/gmock.h>

#include "libs/commondlg/files/servers_testing.h"
#include "libs/commondlg/groups/groups_testing.h"
#include "libs/commondlg/groups/send_progress_dialog.h"
#include "libs/signclient/signclient.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr int kGroups = 1285, kSend = 1287, kStatusPane = 1298, kStatus = 1299, kGetStatus = 1300;

// A computer with a sign of the group's kind and one of another.
class GroupDownload : public ServersTest {
protected:
    GroupDownload() {
        using namespace signclient;
        signs.Answer(lxssPing, [] {});
        signs.Answer(lxssListSigns, [](OutBytes& names) { return names.SetText("Main\nSmall"); });
        signs.Answer(lxssGetConfig, [](Text sign, OutBytes& text) {
            // Rows come first, then columns. Main's 16 and 80 fit the group and Small's 8 and 80
            // do not, so SelectFiles finds Main as the first sign.
            return text.SetText(sign == "Main" ? "16\t80\t0\t1\t\t0\t0\t0\t0" : "8\t80\t0\t1\t\t0\t0\t0\t0");
        });
        EXPECT_EQ(signs.Start(), 0u);
        // Made after the sign service has started, because the dialog begins to ask for its groups
        // in its constructor.
        dialog.emplace();
        dialog->show();
    }
    ~GroupDownload() override {
        // The dialog goes first; its remaining work can then end while the scripted services,
        // which are members, still live.
        dialog.reset();
        FinishWork();
    }

    void SelectFiles(const std::vector<std::string>& names) {
        auto& tree = *Control<QTreeWidget>(*dialog, kGroups);
        QTreeWidgetItem* row = tree.invisibleRootItem();
        for (const char* name : {"Lobby", "Sign Type : 16x80  Mono1", "Main", "C:\\Orvid", "Default"}) {
            row->setExpanded(true);
            // Children of an expanded row arrive later, so each level is awaited before the next
            // is opened. ShowFolder makes its folder out of the last three names.
            ASSERT_TRUE(QTest::qWaitFor(
                [&] { return row->childCount() && row->child(0)->text(0).startsWith(ToQt(name)); }, 10'000))
                << name;
            row = row->child(0);
        }
        tree.setCurrentItem(row);
        auto& files = *Control<ListView>(*dialog, 1286);
        ASSERT_TRUE(QTest::qWaitFor([&] { return files.RowCount() == 3; }, 10'000));
        files.SelectRows([&](int row) { return std::ranges::count(names, files.GetCellText(row, 0)) > 0; });
    }

    const int32_t group = AddTestGroup("Lobby", 2);
    ScriptedGroups groups;
    CallServer signs{signclient::kSignService};
    std::optional<CLxCmnDlgGroupDownload> dialog;
};

TEST_F(GroupDownload, SendsFilesAndTellsWhoHasNotGotThem) {
    constexpr uint32_t kSlot = ScriptedGroups::kSlot;
    groups.progress = {
        {LX_GROUP_SEND_BEGIN, kSlot, 0}, {LX_GROUP_SEND_PROGRESS, kSlot, 5000}, {LX_GROUP_SEND_END, kSlot, 0}};
    // The group has two members but one line comes back, so Tower2 ends up as NO ANSWER in the
    // report.
    groups.fileStates = "9\tTower1\t10.0.0.1\tDefault\tINTRO.SQX\n";
    Answers answers({PromptAnswer::No, PromptAnswer::Yes});
    // Clicked before the loop has brought any groups, so none is selected. This prompt uses up the
    // No and leaves the Yes for the question about connecting.
    Click(*dialog, kSend);
    EXPECT_THAT(answers.Texts(), ElementsAre("Must select a valid group!"));
    SelectFiles({"Intro.SQX"});
    SavePicture(*dialog, "group download");
    Click(*dialog, kSend);
    const auto has = [&](size_t count) {
        return QTest::qWaitFor([&] { return answers.Texts().size() == count; }, 10'000);
    };
    ASSERT_TRUE(has(2));
    EXPECT_EQ(answers.Texts().back(), "Lobby is not currently connected!  Do you wish to connect this group?");
    ASSERT_TRUE(has(3)) << "it is sent";
    EXPECT_EQ(answers.Texts().back(),
              "File Download Complete\n\nNot everybody has all files:\nTower2 (10.0.0.2)  Intro.SQX : NO ANSWER");
    FinishWork();  // the pipe closes aside
    EXPECT_THAT(groups.Take(),
                ElementsAre("send C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib\\Intro.SQX\t0", "pipe closed"));
}

TEST_F(GroupDownload, SaysWhyFilesWereNotSent) {
    constexpr uint32_t kSlot = ScriptedGroups::kSlot;
    // One end for each of the three files: Open and Gone fail before theirs, while Large goes
    // through and is then refused by both members, as the file states tell.
    groups.progress = {{LX_GROUP_SEND_ERROR, kSlot, kErrorSharingViolation},
                       {LX_GROUP_SEND_END, kSlot, 0},
                       {LX_GROUP_SEND_ERROR, kSlot, kErrorFileNotFound},
                       {LX_GROUP_SEND_END, kSlot, 0},
                       {LX_GROUP_SEND_END, kSlot, 0}};
    groups.fileStates =
        "0\tTower1\t10.0.0.1\tDefault\tLARGE.SQX\tREFUSED  ( There is no space. )  -- C:\\Large.SQX\n"
        "5\tTower2\t10.0.0.2\tDefault\tLARGE.SQX\tREFUSED  ( There is no space. )  -- C:\\Large.SQX\n";
    const Answers answers;
    (new CLxCmnDlgGroupDwnldProg(&*dialog, group, {"C:\\Open.SQX", "C:\\Gone.SQX", "C:\\Large.SQX"}, false))->show();
    ASSERT_TRUE(QTest::qWaitFor([&] { return answers.Texts().size() == 1; }, 10'000));
    EXPECT_THAT(answers.Texts()[0],
                testing::HasSubstr("Error opening file C:\\Open.SQX!  The file is in use by another program.\n"
                                   "Error opening file C:\\Gone.SQX!  Check the file path"));
    EXPECT_THAT(answers.Texts()[0],
                testing::HasSubstr("Tower1 (10.0.0.1)  LARGE.SQX : DOES NOT EXIST  (There is no space.)\n"
                                   "Tower2 (10.0.0.2)  LARGE.SQX : EXISTS \\ NEWER  (There is no space.)"));
}

TEST_F(GroupDownload, StaysWhileAPersonReadsThatItHasFailed) {
    groups.progress = {{LX_GROUP_PIPE_CLOSES, ScriptedGroups::kSlot, 0}};
    const QPointer<QWidget> sending = new CLxCmnDlgGroupDwnldProg(&*dialog, group, {"C:\\Orvid\\Intro.SQX"}, false);
    sending->show();
    int told = 0;
    // Plays a person who takes a while to answer. The progress window has to outlive the prompt
    // and may go only afterwards.
    const PromptHook former = SetPromptHook([&](const Prompt& prompt) {
        ++told;
        RunWindows(500);  // hears meanwhile that it had begun
        EXPECT_TRUE(sending);
        return prompt.preset;
    });
    EXPECT_TRUE(QTest::qWaitFor([&] { return !sending; }, 10'000));
    // The hook refers to locals of this test, so it must not outlive them.
    SetPromptHook(former);
    EXPECT_EQ(told, 1);
}

TEST_F(GroupDownload, ShowsHowFilesStand) {
    // Two files on two members make four rows, but three lines arrive: Tower2 says nothing of
    // Welcome, which the last row shows as NO ANSWER.
    groups.fileStates =
        "3\tTower1\t10.0.0.1\tDefault\tINTRO.SQX\n5\tTower1\t10.0.0.1\tDefault\tWELCOME.SQX\n"
        "0\tTower2\t10.0.0.2\tDefault\tINTRO.SQX\n";
    Answers answers({PromptAnswer::Yes});
    Click(*dialog, kStatusPane);
    SelectFiles({"Intro.SQX", "Welcome.SQX"});
    Click(*dialog, kGetStatus);
    auto& list = *Control<ListView>(*dialog, kStatus);
    ASSERT_TRUE(QTest::qWaitFor([&] { return list.RowCount() == 4; }, 10'000));
    std::vector<std::string> states;
    for (int row = 0; row < 4; ++row) states.push_back(list.GetCellText(row, 1) + " " + list.GetCellText(row, 3));
    EXPECT_THAT(states, ElementsAre("Tower1 EXISTS \\ OLDER", "Tower1 EXISTS \\ NEWER", "Tower2 DOES NOT EXIST",
                                    "Tower2 NO ANSWER"));
    SavePicture(*dialog, "group file status");
}

}  // namespace
