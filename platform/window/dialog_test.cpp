/*
 * Tests dialogs as a person uses them: typing, clicking, cancelling, reopening and moving through
 * the fields by Tab. Several tests share one sample dialog with a text, a number, a tick and a
 * choice, bound to a copy of its data, so that they can compare what is shown with what is saved.
 */
#include "platform/window/dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>
#include <QTest>
#include <QToolTip>

#include <gmock/gmock.h>

#include "platform/testing/test_root.h"
#include "platform/window/focus_below.h"
#include "platform/window/placement.h"
#include "platform/window/program.h"
#include "platform/window/spin_box.h"
#include "platform/window/testing/window_testing.h"
#include "platform/window/window_timer.h"

namespace platform {
namespace {

using testing::ElementsAre;

struct Caption {
    std::string text = "Exit 52";
    int columns = 80;
    bool blinks = true;
    int colour = 1;
};

// The bindings refer to m_caption, a copy owned by the dialog, so the caller's Caption never
// changes and Result tells what was saved.
class CaptionDialog : public Dialog {
public:
    explicit CaptionDialog(const Caption& caption) : Dialog(181, "Caption"), m_caption(caption) {
        SetContents(
            Column({
                Form({{"&Text:", Make<QLineEdit>(1001)}, {"&Columns:", Make<SpinBox>(1002)}}),
                Make<QCheckBox>(1003, "&Blinking"),
                Group("Colour", Row({Make<QRadioButton>(1004, "&Red"), Make<QRadioButton>(1005, "&Green"), Stretch()})),
            }),
            {kOk, kCancel, kHelp});
        Bind(1001, m_caption.text, 10);
        Bind(1002, m_caption.columns, 1, 160);
        Bind(1003, m_caption.blinks);
        // The value is the place in this list: 0 for Red, 1 for Green, which the default colour
        // chooses.
        BindChoice({1004, 1005}, m_caption.colour);
        RememberPlace();
    }
    const Caption& Result() const { return m_caption; }

private:
    Caption m_caption;
};

TEST(Dialog, ShowsAndSavesItsData) {
    TestRoot root;
    CaptionDialog dialog({});
    // Must be set up before exec, which returns only when the dialog has closed.
    InNextDialog([](QDialog& open) {
        SavePicture(open, "dialog");
        EXPECT_EQ(Control<SpinBox>(open, 1002)->value(), 80);
        EXPECT_TRUE(Control<QRadioButton>(open, 1005)->isChecked());
        Type(open, 1001, "Caf\xE9");
        Type(open, 1002, "160");
        Click(open, 1003);
        Click(open, 1004);
        Click(open, 1);
    });
    EXPECT_EQ(dialog.exec(), QDialog::Accepted);
    EXPECT_EQ(dialog.Result().text, "Caf\xE9");
    EXPECT_EQ(dialog.Result().columns, 160);
    EXPECT_FALSE(dialog.Result().blinks);
    EXPECT_EQ(dialog.Result().colour, 0);
}

// However the choices are made, one after the other.
TEST(Dialog, ChoicesEnableWhatGoesWithThem) {
    Dialog dialog(182, "Log");
    dialog.SetContents(Column({Make<QCheckBox>(1001, "All"), Make<QCheckBox>(1002, "File"),
                               Make<QCheckBox>(1003, "Own name"), Make<QLineEdit>(1004)}));
    dialog.EnableWith(1003, {1004});
    dialog.EnableWith(1002, {1003});
    dialog.EnableWithout(1001, {1002});
    // After 1002 and 1003 are ticked, ticking 1001 disables 1002, and that disables 1003 and then
    // 1004, though both ticks stay. The next click on 1003 is skipped, and unticking 1001 enables
    // the whole chain again.
    for (const int clicked : {1002, 1003, 1001, 1003, 1001, 1002, 1001, 1002, 1003, 1001, 1003, 1002}) {
        if (dialog.Control<QWidget>(clicked)->isEnabled()) Click(dialog, clicked);
        const auto isOn = [&](int box) { return dialog.Control<QCheckBox>(box)->isChecked(); };
        const auto isEnabled = [&](int number) { return dialog.Control<QWidget>(number)->isEnabled(); };
        EXPECT_EQ(isEnabled(1002), !isOn(1001));
        EXPECT_EQ(isEnabled(1003), !isOn(1001) && isOn(1002));
        EXPECT_EQ(isEnabled(1004), !isOn(1001) && isOn(1002) && isOn(1003));
    }
}

TEST(Dialog, ForgetsWhatWasCancelled) {
    TestRoot root;
    CaptionDialog dialog({});
    // The second round would find "Exit 53" if showing didn't load the value anew, or if Cancel
    // saved.
    for (int i = 0; i < 2; ++i) {
        dialog.show();
        EXPECT_EQ(FromQt(dialog.Control<QLineEdit>(1001)->text()), "Exit 52");
        Type(dialog, 1001, "Exit 53");
        Click(dialog, 2);
    }
}

TEST(Dialog, StaysOpenAndChangesNothingWhenSomethingDoesNotDo) {
    TestRoot root;
    Answers answers;
    CaptionDialog dialog({});
    dialog.show();
    Type(dialog, 1001, "Exit 53");
    // One above the bound. The text typed before it is fine, yet must not be saved, as saving is
    // all or none.
    Type(dialog, 1002, "161");
    Click(dialog, 1);
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_THAT(answers.Texts(), ElementsAre("Enter a whole number from 1 to 160."));
    EXPECT_EQ(dialog.Result().text, "Exit 52");
    EXPECT_EQ(dialog.focusWidget(), dialog.Control<SpinBox>(1002));

    dialog.Control<QLineEdit>(1001)->setText(QStringLiteral("\u0141\u00f3d\u017a?"));
    Type(dialog, 1002, "160");
    Click(dialog, 1);
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_EQ(answers.Texts().back(), "The selected letters cannot be stored.");
    // Refuse selects in the field as it gives it the focus, so a selection of just the first
    // letter shows that the unknown letters were selected again after it.
    EXPECT_EQ(dialog.Control<QLineEdit>(1001)->selectedText(), QStringLiteral("\u0141"));
}

TEST(Dialog, OpensWithItsFirstFieldSelected) {
    TestRoot root;
    CaptionDialog caption({});
    Dialog columns(182, "Columns");
    int value = 8;
    columns.SetContents(Form({{"&Columns:", Make<SpinBox>(1001)}}));
    columns.Bind(1001, value, 1, 99);
    // If the old number were not selected, the 9 would join it to 89 or 98 or, in the second
    // round, 99, all within the range and so accepted; the comparison with 9 would then fail.
    for (int i = 0; i < 2; ++i) {
        InNextDialog([](QDialog& open) {
            QTest::keyClicks(QApplication::focusWidget(), ToQt("9"));
            Click(open, 1);
        });
        columns.exec();
        EXPECT_EQ(value, 9);
    }
    InNextDialog([](QDialog& open) {
        QTest::keyClicks(QApplication::focusWidget(), ToQt("A"));
        Click(open, 1);
    });
    caption.exec();
    EXPECT_EQ(caption.Result().text, "A");
}

TEST(Dialog, GoesOnWhenTheFocusIsBack) {
    TestRoot root;
    Dialog below(184, "Below");
    below.setModal(true);
    below.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&below));
    QWidget elsewhere;  // the focus is still on its way
    elsewhere.show();
    elsewhere.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&elsewhere));
    WindowTimer manager([&] { below.activateWindow(); });
    {
        const FocusBelow focus;
        // The timer needs running events to fire. The test expects them from the destructor of
        // focus at the end of this block, which has to wait until the window below is active
        // again.
        manager.StartOnce(20);
    }
    EXPECT_TRUE(below.isActiveWindow());
}

