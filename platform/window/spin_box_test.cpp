#include "platform/window/spin_box.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>

#include <gtest/gtest.h>

#include "platform/time/clock.h"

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
