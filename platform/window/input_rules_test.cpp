#include "platform/window/input_rules.h"

#include <QApplication>
#include <QComboBox>
#include <QSpinBox>
#include <QTest>
#include <QWheelEvent>

#include <gtest/gtest.h>

#include "platform/window/layout.h"

namespace platform {
namespace {

void TurnWheel(QWidget& over) {
    const QPointF middle = QRectF(over.rect()).center();
    QWheelEvent wheel(middle, over.mapToGlobal(middle), {}, {0, 120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase,
                      false);
    QApplication::sendEvent(&over, &wheel);
}

TEST(InputRules, HoldInEveryWindow) {
    TakeInputRules();
    QWidget window;
    auto* number = new QSpinBox;
    auto* choice = new QComboBox;
    choice->addItems({QStringLiteral("One"), QStringLiteral("Two")});
    choice->setCurrentIndex(1);
    window.setLayout(Column({number, choice}));
    window.show();
    window.activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));

    number->setFocus();
    TurnWheel(*choice);
    EXPECT_EQ(choice->currentIndex(), 1) << "nobody is at work there";
    EXPECT_TRUE(number->hasFocus());
    TurnWheel(*number);
    EXPECT_EQ(number->value(), 1);

    int menus = 0;
    choice->setContextMenuPolicy(Qt::CustomContextMenu);
    QObject::connect(choice, &QWidget::customContextMenuRequested, [&] { ++menus; });
    choice->setFocus();
    QTest::keyClick(window.windowHandle(), Qt::Key_F10, Qt::ShiftModifier);
    EXPECT_EQ(menus, 1);
}

}  // namespace
}  // namespace platform
