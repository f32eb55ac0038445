#include "platform/window/main_window.h"

#include <QCloseEvent>
#include <QMenuBar>

#include "platform/window/controls.h"
#include "platform/window/placement.h"
#include "platform/window/program.h"
#include "platform/window/qt_text.h"

namespace platform {
namespace {

constexpr std::string_view kSettings = "Settings";
constexpr std::string_view kBars = "BarState";

}  // namespace

MainWindow::MainWindow(std::string_view title) {
    setWindowTitle(ToQt(title));
    setDockOptions(AnimatedDocks | AllowNestedDocks | AllowTabbedDocks);
}

QMenu* MainWindow::AddMenu(std::string_view title, std::initializer_list<int> commands) {
    QMenu* menu = menuBar()->addMenu(ToQt(title));
    m_commands.AddTo(*menu, commands);
    return menu;
}

QToolBar* MainWindow::AddBar(int number, std::string_view title, std::initializer_list<int> commands) {
    QToolBar* bar = addToolBar(ToQt(title));
    SetNumber(*bar, number);
    m_commands.AddTo(*bar, commands);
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
    m_commands.Handle(
        command, [bar] { bar->setVisible(bar->isHidden()); }, CheckedIf([bar] { return !bar->isHidden(); }));
}

void MainWindow::showEvent(QShowEvent* event) {
    if (!std::exchange(m_wasShown, true)) {
        RestorePlacement(*this, kSettings, Restore::PlaceAndSize);
        restoreState(QByteArray::fromBase64(QByteArray::fromStdString(Profile().GetText(kSettings, kBars))));
        m_commands.Update();
    }
    QMainWindow::showEvent(event);
}

void MainWindow::closeEvent(QCloseEvent* event) {
    if (!MayClose()) return event->ignore();
    SavePlacement(*this, kSettings);
    Profile().SetText(kSettings, kBars, saveState().toBase64().toStdString());
    QMainWindow::closeEvent(event);
}

}  // namespace platform
