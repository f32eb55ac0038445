// The operator's console: pick a sign and a file, press P, and the sign plays it. Pages of cells do it with a click.
#pragma once

#include <QComboBox>
#include <QLabel>
#include <QStackedWidget>
#include <QTabBar>

#include "apps/display/console_commands.h"
#include "apps/display/files_view.h"
#include "apps/display/interface_bar.h"
#include "apps/display/interface_link.h"
#include "apps/display/operated_sign.h"
#include "apps/display/page_view.h"
#include "apps/display/script_list.h"
#include "apps/display/script_runner.h"
#include "apps/display/selection.h"
#include "apps/display/sign_panel.h"
#include "apps/display/suite_programs.h"
#include "platform/window/key_filter.h"
#include "platform/window/main_window.h"

namespace display {

class CMainFrame : public platform::MainWindow {
public:
    enum Number { kPageTabs = 1001, kSelected = 1003, kSelectedFile = 1004, kFileType = 1041, kSelectionBar = 59410 };

    CMainFrame();
    ~CMainFrame() override;

protected:
    bool MayClose() override;
    void SeenChanged(bool isSeen) override;

private:
    void AddCommands();
    QWidget* MakeTopBar();
    QWidget* MakeSelectionBar();
    bool PressKey(const QKeyEvent& key);
    bool PressArrow(int down, int right);

    // What the operator has selected
    bool IsPageSelected() const { return m_selection.page > 0; }
    PageMode Mode() const;
    void BuildPageTabs();
    void ApplyPageMode();
    void ShowBottomBar();
    void PlaceChanged();
    void FileChanged();
    void FileTypeChanged();
    void ShowFiles();
    void ShowSelection();
    void UpdateTitle();

    // The sign
    void SignChanged(bool isFirst);
    void CheckRunningSchedule();
    void SendSequence(SendKind kind);
    std::optional<PlayOrder> AskForOrder();
    void StepFrame(int delta);
    bool IsSignSelected() const;  // or the operator reads that one has to be
    void TellSign(OperatedSign::Order order);

    // Other programs
    void PreviewFile();
    void EditFile();

    // Scripts
    void PlayScript();
    void RunScript(const std::string& path, std::optional<bool> goesLive = {});
    void HearScript(ScriptEvent event, int line);
    void AskToGoOn();
    void OnFieldRequest();
    void AcceptFields();
    void PreviewChanged();
    void ShowPreview();

    void ConfigurePages();
    void ConfigureCategories();

    void ToggleOnTop();

    Selection m_selection;
    int m_times = 1;            // asked for last
    bool m_hasStarted = false;  // the first sign keeps the display mode that the operator had

    Pages m_pages;

    QTabBar* m_tabs = nullptr;
    QStackedWidget* m_views = nullptr;
    FilesView* m_files = nullptr;
    PageView* m_page = nullptr;
    SignPanel* m_panel = nullptr;
    QWidget* m_fileBar = nullptr;
    QComboBox* m_fileType = nullptr;
    QWidget* m_selectionBar = nullptr;
    QLabel* m_selected = nullptr;
    QLabel* m_selectedFile = nullptr;
    QPushButton* m_setDefault = nullptr;

    ScriptList* m_scriptList = nullptr;
    InterfaceBar* m_interfaceBar = nullptr;

    bool m_previewsScripts = false;
    std::string m_previewedScript;           // its data can go to the signs
    std::vector<std::string> m_fieldValues;  // that a script has asked for

    Previewer m_previewer;
    platform::OtherProgram m_monitor;
    OperatedSign m_sign;
    CLxScripting m_script;
    InterfaceLink m_link;
    platform::KeyFilter m_hotKeys;
};

}  // namespace display
