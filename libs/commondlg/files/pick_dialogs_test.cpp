/*
 * Tests the small dialogs that choose a script, a file of a folder or a text. Each test registers
 * a handler with InNextDialog, opens the dialog and then checks the fields it leaves behind. The
 * lists are filled in the background, so SeesRows waits for the expected rows before a handler
 * goes on.
 */
#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>
#include <QTest>

#include <gmock/gmock.h>

#include "libs/commondlg/enter_text_dialog.h"
#include "libs/commondlg/files/pick_file_dialog.h"
#include "libs/commondlg/files/select_script_dialog.h"
#include "libs/commondlg/files/servers_testing.h"
#include "platform/window/program.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;

class PickDialogs : public ServersTest {
protected:
    using Rows = std::vector<std::string>;

    // The rows are kept outside the lambda so that a failure prints what the list held last.
    static void SeesRows(const QListWidget& list, const Rows& expected) {
        Rows rows;
        auto isThere = [&] {
            rows.clear();
            for (int i = 0; i < list.count(); ++i) rows.push_back(FromQt(list.item(i)->text()));
            return rows == expected;
        };
        EXPECT_TRUE(QTest::qWaitFor(isThere)) << testing::PrintToString(rows);
    }
};

TEST_F(PickDialogs, ChooseAScript) {
    Answers answers;
    // A script that is not there yet, one that is, and one with a "#", which a name may contain.
    for (const char* name : {"Evening", "Morning", "New #1"}) {
        CLxCmnDlgScriptSel dialog;
        InNextDialog([&](QDialog& open) {
            auto* scripts = Control<QListWidget>(open, 1047);
            SeesRows(*scripts, {"Morning"});
            scripts->setCurrentRow(0);
            EXPECT_EQ(FromQt(Control<QLineEdit>(open, 1049)->text()), "Morning");
            SavePicture(open, "select_script");
            // A path is no name: the first click on OK is refused and leaves the dialog open, so a
            // second name can be typed.
            Type(open, 1049, "..\\Morning");
            Click(open, 1);
            Type(open, 1049, name);
            Click(open, 1);
        });
        EXPECT_EQ(dialog.exec(), QDialog::Accepted);
        EXPECT_EQ(dialog.m_strScript, std::string("C:\\Orvid\\") + name + ".SCX");
    }
    EXPECT_THAT(answers.Texts(), testing::Each(testing::HasSubstr("cannot contain")));
    // One refusal for each of the three names.
    EXPECT_EQ(answers.Texts().size(), 3u);
}

// The folder read has to follow the server that is selected, and the root of C: where no server is
// registered.
TEST_F(PickDialogs, ChooseAScriptOfAnotherServerOrOfNone) {
    Write("..\\North\\Night.SCX", 1);
    Write("..\\Root.SCX", 1);
    CLxCmnDlgScriptSel north;
    InNextDialog([](QDialog& open) {
        Control<QComboBox>(open, 1048)->setCurrentIndex(1);
        SeesRows(*Control<QListWidget>(open, 1047), {"Night"});
        // Changing the server fills the list but selects nothing, so OK waits for a name.
        EXPECT_FALSE(Control<QWidget>(open, 1)->isEnabled()) << "none is chosen yet";
        Control<QListWidget>(open, 1047)->setCurrentRow(0);
        Click(open, 1);
    });
    EXPECT_EQ(north.exec(), QDialog::Accepted);
    EXPECT_EQ(north.m_strServer, "C:\\North");

    // Emptied only after the first dialog is done, since the dialog reads the servers when it is
    // constructed.
    CLxRegistry::SetRegistryServers("");
    CLxCmnDlgScriptSel none;
    InNextDialog([](QDialog& open) {
        SeesRows(*Control<QListWidget>(open, 1047), {"Root"});
        Type(open, 1049, "Opening");
        Click(open, 1);
    });
    EXPECT_EQ(none.exec(), QDialog::Accepted);
    EXPECT_EQ(none.m_strScript, "C:\\Opening.SCX");
}

TEST_F(PickDialogs, ChooseAFileOfAFolder) {
    // The first case starts with another spelling and gets back the one in the list. In the second
    // the file is not there, so nothing is selected and the old name is cleared. In the third the
    // folder has no such files.
    const struct {
        std::string pattern;
        Rows rows;
        std::string before, after;
    } cases[] = {
        {"*.SQX", {"Exit 52 closed.SQX", "Intro.SQX", "Welcome.SQX"}, "intro.sqx", "Intro.SQX"},
        {"*.*", {"Exit 52 closed.SQX", "Intro.SQX", "Week.SDX", "Welcome.SQX"}, "Gone.SQX", ""},
        {"*.itf", {}, "", ""},
    };
    for (const auto& c : cases) {
        CLxCmnDlgSelectFile dialog("C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib\\" + c.pattern);
        dialog.m_strFile = c.before;
        InNextDialog([&](QDialog& open) {
            SeesRows(*Control<QListWidget>(open, 1062), c.rows);
            SavePicture(open, "pick_file");
            Click(open, 1);
        });
        EXPECT_EQ(dialog.exec(), QDialog::Accepted);
        EXPECT_EQ(dialog.m_strFile, c.after) << c.pattern;
    }
    // The dialog keeps its position under a name of its own, so this entry must stay empty.
    EXPECT_EQ(Profile().GetText("Dialogs\\Select File", "WindowPos"), "")
        << "the dialog with folders has its place there";
}

TEST_F(PickDialogs, AskForAText) {
    // 1 is OK and 2 is Cancel, which has to give an empty text and not the old one.
    for (int button : {1, 2}) {
        CLxCmnDlgGetString dialog;
        dialog.m_strText = "Home games";
        dialog.m_nMaxChars = 12;
        InNextDialog([=](QDialog& open) {
            EXPECT_EQ(FromQt(open.windowTitle()), "Enter File Description");
            EXPECT_EQ(FromQt(Control<QLineEdit>(open, 1053)->selectedText()), "Home games");
            SavePicture(open, "enter_text");
            // Longer than the 12 characters allowed: what remains is "Away games o", both blanks
            // counted.
            Type(open, 1053, "Away games of the season");
            Click(open, button);
        });
        EXPECT_EQ(dialog.DoGetString("File Description"), button == 1 ? "Away games o" : "");
    }
}

}  // namespace
