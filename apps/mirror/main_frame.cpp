/*
 * Puts one file of mirrors on the screen as list, tree and log, runs its mirrors through m_runner,
 * and can hide behind an icon in the notification area. Each document gets new views from
 * MakeViews, and Changed refills them after an edit and offers a restart while mirrors run. What
 * the runner tells goes through AppendLog to the screen and, by way of m_logWork, to the log file.
 * m_isRunning, m_reflected and m_isToStart carry the state between commands, timers and callbacks,
 * and ShowState brings icon and status bar in line with it.
 */
#include "apps/mirror/main_frame.h"

#include <QApplication>
#include <QCloseEvent>
#include <QLineEdit>
#include <QTimer>
#include <array>

#include "apps/mirror/listing.h"
#include "apps/mirror/properties.h"
#include "apps/mirror/view_look.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/mirror/agreed_mirrors.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/window/dialog.h"
#include "platform/window/focus_below.h"
#include "platform/window/icons.h"
#include "platform/window/printing.h"
#include "platform/window/program.h"
#include "platform/window/standard_commands.h"

namespace mirror {

using namespace platform;

namespace {

constexpr char kSettings[] = "Settings";
constexpr int kPictures = 10;  // of the icon, while mirrors run
// This and the next three are milliseconds: five pictures a second, a look for the notification
// area every two seconds and for an awaited file every five, and one minute until the window comes
// up.
constexpr int kNextPicture = 200;
constexpr int kLookForArea = 2'000;
constexpr int kLookForFile = 5'000;
constexpr int kLateFile = 60'000;
constexpr size_t kMostUnwritten = 100'000;  // lines, while the folder of the log doesn't answer

constexpr char kMirrorShapes[] = "<path d='M2.5 3.5h4v9h-4zM9.5 3.5h4v9h-4z'/>";
constexpr char kDiskShapes[] = "<path d='M1.5 4.5h5l1.5 2h6.5v7h-13z'/>";
constexpr char kKeyShapes[] = "<circle cx='5' cy='8' r='3'/><path d='M8 8h6.5v3M11.5 8v2.5'/>";

QIcon IconOf(const CLxMirrorDef& mirror) {
    const std::string shapes = mirror.type == MirrorType::Disk ? kDiskShapes : kKeyShapes;
    return LineIcon(mirror.Has(MIRROR_ENABLED) ? shapes : shapes + "<path stroke='#c62828' d='M2 14L14 2'/>");
}

// The dot swings around the middle along a sine: pictures 0 and 5 have it at 8.0, picture 2 at
// 11.3 and picture 7 at 4.7. Ten pictures make one swing, so the last leads smoothly back to the
// first.
QIcon RunningIcon(int picture) {
    const double x = 8 + 3.5 * std::sin(2 * M_PI * picture / kPictures);
    return LineIcon(kMirrorShapes + Format("<circle fill='#2a8a3e' stroke='none' cx='%.1f' cy='8' r='2.5'/>", x));
}

std::string WholePath(const CLxMirrorDef& mirror, RootKey root, const std::string& path) {
    return mirror.type == MirrorType::Disk ? path : RootKeyName(root) + "\\" + path;
}

}  // namespace

CMainFrame::CMainFrame(bool startsMirrors)
    : SingleDocumentWindow("LxMirror",
                           {[] { return std::make_unique<CLxMirrorDoc>(); },
                            [this](Document& document) { return MakeViews(static_cast<CLxMirrorDoc&>(document)); },
                            {"LxMirr Files", "*.MRX"},
                            6}),
      m_isToStart(startsMirrors),
      m_viewMode(Profile().GetNumber(kSettings, "View_Mode", 3)),
      m_status(new StatusBar({1, 1})),
      m_animation([this] { m_icon.setIcon(RunningIcon(m_picture = (m_picture + 1) % kPictures)); }),
      m_reachable([this] {
          // If the notification area goes away while the window is hidden, nothing would be left
          // to click on. The window then comes back minimized.
          if (isHidden() && !QSystemTrayIcon::isSystemTrayAvailable()) ShowMinimized();
      }),
      m_arrival([this] { OpenAwaited(); }),
      m_late([this] {
          // The timer for the file still runs, so the file has not come. The window is brought up
          // for its message in the log to be seen.
          if (m_arrival.Runs() && (isHidden() || isMinimized())) showNormal();
      }),
      m_runner({.log = [this](const std::vector<LogLine>& lines) { AppendLog(lines); },
                .allStarted =
                    [this](int started) {
                        // When not one mirror could be started, the state must not stay at
                        // running. It may have been stopped before this answer comes, hence the
                        // check.
                        if (m_isRunning && started == 0) StopAllMirrors();
                    },
                .reflectionEnded = [this] { ReflectionEnded("REFLECTION FOR  %s  COMPLETE"); },
                .signIn = [this](const std::string& server,
                                 const std::string& refused) { return SignIn(server, refused); }}) {
    m_preferences.Load();
    m_runner.SetFatTolerance(m_preferences.usesFatTolerance);
    QApplication::setQuitOnLastWindowClosed(false);  // it is hidden most of the time
    setStatusBar(m_status);
    // The order matters: MakeIcon puts commands into its menu, and NewDocument leads to MakeViews,
    // which takes actions from the command table for the log.
    AddCommands();
    MakeIcon();
    NewDocument();
}

CMainFrame::~CMainFrame() = default;

// Runs for each new document, so the members for list, tree and log point to the views of the
// latest one.
QWidget* CMainFrame::MakeViews(CLxMirrorDoc& document) {
    auto* panes = new QSplitter;
    const auto typeOf = [](const CLxMirrorDef& one) -> std::string {
        return one.type == MirrorType::Disk ? "DISK" : "REGISTRY";
    };
    const auto sourceOf = [](const CLxMirrorDef& one) { return WholePath(one, one.sourceRoot, one.source); };
    const auto destinationOf = [](const CLxMirrorDef& one) {
        return WholePath(one, one.destinationRoot, one.destination);
    };
    m_list = new List<CLxMirrorDef>(
        1066,
        {{"Mirror Name", &CLxMirrorDef::name}, {"Type", typeOf}, {"Source", sourceOf}, {"Destination", destinationOf}});
    m_list->SetLook([](const CLxMirrorDef& mirror, int column) {
        return column == 0 ? CellLook{.icon = IconOf(mirror)} : CellLook{};
    });
    m_list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    connect(m_list, &QAbstractItemView::doubleClicked, this, [this] { GetCommands().Run(kProperties); });
    m_pages = new ListPages(m_list);
    m_pages->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_pages, &QWidget::customContextMenuRequested, this, [this](const QPoint& at) {
        QMenu menu;
        const std::vector<int> onItem = {kEnable, 0, kDelete, 0, kProperties};
        const std::vector<int> elsewhere = {kLargeIcons, kSmallIcons, kList, kDetails, 0, kAddMirror};
        // Brings the commands up to date with the selection before the menu shows them.
        GetCommands().Update();
        // The selection decides which menu comes, not the place that was clicked.
        GetCommands().AddTo(menu, SelectedNames().empty() ? elsewhere : onItem);
        menu.exec(m_pages->mapToGlobal(at));
    });
    m_log = new CLxMirrorLogView;
    m_log->setContextMenuPolicy(Qt::ActionsContextMenu);
    m_log->addActions({GetCommands().Action(kClearOutput), GetCommands().Action(kViewLogFile)});
    // Asked of the former tree before m_tree is replaced, so that the tree stays open or closed
    // from one document to the next. The first time there is none and it starts hidden.
    const bool hadTree = m_tree && m_tree->isVisible();
    m_tree = new CLxMirrorTreeView(document, *this);
    m_tree->setVisible(hadTree);
    for (QWidget* pane : std::initializer_list<QWidget*>{m_pages, m_tree, m_log}) panes->addWidget(pane);
    const int width = Profile().GetNumber(kSettings, "ColWidth", 200);
    // With the stored width at 200, the list gets 200, the tree 400, and the log what the window
    // has beyond 200, but at least 600.
    panes->setSizes({width, width * 2, std::max(600, this->width() - width)});
    panes->setStretchFactor(0, 0);
    // The log takes up the space when the window grows, and the list keeps its width.
    panes->setStretchFactor(2, 1);
    panes->setChildrenCollapsible(false);
    ApplyLooks();

