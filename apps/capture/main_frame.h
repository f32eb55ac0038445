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
    std::vector<std::string> AskFilesToOpen() override;
    std::string AskPath(const platform::Document& document) override;
    std::string Choose(platform::FileQuestion question);

    void AddCommands();
    void AddMenus();
    void AddServiceBar();

    void ShowState();
    void StartService();
    void StopService();
    void OfferRestart();  // for what the service reads when it starts

    void AddActiveFile();
    void RemoveActiveFile();

    platform::ServiceState m_state = platform::ServiceState::NotInstalled;
    CLxCRtdStatusTree* m_tree;
    bool m_isRestarting = false;
    platform::WindowTimer m_timer;
};

}  // namespace captureeditor
