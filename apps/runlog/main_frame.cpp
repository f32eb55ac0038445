/*
 * Runs the tool's main window, which holds one open database and lends it to the editors that work
 * on it. Commands reach the methods through a table that also greys them out while no database is
 * open. Opening goes from the dialog through OpenDatabase to Open, which tries the file on a
 * separate connection and takes it over only when it proves to be a log. Replacing the database or
 * maintaining its file first needs the record windows closed, because their views refer to the
 * same m_database. Records are saved quietly when their window is left, and with questions where
 * somebody asked for the save.
 */
#include "apps/runlog/main_frame.h"

#include <QEvent>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <algorithm>
#include <array>

#include "apps/runlog/billing_dialog.h"
#include "apps/runlog/command_numbers.h"
#include "apps/runlog/maintenance.h"
#include "apps/runlog/open_dialog.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/warn.h"
#include "libs/runlog/runlog.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/icons.h"
#include "platform/window/progress.h"
#include "platform/window/standard_commands.h"

namespace runlog {

using namespace platform;

namespace {

constexpr int kPatience = 500;  // milliseconds while others write; a click may need the log ten times

}  // namespace

// The two functions handed to the base run later, when a document or view is made. So the document
// gets the value that m_kind has at that moment, and the views get m_database by reference:
// opening another file changes the object they all look at.
CMainFrame::CMainFrame()
    : MultiDocumentWindow("LXRTL", {[this] { return std::make_unique<CLxRTLDoc>(m_kind); },
                                    [this](Document& document) {
                                        return new CLxRTLRecordView(static_cast<CLxRTLDoc&>(document), m_database,
                                                                    GetCommands());
                                    }}),
      m_status(new StatusBar({1})) {
    setAcceptDrops(false);
    // Menus and bars refer to commands by number, so the commands are added before them.
    AddCommands();
    AddMenus();
    connect(static_cast<QMdiArea*>(centralWidget()), &QMdiArea::subWindowActivated, this, [this] { ActivateView(); });
}

// The views go here, while m_database still exists. Left to the base class, they would be deleted
// after the members they refer to.
CMainFrame::~CMainFrame() {
    if (m_active) m_active->SaveRecord(CLxRTLRecordView::Saving::Quiet);  // the person's session may end
    DeleteViews();
}

void CMainFrame::AddCommands() {
    // These conditions are functions and not values, so a command follows the database as it opens
    // and closes. With no database open only opening, compacting and repairing are left of the
    // commands for databases.
    const CommandUpdate isOpen = EnabledIf([this] { return m_database.IsOpen(); });
    const CommandUpdate isClosed = EnabledIf([this] { return !m_database.IsOpen(); });
    const CommandUpdate hasEditor = EnabledIf([this] { return ActiveDocument(); });
    const auto open = [this](EditorKind kind) { return [this, kind] { OpenEditor(kind); }; };
    // Wraps a job on the open file: it runs only once the record windows are closed, and reads
    // m_path at the click, so it gets the path of the database that is open then.
    const auto maintain = [this](auto work) {
        return [this, work] {
            if (CloseRecordWindows()) work(m_path, this);
        };
    };
    GetCommands().Add({
        {kFileNew, "&New...", "", "Choose an editor to open", [this] { ChooseEditor(); }, isOpen},
        {kFileOpen, "&Open Database...", "", "Open a run-time log", [this] { OpenDatabase(); }},
        {kFileClose, "", "", "Close the editor, or the database", [this] { Close(); }, isOpen},
        {kFileSave, "", "", "Save the record"},
        {kPrintSetup},
        {kEditUndo},
        {kEditCut},
        {kEditCopy},
        {kEditPaste},
        {kStandardToolbar, "&Standard Toolbar", "", "Show or hide the toolbar"},
        {kDatabaseToolbar, "&Database Toolbar", "", "Show or hide the buttons for records and editors"},
        {kToolsToolbar, "&Tools Toolbar", "", "Show or hide the buttons for database files"},
        {kStatusBar},
        {kCustomers, "&Add/Edit Customers", "", "Who pays for what signs play", open(EditorKind::Customers), isOpen},
        {kFiles, "Associate &Files with Customers", "", "Whose sequences they are", open(EditorKind::Files), isOpen},
        {kRates, "Edit &Rate Codes", "", "What a play costs a customer", open(EditorKind::Rates), isOpen},
        {kTimeSlots, "Edit &Time Slots", "", "Which rate holds when", open(EditorKind::TimeSlots), isOpen},
        {kBilling, "&Do Billing", "", "See and print the bills",
         [this] {
             // The dialog gets paths and not m_database, so what is still only typed into a window
             // must be in the file first. A record that can't be saved keeps the dialog from
             // opening.
             if (SaveRecords()) CLxRTLBillingDlg(std::string(FolderOf(ConfiguredLog())), m_path, this).exec();
         },
         isOpen},
        {kCompact, "&Compact Database...", "", "Copy a closed database without its unused room",
         [this] { CompactDatabase(this); }, isClosed},
        {kRepair, "&Repair Database...", "", "Mend a closed database", [this] { RepairDatabase(this); }, isClosed},
        {kSynchronize, "&Synchronize...", "", "Make the database and a replica of it alike",
         maintain(SynchronizeWithReplica), isOpen},
        {kMakeReplica, "&Make Replica...", "", "Make a copy that can be changed elsewhere", maintain(MakeReplicaOf),
         isOpen},
        {kFirstRecord, "&First Record", "F5", "Go to the first record"},
        {kPreviousRecord, "&Previous Record", "F6", "Go to the previous record"},
        {kNextRecord, "&Next Record", "F7", "Go to the next record, behind the last one to a new one"},
        {kLastRecord, "&Last Record", "F8", "Go to the last record"},
        {kAddRecord, "&Add Record", "Ctrl+A", "Add a record"},
        {kDeleteRecord, "&Delete Record", "Ctrl+D", "Delete the record"},
        {kDeleteAll, "D&elete All", "", "Delete all records of the table"},
        {kNewWindow},
        {kCloseAll, "C&lose All", "", "Close all editors", [this] { CloseWindows(); }, hasEditor},
        {kAbout, "&About LXRTL...", "", "", [this] { ShowAbout("LXRTL", this); }},
    });
    const std::pair<int, const char*> icons[] = {
        {kCustomers, "<circle cx='8' cy='5' r='3'/><path d='M2.5 14.5a5.5 5.5 0 0 1 11 0'/>"},
        {kFiles,
         "<path d='M2.5 1.5h5l2 2v5h-7zM7.5 1.5v2h2'/><circle cx='11.5' cy='9.5' r='2'/><path d='M7.5 15a4 4 0 0 "
         "1 8 0'/>"},
        {kRates, "<path d='M1.5 8.5v-6h6l7 7-6 6z'/><circle cx='4.5' cy='5.5' r='.8'/>"},
        {kTimeSlots, "<circle cx='8' cy='8' r='6.5'/><path d='M8 4v4.5l3 2'/>"},
        {kBilling, "<path d='M3.5 1.5h9v13l-2-1.5-2.5 1.5-2.5-1.5-2 1.5zM6 5.5h4M6 8.5h4'/>"},
        {kCompact, "<path d='M2.5 8h11M8 1v4.5M6 3.5l2 2 2-2M8 15v-4.5M6 12.5l2-2 2 2'/>"},
        {kRepair, "<path d='M2.5 13.5l6-6M9.5 2a3.5 3.5 0 0 0 4.5 4.5l-2.5 2.5-4-4z'/>"},
        {kSynchronize, "<path d='M2.5 7a5.5 5.5 0 0 1 10-2M13.5 1.5v4h-4M13.5 9a5.5 5.5 0 0 1-10 2M2.5 14.5v-4h4'/>"},
        {kMakeReplica, "<path d='M1.5 3.5h6v9h-6zM1.5 6.5h6M10 8h5M12.5 5.5l2.5 2.5-2.5 2.5'/>"},
        {kFirstRecord, "<path d='M3.5 3v10M12.5 3.5v9l-6-4.5z'/>"},
        {kPreviousRecord, "<path d='M11 3.5v9l-6-4.5z'/>"},
        {kNextRecord, "<path d='M5 3.5v9l6-4.5z'/>"},
        {kLastRecord, "<path d='M12.5 3v10M3.5 3.5v9l6-4.5z'/>"},
        {kAddRecord, "<path d='M8 2.5v11M2.5 8h11'/>"},
        {kDeleteRecord, "<path d='M3.5 3.5l9 9M12.5 3.5l-9 9'/>"},
        {kAbout, "<circle cx='8' cy='8' r='6.5'/><path d='M8 7v4.5M8 4.5v.1'/>"},
    };
    for (const auto& [command, shapes] : icons) GetCommands().SetIcon(command, LineIcon(shapes));
}

void CMainFrame::AddMenus() {
    // What edits no files has less in this menu than others.
    GetCommands().AddTo(*menuBar()->addMenu(QStringLiteral("&File")),
                        {kFileOpen, kFileClose, kFileSave, 0, kPrintSetup, 0, kExit});
    AddMenu("&Edit");
    AddMenu("&View", {kStandardToolbar, kDatabaseToolbar, kToolsToolbar});
    AddMenu("&Record",
            {kFirstRecord, kPreviousRecord, kNextRecord, kLastRecord, 0, kAddRecord, kDeleteRecord, kDeleteAll});
    AddMenu("&Command", {kCustomers, kFiles, kRates, kTimeSlots, 0, kBilling});
    AddMenu("&Tools", {kCompact, kRepair, 0, kSynchronize, kMakeReplica});
    AddMenu("&Window", {kCloseAll});
    AddMenu("&Help");

    HandleBar(kStandardToolbar,
              AddBar(128, "Toolbar", {kFileSave, kFileOpen, 0, kEditCut, kEditCopy, kEditPaste, 0, kAbout}));
    HandleBar(kToolsToolbar, AddBar(129, "Tools", {kRepair, kCompact, 0, kSynchronize, kMakeReplica}));
    QToolBar* database =
        AddBar(130, "Database", {kAddRecord, kDeleteRecord, 0, kCustomers, kFiles, kRates, kTimeSlots, kBilling});
    addToolBar(Qt::LeftToolBarArea, database);
    HandleBar(kDatabaseToolbar, database);
    m_status->AddLockKeys();
    // The main window owns the status bar from here on; m_status only points to it.
    setStatusBar(m_status);
    HandleBar(kStatusBar, m_status);
}

// The result tells whether a database is open afterwards, not whether the chosen one is: after
// Cancel, or when a record window stays, the old database is still open and the answer is true.
bool CMainFrame::OpenDatabase() {
    CLxRTLOpenDlg dialog(this);
    if (dialog.exec() != QDialog::Accepted || !CloseRecordWindows()) return m_database.IsOpen();
    // The old database is closed before the new one is tried, so a failure leaves none open.
    // m_path then names the file that failed, which is why the status bar goes by IsOpen and not
    // by the path.
    m_database.Close();
    m_path = dialog.Path();
    Open();
    m_status->SetText(0, m_database.IsOpen() ? m_path : "");
    return m_database.IsOpen();
}

// Leaves m_database as it was when the file can't be used, and says why. Callers close the old
// database before.
void CMainFrame::Open() {
    struct Opened {
        std::shared_ptr<Database> log = {};  // null when it could not be opened
        bool isOther = false;                // than a log
    };
    // A computer whose signs have not played yet has none.
    const bool mayBeNew = EqualNoCase(m_path, ConfiguredLog());
    // The work holds copies of the path and the flag and a database of its own. It touches no
    // member of the window, whatever becomes of the wait for it.
    const auto open = [mayBeNew, path = m_path](Progress& progress) -> Opened {
        progress.Report(0, 0, "Opening " + path);
        const auto log = std::make_shared<Database>();
        // The first look is for reading only, so that a wrong path creates no file and a foreign
        // database isn't changed before it is recognized.
        const Error error = log->Open(path, DbOpen::Read);
        // A missing file is let through only for the configured log, and OpenRunTimeLog then makes
        // it. The same error for another path ends here.
        if (error && !(mayBeNew && error == kErrorFileNotFound)) return {};
        if (!error && !ValidateDatabase(*log)) return {.isOther = true};
        // Lets the person's Cancel reach a database call that is under way. The function refers to
        // progress, which belongs to this work alone, so it must be taken off again before the
        // database is handed out.
        log->SetWatch([&] { return !progress.IsCancelled(); });
        if (OpenRunTimeLog(*log, RunLog::Counts, path)) return {};
        log->SetWatch({});
        log->SetBusyLimit(kPatience);
        return {.log = log};
    };
    // No value means that the work brought no result in time or was cancelled. It is treated like
    // a file that could not be opened: no log, and not a foreign one.
    const Opened opened = RunWithProgress(this, "Open Database", open).value_or(Opened());
    if (opened.log) {
        m_database = std::move(*opened.log);
        return;
    }
    Warn(opened.isOther
             ? Format("The database  %s  does not appear to be a valid Run Time Logging database!", m_path.c_str())
             : "LXRTL.mdb could not be opened!  Make sure that the file\nis in the configured data path");
}

// Works in two steps: with an active editor its windows are closed, and only a call without one
// closes the database. So no editor is active when its database goes.
void CMainFrame::Close() {
    if (const Document* editor = ActiveDocument()) {
        CloseWindows(editor);
    } else {
        m_database.Close();
        m_status->SetText(0, "");
    }
}

// With no editor open there is no question. Otherwise both the person and every window must agree,
// and windows closed before one refuses stay closed.
bool CMainFrame::CloseRecordWindows() {
    if (Documents().empty()) return true;
    return SaysYes(
               "All record sets must be closed in order to execute this operation.\nWould you like to close all open "
               "record set windows?") &&
           CloseWindows();
}

// Stops at the first record that can't be saved; those saved before it remain saved. Unlike the
// quiet saving on a change of window, this may ask questions.
bool CMainFrame::SaveRecords() {
    for (QMdiSubWindow* window : static_cast<QMdiArea*>(centralWidget())->subWindowList()) {
        auto* view = dynamic_cast<CLxRTLRecordView*>(window->widget());
        if (view && !view->SaveRecord()) return false;
    }
    return true;
}

// An editor can have several windows, so the document is compared and each window that shows it is
// closed. The list is a copy, which closing windows doesn't disturb. The first window that refuses
// ends the loop with false.
bool CMainFrame::CloseWindows(const Document* document) {
    for (QMdiSubWindow* window : static_cast<QMdiArea*>(centralWidget())->subWindowList()) {
        const auto* view = dynamic_cast<CLxRTLRecordView*>(window->widget());
        if (view && (!document || &view->GetDocument() == document) && !window->close()) return false;
    }
    return true;
}

void CMainFrame::OpenEditor(EditorKind kind) {
    const std::vector<Document*> editors = Documents();
    const auto isOpen = [&](Document* editor) { return static_cast<CLxRTLDoc*>(editor)->kind == kind; };
    const auto found = std::ranges::find_if(editors, isOpen);
    if (found == editors.end()) {
        // Must be set before NewDocument, which makes the document through the function in the
        // constructor that reads m_kind.
        m_kind = kind;
        NewDocument();
    } else {
        // The new-window command works on the document in front, so the editor found is raised
        // first. The second window then shows the same document, and there is at most one document
        // of each kind.
        BringToFront(**found);
        GetCommands().Run(kNewWindow);
    }
}

// The popup uses the same commands as the menu, so picking an entry ends in OpenEditor. It opens
// at the upper left corner of the area for the editors.
void CMainFrame::ChooseEditor() {
    QMenu editors;
    GetCommands().AddTo(editors, {kCustomers, kFiles, kRates, kTimeSlots});
    editors.exec(centralWidget()->mapToGlobal(QPoint()));
}

// What was typed into the window that is left is saved, if it does.
void CMainFrame::ActivateView() {
    auto* view = dynamic_cast<CLxRTLRecordView*>(ActiveWidget());
    // A repeated signal for the same window would otherwise save a record in the middle of typing.
    if (view == m_active) return;
    // Quiet, because the person is already on the way to another window. m_active becomes null by
    // itself when its view is deleted, so a closed window isn't saved again here.
    if (m_active) m_active->SaveRecord(CLxRTLRecordView::Saving::Quiet);
    m_active = view;
    if (view) view->Activated();
}

// The event comes both when the window gains and when it loses the activation, so isActiveWindow
// decides between refreshing and saving. A message box takes the activation away as well, so the
// saving here must stay quiet.
void CMainFrame::changeEvent(QEvent* event) {
    MultiDocumentWindow::changeEvent(event);
    if (event->type() != QEvent::ActivationChange || !m_active) return;
    if (isActiveWindow())
        m_active->Activated();
    else
        m_active->SaveRecord(CLxRTLRecordView::Saving::Quiet);
}

// One record window that refuses to close keeps the whole tool open.
bool CMainFrame::MayClose() {
    return CloseWindows();
}

}  // namespace runlog
