/*
 * Tests key numbers in three steps: events made by hand against stored numbers and names, a KeyBox
 * in a dialog that writes the chosen key to a variable, and a KeyFilter that sees keys before the
 * control with the focus. The last two send keys through QTest and look at what the controls, the
 * variable and the click counter hold afterwards.
 */
#include "platform/window/keys.h"

#include <QApplication>
#include <QPushButton>
#include <QTest>

#include <gmock/gmock.h>

#include "platform/testing/test_root.h"
#include "platform/window/dialog.h"
#include "platform/window/key_box.h"
#include "platform/window/key_filter.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

using testing::ElementsAre;

TEST(Keys, HaveTheNumbersAndNamesOfStoredSettings) {
    struct Case {
        int key;
        Qt::KeyboardModifiers held;
        uint32_t place;  // of the key on the keyboard, as the system counts them
        KeyCode code;
        const char* name;
    };
    const Qt::KeyboardModifiers none, shift = Qt::ShiftModifier, ctrl = Qt::ControlModifier, pad = Qt::KeypadModifier;
    // 0x30074 is Shift and Ctrl with 116 for F5; 0xC002E is Alt and the bit for keys beside the
    // number pad with 46 for Delete.
    const Case cases[] = {
        {Qt::Key_A, none, 38, 65, "A"},
        {Qt::Key_F5, ctrl | shift, 71, 0x30074, "Ctrl+Shift+F5"},
        {Qt::Key_Up, none, 111, 0x80026, "Up"},
        {Qt::Key_Up, pad, 80, 38, "Num 8"},
        {Qt::Key_8, pad, 80, 104, "Num 8"},
        {Qt::Key_QuoteDbl, shift, 11, 0x10032, "Shift+2"},  // on a German keyboard
        {Qt::Key_At, shift, 11, 0x10032, "Shift+2"},        // on an American one
        {Qt::Key_Delete, Qt::AltModifier, 119, 0xC002E, "Alt+Delete"},
        {Qt::Key_Backtab, shift, 23, 0x10009, "Shift+Tab"},
        {Qt::Key_Shift, shift, 50, 0, ""},
    };
    for (const Case& each : cases) {
        const QKeyEvent event(QEvent::KeyPress, each.key, each.held, each.place, 0, 0);
        EXPECT_EQ(KeyCodeOf(event), each.code) << each.name;
        // Names the expected number, not the one just computed, so a wrong number doesn't fail
        // this check as well.
        EXPECT_EQ(KeyName(each.code), each.name);
    }
}

TEST(Keys, AreChosenInABox) {
    TestRoot root;
    Dialog dialog(1, "Keyboard");
    dialog.SetContents(Column({Make<KeyBox>(1001), Make<QPushButton>(1002, "&Set")}));
    // Ctrl with 113, the number of F2.
    KeyCode key = 0x20071;
    dialog.Bind(1001, key);
    // Handed over before exec, which doesn't return until the dialog has closed.
    InNextDialog([&](QDialog& open) {
        auto* box = Control<KeyBox>(open, 1001);
        EXPECT_EQ(FromQt(box->text()), "Ctrl+F2");
        SavePicture(open, "key_box");
        QTest::keyClick(box, Qt::Key_S, Qt::AltModifier);
        EXPECT_EQ(FromQt(box->text()), "Alt+S") << "the key of a button";
        // Backspace empties the box and isn't chosen as a key itself.
        QTest::keyClick(box, Qt::Key_Backspace);
        EXPECT_EQ(box->Key(), 0u);
        QTest::keyClick(box, Qt::Key_Delete, Qt::ControlModifier);
        // Return isn't chosen either: it accepts the dialog, and the key before it, Ctrl+Delete,
        // is what arrives in the variable.
        QTest::keyClick(box, Qt::Key_Return);
    });
    EXPECT_EQ(dialog.exec(), QDialog::Accepted);
    EXPECT_EQ(key, 0xA002Eu);
}

TEST(Keys, AreSeenBeforeTheFocusedControl) {
    TestRoot root;
    Dialog dialog(1, "Calibration");
    dialog.SetContents(Column({Make<QLineEdit>(1001), Make<QPushButton>(1002, "&Set")}));
    int clicks = 0;
    dialog.OnClick(1002, [&] { ++clicks; });
    std::vector<std::string> taken;
    // True takes the key away from the dialog; false lets it through, here for B without modifiers
    // and for keys without a number.
    KeyFilter filter(dialog, [&](const QKeyEvent& key) {
        const KeyCode code = KeyCodeOf(key);
        if (!code || code == 'B') return false;
        taken.push_back(KeyName(code));
        return true;
    });
    dialog.show();
    dialog.activateWindow();
    // Lets the dialog be shown and activated before keys are sent to it.
    QApplication::processEvents();
    auto* edit = dialog.Control<QLineEdit>(1001);
    QTest::keyClicks(edit, ToQt("abc"));
    QTest::keyClick(edit, Qt::Key_S, Qt::AltModifier);
    QTest::keyClick(edit, Qt::Key_Return);
    // Had Alt+S gone through, it would have clicked "&Set"; the counter below shows that it
    // didn't.
    EXPECT_THAT(taken, ElementsAre("A", "C", "Alt+S", "Enter"));
    EXPECT_EQ(FromQt(edit->text()), "b");
    EXPECT_EQ(clicks, 0);
    EXPECT_TRUE(dialog.isVisible());

    // The filtered dialog is its parent, so this tells a window's own controls from those of a
    // window that merely belongs to it.
    Dialog other(2, "Other", &dialog);
    other.SetContents(Column({Make<QLineEdit>(1001)}));
    other.show();
    QTest::keyClicks(other.Control<QLineEdit>(1001), ToQt("a"));
    EXPECT_EQ(FromQt(other.Control<QLineEdit>(1001)->text()), "a") << "windows of its own keep their keys";
}

}  // namespace
}  // namespace platform
