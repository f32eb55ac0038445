// The program's window: the mirrors of a file, and beside them what they do. It usually waits in the notification area.
#pragma once

#include <QLabel>
#include <QSplitter>
#include <QSystemTrayIcon>

#include "apps/mirror/log_view.h"
#include "apps/mirror/mirror_doc.h"
#include "apps/mirror/mirror_tree.h"
#include "apps/mirror/preferences.h"
#include "apps/mirror/runner.h"
#include "libs/mirror/log_file.h"
#include "platform/files/slow_folders.h"
#include "platform/window/document_window.h"
#include "platform/window/list_pages.h"
#include "platform/window/lists.h"
#include "platform/window/status_bar.h"

namespace mirror {

class CMainFrame : public platform::SingleDocumentWindow, private TreeHost {
public:
    enum Number {
        kStart = 32777,
        kStop = 32778,
        kDelete = 32780,
        kProperties = 32781,
        kEnable = 32782,
        kClearOutput = 32785,
        kShowTree = 32792,
        kPreferences = 32803,
        kViewLogFile = 32815,
        kReflect = 32828,  // the first of ten
        kReflectMenu = 32838,
        kStopReflection = 32853,
        kAddMirror = 32865,
        kSmallIcons = 59408,
        kLargeIcons = 59409,
        kList = 59410,
        kDetails = 59411,
    };

    explicit CMainFrame(bool startsMirrors);
    ~CMainFrame() override;

    void ShowAtStart();  // minimized, if the person wants that

    // Where it is to start mirrors by itself: their file may lie on a disk that comes later than the desktop.
    bool WaitsForFile(const std::vector<std::string>& files);

private:
    CLxMirrorDoc* Doc() const { return static_cast<CLxMirrorDoc*>(ActiveDocument()); }
    QWidget* MakeViews(CLxMirrorDoc& document);
    void ApplyLooks();  // that the person has chosen for both halves
    void AddCommands();
    void MakeIcon();

    void StartAllMirrors(bool isAutomatic = false);
    void StopAllMirrors();
    void ReflectMirror(size_t slot) override;
    void StopReflection();
    void ReflectionEnded(const char* text);
    bool IsRunning() const override { return m_isRunning; }
    bool IsReflecting() const { return !m_reflected.empty(); }
    bool IsBusy() const { return m_isRunning || IsReflecting(); }
    void AppendLog(const std::vector<LogLine>& lines);
    void OpenAwaited();
    void OpenLogFile();
    void CloseLogFile();
    void ChangeLogFile(std::function<std::string(LogFile& log)> change);  // gives what went wrong
    void Tell(const char* text, const std::string& name, LogKind kind);
    std::optional<Account> SignIn(const std::string& server, const std::string& refused);

    void FillList();
    std::vector<std::string> SelectedNames() const;
    void AddMirror();
    void DeleteMirrors();
    void EditProperties(const std::string& name) override;
    void EnableMirrors();
    void Changed() override;  // a mirror, by the person
    void ShowMirrors();
    void PromptRestart();
    void SetViewMode(int mode);

    void ShowState();
    void ShowTitles() override;
    void ShowMinimized();
    void HideIfMinimized();
    bool MayClose() override;
    void BeforePlace() override;
    void changeEvent(QEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

    Preferences m_preferences;
    bool m_isToStart;
    bool m_isRunning = false;
    std::string m_reflected;  // the mirror that is being reflected; empty without one
    int m_viewMode;

    platform::StatusBar* m_status;
    platform::List<CLxMirrorDef>* m_list = nullptr;
    platform::ListPages* m_pages = nullptr;
    CLxMirrorLogView* m_log = nullptr;
    CLxMirrorTreeView* m_tree = nullptr;
    QSystemTrayIcon m_icon;
    int m_picture = 0;
    platform::WindowTimer m_animation;
    platform::WindowTimer m_reachable;  // while it is hidden
    std::string m_awaited;              // the file that is to come
    platform::WindowTimer m_arrival;
    platform::WindowTimer m_late;  // then the window tells that it still waits
    std::shared_ptr<LogFile> m_logFile = std::make_shared<LogFile>();
    platform::FileWorker m_logWork;
    MirrorRunner m_runner;
};

}  // namespace mirror
