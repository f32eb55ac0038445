// The operator's console: pick a sign and a file, press P, and the sign plays it.
#pragma once

#include <QComboBox>
#include <QLabel>

#include "apps/display/console_commands.h"
#include "apps/display/files_view.h"
#include "apps/display/operated_sign.h"
#include "apps/display/selection.h"
#include "apps/display/sign_panel.h"
#include "platform/service/other_program.h"
#include "platform/window/key_filter.h"
#include "platform/window/main_window.h"

namespace display {

class CMainFrame : public platform::MainWindow {
public:
    enum Number { kSelected = 1003, kSelectedFile = 1004, kFileType = 1041, kSelectionBar = 59410 };

    CMainFrame();
    ~CMainFrame() override;

protected:
    bool MayClose() override;
    void ToggleBar(QWidget& bar) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    void AddCommands();
    QWidget* MakeTopBar();
    QWidget* MakeSelectionBar();
    bool PressKey(const QKeyEvent& key);

    // What the operator has selected
    PageMode Mode() const;
    void ApplyPageMode();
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
    void TellSign(OperatedSign::Order order);

    // Other programs
    void PreviewFile();
    void EditFile();
    void StartOther(platform::OtherProgram& program, const char* name);

    void ToggleOnTop();
    void WatchWhileVisible();

    Selection m_selection;
    int m_times = 1;            // asked for last
    bool m_hasStarted = false;  // the first sign keeps the display mode that the operator had

    FilesView* m_files = nullptr;
    SignPanel* m_panel = nullptr;
    QComboBox* m_fileType = nullptr;
    QWidget* m_selectionBar = nullptr;
    QLabel* m_selected = nullptr;
    QLabel* m_selectedFile = nullptr;
    QPushButton* m_setDefault = nullptr;

    platform::OtherProgram m_previewer;
    platform::OtherProgram m_monitor;
    OperatedSign m_sign;
    platform::KeyFilter m_hotKeys;
};

}  // namespace display