    // The document has its path only when its views are there.
    QTimer::singleShot(0, panes, [this] {
        FillList();
        ShowState();
        // The order of the conditions matters: an untitled document leaves m_isToStart alone, and
        // the first one with a path uses it up, whatever the answer to MayStartByItself. Files
        // opened later don't start by themselves.
        if (Doc() && !Doc()->Path().empty() && std::exchange(m_isToStart, false) &&
            MayStartByItself(Doc()->Path(), *Doc()))
            StartAllMirrors(true);
    });
    // The pages are new and don't have the chosen look yet.
    SetViewMode(m_viewMode);
    return panes;
}

void CMainFrame::ApplyLooks() {
    for (const auto& [prefix, view] : {std::pair<const char*, QWidget*>(kListLook, m_pages), {kLogLook, m_log}}) {
        // Loaded afresh each time, so that it shows what the dialog for preferences has stored.
        ViewLook look{prefix};
        look.Load();
        look.ApplyTo(*view);
    }
}

void CMainFrame::AddCommands() {
    const auto hasMirror = [this] {
        return Doc() && std::ranges::any_of(Doc()->Slots(), [](const auto& one) { return !one.name.empty(); });
    };
    // hasMirror is captured by copy, since the command asks it long after this method has
    // returned.
    const CommandUpdate canStart = EnabledIf([=, this] { return hasMirror() && !IsBusy(); });
    const CommandUpdate canStop = EnabledIf([this] { return m_isRunning; });
    const CommandUpdate hasSelected = EnabledIf([this] { return !SelectedNames().empty(); });
    const auto look = [this](int mode) { return CheckedIf([this, mode] { return m_viewMode == mode; }); };
    GetCommands().Add({
        {kPrint, "", "", "Print the mirrors",
         [this] { Print(this, TextPages("LxMirror", Listing(Doc()->Path(), *Doc()))); }},
        {kPrintSetup},
        {kStart, "S&tart Mirror", "F9", "Start all mirrors that are enabled", [this] { StartAllMirrors(); }, canStart},
        {kStop, "&Stop Mirror", "F10", "Stop all mirrors", [this] { StopAllMirrors(); }, canStop},
        {kStopReflection, "Stop Re&flection", "Shift+Esc", "End the reflection", [this] { StopReflection(); },
         EnabledIf([this] { return IsReflecting(); })},
        {kReflectMenu, "&Reflect", "", "Bring the destination of one mirror up to date once", [] {},
         EnabledIf([=, this] { return hasMirror() && !IsBusy(); })},
        {kAddMirror, "&Add Mirror...", "Ctrl+A", "Add a mirror", [this] { AddMirror(); }},
        {kDelete, "&Delete Mirror", "Ctrl+D", "Delete the selected mirrors", [this] { DeleteMirrors(); }, hasSelected},
        {kProperties, "Pr&operties...", "Ctrl+R", "Change the selected mirror",
         [this] { EditProperties(SelectedNames().front()); }, hasSelected},
        {kEnable, "&Enable", "", "Enable or disable the selected mirrors", [this] { EnableMirrors(); },
         [this](CommandState& state) {
             // The text follows the first selected mirror, as EnableMirrors does, so it names what
             // will happen to all of them.
             const auto names = SelectedNames();
             const CLxMirrorDef* first = names.empty() ? nullptr : Doc()->FindMirror(names.front());
             state.isEnabled = first;
             state.text = first && first->Has(MIRROR_ENABLED) ? "D&isable" : "&Enable";
         }},
        {kClearOutput, "&Clear Output", "F7", "Empty the log on the screen", [this] { m_log->ClearLog(); }},
        {kViewLogFile, "&View Log File...", "F8", "Show the log as its file has it",
         [this] {
             // The runner may still hold lines. They are fetched first, then the writing gets a
             // limited time to finish, so the file is shown even if its folder is slow.
             m_runner.TellLog();
             m_logWork.Await(kFolderPatience);
             ShowLogFile(Doc()->Path().empty() ? "" : LogFile::PathFor(Doc()->Path()), this);
         }},
        {kShowTree, "Mirror &Tree", "Ctrl+T", "Show/Hide the mirror configuration tree control",
         [this] {
             m_tree->FillTree();
             m_tree->setVisible(!m_tree->isVisible());
         },
         CheckedIf([this] { return m_tree && m_tree->isVisible(); })},
        {kLargeIcons, "&Large Icons", "", "", [this] { SetViewMode(3); }, look(3)},
        {kList, "L&ist", "", "", [this] { SetViewMode(1); }, look(1)},
        {kSmallIcons, "S&mall Icons", "", "", [this] { SetViewMode(2); }, look(2)},
        {kDetails, "&Details", "", "", [this] { SetViewMode(0); }, look(0)},
        {kPreferences, "&Preferences...", "", "Change options",
         [this] {
             m_preferences.Load();  // as another window may have left them
             const bool isAccepted = EditPreferences(m_preferences, this);
             ApplyLooks();  // they are stored at once
             if (!isAccepted) return;
             m_preferences.Save();
             m_runner.SetFatTolerance(m_preferences.usesFatTolerance);
             ShowState();
         }},
        {kAbout, "&About LxMirror...", "", "", [this] { ShowAbout("LxMirror", this); }},
    });
    for (int slot = 0; slot < static_cast<int>(Mirrors::kMost); ++slot)
        GetCommands().Add(
            {{.number = kReflect + slot, .text = "Reflect", .run = [this, slot] { ReflectMirror(slot); }}});
    QMenu* reflect = GetCommands().MakeMenu(kReflectMenu);
    connect(reflect, &QMenu::aboutToShow, this, [this, reflect] {
        // Built anew at each opening, as names and flags may have changed.
        reflect->clear();
        // The number counts only slots with a name, while the action keeps the slot: with slots 0
        // and 2 in use the menu shows 1 and 2, and entry 2 reflects slot 2.
        for (int slot = 0, number = 1; slot < static_cast<int>(Mirrors::kMost); ++slot) {
            const std::string& name = Doc()->Slots()[slot].name;
            if (name.empty()) continue;
            const QString text = ToQt(Format("&%d. ", number++)) + CaptionOf(name);
            QAction* action = reflect->addAction(text);
            action->setEnabled(Doc()->Slots()[slot].Has(MIRROR_ENABLED));
            connect(action, &QAction::triggered, this, [this, slot] { ReflectMirror(slot); });
        }
    });
    const std::pair<int, const char*> icons[] = {
        {kStart, "<path d='M4.5 3v10l8-5z'/>"},
        {kStop, "<path d='M4 4h8v8H4z'/>"},
        {kAddMirror, "<path d='M8 3v10M3 8h10'/>"},
        {kDelete, "<path d='M3.5 3.5l9 9M12.5 3.5l-9 9'/>"},
        {kProperties, "<path d='M2.5 4.5h11M2.5 8h11M2.5 11.5h7'/>"},
        {kShowTree, "<path d='M3.5 2v10.5h4M3.5 6.5h4M9.5 4.5h5v4h-5zM9.5 10.5h5v4h-5z'/>"},
    };
    for (const auto& [command, shapes] : icons) GetCommands().SetIcon(command, LineIcon(shapes));
    AddMenu("&File");
    AddMenu("&View",
            {kLargeIcons, kSmallIcons, kList, kDetails, 0, kShowTree, 0, kClearOutput, kViewLogFile, 0, kPreferences});
    AddMenu("&Mirror", {kStart, kStop, 0, kReflectMenu, kStopReflection, 0, kAddMirror, kEnable, kDelete, kProperties});
    AddMenu("&Help");
    AddBar(128, "Toolbar",
           {kFileNew, kFileOpen, kFileSave, 0, kStart, kStop, 0, kAddMirror, kDelete, kProperties, 0, kShowTree, 0,
            kPrint});
}

