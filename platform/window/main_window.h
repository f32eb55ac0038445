// The main window of a program: its commands, and menus and bars made of them. The window and its bars come back where
// the user left them.
#pragma once

#include <QDockWidget>
#include <QMainWindow>
#include <QMenu>
#include <QToolBar>
#include <initializer_list>
#include <string_view>

#include "platform/window/commands.h"

namespace platform {

class MainWindow : public QMainWindow {
public:
    explicit MainWindow(std::string_view title);

    Commands& GetCommands() { return m_commands; }

protected:
    // Numbers are those of commands; 0 is a line between groups.
    QMenu* AddMenu(std::string_view title, std::initializer_list<int> commands);

    // Bars have numbers of their own, by which their places are stored.
    QToolBar* AddBar(int number, std::string_view title, std::initializer_list<int> commands);
    QDockWidget* AddDialogBar(int number, std::string_view title, QWidget* contents,
                              Qt::DockWidgetArea place = Qt::BottomDockWidgetArea,
                              Qt::DockWidgetAreas allowed = Qt::AllDockWidgetAreas);

    // A handler that shows and hides the bar, checked while it shows.
    void HandleBar(int command, QWidget* bar);

    // Asked before the window closes; false keeps it open.
    virtual bool MayClose() { return true; }

    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    Commands m_commands{*this};
    bool m_wasShown = false;
};

}  // namespace platform