TEST(Dialog, HasRoomForItsTitle) {
    // The title is far wider than the single field, so the width has to come from the strut that
    // SetContents adds.
    Dialog dialog(183, "Enter the Times of All Days on Which the Sign Is Dark");
    dialog.SetContents(Form({{"&Day:", Make<SpinBox>(1001)}}));
    dialog.adjustSize();
    EXPECT_GT(dialog.width(), dialog.fontMetrics().horizontalAdvance(dialog.windowTitle()));
}

TEST(Dialog, ShowsNamesAsTheyAre) {
    QLabel label(QStringLiteral("<b>Tom</b> & Jerry"));
    // As rich text the tags would not be drawn, and the label would be narrower than its raw text.
    EXPECT_GE(label.sizeHint().width(), label.fontMetrics().horizontalAdvance(label.text()));
    QToolTip::showText({}, label.text());
    for (QWidget* window : QApplication::topLevelWidgets()) {
        // Qt's class for tool tips is private, so its windows are found by name.
        if (!window->inherits("QTipLabel")) continue;
        EXPECT_EQ(static_cast<QLabel*>(window)->textFormat(), Qt::PlainText);
    }
    QToolTip::hideText();
}

TEST(Dialog, ReopensWhereItWasLeft) {
    TestRoot root;
    CaptionDialog first({});
    first.show();
    first.move(120, 90);
    first.reject();
    // reject hides the dialog, which stores the place. What follows the position depends on the
    // dialog's size and is left out.
    EXPECT_THAT(Profile().GetText("Dialogs\\Caption", "WindowPos"), testing::StartsWith("0,1,-1,-1,-1,-1,120,90,"));

    CaptionDialog second({});
    second.show();
    EXPECT_EQ(second.pos(), QPoint(120, 90));

    Profile().SetText("Dialogs\\Caption", "WindowPos", "0,1,-1,-1,-1,-1,20,30,40");
    CaptionDialog third({});
    third.show();
    EXPECT_NE(third.pos(), QPoint(20, 30)) << "nine numbers are no place";

    Profile().SetText("Dialogs\\Caption", "WindowPos", "0,1,-1,-1,-1,-1,9000,-50,9100,40");
    CaptionDialog fourth({});
    fourth.show();
    EXPECT_TRUE(fourth.screen()->geometry().contains(fourth.geometry().center())) << "the screen it was on is gone";

    QWidget large;
    ApplyPlacement(large, "0,1,-1,-1,-1,-1,0,0,9000,7000", Restore::PlaceAndSize);
    EXPECT_EQ(large.width(), large.screen()->availableSize().width());
    EXPECT_LT(large.height(), large.screen()->availableSize().height()) << "its title needs room, too";
}

TEST(Dialog, TabLeadsThroughTheControlsInReadingOrder) {
    TestRoot root;
    CaptionDialog dialog({});
    dialog.show();
    dialog.activateWindow();
    QApplication::processEvents();
    std::vector<int> order;
    for (int i = 0; i < 8; ++i) {
        order.push_back(NumberOf(*dialog.focusWidget()));
        QTest::keyClick(dialog.focusWidget(), Qt::Key_Tab);
    }
    // Green is the chosen button and takes Tab; Red, which then takes the focus by click only, is
    // passed over, and so is the question mark, which takes none. After seven stops the eighth is
    // the first field again.
    EXPECT_THAT(order, ElementsAre(1001, 1002, 1003, 1005, 1, 2, 9, 1001));
}

}  // namespace
}  // namespace platform