void CMainFrame::MakeIcon() {
    auto* menu = new QMenu(this);
    menu->addAction(QStringLiteral("&Restore"), this, [this] { showNormal(), activateWindow(); });
    menu->addAction(QStringLiteral("Mi&nimize"), this, [this] { ShowMinimized(); });
    menu->addAction(QStringLiteral("&Maximize"), this, [this] { showMaximized(), activateWindow(); });
    GetCommands().AddTo(*menu, {kStart, kStop});
    menu->addAction(QStringLiteral("E&xit LxMirror"), this, &QWidget::close);
    connect(menu, &QMenu::aboutToShow, this, [this] { GetCommands().Update(); });
    m_icon.setContextMenu(menu);
    connect(&m_icon, &QSystemTrayIcon::activated, this, [this](QSystemTrayIcon::ActivationReason reason) {
        if (reason != QSystemTrayIcon::DoubleClick && reason != QSystemTrayIcon::Trigger) return;
        // A window that is visible and maximized keeps its size; otherwise the click restores it
        // to normal.
        if (!isMaximized() || isHidden()) showNormal();
        activateWindow();
    });
    // Gives the icon its picture and tip before it is shown.
    ShowState();
    m_icon.show();
}

void CMainFrame::ShowAtStart() {
    if (!m_preferences.hidesWhenMinimized) return show();
    if (!QSystemTrayIcon::isSystemTrayAvailable()) return ShowMinimized();
    // The window stays hidden here, and from now on the timer watches that its icon can be
    // reached.
    m_reachable.Start(kLookForArea);
}

