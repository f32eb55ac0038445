/*
 * Runs dialogs and remembers the innermost in `g_running`. Each run puts its own entry there and
 * restores the former one at its end, so nested dialogs behave like a stack, and the two questions
 * about dialogs are answered from its top.
 */
#include "platform/window/focus_below.h"

#include <QApplication>
#include <QEventLoop>
#include <QScopedValueRollback>
#include <QWindow>
#include <algorithm>

#include "platform/window/window_timer.h"

namespace platform {
namespace {

constexpr int kPatience = 200;  // milliseconds; the person may have gone to another program

struct Running {
    const QDialog* dialog;
    const QWidget* below;  // in use again when it has closed
};
Running g_running = {};  // the last one

}  // namespace

int RunBeforeOthers(QDialog& dialog, const std::function<int()>& exec) {
    const auto isOnTop = [](const QWidget* window) {
        return window->isVisible() && window->windowFlags().testFlag(Qt::WindowStaysOnTopHint);
    };
    // Done before `exec` shows the dialog, as changing the flags of a visible window hides it.
    if (std::ranges::any_of(QApplication::topLevelWidgets(), isOnTop)) dialog.setWindowFlag(Qt::WindowStaysOnTopHint);
    // Made before `running` and so destroyed after it: during the wait for the focus, `g_running`
    // already names the dialog below again.
    const FocusBelow focus;
    const QScopedValueRollback running(g_running, {&dialog, QApplication::activeModalWidget()});
    return exec();
}

bool IsDialogRunning() {
    return g_running.dialog;
}

bool IsDialogEnding() {
    return IsDialogRunning() && !g_running.dialog->isVisible() && QApplication::activeModalWidget() == g_running.below;
}

FocusBelow::FocusBelow() : m_below(QApplication::activeModalWidget()) {}

FocusBelow::~FocusBelow() {
    // The pointer is also null when the widget below was deleted meanwhile.
    if (!m_below || !m_below->isVisible() || m_below->isActiveWindow()) return;
    QEventLoop moment;
    WindowTimer patience([&] { moment.quit(); });
    QObject::connect(qApp, &QGuiApplication::focusWindowChanged, &moment, [&](const QWindow* window) {
        // The focus may first go to no window at all, which is not yet the end of the wait.
        if (window) moment.quit();
    });
    patience.StartOnce(kPatience);
    // Keys and clicks stay in the queue until the wait is over.
    moment.exec(QEventLoop::ExcludeUserInputEvents);
}

}  // namespace platform
