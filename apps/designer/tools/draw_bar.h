// The drawing tools in the main window, and below them the options of the one in use.
#pragma once

#include <QGridLayout>
#include <QWidget>

#include "apps/designer/workbench.h"
#include "platform/window/commands.h"

namespace designer {

class DrawBar : public QWidget {
public:
    // Adds the commands of all tools and options.
    DrawBar(Workbench& bench, platform::Commands& commands);

    void ShowOptions();  // after another tool or another colour format

private:
    void AddCommands();
    QSize RoomForOptions() const;
    void Choose(int option);

    Workbench& m_bench;
    platform::Commands& m_commands;
    QGridLayout* m_options;
    std::vector<int> m_shown;
};

}  // namespace designer