bool CMainFrame::WaitsForFile(const std::vector<std::string>& files) {
    // True only for an automatic start whose first file is not there. In other cases the caller
    // goes on to open the files.
    if (!m_isToStart || files.empty() || Exists(files.front())) return false;
    m_awaited = files.front();
    m_isToStart = false;  // whatever is opened meanwhile
    m_arrival.Start(kLookForFile);
    m_late.StartOnce(kLateFile);
    const std::string text = m_awaited + "\ncannot be found. Its mirrors start as soon as it is there.";
    m_log->AppendLog(std::array{LogLine{text, LogKind::Failure}});
    return true;
}

// Unless the person works with another file by now. What a dialog is about stays until that has closed.
void CMainFrame::OpenAwaited() {
    // The timer goes on, so the next try comes five seconds later.
    if (IsDialogRunning()) return;
    const bool isWanted = Doc() && Doc()->Path().empty() && !Doc()->IsModified();
    // A missing file is waited for only while the document is untitled and unchanged. Otherwise
    // the waiting ends for good below.
    if (isWanted && !Exists(m_awaited)) return;
    m_arrival.Stop();
    // Set after OpenDocument has succeeded and still in time: MakeViews put off its look at the
    // flag until control is back in the event loop, and that is where the mirrors get started.
    m_isToStart = isWanted && OpenDocument(m_awaited);
}

