// The designer's window: sequences side by side, and bars that tell of the frame on show.
#pragma once

#include "apps/designer/frame_view.h"
#include "apps/designer/workbench.h"
#include "platform/window/document_window.h"
#include "platform/window/status_bar.h"

namespace designer {

class CMainFrame : public platform::MultiDocumentWindow {
public:
    CMainFrame();
    ~CMainFrame() override;

private:
    std::vector<std::string> AskFilesToOpen() override;
    std::string AskPath(const platform::Document& document) override;
    void ShowTitles() override;
    void closeEvent(QCloseEvent* event) override;

    void AddCommands();
    void AddMenus();
    void AddBars();
    QToolBar* AddFieldBar(int number, std::string_view title, int command, QLayout* fields);

    CLxeditView* ActiveFrameView() const;
    void ShowFrame();  // on the bars
    void GoToTypedFrame();

    Workbench m_bench;
    platform::StatusBar* m_status;
};

}  // namespace designer
