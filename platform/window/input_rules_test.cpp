/*
 * Checks the input rules from outside by sending events to real widgets and looking at values,
 * counts and visible windows afterwards. The rules have to be installed in the application
 * already, and the one filter keeps its memory of the last key, click and date field from test to
 * test. Where a rule measures time, the tests stamp the events themselves instead of waiting.
 * Events sent to a widget meet only the rules for controls, while those sent to a windowHandle()
 * pass the rules for windows first and are then handed on to a control.
 */
#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QDoubleSpinBox>
#include <QLineEdit>
#include <QListWidget>
#include <QMenu>
#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QShortcut>
#include <QSlider>
#include <QStyleHints>
#include <QTabBar>
#include <QTest>
#include <QTimer>
#include <QWheelEvent>
#include <QWindow>

#include <gtest/gtest.h>

#include "platform/testing/test_root.h"
#include "platform/window/dialog.h"
#include "platform/window/spin_box.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

// The line edit comes first in the column, so it has the focus when the dialog opens and the other
// three controls do not.
TEST(InputRules, TheWheelChangesOnlyWhatThePersonIsAt) {
    TestRoot root;
    Dialog dialog(1, "Rates");
    dialog.SetContents(
        Column({Make<QLineEdit>(1001), Make<SpinBox>(1002), Make<QComboBox>(1003), Make<QTabBar>(1004)}));
    auto& number = *dialog.Control<SpinBox>(1002);
    auto& list = *dialog.Control<QComboBox>(1003);
    list.addItems({ToQt("Anna"), ToQt("Ben")});
    auto& pages = *dialog.Control<QTabBar>(1004);
    for (const char* title : {"Game", "Evening"}) pages.addTab(ToQt(title));
    dialog.show();
    dialog.activateWindow();
    RunWindows(1);
    const auto turn = [](QWidget& over) {
        const QPoint at = over.rect().center();
        QWheelEvent event(at, over.mapToGlobal(at), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(&over, &event);
    };
    // Each is turned twice: if the first turn brought the focus along, the second would find it
    // there and change the value.
    for (int i = 0; i < 2; ++i) turn(number), turn(list), turn(pages);
    EXPECT_EQ(number.value(), 0);
    EXPECT_EQ(list.currentIndex(), 0);
    EXPECT_EQ(pages.currentIndex(), 0);
    EXPECT_TRUE(dialog.Control<QLineEdit>(1001)->hasFocus());
    list.setFocus();
    // With the focus the same turn counts: 120 downwards is one notch, from row 0 to row 1.
    turn(list);
    EXPECT_EQ(list.currentIndex(), 1);
}

TEST(InputRules, AltTypesNothing) {
    QLineEdit field(ToQt("Anna"));
    field.selectAll();
    // The whole text is selected, so a letter that got through would leave "e" in place of "Anna".
    // The same key without Alt then does just that, which shows that the selection was still
    // there.
    QTest::keyClick(&field, Qt::Key_E, Qt::AltModifier);
    EXPECT_EQ(FromQt(field.text()), "Anna");
    QTest::keyClick(&field, Qt::Key_E);
    EXPECT_EQ(FromQt(field.text()), "e");
}

TEST(InputRules, EnterEscapeAndCutThatAreHeldActOnce) {
    TestRoot root;
    Dialog dialog(1, "Rates");
    dialog.SetContents(Column({Make<QLineEdit>(1001), Make<QPlainTextEdit>(1002), Make<QListWidget>(1003)}));
    int opened = 0;
    // Both shortcuts count into the same number. A held key has to be stopped at ShortcutOverride
    // already, since a shortcut runs before any KeyPress is sent.
    QShortcut command(Qt::Key_Return, &dialog, [&] { ++opened; }), cut(QKeySequence::Cut, &dialog, [&] { ++opened; });
    dialog.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    const auto hold = [&](int control, int key, Qt::KeyboardModifiers with = {}) {
        // The last argument marks each of the three presses as a repeat; there is no first press
        // that could act.
        for (int i = 0; i < 3; ++i) QTest::simulateEvent(dialog.Control<QWidget>(control), true, key, with, {}, true);
    };
    hold(1003, Qt::Key_X, Qt::ControlModifier);
    for (const int key : {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Escape}) hold(1001, key);
    // Neither event is marked as a repeat. Release and press share the scan code 0 and the time
    // 10000, so HeldKeys sends the press again as a repeat, and the control that gets it refuses
    // Escape. Otherwise the dialog would close.
    for (const QEvent::Type type : {QEvent::KeyRelease, QEvent::KeyPress}) {  // X has it so
        QKeyEvent event(type, Qt::Key_Escape, {});
        event.setTimestamp(10000);
        QCoreApplication::sendEvent(dialog.windowHandle(), &event);
    }
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_EQ(opened, 0);
    // While it is enabled, this shortcut competes with the text for Return.
    command.setEnabled(false);
    hold(1002, Qt::Key_Return);
    // An empty text is one block, and three repeats of Enter add three. The rule lets them through
    // because the control has the hint for several lines.
    EXPECT_EQ(dialog.Control<QPlainTextEdit>(1002)->blockCount(), 4);
}

TEST(InputRules, AButtonThatIsHeldOpensOneDialog) {
    QPushButton next;
    next.setFocusPolicy(Qt::NoFocus);  // as in bars: it hears of no other window
    next.setAutoRepeat(true);
    next.setAutoRepeatDelay(1);
    next.setAutoRepeatInterval(1);
    int opened = 0;
    QObject::connect(&next, &QPushButton::clicked, &next, [&] {
        // Ends the test with a wrong count instead of dialogs that open one another without end,
        // should the button go on repeating.
        if (++opened > 3) return;
        QDialog message;
        QTimer::singleShot(50, &message, &QDialog::accept);
        message.exec();
    });
    next.show();
    QTest::mousePress(&next, Qt::LeftButton);
    // The dialog closes itself after 50 milliseconds. The button repeats every millisecond, so it
    // would click again soon if it still took itself for pressed.
    RunWindows(100);
    EXPECT_EQ(opened, 1);
}

TEST(InputRules, ASliderStopsOnceTheMouseHasLetGoOfItInADialog) {
    QSlider level(Qt::Horizontal);
    int opened = 0;
    QObject::connect(&level, &QSlider::valueChanged, &level, [&] {
        if (++opened > 1) return;
        QDialog message;
        QTimer::singleShot(0, &message, [&] {
            // Goes to the dialog's window, so the slider never hears of it. Press and release are
            // sent to windows, not widgets, because the rule asks QGuiApplication::mouseButtons(),
            // which follows what windows receive.
            QTest::mouseRelease(message.windowHandle(), Qt::LeftButton);
            QMetaObject::invokeMethod(&message, &QDialog::accept, Qt::QueuedConnection);
        });
        message.exec();
    });
    level.resize(200, 30);
    level.show();
    // At 150 of 200 the press lies beside the handle, which stands at the left end. The slider
    // steps towards it at once, and that first step opens the dialog.
    QTest::mousePress(level.windowHandle(), Qt::LeftButton, {}, {150, 15});
    RunWindows(700);  // it steps on after half a second
    EXPECT_EQ(opened, 1);
}

TEST(InputRules, WhatComesTooLateDoesNothing) {
    TestRoot root;
    QPushButton behind;
    int pressed = 0, opened = 0;
    QObject::connect(&behind, &QPushButton::clicked, &behind, [&] { ++pressed; });
    auto click = [time = 0](QWidget& window) mutable {
        const QPoint at = window.rect().center();
        // A whole interval between clicks keeps the double click rule out of this: it wants less
        // than that.
        time += QGuiApplication::styleHints()->mouseDoubleClickInterval();
        for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            const auto held = type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton;
            QMouseEvent event(type, at, window.mapToGlobal(at), Qt::LeftButton, held, {});
            event.setTimestamp(static_cast<quint64>(time));
            QCoreApplication::sendEvent(window.windowHandle(), &event);
        }
    };
    behind.show();
    QMenu menu;
    menu.addAction(ToQt("Info"), &menu, [&] {
        if (++opened > 1) return;
        Dialog dialog(1, "Info");
        QTimer::singleShot(0, &dialog, [&] {
            click(menu);  // which has closed
            dialog.reject();
            // reject() has only begun to end the dialog, as exec() is still running beneath this
            // call. Until it returns, the click is swallowed and close() refused.
            click(behind);
            EXPECT_FALSE(behind.close());
        });
        dialog.exec();
    });
    menu.popup({});
    click(menu);
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(pressed, 0);
    // Now that nothing is ending, the same click gets through.
    click(behind);
    EXPECT_EQ(pressed, 1);
}

