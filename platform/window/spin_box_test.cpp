#include "platform/window/spin_box.h"

#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QWheelEvent>

#include <gtest/gtest.h>

#include "platform/testing/test_root.h"
#include "platform/time/clock.h"
#include "platform/window/dialog.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

void Press(SpinBox& box, Qt::Key key) {
    QKeyEvent press(QEvent::KeyPress, key, {});
    QApplication::sendEvent(&box, &press);
}

void Release(SpinBox& box, Qt::Key key) {
    QKeyEvent release(QEvent::KeyRelease, key, {});
    QApplication::sendEvent(&box, &release);
}

TEST(Wheel, ChangesOnlyWhatThePersonIsAt) {
    TestRoot root;
    Dialog dialog(1, "Rates");
    dialog.SetContents(Column({Make<QLineEdit>(1001), Make<SpinBox>(1002), Make<QComboBox>(1003)}));
    auto& number = *dialog.Control<SpinBox>(1002);
    auto& list = *dialog.Control<QComboBox>(1003);
    list.addItems({ToQt("Anna"), ToQt("Ben")});
    dialog.show();
    dialog.activateWindow();
    RunWindows(1);
    const auto turn = [](QWidget& over) {
        const QPoint at = over.rect().center();
        QWheelEvent event(at, over.mapToGlobal(at), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(&over, &event);
    };
    for (int i = 0; i < 2; ++i) turn(number), turn(list);
    EXPECT_EQ(number.value(), 0);
    EXPECT_EQ(list.currentIndex(), 0);
    EXPECT_TRUE(dialog.Control<QLineEdit>(1001)->hasFocus());
    list.setFocus();
    turn(list);
    EXPECT_EQ(list.currentIndex(), 1);
}

TEST(SpinBox, StepsGrowWhileAnArrowIsHeld) {
    DrivenClock clock;
    SpinBox box;
    box.SetStepRange(0, 100);
    box.SetAcceleration({{0, 1}, {2, 10}});
    Press(box, Qt::Key_Up);
    EXPECT_EQ(box.value(), 1);
    Sleep(2000);
    box.stepUp();
    EXPECT_EQ(box.value(), 11);
    Release(box, Qt::Key_Up);
    Sleep(5000);
    box.stepDown();
    EXPECT_EQ(box.value(), 10);
}

TEST(SpinBox, ArrowsKeepToTheRangeAndTypingDoesNot) {
    SpinBox box;
    box.SetStepRange(1, 9);
    box.setValue(9);
    box.stepUp();
    EXPECT_EQ(box.value(), 9);
    box.findChild<QLineEdit*>()->setText(QStringLiteral("250"));
    EXPECT_EQ(box.value(), 250);
    box.stepDown();
    EXPECT_EQ(box.value(), 9);
}

TEST(SpinBox, AHookMakesTheSteps) {
    SpinBox box;
    box.SetStepHook([](int value, int step) { return step > 0 ? value * 2 : value / 2; });
    box.setValue(8);
    box.stepUp();
    EXPECT_EQ(box.value(), 16);
    box.stepDown();
    box.stepDown();
    EXPECT_EQ(box.value(), 4);
}

}  // namespace
}  // namespace platform