void CMainFrame::ShowMinimized() {
    if (!WasShown()) show();  // or it would come back higher by its frame each time
    showMinimized();
}

// --- Running

void CMainFrame::Tell(const char* text, const std::string& name, LogKind kind) {
    // Lines that the runner still holds belong before this one.
    m_runner.TellLog();
    AppendLog({{Format(text, name.c_str()), kind}});
}

void CMainFrame::AppendLog(const std::vector<LogLine>& lines) {
    if (!Doc()) return;
    m_log->AppendLog(lines);
    if (!m_preferences.keepsLogFile) return;
    // The screen gets every line, but the file misses those that come while 100,000 changes are
    // waiting. Otherwise a folder that doesn't answer would let them fill the memory.
    for (const LogLine& line : lines)
        if (m_logWork.Left() < kMostUnwritten)
            ChangeLogFile([text = line.text](LogFile& log) { return log.WriteLogText(text); });
}

// The former one may lie in a folder that doesn't answer.
void CMainFrame::OpenLogFile() {
    m_logWork.LetGo();
    // Changes that are under way hold the former log by a shared pointer of their own, so it can
    // be replaced here without being destroyed under them.
    m_logFile = std::make_shared<LogFile>();
    if (m_preferences.keepsLogFile)
        ChangeLogFile([path = Doc()->Path()](LogFile& log) { return log.OpenLogFile(path); });
}

