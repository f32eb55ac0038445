/*
 * Opens the file dialog at a given path, waits until its tree is filled, and checks the path it
 * shows. Choose hands over the person's part before DoFileSelection runs the dialog.
 */
#include "libs/commondlg/file_selection_dialog.h"

#include <QComboBox>
#include <QLineEdit>
#include <QTest>

#include <gmock/gmock.h>

#include "libs/commondlg/servers_testing.h"
#include "platform/window/testing/window_testing.h"

namespace {

using namespace platform;

class FileSelection : public ServersTest {
protected:
    // Runs the dialog; `act` is what a person does in it.
    std::string Choose(CLxCmnDlgFileSel& dialog, std::function<void(CLxCmnDlgFileSel&)> act) {
        // A reference to act is enough, as the dialog runs before Choose returns.
        InNextDialog([&](QDialog& open) { act(dynamic_cast<CLxCmnDlgFileSel&>(open)); });
        return dialog.DoFileSelection();
    }
};

std::string PathOf(const QDialog& dialog) {
    return FromQt(Control<QLineEdit>(dialog, 1011)->text());
}

TEST_F(FileSelection, Looks) {
    AddSign("North", 16, 80);
    CLxCmnDlgFileSel dialog;
    dialog.SetPath("C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib\\Intro.SQX");
    Choose(dialog, [](CLxCmnDlgFileSel& open) {
        EXPECT_TRUE(QTest::qWaitFor([&] { return Control<QTreeWidget>(open, 1062)->topLevelItemCount() == 3; }));
        // The start named a file, but the field shows just its folder, with the backslash at the
        // end.
        EXPECT_EQ(PathOf(open), "C:\\Orvid\\16x80.Mono1.I.Sign\\Default.Lib\\");
        SavePicture(open, "files");
    });
}

}  // namespace
