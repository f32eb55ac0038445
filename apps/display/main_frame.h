// The operator's console: pick a sign and a file, press P, and the sign plays it. Pages of cells do it with a click.
#pragma once

#include <QComboBox>
#include <QPointer>
#include <QStackedWidget>
#include <QTabBar>
#include <optional>

#include "apps/display/console_commands.h"
#include "apps/display/failure_window.h"
#include "apps/display/files_view.h"
#include "apps/display/large_text.h"
#include "apps/display/operated_group.h"
#include "apps/display/operated_sign.h"
#include "apps/display/page_view.h"
#include "apps/display/previewer.h"
#include "apps/display/script_desk.h"
#include "apps/display/selection.h"
#include "apps/display/sign_panel.h"
#include "libs/commondlg/sequences/properties_sheet.h"
#include "platform/window/key_filter.h"
#include "platform/window/main_window.h"

namespace display {

class CMainFrame : public platform::MainWindow {
public:
    static constexpr std::string_view kTitle = "Orvid Display Control";

    enum Number { kPageTabs = 1001, kSelected = 1003, kSelectedFile = 1004, kFileType = 1041, kSelectionBar = 59410 };

    CMainFrame();
    ~CMainFrame() override;

protected:
    bool MayClose() override;
    void SeenChanged(bool isSeen) override;
    void changeEvent(QEvent* event) override;

private:
    // What menus do, see frame_commands.cpp
    void AddCommands();
    void AddCommandsOfSigns();
    void AddCommandsOfPages();
    void AddCommandsOfFiles();
    void AddCommandsOfGroups();
    void AddCommandsOfView();
    void AddMenus();
    void Stop();
    void Blank();
    void EndSchedule();
    void ShowTypedFrame();
    void ControlWindows();
    void ControlDimming();
    void DownloadToGroup();
    void ControlGroupService();
    void ShowDetails(bool showsDetails);
    void Refresh();

    QWidget* MakeTopBar();
    QWidget* MakeSelectionBar();
    bool PressKey(const QKeyEvent& key);
    bool PressArrow(int down, int right);

    // What the operator has selected
    bool IsPageSelected() const { return m_selection.page > 0 && m_selection.page <= std::ssize(m_pages); }
    const std::shared_ptr<DisplayPage>& Page() const { return m_pages[static_cast<size_t>(m_selection.page) - 1]; }
    PageMode Mode() const;
    void BuildPageTabs();
    void LookForPages();
    void ApplyPageMode();
    QWidget& BottomBar() const;  // of the mode: nobody clicks there
    void ShowBottomBar();
    void PlaceChanged();
    void FileChanged();
    void FileTypeChanged();
    std::string FolderOfFiles() const;
    void ShowFiles();
    void ShowSelection();
    void UpdateTitle();

    // The sign
    void SignChanged(bool isFirst);
    void GroupChanged();
    void CheckRunningSchedule();
    void ShowFailure(SignFailure failure);
    void SendSequence(SendKind kind);
    std::optional<PlayOrder> AskForOrder(SendKind kind);
    void StepFrame(int delta);
    bool IsSignSelected() const;  // or the operator reads that one has to be
    std::string NameOf(int command);
    void TellSign(int command, OperatedSign::Order order);

    // A group, where one is selected: what is done to it is done to all its signs.
    bool IsGroupSelected() const { return !IsPageSelected() && m_group.IsSelected(); }
    void TellSigns(int command, OperatedSign::Order order, OperatedGroup::Order groupOrder);
    void EditGroups(int32_t group);
    void ShowFilesMenu(QPoint place);

    // Other programs
    void PreviewFile();
    void EditFile();
    void ShowPropertiesOfFile();
    void ShowProperties(const std::string& path);

    void ConfigurePages();
    void ConfigureCategories();

    void ToggleOnTop();

    Selection m_selection;
    int m_times = 1;           // asked for last
    std::string m_signOfMode;  // for which the display mode was chosen; empty for the one that the operator had before

    Pages m_pages;

    QTabBar* m_tabs = nullptr;
    QStackedWidget* m_views = nullptr;
    FilesView* m_files = nullptr;
    PageView* m_page = nullptr;
    SignPanel* m_panel = nullptr;
    QWidget* m_fileBar = nullptr;
    QComboBox* m_fileType = nullptr;
    QWidget* m_selectionBar = nullptr;
    FittingLabel* m_selected = nullptr;
    FittingLabel* m_selectedFile = nullptr;
    QPushButton* m_setDefault = nullptr;

    FailureWindow* m_failures = nullptr;
    QPointer<QDialog> m_scheduleQuestion;      // whether the sign is to end
    std::string m_askedSchedule;               // this one
    QPointer<CLxCmnDlgFileProp> m_properties;  // stays open, and follows the selected file
    Previewer m_previewer;
    platform::OtherProgram m_monitor;
    platform::OtherProgram m_ravex;
    OperatedSign m_sign;
    OperatedGroup m_group;
    std::optional<ScriptDesk> m_scripts;  // once there is a window for it
    platform::KeyFilter m_hotKeys;
};

}  // namespace display