void CMainFrame::CloseLogFile() {
    ChangeLogFile([](LogFile& log) {
        log.CloseLogFile();
        // An empty text means success to ChangeLogFile.
        return std::string();
    });
}

// What goes wrong is told on the screen alone: a message that waits for somebody would hold up the mirrors.
void CMainFrame::ChangeLogFile(std::function<std::string(LogFile& log)> change) {
    // The log file is captured here and not read from m_logFile later, so a change reaches the log
    // it was meant for even after OpenLogFile has made another. The view is touched only through
    // post, back in the window.
    m_logWork.Do(Doc()->Path(), [this, post = Post(this), file = m_logFile, change = std::move(change)] {
        const std::string failure = change(*file);
        if (failure.empty()) return;
        post([this, failure] { m_log->AppendLog(std::array{LogLine{failure, LogKind::Failure}}); });
    });
}

void CMainFrame::StartAllMirrors(bool isAutomatic) {
    if (m_isRunning || !Doc()) return;
    // Title and log file go by the path, so an untitled document is saved first. The mirrors don't
    // start after that by themselves: the person has to start them again.
    if (Doc()->Path().empty()) {
        Ask({"Please save the file before starting the mirrors.", "Save File", PromptIcon::Information});
        GetCommands().Run(kFileSave);
        return;
    }
    // Opened before the first line is told, so that the line goes into the new log.
    OpenLogFile();
    Tell("START ALL MIRRORS FOR  %s", Doc()->Path(), LogKind::AllStarted);
    // Set before StartAll, whose answer that nothing has started is heeded only while this is
    // true.
    m_isRunning = true;
    m_runner.StartAll(Doc()->Slots(), isAutomatic);
    ShowState();
}

void CMainFrame::StopAllMirrors() {
    if (!m_isRunning || !Doc()) return;
    Tell("STOP ALL MIRRORS FOR  %s", Doc()->Path(), LogKind::AllStopped);
    // Cleared before the runner stops, so that a late answer to the start finds nothing to stop
    // and this method is not entered twice.
    m_isRunning = false;
    m_runner.StopAll();
    // Stopping may leave last lines in the runner; they must be fetched before the log closes.
    m_runner.TellLog();
    CloseLogFile();
    ShowState();
}

void CMainFrame::ReflectMirror(size_t slot) {
    const CLxMirrorDef& mirror = Doc()->Slots()[slot];
    // The menu disables such mirrors, but each slot also has a command that could run without it.
    if (IsBusy() || mirror.name.empty() || !mirror.Has(MIRROR_ENABLED)) return;
    OpenLogFile();
    // Kept by name for the message at the end, since the mirror may be edited or deleted by then.
    m_reflected = mirror.name;
    Tell("STARTING REFLECTION FOR  %s", m_reflected, LogKind::AllStarted);
    m_runner.Reflect(mirror);
    ShowState();
}

void CMainFrame::StopReflection() {
    if (!IsReflecting()) return;
    m_runner.StopAll();
    ReflectionEnded("REFLECTION FOR  %s  CANCELED");
}

void CMainFrame::ReflectionEnded(const char* text) {
    // Takes the name out and clears it in one step, so that it is already empty when ShowState
    // looks at the state.
    Tell(text, std::exchange(m_reflected, ""), LogKind::AllStopped);
    // Closing needs the path of the document.
    if (Doc()) CloseLogFile();
    ShowState();
}

