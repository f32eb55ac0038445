// The capture-file editor's window: capture files side by side, and beside them the capture service with the files that
// it carries out.
#pragma once

#include "apps/capture/status_tree.h"
#include "platform/service/service_manager.h"
#include "platform/window/document_window.h"
#include "platform/window/window_timer.h"

namespace captureeditor {

class CMainFrame : public platform::MultiDocumentWindow {
public:
    static constexpr int kState = 1053;

    CMainFrame();

private:
    bool MayClose() override;

    void AddCommands();
    void AddMenus();
    void AddServiceBar();

    void ShowState();
    void StartService();
    void StopService();

    // The service reads its files when it starts.
    void FileSaved();
    void OfferRestart();
    bool WantsRestart();
    void Restart();

    void AddActiveFile();
    void RemoveActiveFile();

    platform::ServiceState m_state = platform::ServiceState::NotInstalled;
    CLxCRtdStatusTree* m_tree;
    bool m_isRestartDue = false;
    bool m_isBusy = false;  // with questions about files, after which one offer does for all that were saved
    platform::WindowTimer m_timer;
};

}  // namespace captureeditor
