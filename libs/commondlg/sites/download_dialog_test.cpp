/*
 * Drives the download dialog and the connect dialog as a person would, against a stand-alone
 * answerer for the remote service. Handlers given to InNextDialog are set before the click that
 * opens their dialog, since the click comes back only when that dialog has closed. Answers
 * supplies the replies to message boxes in order and keeps their texts, which the tests compare at
 * the end. The fixture's handlers record what the service was told.
 */
#include "libs/commondlg/sites/download_dialog.h"

#include <QComboBox>
#include <QLineEdit>
#include <QPushButton>
#include <QTest>

#include <gmock/gmock.h>

#include "libs/commondlg/files/servers_testing.h"
#include "libs/commondlg/sites/connect_dialog.h"
#include "libs/remoteclient/remoteclient.h"
#include "platform/link/call_server.h"
#include "platform/time/named.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;
using testing::ElementsAre;

// Sets up two servers in Stadium and a remote service that answers a ping, tells its connections
// and takes download events.
class Downloads : public ServersTest {
protected:
    Downloads() {
        CLxRegistry::SetRegistryServers("D:\\Data\n", "Arena", "Stadium");
        CLxRegistry::SetRegistryServers("", "Annex", "Stadium");
        m_remote.Answer(remoteclient::lxrsPing, [] {});
        // Without a connection the call still succeeds, with an empty list; only m_isConnected
        // puts Stadium into it.
        m_remote.Answer(remoteclient::lxrsListConnectedPhoneEntries,
                        [this](OutBytes& entries) { return !m_isConnected || entries.AddLine("Stadium"); });
        m_remote.Answer(remoteclient::lxrsAddDownLoadEvent, [this](std::string_view list, int32_t time, int32_t date) {
            // The flag is set after the plain members. It is atomic, so a test that has seen it
            // true can read them without a lock.
            m_list = list, m_time = time, m_date = date;
            m_isScheduled = true;
        });
        EXPECT_EQ(m_remote.Start(), 0u);
    }

    std::atomic<bool> m_isConnected = false;
    std::atomic<bool> m_isScheduled = false;  // tells that what follows is there
    std::string m_list;
    int32_t m_time = 0, m_date = 0;
    // Declared last, so it is destroyed before the members its handlers use.
    CallServer m_remote{remoteclient::kRemoteService};
};

// Goes through a whole session: choose a service, add both kinds of command, fail to delete the
// service, save on the way to scheduling, and close. The three answers belong to the missing path,
// the refused deletion and the question whether to save.
TEST_F(Downloads, AreListedSavedAndScheduled) {
    Answers answers({PromptAnswer::Ok, PromptAnswer::Ok, PromptAnswer::Yes});
    CLxCmnDlgDownLoad dialog;
    InNextDialog([&](QDialog& open) {
        EXPECT_FALSE(Control<QWidget>(open, 1009)->isEnabled()) << "there is nothing to save";
        InNextDialog([](QDialog& service) {
            Control<QComboBox>(service, 1021)->setCurrentText(ToQt("Stadium"));
            Control<QComboBox>(service, 1028)->setCurrentText(ToQt("Arena"));
            SavePicture(service, "choose_service");
            Click(service, 1);
        });
        Click(open, 1006);
        InNextDialog([](QDialog& command) {
            // The dialog stays open after this refusal, so the same handler can fill in the path
            // and accept again.
            Click(command, 1);  // refused: there is no path
            Type(command, 1024, "C:\\Orvid\\16x80.Mono1.I.Sign");
            Control<QComboBox>(command, 1028)->setCurrentText(ToQt("NEWER"));
            SavePicture(command, "download_parameters");
            Click(command, 1);
        });
        Click(open, 1006);
        InNextDialog([](QDialog& command) {
            Control<QComboBox>(command, 1265)->setCurrentIndex(1);
            Type(command, 1024, "C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib\\Week.SDX");
            Type(command, 1266, "Main");
            Click(command, 1);
        });
        Click(open, 1006);
        auto* rows = Control<ListView>(open, 1005);
        // The service, the command that sends and the one that starts a schedule.
        ASSERT_EQ(rows->RowCount(), 3);
        EXPECT_EQ(rows->GetCellText(2, 4), "CHECK");
        SavePicture(open, "download");
        rows->SelectRow(0);
        Click(open, 1029);

        // Scheduling an unsaved list opens two dialogs in turn, first the one for the file and
        // then the one for the time. Both handlers must be waiting before the single click on
        // 1020.
        InNextDialog([](QDialog& files) {
            Control<QTreeWidget>(files, 1001)->setCurrentItem(Control<QTreeWidget>(files, 1001)->topLevelItem(0));
            Type(files, 1008, "Evening");
            Click(files, 1);
        });
        InNextDialog([](QDialog& when) {
            EXPECT_EQ(FromQt(when.windowTitle()), "Schedule Downlaod");
            Type(when, 1024, "14");
            Type(when, 1025, "5");
            SavePicture(when, "schedule_download");
            Click(when, 1);
        });
        Click(open, 1020);
        // The event arrives through the remote service's handler and not with the click, so the
        // test waits for the flag before it reads what was recorded.
        EXPECT_TRUE(QTest::qWaitFor([&] { return m_isScheduled.load(); }));
        // The list equals the saved one by now, so this closes without a fourth question.
        Click(open, 1);
    });
    EXPECT_EQ(dialog.exec(), QDialog::Accepted);
    EXPECT_THAT(answers.Texts(), ElementsAre("Enter the path of a file or a folder.",
                                             "Error, Can not delete the SERVICE item", "Save current DownLoad file?"));
    // Only Evening was typed; the folder and the ending came from the file dialog.
    EXPECT_EQ(m_list, "C:\\Orvid\\Evening.DLX");
    // 14:05 is 14 * 64 + 5 = 901. The date was left alone in the dialog, so it is today's.
    EXPECT_EQ(m_time, 14 * 64 + 5);
    const std::tm now = LocalTimeNow();
    EXPECT_EQ(m_date, ((now.tm_year + 1900) * 16 + now.tm_mon + 1) * 32 + now.tm_mday);
    std::string text;
    EXPECT_EQ(ReadWhole(m_list, text), 0u);
    // One line for each row of the table, with tabs between the fields. The command that was added
    // second begins with the same server as the first, which nobody typed.
    EXPECT_EQ(text,
              "SERVICE\tArena\tStadium\n"
              "SEND\tC:\\Orvid\\16x80.Mono1.I.Sign\tD:\\Data\tNEWER\n"
              "START SCHEDULE\tMain\tC:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib\\Week.SDX\tD:\\Data\tCHECK\n");
}

