// The run-time log tool's window: the open database, and its editors side by side.
#pragma once

#include <QPointer>

#include "apps/runlog/record_view.h"
#include "platform/window/document_window.h"
#include "platform/window/status_bar.h"

namespace runlog {

class CMainFrame : public platform::MultiDocumentWindow {
public:
    CMainFrame();
    ~CMainFrame() override;

    // Asks for a database and opens it. False when there is none open then.
    bool OpenDatabase();

    // One more window when there is one already.
    void OpenEditor(EditorKind kind);

private:
    void AddCommands();
    void AddMenus();

    void Open();
    void Close();
    bool SaveRecords();         // what was typed in all editors
    bool CloseRecordWindows();  // false when the person wants to keep them, or a record can't be saved
    bool CloseWindows(const platform::Document* document = nullptr);  // all of them without one
    void ChooseEditor();
    void ActivateView();

    bool MayClose() override;
    void changeEvent(QEvent* event) override;

    std::string m_path;  // of the open database
    platform::Database m_database;
    EditorKind m_kind = EditorKind::Customers;  // of the next editor
    QPointer<CLxRTLRecordView> m_active;
    platform::StatusBar* m_status;  // tells which database is open
};

}  // namespace runlog