std::optional<Account> CMainFrame::SignIn(const std::string& server, const std::string& refused) {
    // At the first question refused is empty. After a refusal it holds the user's name, which is
    // filled in again, with the reason above it and the cursor in the password.
    Account account{.user = refused, .password = {}};
    Dialog dialog(129, "Enter User Name and Password", isHidden() ? nullptr : this);
    auto* password = Make<QLineEdit>(1002);
    password->setEchoMode(QLineEdit::Password);
    const std::string why = refused.empty() ? "" : "\n" + refused + " may not use it with this password.";
    dialog.SetContents(Column({Make<QLabel>(1003, "\\\\" + server + why),
                               Form({{"Connect As:", Make<QLineEdit>(1001)}, {"Password:", password}})}));
    dialog.Bind(1001, account.user);
    dialog.Bind(1002, account.password);
    if (!refused.empty()) password->setFocus();
    // Nothing is returned when the person cancels, which differs from an account with empty
    // fields.
    return dialog.exec() == QDialog::Accepted ? std::optional(account) : std::nullopt;
}

// --- Editing

void CMainFrame::FillList() {
    // The rows are copies of the slots in use. As empty slots are left out, a row number is not a
    // slot number, and selected mirrors are therefore looked up by name.
    std::vector<CLxMirrorDef> mirrors;
    for (const CLxMirrorDef& mirror : Doc()->Slots())
        if (!mirror.name.empty()) mirrors.push_back(mirror);
    m_list->SetRows(std::move(mirrors));
}

std::vector<std::string> CMainFrame::SelectedNames() const {
    std::vector<std::string> names;
    // Commands may ask before the first views are made.
    if (m_list)
        for (const int row : m_list->SelectedRows()) names.push_back(m_list->Rows()[row].name);
    return names;
}

void CMainFrame::Changed() {
    ShowMirrors();
    PromptRestart();
}

void CMainFrame::ShowMirrors() {
    FillList();
    m_tree->FillTree();
}

void CMainFrame::PromptRestart() {
    if (!m_isRunning) return;
    const std::string question = Format(
        "Any mirrors for %s\nwill need to be restarted for changes to take effect.\nDo you "
        "wish to restart the mirrors now?",
        Doc()->Path().c_str());
    if (!SaysYes(question, "Restart Mirrors", PromptIcon::Information)) return;
    // StartAll is handed the slots as they are now, which is how the changes take effect.
    StopAllMirrors();
    StartAllMirrors();
}

void CMainFrame::AddMirror() {
    std::string name;
    MirrorType type = MirrorType::Disk;
    if (!AskForMirror(name, type, this)) return;
    constexpr char kQuestion[] =
        "You have selected to add a REGISTRY type mirror.  REGISTRY type mirrors are reserved for advanced system "
        "users.  If you are not familiar with the Windows registry or are unsure if you want to add a REGISTRY type "
        "mirror press No.  Are you sure you want to add a REGISTRY mirror?";
    if (type == MirrorType::Registry && !SaysYes(kQuestion, "", PromptIcon::Question, PromptAnswer::No)) return;
    CLxMirrorDef* mirror = Doc()->AddMirror(name, type);
    if (!mirror) return;
    if (type == MirrorType::Disk) mirror->extensions = "*";  // without any nothing is copied
    Doc()->SetModified();
    // Only the views are refilled here. The question about a restart comes from EditProperties, if
    // something is changed there.
    ShowMirrors();
    m_list->SelectRows([&](int row) { return m_list->Rows()[row].name == name; });
    EditProperties(name);
}

void CMainFrame::EditProperties(const std::string& name) {
    CLxMirrorDef* mirror = Doc()->FindMirror(name);
    if (!mirror) return;
    // The dialog works on a copy, so canceling leaves the document as it was. An unchanged copy
    // counts as canceled: no modified mark and no question about a restart.
    CLxMirrorDef edited = *mirror;
    if (!EditMirror(edited, this) || edited == *mirror) return;
    *mirror = edited;
    Doc()->SetModified();
    Changed();
}

void CMainFrame::DeleteMirrors() {
    // The names are copied before anything is deleted, and the list keeps its old rows until
    // Changed.
    const std::vector<std::string> names = SelectedNames();
    const std::string text = names.size() == 1
                                 ? Format("Are you sure you want to delete mirror %s?", names.front().c_str())
                                 : Format("Are you sure you want to these %d mirrors?", static_cast<int>(names.size()));
    if (!SaysYes(text, "Delete Mirror")) return;
    for (const std::string& name : names) Doc()->DeleteMirror(name);
    Doc()->SetModified();
    Changed();
}

