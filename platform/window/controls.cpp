#include "platform/window/controls.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QDockWidget>
#include <QLineEdit>
#include <QTabBar>
#include <QToolBar>

namespace platform {

void SetNumber(QWidget& control, int number) {
    control.setObjectName(QString::number(number));
}

int NumberOf(const QWidget& control) {
    return control.objectName().toInt();
}

QWidget* WindowOf(const QWidget& control) {
    QWidget* window = control.window();
    while (window->parentWidget() && (qobject_cast<QDockWidget*>(window) || qobject_cast<QToolBar*>(window)))
        window = window->parentWidget()->window();
    return window;
}

QWidget* FindControl(const QWidget& window, int number) {
    const QString name = QString::number(number);
    for (auto* child : window.findChildren<QWidget*>(name)) {
        if (WindowOf(*child) == WindowOf(window)) return child;
    }
    return nullptr;
}

void MissingControl(const QWidget& window, int number, const char* type) {
    qFatal("\"%s\" has no control %d that is a %s", qUtf8Printable(window.windowTitle()), number, type);
}

void FocusAndSelect(QWidget& control) {
    if (control.focusProxy()) return FocusAndSelect(*control.focusProxy());
    control.setFocus(Qt::TabFocusReason);
    auto* combo = qobject_cast<QComboBox*>(&control);
    if (auto* edit = combo ? combo->lineEdit() : qobject_cast<QLineEdit*>(&control)) edit->selectAll();
    if (auto* spin = qobject_cast<QAbstractSpinBox*>(&control)) spin->selectAll();
}

void FocusFirstControl(QWidget& part) {
    for (QWidget* next = part.nextInFocusChain(); next != &part; next = next->nextInFocusChain()) {
        const bool isField = next->focusPolicy() & Qt::TabFocus && !next->focusProxy() && !qobject_cast<QTabBar*>(next);
        if (isField && part.isAncestorOf(next) && next->isEnabled() && next->isVisibleTo(&part)) {
            return FocusAndSelect(*next);
        }
    }
}

void TakeTyped(QComboBox& choices) {
    choices.setEditable(true);
    choices.setInsertPolicy(QComboBox::NoInsert);
    choices.setCompleter(nullptr);
}

}  // namespace platform
