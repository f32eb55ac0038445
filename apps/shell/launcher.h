// The window from which a person starts the programs of the suite, and sees whether its services run.
#pragma once

#include "apps/shell/sign_animation.h"
#include "platform/window/dialog.h"
#include "platform/window/window_timer.h"

namespace shell {

class Launcher : public platform::Dialog {
public:
    enum {
        kEdit = 1001,
        kDisplay,
        kMonitor,
        kSchedule,
        kRavex,
        kCustomData,
        kFiles,
        kRemote,
        kConfigure,
        kDiagnostics,
        kHelpContents,
        kAbout,
        kMinimize,
        kSignServiceState,
        kRemoteServiceState,
    };

    Launcher();
    ~Launcher() override;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    QLayout* MakePrograms();
    QLayout* MakeCommands();
    void ReadSettings();  // and offers the programs that there are
    void StartProgram(std::string_view file);
    void Minimize();
    void Configure();
    void ShowServices();

    std::string m_exePath;
    bool m_minimizesOnUse = true;
    SignAnimation* m_animation;
    platform::WindowTimer m_timer;
    platform::WindowTimer m_minimizing;
};

}  // namespace shell
