// The schedule editor's window: schedules side by side, what the current event means in words, and the properties of
// its sequence.
#pragma once

#include <QLabel>
#include <QPointer>

#include "apps/schedule/schedule_doc.h"
#include "apps/schedule/surroundings.h"
#include "libs/commondlg/sequences/properties_sheet.h"
#include "platform/window/document_window.h"
#include "platform/window/status_bar.h"

namespace schedule {

class CMainFrame : public platform::MultiDocumentWindow, private Surroundings {
public:
    CMainFrame();
    ~CMainFrame() override;

    platform::Commands& GetCommands() override { return MultiDocumentWindow::GetCommands(); }

private:
    void Describe(const std::string& event) override;
    bool ShowsProperties() const override { return m_properties; }
    void ShowProperties(const std::string& path) override;

    bool MayClose() override;
    std::vector<std::string> AskFilesToOpen() override;
    std::string AskPath(const platform::Document& document) override;

    void AddCommands();
    void AddMenus();
    void MakeNew();
    void Verify();

    platform::StatusBar* m_status;
    QLabel* m_help;
    QPointer<CLxCmnDlgFileProp> m_properties;  // while they are shown
};

}  // namespace schedule
