// Whether the group service of this computer runs, and the dialog that starts and stops it.
#pragma once

#include <QPushButton>

#include "libs/commondlg/cmn_dialog.h"
#include "platform/service/service_manager.h"
#include "platform/window/window_timer.h"

// Shows it all the time. A click opens the dialog.
class GroupServiceButton : public QPushButton {
public:
    static constexpr int kNumber = 1283;

    GroupServiceButton();

private:
    void ShowState();

    platform::WindowTimer m_timer;
};

class CLxCmnDlgGroupService : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgGroupService(QWidget* parent = nullptr);

    int DoServiceControl() { return exec(); }

    static platform::ServiceState GetGroupServiceStatus();
    static bool IsRunning() { return GetGroupServiceStatus() == platform::ServiceState::Running; }

    // Both keep the window from being used until the service has stopped or runs. A person who is asked may decline;
    // false, too, when it doesn't stop or run in time.
    static bool StopLxGS(QWidget* window, bool asks);
    static bool StartLxGS(QWidget* window);

private:
    void ShowState();

    platform::WindowTimer m_timer;
};
