/*
 * Builds the scheduler's main window and ties schedules, their views and the shared bars together.
 * The constructor tells the base class how to make a document and its list, then adds the commands
 * before the menus and the toolbar that refer to them by number. Views receive the window as their
 * surroundings, through which they can have an event described or a sequence's properties shown.
 * Paths of new, opened and saved schedules come from one file dialog, whose empty answer means
 * that none was chosen.
 */
#include "apps/schedule/main_frame.h"

#include <QScreen>
#include <algorithm>

#include "apps/schedule/event_dialogs.h"
#include "apps/schedule/schedule_view.h"
#include "apps/schedule/verification_view.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/commondlg/row_icons.h"
#include "platform/window/icons.h"
#include "platform/window/standard_commands.h"

namespace schedule {

using namespace platform;

static std::string AskForSchedule(tag_LX_FILE_MODE mode, std::string_view path, QWidget* parent) {
    CLxCmnDlgFileSel dialog(parent);
    dialog.SetMode(mode);
    dialog.SetType(LX_FILE_SCHEDULE);
    dialog.SetPath(path);
    return dialog.DoFileSelection();
}

CMainFrame::CMainFrame()
    : MultiDocumentWindow(
          "Lx Scheduler",
          {[this] {
               // The base class is constructed before m_status, so the pointer is not set yet when
               // this lambda is made. It is read through this only when a document reports a text;
               // no document may do so before the members are initialized.
               return std::make_unique<CLxSchedDoc>([this](const std::string& text) { m_status->SetText(0, text); });
           },
           [this](Document& document) { return new CLxSchedView(static_cast<CLxSchedDoc&>(document), *this); },
           {"LxSched Files", "*.sdx"}}),
      m_status(new StatusBar({1})),
      m_help(Make<QLabel>(1025)) {
    m_status->AddLockKeys();
    setStatusBar(m_status);
    AddCommands();
    AddMenus();
    const int allColumns = fontMetrics().averageCharWidth() * 140;
    // About 140 average characters wide, but no narrower than the window already is and no wider
    // than the screen. The inner max keeps the bounds in the order std::clamp requires: a window
    // of 800 on a screen of 700 gives 800 for both.
    resize(std::clamp(allColumns, width(), std::max(width(), screen()->availableSize().width())), height());

    m_help->setWordWrap(true);
    m_help->setMargin(5);
    // Two lines and both margins, fixed so that a long description does not take room from the
    // schedules.
    m_help->setFixedHeight(2 * m_help->fontMetrics().lineSpacing() + 2 * m_help->margin());
    m_help->setAlignment(Qt::AlignLeft | Qt::AlignTop);
    HandleBar(kHelpBar, AddDialogBar(147, "Help Bar", m_help, Qt::BottomDockWidgetArea,
                                     Qt::TopDockWidgetArea | Qt::BottomDockWidgetArea));
}

// The views were handed this object as their surroundings, so they must go while it is still a
// whole CMainFrame. Once the base class's destructor runs, the overrides here are no longer
// reached.
CMainFrame::~CMainFrame() {
    DeleteViews();
}

void CMainFrame::AddCommands() {
    // False without an open schedule too, which is why Verify can use ActiveDocument() unchecked.
    const CommandUpdate hasOrder = EnabledIf([this] {
        auto* schedule = static_cast<CLxSchedDoc*>(ActiveDocument());
        return schedule && schedule->Events().IsInNumberOrder();
    });
    GetCommands().Add({
        {kFileNew, "", "", "Begin a new schedule", [this] { MakeNew(); }},
        {kFileOpen, "", "", "Open a schedule"},
        {.number = kFileSaveAll, .text = "Save All"},
        {kPrint},
        {kPrintPreview},
        {kPrintSetup},
        {kEditUndo},
        {kEditCut},
        {kEditCopy},
        {kEditPaste},
        {kEditItem, "&Edit Item...", "Ctrl+E", "Change the selected event"},
        {kAddItem, "&Add Item...", "Ctrl+A", "Add an event below all others"},
        {kInsertItem, "&Insert Item...", "Ctrl+I", "Insert an event above the selected one"},
        {kDelete, "&Delete", "Ctrl+D", "Delete the selected events"},
        {kFindReplace, "Find / Replace...", "F5", "Find files, times and dates, and replace them"},
        {kSelectAll, "&Select All", "Ctrl+L", "Select all events"},
        {kFillDown, "&Down", "", "Copy the uppermost selected cell to those below"},
        {kFillUp, "&Up", "", "Copy the lowest selected cell to those above"},
        {kToolbar, "&Toolbar", "Ctrl+T"},
        {kStatusBar, "&Status Bar", "Ctrl+B"},
        {kHelpBar, "&Help Bar", "", "Show or hide the description of the selected event"},
        {kPreferences, "Pre&ferences...", "Ctrl+F", "Changes options"},
        {kVerifyTree, "&Verify Tree...", "Ctrl+R", "See what the schedule will do on some days", [this] { Verify(); },
         hasOrder},
        {kProperties, "&Properties", "Ctrl+M", "Show or hide the properties of the selected sequence"},
        {kAbout, "&About LxSched...", "", "", [this] { ShowAbout("LxSched", this); }},
    });
    SetRowIcons(GetCommands(), kEditItem, kAddItem, kInsertItem, kDelete);
    const std::pair<int, const char*> icons[] = {
        {kFindReplace, "<circle cx='6.5' cy='6.5' r='4'/><path d='M9.5 9.5l5 5'/>"},
        {kAbout, "<circle cx='8' cy='8' r='6.5'/><path d='M8 7v4.5M8 4.5v.1'/>"},
        {kVerifyTree, "<path d='M3.5 2v10.5h4M3.5 6.5h4M9.5 4.5h5v4h-5zM9.5 10.5h5v4h-5z'/>"},
    };
    for (const auto& [command, shapes] : icons) GetCommands().SetIcon(command, LineIcon(shapes));
}

void CMainFrame::AddMenus() {
    AddMenu("&File");
    AddMenu("&Edit", {kEditUndo, 0, kEditItem, kAddItem, kInsertItem, 0, kEditCut, kEditCopy, kEditPaste, kDelete, 0,
                      kFindReplace, kSelectAll});
    AddMenu("F&ill", {kFillDown, kFillUp});
    AddMenu("&View", {kHelpBar, 0, kPreferences, kProperties});
    AddMenu("&Window", {kVerifyTree});
    AddMenu("&Help");
    HandleBar(kToolbar, AddBar(128, "Toolbar", {kFileNew,  kFileOpen,  kFileSave, kFileSaveAll, 0,       kEditCut,
                                                kEditCopy, kEditPaste, 0,         kEditUndo,    0,       kFindReplace,
                                                0,         kEditItem,  kAddItem,  kInsertItem,  kDelete, kVerifyTree,
                                                0,         kPrint,     kAbout,    kHelpTopics}));
    HandleBar(kStatusBar, m_status);
}

// A schedule has its name from the start, so that its files can be told as seen from there.
void CMainFrame::MakeNew() {
    const std::string path = AskForSchedule(LX_FILE_SAVE_AS, "", this);
    if (!path.empty()) OpenOrCreate(path);
}

std::vector<std::string> CMainFrame::AskFilesToOpen() {
    const std::string path = AskForSchedule(LX_FILE_OPEN, "", this);
    return path.empty() ? std::vector<std::string>() : std::vector{path};
}

std::string CMainFrame::AskPath(const Document& document) {
    return AskForSchedule(LX_FILE_SAVE, document.Path(), this);
}

void CMainFrame::Verify() {
    auto& schedule = static_cast<CLxSchedDoc&>(*ActiveDocument());
    // Proposes today alone, with run times as the schedule has them set. If the plan is not
    // accepted, the return below comes before SetRunTimes, so the schedule keeps its setting and
    // gets no further view.
    VerificationPlan plan{{Today(), Today()}, schedule.HasRunTimes()};
    if (!EditPlan(plan, schedule.Events().GetDisplay().is24Hour, this)) return;
    schedule.SetRunTimes(plan.hasRunTimes);
    AddView(schedule, new CLxSchedVerTreeView(schedule, *this, plan), Role::Side);
}

void CMainFrame::ShowProperties(const std::string& path) {
    if (path.empty()) {
        if (m_properties) m_properties->accept();
        return;
    }
    if (!m_properties) {
        m_properties = new CLxCmnDlgFileProp(this);
        // Deletion waits for the event loop, as the dialog is still inside its own signal here.
        // Clearing the pointer at once lets the next call make a new sheet instead of filling the
        // one that is going.
        connect(m_properties, &QDialog::finished, this, [this] {
            m_properties->deleteLater();
            m_properties = nullptr;
        });
    }
    m_properties->ShowFileProperties(path);
}

bool CMainFrame::MayClose() {
    // Done before the base class decides. If the window then stays open after all, the sheet
    // remains closed.
    ShowProperties("");  // saves them
    return DocumentWindow::MayClose();
}

void CMainFrame::Describe(const std::string& event) {
    m_help->setText(ToQt(event));
}

}  // namespace schedule
