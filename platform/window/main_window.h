// The main window of a program: its commands, and menus and bars made of them. The window and its bars come back where
// the user left them. It can be closed by command and opens the help; the rest is up to the program.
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

    void setVisible(bool visible) override;

protected:
    // Numbers are those of commands; 0 is a line between groups. The standard commands of "&File", "&Edit", "&View",
    // "&Window" and "&Help" that the program has stand at their places around these.
    QMenu* AddMenu(std::string_view title, std::initializer_list<int> commands = {});

    // Bars have numbers of their own, by which their places are stored.
    QToolBar* AddBar(int number, std::string_view title, std::initializer_list<int> commands);
    QDockWidget* AddDialogBar(int number, std::string_view title, QWidget* contents,
                              Qt::DockWidgetArea place = Qt::BottomDockWidgetArea,
                              Qt::DockWidgetAreas allowed = Qt::AllDockWidgetAreas);

    // A handler that shows and hides the bar, checked while it shows.
    void HandleBar(int command, QWidget* bar);
    virtual void ToggleBar(QWidget& bar);

    // Where the bars stand, in a section of the program's settings. Layouts that the user has named lie side by side,
    // as "Toolbars\Settings\Wide"; Profile().Sections tells their names. False when there is none.
    void SaveBars(std::string_view section) const;
    bool RestoreBars(std::string_view section);

    bool WasShown() const { return m_wasShown; }  // ever
    bool CameBack() const { return m_cameBack; }  // to where the user had left it

    // Asked before the window closes; false keeps it open.
    virtual bool MayClose() { return true; }
    // Whether something would be lost with it. Then that is asked before the person's session ends, too.
    virtual bool HasChanges() const { return false; }

    // Programs that follow something need not ask for it while nobody sees them.
    virtual void SeenChanged(bool /*isSeen*/) {}

    void closeEvent(QCloseEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    void RaiseFloatingBars();
    void EndTyping();

    Commands m_commands{*this};
    bool m_wasShown = false;
    bool m_cameBack = false;
};

}  // namespace platform
