/*
 * Tests both ways of choosing a page with one small dialog of two pages. Visibility of the line
 * edits tells which page shows, so each dialog is shown before it is asked.
 */
#include "libs/commondlg/tabbed_dialog.h"

#include <QLineEdit>
#include <QRadioButton>

#include <gtest/gtest.h>

#include "platform/testing/test_root.h"
#include "platform/window/testing/window_testing.h"

using namespace platform;

namespace {

// The same contents serve both ways. PageArea is laid out before there are pages, which shows that
// pages may be added later.
class SourceDialog : public CLxCmnDlgTabbed {
public:
    explicit SourceDialog(Choice choice) : CLxCmnDlgTabbed(190, "Source", nullptr, choice) {
        SetContents(Column(
            {Row({Make<QRadioButton>(1001, "&File"), Make<QRadioButton>(1002, "&Network"), Stretch()}), PageArea()}));
        AddPage("File", Form({{"&Path:", Make<QLineEdit>(1003)}}));
        AddPage("Network", Form({{"&Machine:", Make<QLineEdit>(1004)}, {"P&ort:", Make<QLineEdit>(1005)}}));
    }
};

TEST(TabbedDialog, RadioButtonsChooseThePage) {
    TestRoot root;
    SourceDialog dialog(CLxCmnDlgTabbed::Choice::RadioButtons);
    EXPECT_TRUE(dialog.SetPageRadio(0, 1001));
    EXPECT_TRUE(dialog.SetPageRadio(1, 1002));
    // There are only pages 0 and 1. The refusal must not tie button 1002 to anything else, which
    // the click on it further down confirms.
    EXPECT_FALSE(dialog.SetPageRadio(2, 1002));
    dialog.show();
    // No button is chosen yet, so neither page may show.
    EXPECT_FALSE(dialog.Control<QLineEdit>(1003)->isVisible());
    EXPECT_FALSE(dialog.Control<QLineEdit>(1004)->isVisible());
    Click(dialog, 1001);
    // A second click on a chosen button toggles nothing, and its page has to stay.
    Click(dialog, 1001);
    EXPECT_TRUE(dialog.Control<QLineEdit>(1003)->isVisible());
    Click(dialog, 1002);
    EXPECT_TRUE(dialog.Control<QLineEdit>(1004)->isVisible());
    EXPECT_FALSE(dialog.Control<QLineEdit>(1003)->isVisible());
    SavePicture(dialog, "tabbed");
}

TEST(TabbedDialog, TabsChooseThePage) {
    TestRoot root;
    SourceDialog dialog(CLxCmnDlgTabbed::Choice::Tabs);
    dialog.show();
    // Without a click the first tab is the current one; there is no empty page in front as with
    // radio buttons.
    EXPECT_TRUE(dialog.Control<QLineEdit>(1003)->isVisible());
}

}  // namespace