TEST(InputRules, WhoIsTypingAnswersNoMessageBeforeHePauses) {
    TestRoot root;
    QWidget window;
    QLineEdit field(&window);
    QMessageBox message(QMessageBox::Warning, {}, ToQt("Replace it?"), QMessageBox::Yes | QMessageBox::No, &window);
    const auto press = [](QWidget& widget, int key, const char* text, quint64 time) {
        QKeyEvent event(QEvent::KeyPress, key, {}, ToQt(text));
        event.setTimestamp(time);
        QCoreApplication::sendEvent(&widget, &event);
    };
    window.show();
    press(field, Qt::Key_M, "m", 10000);
    message.open();
    // 200 milliseconds after the "m", so it is swallowed, and the pause counts from here again.
    press(message, Qt::Key_Y, "y", 10200);
    // 1100 after the "m" but only 900 after the "y": still too early. Each swallowed key extends
    // the wait.
    press(message, Qt::Key_Return, "\r", 11100);
    EXPECT_TRUE(message.isVisible());
    // 1100 after Return is a pause, and Escape is let through.
    press(message, Qt::Key_Escape, "", 12200);
    EXPECT_FALSE(message.isVisible());
    press(field, Qt::Key_M, "m", 13000);
    // Return in the field is no typed character and clears the time. The message that follows is
    // thus an answer to it, and Escape works after 100 milliseconds.
    press(field, Qt::Key_Return, "\r", 13100);
    message.open();
    press(message, Qt::Key_Escape, "", 13200);
    EXPECT_FALSE(message.isVisible()) << "he has asked for it";
}

