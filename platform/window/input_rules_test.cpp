#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QTest>
#include <QWheelEvent>

#include <gtest/gtest.h>

#include "platform/testing/test_root.h"
#include "platform/window/dialog.h"
#include "platform/window/spin_box.h"
#include "platform/window/testing/window_testing.h"

namespace platform {
namespace {

TEST(InputRules, TheWheelChangesOnlyWhatThePersonIsAt) {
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

TEST(InputRules, ShiftF10OpensTheMenuOfWhateverHasTheFocus) {
    QLineEdit field;
    field.setContextMenuPolicy(Qt::CustomContextMenu);
    int menus = 0;
    QObject::connect(&field, &QWidget::customContextMenuRequested, [&] { ++menus; });
    field.show();
    field.activateWindow();
    RunWindows(1);
    QTest::keyClick(field.windowHandle(), Qt::Key_F10, Qt::ShiftModifier);
    EXPECT_EQ(menus, 1);
}

}  // namespace
}  // namespace platform
