// The previewer's window.
#pragma once

#include "apps/viewers/previewer/prevu_view.h"
#include "platform/window/main_window.h"
#include "platform/window/recent_files.h"
#include "platform/window/status_bar.h"

namespace previewer {

// The commands reach the view through this window, and the view reports back through ShowState().
// Both pointers below are to widgets that Qt deletes along with the window.
class CMainFrame : public platform::MainWindow {
public:
    // The numbers run on from the first. AddCommands() reckons the colour commands from
    // kMonoWhiteBulbs, so nothing may be put between them.
    enum Command {
        kPreview = 32771,
        kStop,
        kSkipFrames,
        kSnapToImage,
        kMonoWhiteBulbs,  // the colours in the order of BulbMonoColor
        kMonoRedBulbs,
        kMonoGreenBulbs,
        kMonoBlueBulbs,
        kMonoYellowBulbs,
    };

    CMainFrame();

    void Open(const std::string& path);
    // Valid as long as the window, which owns the view.
    CLxPrevuView& View() { return *m_view; }

protected:
    void ToggleBar(QWidget& bar) override;
    void changeEvent(QEvent* event) override;

private:
    void AddCommands();
    void AddMenus();
    void ChooseFile();
    void ShowState();

    CLxPrevuView* m_view;
    platform::RecentFiles m_recentFiles{8};
    platform::StatusBar* m_status;
};

}  // namespace previewer
