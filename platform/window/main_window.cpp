/*
 * The frame of a program's main window: it builds menus and bars from numbered commands, and
 * brings back its place and its bars from the settings when it is first shown. Both are written
 * again when it closes, once MayClose agrees. Showing, hiding and minimizing each end in
 * SeenChanged, which tells whether there is anything to see. Bars have to be added before the
 * first showing, as only bars that exist by then can be put back.
 */
#include "platform/window/main_window.h"

#include <QApplication>
#include <QCloseEvent>
#include <QMenuBar>
#include <QSessionManager>
#include <QToolButton>

#include "platform/window/controls.h"
#include "platform/window/help.h"
#include "platform/window/icons.h"
#include "platform/window/placement.h"
#include "platform/window/program.h"
#include "platform/window/qt_text.h"
#include "platform/window/standard_commands.h"

namespace platform {
namespace {

constexpr std::string_view kSettings = "Settings";
constexpr std::string_view kBars = "BarState";

}  // namespace

MainWindow::MainWindow(std::string_view title) {
    setWindowTitle(ToQt(title));
    setDockOptions(AnimatedDocks | AllowNestedDocks | AllowTabbedDocks);
    m_commands.Add({{.number = kExit, .run = [this] { close(); }},
                    {.number = kHelpTopics, .run = [] { OpenHelp(); }},
                    {.number = kContextHelp, .run = ExplainNextClick}});
    // At the end of the session MayClose is asked last, and only if there are changes and the
    // session lets programs ask. A refusal then cancels the end of the session.
    connect(qApp, &QGuiApplication::commitDataRequest, this, [this](QSessionManager& session) {
        if (HasChanges() && session.allowsInteraction() && !MayClose()) session.cancel();
    });
}

QMenu* MainWindow::AddMenu(std::string_view title, std::initializer_list<int> commands) {
    QMenu* menu = menuBar()->addMenu(ToQt(title));
    const auto has = [this](int command) { return m_commands.Has(command); };
    m_commands.AddTo(*menu, MenuContents(title, commands, has));
    return menu;
}

// The button for what has no room in the bar: many styles draw it in black, which is lost on dark desktops.
static void ShowMoreButton(QToolBar& bar) {
    const auto show = [&bar] {
        // Found by the name that Qt gives it inside the bar; a bar without such a button is left
        // as it is.
        auto* button = bar.findChild<QToolButton*>(QStringLiteral("qt_toolbar_ext_button"));
        const bool isRow = bar.orientation() == Qt::Horizontal;
        if (!button) return;
        button->setToolTip(ToQt("More buttons"));
        button->setIcon(
            LineIcon(isRow ? "<path d='M4 4l4 4-4 4M8.5 4l4 4-4 4'/>" : "<path d='M4 4l4 4 4-4M4 8.5l4 4 4-4'/>"));
    };
    // Queued, so that the arrows are changed after Qt has done its own work for the new direction.
    QObject::connect(&bar, &QToolBar::orientationChanged, &bar, show, Qt::QueuedConnection);
    show();
}

QToolBar* MainWindow::AddBar(int number, std::string_view title, std::initializer_list<int> commands) {
    QToolBar* bar = addToolBar(ToQt(title));
    SetNumber(*bar, number);
    m_commands.AddTo(*bar, commands);
    ShowMoreButton(*bar);
    return bar;
}

QDockWidget* MainWindow::AddDialogBar(int number, std::string_view title, QWidget* contents, Qt::DockWidgetArea place,
                                      Qt::DockWidgetAreas allowed) {
    auto* bar = new QDockWidget(ToQt(title), this);
    SetNumber(*bar, number);
    bar->setWidget(contents);
    bar->setAllowedAreas(allowed);
    addDockWidget(place, bar);
    return bar;
}

void MainWindow::HandleBar(int command, QWidget* bar) {
    // isHidden tells whether the bar itself was put away. isVisible would also be false while the
    // window around it is not shown, and the command would lose its check mark.
    m_commands.Handle(
        command, [this, bar] { ToggleBar(*bar); }, CheckedIf([bar] { return !bar->isHidden(); }));
}

void MainWindow::ToggleBar(QWidget& bar) {
    bar.setVisible(bar.isHidden());
}

void MainWindow::SaveBars(std::string_view section) const {
    Profile().SetText(section, kBars, saveState().toBase64().toStdString());
}

bool MainWindow::RestoreBars(std::string_view section) {
    const std::string bars = Profile().GetText(section, kBars);
    const bool isRestored = restoreState(QByteArray::fromBase64(QByteArray::fromStdString(bars)));
    // A bar that has no button to close it is shown whatever the kept state says, since a person
    // could not have closed it that way.
    for (auto* bar : findChildren<QDockWidget*>())
        if (!(bar->features() & QDockWidget::DockWidgetClosable)) bar->show();
    return isRestored;
}

// Window managers keep a bar above its window only when it comes after it.
void MainWindow::RaiseFloatingBars() {
    for (auto* bar : findChildren<QWidget*>(QString(), Qt::FindDirectChildrenOnly)) {
        const bool isBar = qobject_cast<QDockWidget*>(bar) || qobject_cast<QToolBar*>(bar);
        // Hiding and showing makes the floating bar appear anew, now after its window. Docked bars
        // are no windows and stay untouched.
        if (isBar && bar->isWindow() && bar->isVisible()) bar->hide(), bar->show();
    }
}

// A value that is half typed counts now, while there is somebody to hear of it. Bars that float stay longer.
void MainWindow::EndTyping() {
    QWidget* field = QApplication::focusWidget();
    // A field in a floating bar has that bar as its window, whose parent is this one. Losing the
    // focus is what makes a field report its value.
    if (field && (field->window() == this || field->window()->parentWidget() == this)) field->clearFocus();
}

void MainWindow::setVisible(bool visible) {
    if (!visible) EndTyping();
    // True once in the life of the window: a call that hides it does not reach the exchange, and
    // each later showing finds the flag set.
    const bool isFirst = visible && !std::exchange(m_wasShown, true);
    if (isFirst) {
        // Place and bars are put back before the window appears, so that it does not jump.
        // Floating bars are raised only afterwards, as they have to come after the window.
        m_cameBack = RestorePlacement(*this, kSettings, Restore::PlaceAndSize);
        // Qt sets WA_Moved once a window was given a place, so only one that got none goes to the
        // centre.
        if (!testAttribute(Qt::WA_Moved)) Center(*this);
        RestoreBars(kSettings);
        m_commands.Update();
    }
    QMainWindow::setVisible(visible);
    if (isFirst) RaiseFloatingBars();
}

void MainWindow::showEvent(QShowEvent* event) {
    QMainWindow::showEvent(event);
    SeenChanged(!isMinimized());
}

void MainWindow::hideEvent(QHideEvent* event) {
    QMainWindow::hideEvent(event);
    SeenChanged(false);
}

void MainWindow::changeEvent(QEvent* event) {
    QMainWindow::changeEvent(event);
    if (event->type() == QEvent::WindowStateChange) SeenChanged(isVisible() && !isMinimized());
}

void MainWindow::closeEvent(QCloseEvent* event) {
    // An ignored event keeps the window open, and nothing is saved.
    if (!MayClose()) return event->ignore();
    // A window that was never shown has not read its settings, and saving now would write its
    // starting state over what the last run left.
    if (m_wasShown) {
        SavePlacement(*this, kSettings);
        SaveBars(kSettings);
    }
    QMainWindow::closeEvent(event);
}

}  // namespace platform