void CMainFrame::EnableMirrors() {
    const std::vector<std::string> names = SelectedNames();
    // The first mirror decides for all: with A enabled and B disabled, both end up disabled.
    // front() needs a selection, which the command asks for before it is enabled.
    const bool isEnabled = Doc()->FindMirror(names.front())->Has(MIRROR_ENABLED);
    for (const std::string& name : names) Doc()->FindMirror(name)->Set(MIRROR_ENABLED, !isEnabled);
    Doc()->SetModified();
    Changed();
}

void CMainFrame::SetViewMode(int mode) {
    constexpr ListLook kLooks[] = {ListLook::Details, ListLook::Names, ListLook::SmallIcons, ListLook::LargeIcons};
    // The mode is the index into kLooks, from 0 for details to 3 for large icons. A stored number
    // outside of that is brought back into range, so 7 becomes 3, and is stored corrected.
    m_viewMode = std::clamp(mode, 0, 3);
    m_pages->Show(kLooks[m_viewMode]);
    Profile().SetNumber(kSettings, "View_Mode", m_viewMode);
}

// --- The window

void CMainFrame::ShowState() {
    m_icon.setToolTip(IsBusy() ? QStringLiteral("Orvid Mirror - Running") : QStringLiteral("Orvid Mirror - Stopped"));
    // The picture at rest comes first: it is what remains when the animation stops, and the next
    // tick replaces it when it runs.
    m_icon.setIcon(LineIcon(kMirrorShapes));
    if (IsBusy() && m_preferences.animatesIcon)
        m_animation.Start(kNextPicture);
    else
        m_animation.Stop();
    m_status->SetText(0, m_isRunning ? "Mirrors Running" : "No Mirrors Running");
}

void CMainFrame::ShowTitles() {
    SingleDocumentWindow::ShowTitles();
    m_status->SetText(1, !Doc() || Doc()->Path().empty() ? "Untitled" : Doc()->Path());
}

// Only where the notification area shows the way back. While a dialog is open, its icon takes no click.
void CMainFrame::HideIfMinimized() {
    if (!isMinimized() || !m_preferences.hidesWhenMinimized || IsDialogRunning() ||
        !QSystemTrayIcon::isSystemTrayAvailable())
        return;
    hide();
    // From here on the icon is the only way back, so the timer watches that it stays reachable.
    m_reachable.Start(kLookForArea);
}

// Nobody else would go on with them.
bool CMainFrame::MayClose() {
    constexpr char kQuestion[] = "Mirrors are running.\nDo you want to stop them?";
    // Unsaved changes are asked about first. The question about running mirrors is left out at the
    // end of the session, when nobody may be there to answer it.
    return SingleDocumentWindow::MayClose() &&
           (!m_isRunning || Program::IsSessionOver() || SaysYes(kQuestion, "", PromptIcon::Warning, PromptAnswer::No));
}

void CMainFrame::BeforePlace() {
    // Both return at once when there is nothing to stop, so no check is needed here.
    StopReflection();
    StopAllMirrors();
}

void CMainFrame::changeEvent(QEvent* event) {
    SingleDocumentWindow::changeEvent(event);
    // Hiding waits until the change of state has been dealt with, and looks at the state again by
    // then.
    if (event->type() == QEvent::WindowStateChange) QTimer::singleShot(0, this, [this] { HideIfMinimized(); });
}

void CMainFrame::closeEvent(QCloseEvent* event) {
    SingleDocumentWindow::closeEvent(event);
    // The base has asked by now; if the window stays open, the mirrors must go on.
    if (!event->isAccepted()) return;
    // Before the window was ever shown, its panes have no width worth keeping.
    if (WasShown()) Profile().SetNumber(kSettings, "ColWidth", m_pages->width());
    // Needs the document for its last line and for closing the log, so it comes before the end of
    // the program.
    StopAllMirrors();
    m_icon.hide();
    // Closing the last window doesn't end the program, as the constructor has switched that off.
    QCoreApplication::quit();
}

}  // namespace mirror
