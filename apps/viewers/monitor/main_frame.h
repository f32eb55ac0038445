// The monitor's window: the sign, above it what it plays, and below it what its frame does.
#pragma once

#include <QLabel>
#include <QLineEdit>
#include <QStackedWidget>

#include "apps/viewers/monitor/monitor_settings.h"
#include "apps/viewers/monitor/service_report.h"
#include "apps/viewers/monitor/sign_list.h"
#include "apps/viewers/monitor/sign_watch.h"
#include "libs/bulbview/bulb_view.h"
#include "platform/window/main_window.h"
#include "platform/window/status_bar.h"

namespace monitor {

// Shows the last view that its watch delivered, kept in m_shown. The widgets behind the plain
// pointers belong to their Qt parents and are not deleted here.
class CMainFrame : public platform::MainWindow {
public:
    // Zooming and About are missing here because their numbers come from the standard commands.
    enum Command {
        kSelectSign = 32771,
        kTrack,
        kSignInfo,
        kPreferences,
        kMenuBar,
        kFileStatus,
        kFrameStatus,
        kSchedule,
        kSnapToImage,
        kAlwaysOnTop,
    };

    // Numbers of the controls, by which Control finds them in a window.
    enum Number { kFileBar = 1001, kSignList, kService, kSequence, kScheduleFile, kSignView, kSigns, kFaults };

    CMainFrame();

protected:
    bool MayClose() override;
    void ToggleBar(QWidget& bar) override;
    void SeenChanged(bool isSeen) override;
    void changeEvent(QEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    void AddCommands();
    QWidget* MakeFileBar();

    void Update(bool hasPicture);  // after the watch has told of something new
    void SignChanged();
    void ShowBulbs();
    void UpdateFileStatus();
    void UpdateFrameStatus();

    void SelectSign();
    void EditPreferences();
    void ShowPreferences();
    void ToggleOnTop();
    void Zoom(int step);
    void SnapToImage();
    void FitToImage(BulbView::Fit fit);
    void SizeForService();
    void KeepWindowSize();

    // Hold for whatever is watched, unlike m_settings, which is loaded anew for each sign or
    // service.
    MonitorPreferences m_preferences;
    ViewSettings m_settings;
    MonitorView m_shown;
    // Keeps the window from being centered again after the first sign.
    bool m_hasShownSign = false;
    bool m_awaitsReport = false;  // the first of a service gives the window its size

    SignList* m_list;
    QLineEdit* m_service;
    QLineEdit* m_sequence;
    QLineEdit* m_schedule;
    QWidget* m_fileBar;
    platform::StatusBar* m_frameBar;
    QLabel* m_faults;
    QStackedWidget* m_pages;
    BulbView* m_view;
    ServiceReport* m_report;

    // Declared last, so it is built after everything its callback uses and is destroyed before it.
    SignWatch m_watch;
};

}  // namespace monitor