TEST(InputRules, TheSecondHalfOfADoubleClickIsForTheControlOfTheFirst) {
    TestRoot root;
    const auto click = [](QPushButton& button, QPoint place, quint64 time) {
        for (const auto& [type, held] : {std::pair(QEvent::MouseButtonPress, Qt::LeftButton),
                                         std::pair(QEvent::MouseButtonRelease, Qt::NoButton)}) {
            // The rule compares the global place, which is given apart from the button's own
            // centre. It swallows only the press; a release alone makes no click.
            QMouseEvent event(type, button.rect().center(), place, Qt::LeftButton, held, {});
            event.setTimestamp(time);
            QCoreApplication::sendEvent(&button, &event);
        }
    };
    QWidget window;
    QPushButton remove(&window), yes(&window);
    int removed = 0, confirmed = 0;
    QObject::connect(&remove, &QPushButton::clicked, [&] { ++removed; });
    QObject::connect(&yes, &QPushButton::clicked, [&] { ++confirmed; });
    const QPoint here(500, 500), elsewhere(500, 540);
    click(remove, here, 10000);
    // 150 milliseconds later at the same place, but another button. A swallowed press isn't
    // remembered, so the next one is still compared with the press at 10000.
    click(yes, here, 10150);
    EXPECT_EQ(confirmed, 0);
    // 40 pixels away is too far for a double click, so this press counts and is the one
    // remembered.
    click(yes, elsewhere, 10300);
    EXPECT_EQ(confirmed, 1) << "somebody is quick";
    click(remove, elsewhere, 10450);
    EXPECT_EQ(removed, 1) << "the question has closed, and it lies behind";
    // The first comes 700 after the last press that counted, too late for a second half. The other
    // is one, but for the same button, so both count.
    for (const int time : {11000, 11150}) click(remove, elsewhere, time);
    EXPECT_EQ(removed, 3);
}

TEST(InputRules, TheFirstArrowSelectsTheFirstRowWhetherItCameBeforeOrAfterTheFocus) {
    TestRoot root;
    for (const bool isLate : {false, true}) {
        for (const int key : {Qt::Key_Down, Qt::Key_Home}) {
            QListWidget list;
            const auto fill = [&] { list.addItems({ToQt("Evening"), ToQt("Opening")}); };
            if (!isLate) fill();
            list.show();
            ASSERT_TRUE(QTest::qWaitForWindowActive(&list));
            // Rows that come after the focus find no current row, and the rule leaves the key to
            // the list itself.
            if (isLate) fill();
            QTest::keyClick(&list, static_cast<Qt::Key>(key));
            EXPECT_TRUE(list.item(0)->isSelected()) << isLate;
            QTest::keyClick(&list, Qt::Key_Down);
            EXPECT_TRUE(list.item(1)->isSelected()) << isLate;
        }
    }
}

TEST(InputRules, FieldsOfOneLineTakeWhatIsPastedAsOne) {
    // Control characters go at the ends and become one blank inside; real blanks stay. So "Gate
    // \nAnna" gets two blanks, its own and that for the line end.
    const std::pair<const char*, const char*> cases[] = {{"North\r\n", "North"},
                                                         {"\tNorth\tGate \nAnna\n", "North Gate  Anna"},
                                                         {"Cafe\u0301 2\n", "Caf\xE9 2"},
                                                         {"\n", ""},
                                                         {" two  blanks ", " two  blanks "}};
    for (const auto& [copied, pasted] : cases) {
        QLineEdit field(ToQt("before"));
        // Showing the field polishes it, and only then is the tidying connected to it.
        field.show();
        field.selectAll();
        QApplication::clipboard()->setText(QString::fromUtf8(copied));
        field.paste();
        EXPECT_EQ(FromQt(field.text()), pasted);
        while (field.isUndoAvailable()) field.undo();
        // Undoing reports an edit, too. Tidying leaves that alone while there is something to
        // redo, or it would put its own step back each time and the undoing never end.
        EXPECT_EQ(FromQt(field.text()), "before");
    }
}

