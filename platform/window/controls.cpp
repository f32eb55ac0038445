#include "platform/window/controls.h"

#include <QApplication>

namespace platform {

void SetNumber(QWidget& control, int number) {
    control.setObjectName(QString::number(number));
}

int NumberOf(const QWidget& control) {
    return control.objectName().toInt();
}

QWidget* FindControl(const QWidget& window, int number) {
    const QString name = QString::number(number);
    for (auto* child : window.findChildren<QWidget*>(name)) {
        if (child->window() == window.window()) return child;
    }
    return nullptr;
}

void MissingControl(const QWidget& window, int number, const char* type) {
    qFatal("\"%s\" has no control %d that is a %s", qUtf8Printable(window.windowTitle()), number, type);
}

}  // namespace platform
