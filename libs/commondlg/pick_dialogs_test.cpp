/*
 * Opens the dialogs for picking a script, a file, a text and a font one after another and saves
 * pictures of them. What the dialogs return is not checked; the expectations only make sure that
 * the lists are filled before their picture is taken.
 */
#include <QComboBox>
#include <QListWidget>
#include <QTest>

#include <gmock/gmock.h>

#include "common/record_text.h"
#include "libs/commondlg/enter_text_dialog.h"
#include "libs/commondlg/font_dialog.h"
#include "libs/commondlg/pick_file_dialog.h"
#include "libs/commondlg/select_script_dialog.h"
#include "libs/commondlg/servers_testing.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;

class PickDialogs : public ServersTest {
protected:
    // Reads the list afresh at each call, so that it can serve as the condition of a wait.
    static std::vector<std::string> RowsOf(QDialog& dialog, int number) {
        std::vector<std::string> rows;
        auto* list = Control<QListWidget>(dialog, number);
        for (int i = 0; i < list->count(); ++i) rows.push_back(FromQt(list->item(i)->text()));
        return rows;
    }
};

TEST_F(PickDialogs, Look) {
    CLxCmnDlgScriptSel script;
    // Given before exec(), which blocks until the dialog closes; the steps run while it is open.
    InNextDialog([](QDialog& dialog) {
        // The rows may come after the dialog is shown. The wait lets events run until there is
        // one, and fails the test if none comes in time.
        EXPECT_TRUE(QTest::qWaitFor([&] { return RowsOf(dialog, 1047).size() == 1; }));
        SavePicture(dialog, "select_script");
    });
    script.exec();
    CLxCmnDlgSelectFile file("C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib\\*.*");
    file.m_strFile = "Intro.SQX";
    InNextDialog([](QDialog& dialog) {
        EXPECT_TRUE(QTest::qWaitFor([&] { return RowsOf(dialog, 1062).size() == 4; }));
        SavePicture(dialog, "select_file");
    });
    file.exec();
    CLxCmnDlgGetString text;
    text.m_strText = "Home games";
    InNextDialog([](QDialog& dialog) { SavePicture(dialog, "enter_text"); });
    text.DoGetString("File Description");
    FontRecord record;
    CLxCmnDlgFontSel font(record);
    InNextDialog([](QDialog& dialog) {
        SavePicture(dialog, "font");
        // On a list that cannot be edited, setCurrentText does nothing if no entry has that text,
        // so these names must match entries of the dialog.
        Control<QComboBox>(dialog, 1136)->setCurrentText(ToQt("Terminal"));
        Control<QComboBox>(dialog, 1139)->setCurrentText(ToQt("Yellow"));
        SavePicture(dialog, "font_terminal");
    });
    font.exec();
}

}  // namespace