// Tries three ways out of a dialog with an unsaved list. Escape and closing the window are
// answered with Cancel and must leave it open; the Cancel button is answered with No and closes
// it.
TEST_F(Downloads, AreNotLostWithTheirWindow) {
    CLxCmnDlgDownLoad dialog;
    dialog.show();
    // Accepting the service as offered is enough to make a list that differs from the saved state,
    // which is none.
    InNextDialog([](QDialog& service) { Click(service, 1); });
    Click(dialog, 1006);
    Answers answers({PromptAnswer::Cancel, PromptAnswer::Cancel, PromptAnswer::No});
    QTest::keyClick(&dialog, Qt::Key_Escape);
    EXPECT_FALSE(dialog.close());
    EXPECT_TRUE(dialog.isVisible());
    Click(dialog, 2);
    EXPECT_FALSE(dialog.isVisible());
    EXPECT_EQ(answers.Texts(), std::vector<std::string>(3, "Save current DownLoad file?"));
}

// The first save makes Evening.DLX the dialog's own file. Then the file is written behind its
// back, and a second save to the same path must ask before it replaces that.
TEST_F(Downloads, DoNotReplaceWhatSomebodyElseHasSaved) {
    CLxCmnDlgDownLoad dialog;
    dialog.show();
    InNextDialog([](QDialog& service) { Click(service, 1); });
    Click(dialog, 1006);
    const auto save = [&] {
        InNextDialog([](QDialog& files) {
            Control<QTreeWidget>(files, 1001)->setCurrentItem(Control<QTreeWidget>(files, 1001)->topLevelItem(0));
            Type(files, 1008, "Evening");
            Click(files, 1);
        });
        Click(dialog, 1009);
    };
    save();
    std::string text;
    EXPECT_EQ(WriteWhole("C:\\Orvid\\Evening.DLX", "SERVICE\tOther\tStadium\n"), 0u);
    // Yes goes to the question that comes with choosing an existing file, No to the one about
    // somebody else's changes. The file must then still hold the other list.
    Answers answers({PromptAnswer::Yes, PromptAnswer::No});
    save();
    EXPECT_THAT(answers.Texts(), ElementsAre(testing::HasSubstr("Evening"), testing::HasSubstr("somebody else")));
    EXPECT_EQ(ReadWhole("C:\\Orvid\\Evening.DLX", text), 0u);
    EXPECT_EQ(text, "SERVICE\tOther\tStadium\n");
}

// Two servers are called Arena, so the row is found by name and site together. Without a
// connection 1002 is enabled and 1003 is not; after the notification 1003 must follow without a
// new selection.
TEST_F(Downloads, RemoteServicesFollowTheirConnections) {
    CLxRegistry::SetRegistryServers("", "Arena", "Harbour");  // of the same name
    CLxCmnDlgConnect dialog;
    InNextDialog([&](QDialog& open) {
        auto* rows = Control<ListView>(open, 1001);
        ASSERT_EQ(rows->RowCount(), 3);
        const auto isArenaOfStadium = [&](int row) {
            return rows->GetCellText(row, 0) == "Arena" && rows->GetCellText(row, 1) == "Stadium";
        };
        rows->SelectRows(isArenaOfStadium);
        EXPECT_TRUE(Control<QWidget>(open, 1002)->isEnabled());
        EXPECT_FALSE(Control<QWidget>(open, 1003)->isEnabled());
        // Set before the event, so that the query which the event brings about already finds the
        // connection.
        m_isConnected = true;
        NamedEvent(remoteclient::kRemoteNotificationEvent).Set();
        EXPECT_TRUE(QTest::qWaitFor([&] { return rows->GetCellText(2, 2) == "Connected"; }));
        SavePicture(open, "remote_services");
        EXPECT_TRUE(Control<QWidget>(open, 1003)->isEnabled());
    });
    dialog.exec();
}

}  // namespace
