// The previewer's window.
#pragma once

#include <QLabel>
#include <array>

#include "apps/viewers/previewer/prevu_view.h"
#include "platform/window/main_window.h"
#include "platform/window/recent_files.h"

namespace previewer {

class CMainFrame : public platform::MainWindow {
public:
    enum Command {
        kOpen = 57601,
        kPreview = 32771,
        kStop,
        kSkipFrames,
        kExit,
        kFrameToolbar,
        kStatusBar,
        kSnapToImage,
        kZoomIn,
        kZoomOut,
        kMonoWhiteBulbs,  // the colours in the order of BulbMonoColor
        kMonoRedBulbs,
        kMonoGreenBulbs,
        kMonoBlueBulbs,
        kMonoYellowBulbs,
        kHelpTopics,
        kAbout,
    };

    CMainFrame();

    void Open(const std::string& path);
    CLxPrevuView& View() { return *m_view; }

protected:
    void changeEvent(QEvent* event) override;

private:
    void AddCommands();
    void AddMenus();
    void ChooseFile();
    void ShowState();
    void ToggleBar(QWidget& bar);

    CLxPrevuView* m_view;
    platform::RecentFiles m_recentFiles{8};
    QToolBar* m_toolBar = nullptr;
    std::array<QLabel*, 4> m_status;
};

}  // namespace previewer