TEST(InputRules, DecimalsAreTypedWithAPointOrAComma) {
    TestRoot root;
    const auto type = [](const char* language, const char* typed) {
        QLocale::setDefault(QLocale(ToQt(language)));
        Dialog dialog(1, "Rates");
        dialog.SetContents(Column({Make<QDoubleSpinBox>(1001), Make<QLineEdit>(1002)}));
        double inBox = 0, inLine = 0;
        dialog.Bind(1001, inBox, 0., 100.);
        dialog.Bind(1002, inLine, 0., 100.);
        dialog.show();
        for (const int number : {1001, 1002}) {
            FocusAndSelect(*dialog.Control<QWidget>(number));
            QTest::keyClicks(dialog.Control<QWidget>(number), ToQt(typed));
        }
        EXPECT_TRUE(dialog.SaveData());
        EXPECT_EQ(inBox, 2.5) << language << typed;
        EXPECT_EQ(inLine, 2.5) << language << typed;
    };
    for (const char* language : {"de_DE", "en_US"}) type(language, "2.5");
    // In the box the comma is sent on as a point, as its locale is C. The line keeps the comma as
    // typed.
    type("de_DE", "2,5");
    QLocale::setDefault(QLocale(QLocale::English));
    EXPECT_FALSE(DecimalOf(ToQt("0,035"))) << "which is not 35";
    QLocale::setDefault(QLocale::system());
}

// Neither sign parts thousands, whatever the desktop's language.
TEST(InputRules, WholeNumbersHaveNoPointAndNoComma) {
    TestRoot root;
    for (const char* language : {"de_DE", "en_US", "de_CH", "ar_EG"}) {
        QLocale::setDefault(QLocale(ToQt(language)));
        // With a comma for thousands, "1,500" would be 1500 and pass, since the range goes up to
        // 2500.
        for (const char* typed : {"1,5", "1.5", "1,500", ""}) {
            SCOPED_TRACE(std::string(language) + " " + typed);
            Dialog dialog(1, "Outline");
            dialog.SetContents(Column({Make<SpinBox>(1001), Make<QLineEdit>(1002), Make<SpinBox>(1003)}));
            int width = 4;
            dialog.Bind(1001, width, 1, 2500);
            dialog.show();
            ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
            // Egyptian Arabic has digits of its own; the box shows this one because polishing
            // gives it the C locale.
            EXPECT_EQ(FromQt(dialog.Control<SpinBox>(1001)->text()), "4");
            for (const int number : {1001, 1003}) {
                auto* box = dialog.Control<SpinBox>(number);
                FocusAndSelect(*box);
                // Needed for the empty case, in which no typing replaces the selected text.
                QTest::keyClick(box, Qt::Key_Delete);
                QTest::keyClicks(box, ToQt(typed));
                QTest::keyClick(box, Qt::Key_Tab);
            }
            EXPECT_LE(dialog.Control<SpinBox>(1003)->value(), 1) << "nobody reads that one";
            Answers answers;
            Click(dialog, 1);
            EXPECT_EQ(answers.Texts(), std::vector<std::string>{"Enter a whole number from 1 to 2500."});
            EXPECT_EQ(FromQt(dialog.Control<SpinBox>(1001)->text()), typed);
            // Goes to whatever has the focus: the refusal must have led back to the faulty box and
            // selected its text, or "15" would not replace it.
            QTest::keyClicks(dialog.focusWidget(), ToQt("15"));
            QTest::keyClick(dialog.focusWidget(), Qt::Key_Return);
            EXPECT_FALSE(dialog.isVisible());
            EXPECT_EQ(width, 15);
        }
    }
    QLocale::setDefault(QLocale::system());
}

TEST(InputRules, ShiftF10OpensTheMenuOfWhateverHasTheFocus) {
    QLineEdit field;
    // Turns the menu event into a signal that can be counted, and no menu opens that would wait
    // for an answer.
    field.setContextMenuPolicy(Qt::CustomContextMenu);
    int menus = 0;
    QObject::connect(&field, &QWidget::customContextMenuRequested, [&] { ++menus; });
    field.show();
    field.activateWindow();
    RunWindows(1);
    // Sent to the window, as a real key is. The field is a window itself, so the rule sees the key
    // there and sends a menu event back to the same handle.
    QTest::keyClick(field.windowHandle(), Qt::Key_F10, Qt::ShiftModifier);
    EXPECT_EQ(menus, 1);
}

}  // namespace
}  // namespace platform
