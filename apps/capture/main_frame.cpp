/*
 * Builds the editor's window around open capture files and lets people control the capture service
 * from it. A timer keeps m_state fresh through ShowState, and that state decides whether the
 * service can be started or stopped and whether a restart is worth asking about. A saved file or a
 * changed list of active files leads to an offer to restart; before the restart, changed documents
 * can be saved, and a cancel there calls it off. m_isRestartDue remembers saves not yet answered
 * for, and m_isBusy holds back the posted offers while such questions are open.
 */
#include "apps/capture/main_frame.h"

#include <QLabel>
#include <QPushButton>
#include <QScopedValueRollback>
#include <algorithm>

#include "apps/capture/capture_view.h"
#include "apps/capture/command_numbers.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/fields.h"
#include "libs/commondlg/row_icons.h"
#include "libs/commondlg/signs/switch_service.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/slow_folders.h"
#include "platform/window/command_button.h"
#include "platform/window/icons.h"
#include "platform/window/posted_calls.h"
#include "platform/window/standard_commands.h"
#include "platform/window/status_bar.h"

namespace captureeditor {

using namespace platform;

namespace {

constexpr char kService[] = "LxCRtdS";
constexpr int kPeriod = 300;  // at which the service is looked at, in milliseconds

}  // namespace

CMainFrame::CMainFrame()
    : MultiDocumentWindow("LxCRtd",
                          {[this] { return std::make_unique<CLxCRtdDoc>([this] { FileSaved(); }); },
                           [](Document& document) { return new CLxCRtdView(static_cast<CLxCRtdDoc&>(document)); },
                           {"LxCRtd Files", "*.cpx"},
                           10}),
      m_tree(new CLxCRtdStatusTree),
      m_timer([this] { ShowState(); }) {
    auto* status = new StatusBar;
    status->AddLockKeys();
    setStatusBar(status);
    // The order matters: menus and buttons refer to the commands, and ShowState looks up the label
    // that AddServiceBar makes, so the timer starts last.
    AddCommands();
    AddMenus();
    AddServiceBar();
    ShowState();
    m_tree->Refresh();
    m_timer.Start(kPeriod);
}

void CMainFrame::AddCommands() {
    // These comparisons rest on the order of ServiceState's values: a service can be started when
    // stopped or from ContinuePending on, and stopped from Running on.
    const auto mayStart =
        EnabledIf([this] { return m_state == ServiceState::Stopped || m_state >= ServiceState::ContinuePending; });
    const auto mayStop = EnabledIf([this] { return m_state >= ServiceState::Running; });
    const auto hasFile = EnabledIf([this] { return m_tree->IsFileSelected(); });
    // Entries without an action of their own are carried out elsewhere; CLxCRtdView handles those
    // on transmissions, ports and printing.
    GetCommands().Add({
        {kFileNew, "", "", "Begin a new capture file"},
        {kFileOpen, "", "", "Open a capture file"},
        {.number = kFileSaveAll, .text = "Save All"},
        {kPrint},
        {kPrintPreview},
        {kPrintSetup},
        {kPrintToClipboard, "Print To Clipboard", "", "Put the printout on the clipboard as text"},
        {kEditCut},
        {kEditCopy},
        {kEditPaste},
        {kFileDescription, "&File Description", "", "Say what the file is for"},
        {kPorts, "P&orts", "", "Brings up \"Edit-Ports\" dialog."},
        {kEditTransmission, "&Edit Trans", "Ctrl+E",
         "Brings up the \"Edit transmission\" dialog for the selected transmission"},
        {kAddTransmission, "&Add Trans", "Ctrl+A", "Adds a new transmission to the end of the file"},
        {kInsertTransmission, "&Insert Trans", "Ctrl+I", "Inserts a new transmission at the selected position"},
        {kDeleteTransmission, "&Delete", "Ctrl+D", "Deletes the selected transmission"},
        {kSelectAll, "&Select All", "", "Select all transmissions"},
        {kStartService, "Sta&rt Service", "", "Start the capture service", [this] { StartService(); }, mayStart},
        {kStopService, "St&op Service", "", "Stop the capture service", [this] { StopService(); }, mayStop},
        {kAddActiveFile, "&Add Active File", "", "Have the service carry out a capture file",
         [this] { AddActiveFile(); }},
        {kRemoveActiveFile, "&Remove Active File", "", "Have the service leave out the selected file",
         [this] { RemoveActiveFile(); }, hasFile},
        {kRefresh, "Re&fresh", "F5", "Ask the service again how its ports stand", [this] { m_tree->Refresh(); }},
        {kToolbar},
        {kStatusBar},
        {kAbout, "&About LxCRtd...", "", "", [this] { ShowAbout("LxCRtd", this); }},
    });
    SetRowIcons(GetCommands(), kEditTransmission, kAddTransmission, kInsertTransmission, kDeleteTransmission);
    GetCommands().SetIcon(kPorts, LineIcon("<path d='M1.5 8h3l1.5-4.5 3 9L10.5 8h4'/>"));
}

void CMainFrame::AddMenus() {
    AddMenu("&File", {kPrintToClipboard, 0, kStartService, kStopService, kAddActiveFile, kRemoveActiveFile});
    AddMenu("&Edit", {kFileDescription, kPorts, 0, kEditTransmission, kAddTransmission, kInsertTransmission, 0,
                      kEditCut, kEditCopy, kEditPaste, kDeleteTransmission, 0, kSelectAll});
    AddMenu("&View", {kRefresh});
    AddMenu("&Window");
    AddMenu("&Help");
    HandleBar(kToolbar,
              AddBar(128, "Toolbar",
                     {kFileNew, kFileOpen, kFileSave, 0, kEditCut, kEditCopy, kEditPaste, 0, kPorts, 0,
                      kEditTransmission, kAddTransmission, kInsertTransmission, kDeleteTransmission, 0, kPrint}));
    HandleBar(kStatusBar, statusBar());
}

void CMainFrame::AddServiceBar() {
    const auto button = [this](int command, std::string_view text) {
        auto* made = Make<QPushButton>(command, text);
        BindToCommand(*made, GetCommands(), command);
        return made;
    };
    auto* contents = new QWidget;
    contents->setLayout(Column({
        Row({button(kStartService, "&Start Service"), button(kStopService, "S&top Service"), Stretch()}),
        Row({new QLabel(ToQt("Service Status:")), {Make<QLabel>(kState), 1}}),
        LabelOf("Active File &List  (F5=Refresh):", m_tree),
        {m_tree, 1},
        Row({button(kAddActiveFile, "&Add File"), button(kRemoveActiveFile, "&Remove File"), Stretch()}),
    }));
    AddDialogBar(135, "Service", contents, Qt::LeftDockWidgetArea, Qt::LeftDockWidgetArea | Qt::RightDockWidgetArea)
        ->setFeatures(QDockWidget::DockWidgetMovable | QDockWidget::DockWidgetFloatable);  // no command brings it back
}

// --- The service

void CMainFrame::ShowState() {
    m_state = ServiceManager::State(kService);
    Control<QLabel>(*this, kState)->setText(ToQt(GetServiceStateText(m_state)));
}

void CMainFrame::StartService() {
    SwitchService(this, kService, StartServiceAndWait);
    ShowState();
    TellWhetherItRuns(kService);
    m_tree->Refresh();
}

void CMainFrame::StopService() {
    const PromptAnswer answer = Ask({"All communications will stop.  Stop Custom RTD Service?", "",
                                     PromptIcon::Question, PromptButtons::YesNoCancel, PromptAnswer::Yes});
    // No and Cancel both leave the service as it is; the state and the tree are brought up to date
    // either way.
    if (answer == PromptAnswer::Yes) SwitchService(this, kService, StopServiceWithDependents);
    ShowState();
    m_tree->Refresh();
}

void CMainFrame::FileSaved() {
    m_isRestartDue = true;
    // Posted, so the question comes after the save has returned. When several files are saved at
    // once, the first call clears m_isRestartDue in WantsRestart and the others find nothing to
    // do. While m_isBusy is set the mark stays, for the code that is busy to deal with.
    Post{this}([this] {
        if (m_isRestartDue && !m_isBusy) OfferRestart();
    });
}

bool CMainFrame::WantsRestart() {
    // The state is read anew, as the last tick may be out of date. The mark is cleared whatever
    // the answer, so a No is not followed by the same question until the next save. Nothing is
    // asked when the state is Stopped or below.
    ShowState();
    m_isRestartDue = false;
    return m_state > ServiceState::Stopped && SaysYes("Restart Custom RTD Service?");
}

void CMainFrame::Restart() {
    SwitchService(this, kService, RestartServiceWithDependents);
    // Files saved during the questions of OfferRestart set the mark again; this restart has
    // covered them.
    m_isRestartDue = false;
    ShowState();
    TellWhetherItRuns(kService);
    m_tree->Refresh();
}

void CMainFrame::OfferRestart() {
    // The guard puts m_isBusy back on each way out, also after a refusal or a cancel.
    const QScopedValueRollback busy(m_isBusy, true);
    if (!WantsRestart()) return;
    // A restarted service sees what is on disk, so unsaved changes are asked about first; one
    // cancel ends this without a restart.
    for (Document* document : Documents())
        if (!DocumentWindow::MayClose(*document)) return;
    Restart();
}

bool CMainFrame::MayClose() {
    // Files saved while closing are answered for by the one question below, which comes even when
    // closing was cancelled.
    const QScopedValueRollback busy(m_isBusy, true);
    const bool mayClose = DocumentWindow::MayClose();
    if (m_isRestartDue && WantsRestart()) Restart();
    return mayClose;
}

// --- The files that it carries out

void CMainFrame::AddActiveFile() {
    const std::string path =
        AskForFile({.title = "Select Active File", .extension = ".cpx", .filters = {Type().files}}, this).value_or("");
    if (path.empty()) return;
    std::vector<std::string> files;
    CLxRegistry::GetActiveCRtdFiles(files);
    // Not a comparison of text: a path through a mapped network folder can name the same file as
    // one on drive C, and then counts as active already.
    if (std::ranges::any_of(files, [&](const std::string& file) { return IsSameInTime(file, path); })) {
        Ask({path + " is already active."});
        return;
    }
    files.push_back(path);
    if (!CLxRegistry::SetActiveCRtdFiles(files)) {
        Warn("Could not add file.");
        return;
    }
    // Offered only once the new list is stored, so that a restart finds it.
    OfferRestart();
    m_tree->Refresh();
}

void CMainFrame::RemoveActiveFile() {
    std::vector<std::string> files;
    CLxRegistry::GetActiveCRtdFiles(files);
    // The list is read anew and the selected name looked up in it, as it may have changed since
    // the tree was filled.
    const auto file = std::ranges::find_if(
        files, [selected = m_tree->SelectedFile()](const std::string& each) { return EqualNoCase(each, selected); });
    // Worked out before erasing, which makes `file` invalid.
    const bool isThere = file != files.end();
    if (isThere) files.erase(file);
    if (!isThere || !CLxRegistry::SetActiveCRtdFiles(files)) {
        Warn("Could not remove file.");
        return;
    }
    OfferRestart();
    m_tree->Refresh();
}

}  // namespace captureeditor
