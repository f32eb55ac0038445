// The window of the group monitor: a tab for the groups that are connected, and for what the group service tells about
// its control channel, about all groups together and about each of them.
#pragma once

#include <QLabel>
#include <QPlainTextEdit>
#include <QTabWidget>
#include <map>
#include <optional>
#include <set>
#include <string>

#include "apps/viewers/groups/group_report.h"
#include "apps/viewers/groups/log_reader.h"
#include "platform/window/lists.h"
#include "platform/window/main_window.h"
#include "platform/window/status_bar.h"
#include "platform/window/window_timer.h"

namespace groupmonitor {

struct LogBlock;

class CMainFrame : public platform::MainWindow {
public:
    enum Number { kTabs = 1001, kConnected };
    enum Command { kClear = 32771 };

    CMainFrame();

private:
    // Pages of texts have the numbers of their groups; these are for no group.
    enum : int32_t { kControl = -2, kAllGroups = -1 };

    void AddCommands();
    QWidget* MakeStatusPage();
    QPlainTextEdit* PageOf(int32_t page);
    QPlainTextEdit* ShownPage() const;  // null for the status

    void CheckService();
    void AskForReport();
    void Hear(std::optional<GroupReport> report);
    void RebuildTabs();
    void FollowLog();
    void Append(const LogBlock& block);

    std::optional<GroupReport> m_report;  // none while the service does not run
    std::map<int32_t, QPlainTextEdit*> m_pages;
    QTabWidget* m_tabs;
    QWidget* m_shownPage = nullptr;  // while there was a choice
    QWidget* m_statusPage;
    platform::List<StatusRow>* m_connected;
    QLabel* m_nothing;
    platform::StatusBar* m_bar;

    LogReader m_log;
    std::optional<std::string> m_line;  // waits for the name of its group
    std::set<int32_t> m_soughtGroups;   // with or without success
    platform::WindowTimer m_logTimer;
    platform::WindowTimer m_serviceTimer;
};

}  // namespace groupmonitor
