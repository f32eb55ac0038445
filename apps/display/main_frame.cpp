/*
 * The console's main window, where the operator picks a page, a sign or group and a file, and
 * sends orders. ApplyPageMode is the hub: from the tab and the file type it derives a mode, which
 * decides the visible commands, the sign and the view. The sign reports back through SignChanged,
 * and only then is the folder of its files known. Orders go out through TellSign, TellSigns and
 * SendSequence. The choices live in m_selection, which is saved as they change.
 */
#include "apps/display/main_frame.h"

#include <QEvent>
#include <QMenuBar>
#include <QScreen>
#include <algorithm>
#include <utility>

#include "apps/display/categories_dialog.h"
#include "apps/display/large_text.h"
#include "apps/display/num_times_dialog.h"
#include "apps/display/page_config_dialog.h"
#include "libs/asking/ask_service.h"
#include "libs/commondlg/fields.h"
#include "libs/commondlg/files/file_kinds.h"
#include "libs/commondlg/files/file_programs.h"
#include "libs/commondlg/groups/group_edit_dialog.h"
#include "libs/commondlg/icons.h"
#include "libs/datafile/file_names.h"
#include "libs/datafile/registry.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/window/command_button.h"
#include "platform/window/layout.h"
#include "platform/window/pages.h"
#include "platform/window/placement.h"
#include "platform/window/program.h"
#include "platform/window/prompts.h"

namespace display {

using namespace platform;

namespace {

constexpr size_t kLongestTitle = 50;
constexpr double kLineHeight = 1.3;  // has room for two small ones
constexpr char kGap[] = "          ";

}  // namespace

// The order matters: commands come before the buttons and menus that look them up, and the panel
// before the scripts that hold a reference to it. ApplyPageMode is last because it touches all of
// them.
CMainFrame::CMainFrame()
    : MainWindow(kTitle),
      m_selection(Selection::Load()),
      m_sign({[this](bool isFirst) { SignChanged(isFirst); },
              [this](SignFailure failure) { ShowFailure(std::move(failure)); }}),
      m_group({[this] { GroupChanged(); }, [this](SignFailure failure) { ShowFailure(std::move(failure)); }}),
      m_hotKeys(*this, [this](const QKeyEvent& key) { return PressKey(key); }) {
    AddCommands();
    m_files = new FilesView(
        {[this] { PlaceChanged(); }, [this] { FileChanged(); }, [this] { SendSequence(SendKind::Play); }});
    m_files->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_files, &QWidget::customContextMenuRequested, this, [this](QPoint place) { ShowFilesMenu(place); });
    // m_scripts is still empty here. It is reached only when a cell runs a script, long after the
    // constructor has filled it.
    m_page = new PageView({m_sign, m_previewer, [this](const std::string& path) { m_scripts->RunScript(path); },
                           [this] { ShowSelection(); }, [this](const std::string& path) { ShowProperties(path); }});
    m_page->setContextMenuPolicy(Qt::ActionsContextMenu);
    for (int command : {kImmediate, kPreview, kEditCell, kCategory, kSetDefault, kVerifyPage, kEditScriptFile, kCutCell,
                        kCopyCell, kPasteCell, kClearCell, kProperties})
        m_page->addAction(GetCommands().Action(command));
    GetCommands().Offer([this] { return IsPageSelected() ? m_page : nullptr; });
    m_views = new QStackedWidget;
    m_views->addWidget(m_files);
    m_views->addWidget(m_page);
    m_panel = new SignPanel(GetCommands(), [this] {
        m_selection.displayMode = m_panel->Mode();
        // Notes for which sign the mode was chosen, so that SignChanged doesn't replace it with
        // the mode that this sign is playing in.
        if (m_sign.IsSelected()) m_signOfMode = m_sign.Name();
        ShowSelection();
    });
    m_selectionBar = MakeSelectionBar();
    m_scripts.emplace(*this, GetCommands(), *m_panel,
                      ScriptDesk::Host{[this] { m_page->MoveFocus(0, 0); },
                                       [this](QDialog& question) { ShowAside(question, BottomBar()); },
                                       [this](SignFailure failure) { ShowFailure(std::move(failure)); }});
    GetCommands().Offer([this] { return &*m_scripts; });

    auto* pages = Column({MakeTopBar(), {m_scripts->Bar(), 1}, {m_views, 1}});
    pages->setContentsMargins(0, 0, 0, 0);
    auto* center = new QWidget;
    center->setLayout(Column({{Row({{pages, 1}, m_panel}), 1}, m_selectionBar, m_scripts->Lines()}));
    setCentralWidget(center);
    // A screen with 1280 by 720 free pixels gives a window of 1152 by 648.
    resize(QSize(1240, 760).boundedTo(screen()->availableSize() * 0.9));
    setWindowFlag(Qt::WindowStaysOnTopHint, m_selection.isOnTop);

    BuildPageTabs();
    m_panel->SetMode(m_selection.displayMode);
    m_files->setSizes({m_selection.treeWidth, m_selection.treeWidth});
    m_files->ShowServices(m_selection);
    ApplyPageMode();
}

// Cells tell of the focus that they lose.
CMainFrame::~CMainFrame() {
    // The body of the destructor runs before any member goes, so whatever the cells report on
    // losing the focus still finds the members that it needs.
    hide();
}

QWidget* CMainFrame::MakeTopBar() {
    m_fileType = Make<QComboBox>(kFileType);
    // The index in the box is cast to a FileType and back, so the items have to stand in the order
    // of the enumeration's values.
    for (FileType type : {FileType::Sequence, FileType::Schedule, FileType::Video}) {
        const std::string_view extension = ExtensionOf(type);
        m_fileType->addItem(IconOfKind(extension), ToQt(FindKind(extension)->title));
    }
    m_fileType->setCurrentIndex(static_cast<int>(m_selection.fileType));
    m_fileType->setToolTip(ToQt("Type of file to display"));
    connect(m_fileType, &QComboBox::activated, this, [this] { FileTypeChanged(); });
    m_fileBar =
        Pane(Row({m_fileType, MakeToolButton(GetCommands(), kIconView), MakeToolButton(GetCommands(), kDetailsView)}));

    m_tabs = Make<QTabBar>(kPageTabs);
    Enlarge(*m_tabs, 1.25);
    m_tabs->setExpanding(false);
    m_tabs->setDrawBase(false);
    m_tabs->setToolTip(ToQt("Selects direct display or quick display pages"));
    // Tab 0 shows the files, and the pages count from 1. The handler also runs when code changes
    // the tab, which is why BuildPageTabs blocks the signals.
    connect(m_tabs, &QTabBar::currentChanged, this, [this](int tab) {
        if (m_properties) m_properties->close();
        m_selection.page = tab;
        m_selection.Save();
        ApplyPageMode();
    });
    TurnPagesWithKeys(*this, [this](int step) {
        // Adding the count keeps the remainder from being negative: one step back from tab 0 of 4
        // gives 3, the last one.
        m_tabs->setCurrentIndex((m_tabs->currentIndex() + step + m_tabs->count()) % m_tabs->count());
    });
    auto* row = Row({{m_tabs, 1}, m_fileBar, MakeToolButton(GetCommands(), kMonitor)});
    if (GetCommands().Has(kRavex)) row->addWidget(MakeToolButton(GetCommands(), kRavex));
    return Pane(row);
}

QWidget* CMainFrame::MakeSelectionBar() {
    m_selected = new FittingLabel(kSelected, kLineHeight);
    m_selectedFile = new FittingLabel(kSelectedFile, kLineHeight);
    m_setDefault = Make<QPushButton>(kSetDefault, "Set Default");
    // A click leaves the focus on the cell or file that the command is meant for.
    m_setDefault->setFocusPolicy(Qt::NoFocus);
    BindToCommand(*m_setDefault, GetCommands(), kSetDefault);
    auto* bar = Make<QWidget>(kSelectionBar);
    Enlarge(*bar, 1.35);
    auto* row = Row({{Column({m_selected, m_selectedFile}), 1}, m_setDefault});
    row->setContentsMargins(0, 0, 0, 0);
    bar->setLayout(row);
    return bar;
}

// With Ctrl and Shift keys are for whatever has the focus. One that is held goes on stepping, and does all else once.
bool CMainFrame::PressKey(const QKeyEvent& key) {
    if (key.modifiers() & (Qt::ControlModifier | Qt::ShiftModifier | Qt::MetaModifier)) return false;
    if (menuBar()->hasFocus()) return false;  // after Alt
    // Command 0 means that the key has none, and the key is left alone. A repeated key whose
    // command isn't a step counts as handled but runs nothing, so holding the key for Play sends
    // one order.
    const auto run = [&](int command) {
        const bool isStep = command == kPreviousFrame || command == kNextFrame || command == kStep;
        return command && ((key.isAutoRepeat() && !isStep) || GetCommands().Run(command));
    };
    const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    // While a field is being typed in, Enter is the only key taken. Letters and digits that are
    // commands elsewhere have to reach the field.
    if (m_scripts->Bar()->Fields().HasFocus()) return isEnter && run(kAcceptFields);
    if (isEnter && m_panel->IsFrameInFocus()) return run(kShowFrame);
    if (IsPageSelected()) {
        switch (key.key()) {
            case Qt::Key_Left:
                return PressArrow(0, -1);
            case Qt::Key_Right:
                return PressArrow(0, 1);
            case Qt::Key_Up:
                return PressArrow(-1, 0);
            case Qt::Key_Down:
                return PressArrow(1, 0);
            default:
                break;
        }
    }
    return run(CommandOf(KeyCodeOf(key), Mode()));
}

// Arrows lead from cell to cell, and on to the lines of the script below them. Other controls have their own use for
// them.
bool CMainFrame::PressArrow(int down, int right) {
    ScriptList* lines = m_scripts->Lines();
    if (lines->hasFocus()) {
        // The list moves its own row, except for Up on the first row or with no row at all, which
        // leads back to the cells.
        if (down >= 0 || lines->currentRow() > 0) return false;
        return m_page->MoveFocus(0, 0);
    }
    const QWidget* focused = focusWidget();
    // The arrows stay with a focused control outside the page if it accepts the focus, such as a
    // frame field. The tabs are the exception, or else they would turn pages.
    if (focused && !m_page->isAncestorOf(focused) && focused->focusPolicy() != Qt::NoFocus && focused != m_tabs)
        return false;
    if (!m_page->MoveFocus(down, right) && down > 0 && lines->isVisible()) {
        lines->setFocus();
        lines->setCurrentRow(0);
    }
    // Handled even at the edge where nothing moved, so the arrow doesn't wander on to another
    // control.
    return true;
}

// --- What the operator has selected

PageMode CMainFrame::Mode() const {
    // An interface page counts as such even if it has scripts as well. The modes are bits, so that
    // callers can test for several at once.
    if (IsPageSelected()) {
        const CLxFileDCPage& page = Page()->file;
        return page.IsInterface() ? kInterface : page.IsScripting() ? kScripts : kCells;
    }
    return m_selection.fileType == FileType::Schedule ? kSchedules : kFiles;
}

// The operator stays on the same page, wherever it stands among the others by now.
void CMainFrame::BuildPageTabs() {
    // The name is copied first, since the page it belongs to goes when m_pages is replaced. If the
    // pages can't be read, the former ones stay.
    const std::string current = IsPageSelected() ? Page()->name : std::string();
    if (auto pages = ReadPages()) m_pages = std::move(*pages);
    if (!current.empty()) {
        const auto page = std::ranges::find(m_pages, current, [](const auto& each) { return each->name; });
        // The tab of the files comes first, so the page at index 2 is tab 3. A page that is gone
        // leads back to tab 0.
        m_selection.page = page == m_pages.end() ? 0 : static_cast<int>(page - m_pages.begin()) + 1;
    }
    // Removing and adding tabs changes the current one. Its handler would save a page number from
    // halfway through and apply it.
    const QSignalBlocker quiet(m_tabs);
    while (m_tabs->count()) m_tabs->removeTab(0);
    m_tabs->addTab(ToQt("Display"));
    for (const auto& page : m_pages) m_tabs->addTab(CaptionOf(page->name));
    // Without any pages the stored number is kept, though tab 0 is shown, and LookForPages can
    // return to it later.
    if (!m_pages.empty() && !IsPageSelected()) m_selection.page = 0;
    m_tabs->setCurrentIndex(IsPageSelected() ? m_selection.page : 0);
}

// Their folder may come later than the operator, who then finds the one that he had.
void CMainFrame::LookForPages() {
    if (!m_pages.empty()) return;
    BuildPageTabs();
    if (IsPageSelected()) ApplyPageMode();
}

void CMainFrame::ApplyPageMode() {
    if (IsPageSelected()) Page()->file.ReadPageData();  // other consoles have it, too
    const PageMode mode = Mode();
    // Has to come before the menus below, which are hidden when none of their commands is visible.
    for (int command = 0; command < kActivateCell; ++command)
        if (GetCommands().Has(command)) GetCommands().Action(command)->setVisible(IsIn(command, mode));
    m_setDefault->setVisible(IsIn(kSetDefault, mode));
    for (QAction* menu : menuBar()->actions())
        menu->setVisible(std::ranges::any_of(menu->menu()->actions(), [](const QAction* action) {
            return action->isVisible() && !action->isSeparator();
        }));
    m_fileBar->setVisible(!IsPageSelected());
    m_panel->ShowPage(mode);
    ShowBottomBar();
    if (IsPageSelected()) {
        const CLxFileDCPage& file = Page()->file;
        const bool hasSign = mode == kCells;
        // Only a page of cells has a sign. Empty names deselect the one before, so that no order
        // goes to a sign that the page doesn't show.
        m_sign.Select(hasSign ? file.GetServiceName() : "", hasSign ? file.GetSignName() : "");
        m_group.Select("");
        m_page->ShowPage(Page());
        m_scripts->ShowPage(&file);
        m_views->setCurrentWidget(m_page);
        m_page->Cell(0).setFocus();
    } else {
        m_scripts->ShowPage(nullptr);
        m_sign.Select(m_selection.service, m_selection.sign);
        m_group.Select(m_files->SelectedPlace().group);
        m_views->setCurrentWidget(m_files);
        m_files->setFocus();
        // The folder may still be unknown here and the list empty. The first report of the sign
        // shows the files again.
        ShowFiles();
    }
    GetCommands().Update();
    ShowSelection();
}

QWidget& CMainFrame::BottomBar() const {
    // The widget at the bottom that questions and failures are placed beside: the lines of the
    // script where the mode has them, and otherwise the text of the selection.
    return Mode() & (kScripts | kInterface) ? static_cast<QWidget&>(*m_scripts->Lines()) : *m_selected;
}

void CMainFrame::ShowBottomBar() {
    const bool isScript = Mode() & (kScripts | kInterface);
    m_selectionBar->setVisible(m_selection.hasStatusBar && !isScript);
    m_scripts->Lines()->setVisible(m_selection.hasStatusBar && isScript);
}

void CMainFrame::PlaceChanged() {
    const FilesView::Place place = m_files->SelectedPlace();
    m_selection.group = GetGroup(place.group);
    m_selection.service = place.service;
    m_selection.sign = place.sign;
    m_selection.server = place.server;
    m_selection.library = place.library;
    m_selection.Save();
    // The place is stored for the return to the files, but on a page the page decides about sign
    // and group.
    if (IsPageSelected()) return;
    m_sign.Select(m_selection.service, m_selection.sign);
    m_group.Select(place.group);
    ShowFiles();
    ShowSelection();
}

void CMainFrame::FileChanged() {
    const std::string file = m_files->File();
    // The view has no file while its folder is unknown or changing. The stored name survives this,
    // and ShowFiles hands it over to be selected again.
    if (!file.empty() && file != m_selection.file) {
        m_selection.file = file;
        m_selection.Save();
    }
    const bool isSequence = m_selection.fileType == FileType::Sequence;
    // An open properties window follows the selection, and a closed one isn't opened by it.
    if (!file.empty() && isSequence && m_properties && m_properties->isVisible()) ShowProperties(m_files->FilePath());
    ShowSelection();
}

void CMainFrame::FileTypeChanged() {
    // The box gives -1 when nothing is selected, which becomes the first type.
    m_selection.fileType = static_cast<FileType>(std::max(0, m_fileType->currentIndex()));
    m_selection.Save();
    ApplyPageMode();
}

// The folder depends on what kind of sign it is, which only its service knows.
std::string CMainFrame::FolderOfFiles() const {
    const SignState& state = m_sign.State();
    // An empty result means that the sign hasn't told its size yet or no library is selected.
    // Otherwise the path is the server, a folder ending in .Sign named after rows, columns, color
    // and pixel technology, and the library's folder ending in .Lib.
    if (!state.isKnown || m_selection.library.empty()) return {};
    const SignSetup& setup = state.setup;
    const std::string sign = CLxFiles().BuildSign(static_cast<uint32_t>(setup.rows),
                                                  static_cast<uint32_t>(setup.columns), setup.color, setup.pixelTech);
    return Join(Join(m_selection.server, sign + ".Sign"), m_selection.library + ".Lib");
}

void CMainFrame::ShowFiles() {
    if (IsPageSelected()) return;
    m_files->ShowFolder(FolderOfFiles(), m_selection.fileType, m_selection.showsDetails, m_selection.file);
}

void CMainFrame::ShowSelection() {
    const std::string& faults = m_sign.State().faults;
    std::string selected = "Service:  " + m_sign.Service() + kGap + "Sign:  " + m_sign.Sign();
    // Only the first line of the faults has room here, and the tooltip has them all. Without a
    // line break, find gives npos and substr takes the whole text.
    if (!faults.empty()) selected += kGap + faults.substr(0, faults.find('\n'));
    if (IsGroupSelected()) {
        const std::string state = m_group.StateText();
        selected = "Group:  " + m_group.Name() + (state.empty() ? "" : "  (" + state + ")") + kGap + selected;
    }
    m_selected->Show(selected);
    m_selected->setToolTip(ToQt(IsGroupSelected() ? m_group.Failures() : faults));
    std::string line;
    if (IsPageSelected()) {
        line = m_page->Description();
    } else {
        if (!m_selection.server.empty()) line = "Server:  " + m_selection.server + kGap;
        if (!m_selection.library.empty())
            line += "Lib:  " + m_selection.library + kGap + "File:  " + m_files->File() + kGap;
        if (Mode() == kFiles) line += std::string("Mode:  ") + kDisplayModeNames[static_cast<size_t>(m_panel->Mode())];
    }
    m_selectedFile->Show(line);
    UpdateTitle();
}

void CMainFrame::UpdateTitle() {
    const std::string subject = Mode() == kInterface ? "Interface"
                                : Mode() == kScripts ? "Scripting"
                                : IsGroupSelected()  ? m_group.Name()
                                                     : m_sign.Name();
    // A subject of one character is left out, and the program's title stands alone.
    if (subject.size() == 1) return setWindowTitle(ToQt(kTitle));
    const std::string whole = std::string(kTitle) + " - " + subject;
    // Beyond 50 characters the program's title gives way, as the subject tells the operator more.
    setWindowTitle(ToQt(whole.size() > kLongestTitle ? subject : whole));
}

// --- The sign

void CMainFrame::SignChanged(bool isFirst) {
    const SignState& state = m_sign.State();
    // Answering Yes ends whatever schedule is running, so the question goes as soon as the sign is
    // unknown or plays another schedule than the one asked about.
    if (!state.isKnown || state.play.schedule != m_askedSchedule)
        delete m_scheduleQuestion;  // it was about another one
    m_panel->ShowState(state);
    ShowSelection();
    m_setDefault->setToolTip(
        ToQt(m_sign.IsSelected() ? state.defaultText : "Select service and sign to view default sequence"));
    GetCommands().Update();
    if (!isFirst) {
        // Later reports reload the files only when the path has changed, as a new number of rows
        // or columns would do. Reloading on each report would disturb the operator's list.
        if (state.isKnown && FolderOfFiles() != m_files->Folder()) ShowFiles();  // the sign has been set up anew
        return;
    }
    if (!IsPageSelected()) {  // whose cells have modes of their own
        // The panel takes over the mode of a sign only when the operator comes from another sign.
        // At the start the former name is empty and the saved mode stays, and a mode chosen for
        // this very sign stays, too.
        const std::string former = std::exchange(m_signOfMode, m_sign.Name());
        if (!former.empty() && former != m_signOfMode) m_panel->SetMode(DisplayModeOf(state.play.mode));
    }
    ShowFiles();
    CheckRunningSchedule();
}

void CMainFrame::CheckRunningSchedule() {
    // Noted even if no question follows, because SignChanged compares the running schedule with
    // it.
    const std::string& schedule = m_askedSchedule = m_sign.State().play.schedule;
    if (schedule.empty() || Mode() == kSchedules) return;
    m_scheduleQuestion = MakeQuestion(this,
                                      {"WARNING: \"" + schedule + "\"\nschedule is currently running.\n\nEnd schedule?",
                                       "", PromptIcon::Warning, PromptButtons::YesNo, PromptAnswer::No},
                                      [this](PromptAnswer answer) {
                                          if (answer == PromptAnswer::Yes)
                                              TellSign(kEndSchedule, [](CLxCmnSS& signs, const std::string& sign) {
                                                  return signs.EndSchedule(sign);
                                              });
                                      });
    ShowAside(*m_scheduleQuestion, BottomBar());
}

void CMainFrame::ShowFailure(SignFailure failure) {
    // One window collects all failures, so a series of them doesn't cover the screen.
    if (!m_failures) m_failures = new FailureWindow(this);
    m_failures->Add(std::move(failure));
    ShowAside(*m_failures, BottomBar());
}

void CMainFrame::GroupChanged() {
    GetCommands().Update();
    ShowSelection();
    // While the group is busy its reports only renew the texts. The tree is read again once the
    // work is over.
    if (!m_group.IsBusy()) m_files->ReadGroups();
}

void CMainFrame::SendSequence(SendKind kind) {
    // A sign is needed even when a group is to play, since the folder of the files follows from
    // the sign's setup.
    if (!m_sign.IsSelected() || m_selection.server.empty() || m_selection.library.empty()) {
        platform::Ask({"Must select service, sign, server, and library."});
        return;
    }
    const std::string path = m_files->FilePath();
    if (path.empty()) {
        platform::Ask({"Must select file to play."});
        return;
    }
    // A schedule or video can be played but nothing else, so other kinds such as a default are
    // refused.
    if (m_selection.fileType != FileType::Sequence && kind != SendKind::Play) {
        platform::Ask({"Must select sequence"});
        return;
    }
    const auto order = AskForOrder(kind);
    if (!order) return;
    // Only playing goes to the whole group. Every other kind goes to the selected sign alone, even
    // while a group is selected.
    if (IsGroupSelected() && kind == SendKind::Play)
        m_group.Play(m_selection.fileType, path, *order);
    else
        m_sign.Send(m_files->File(), kind, path, *order);
}

// A sequence whose frames are selected begins dark, unless the operator has typed a frame.
std::optional<PlayOrder> CMainFrame::AskForOrder(SendKind kind) {
    if (Mode() == kSchedules) return PlayOrder();
    if (m_panel->Mode() == DisplayMode::NumTimes) {
        // Leaving the dialog without an answer cancels the whole order. An answer is kept and
        // offered the next time.
        const auto times = CLxDsplyDlgNumTimes(this).DoModal(m_times);
        if (!times) return std::nullopt;
        m_times = *times;
    }
    m_selection.Save();  // with the display mode
    const bool beginsDark = kind == SendKind::Play && !m_panel->IsFrameTyped();
    // Playing without a typed frame sends 0. Everything else uses the panel's frame.
    return OrderOf(m_panel->Mode(), m_times, beginsDark ? 0 : m_panel->TakeFrame());
}

void CMainFrame::StepFrame(int delta) {
    // A sign in single step moves on from where it is, so it gets only the distance. Otherwise the
    // target is reckoned from the panel: frame 12 and a step of -1 select 11.
    if (m_sign.State().play.mode == LX_PLAY_SINGLE_STEP)
        return TellSign(kStep, [=](CLxCmnSS& signs, const std::string& sign) { return signs.SingleStep(sign, delta); });
    m_sign.SelectFrame(NameOf(kShowFrame), m_panel->TakeFrame() + delta);
}

// More than a query: it tells the operator what is missing, so it belongs where an order is about
// to be given and not where a display is updated.
bool CMainFrame::IsSignSelected() const {
    if (!m_sign.IsSelected()) platform::Ask({"Must select service and sign."});
    return m_sign.IsSelected();
}

std::string CMainFrame::NameOf(int command) {
    // The ampersand only marks the shortcut letter in the menu and would look odd in a message.
    return FromQt(GetCommands().Action(command)->text().remove(QLatin1Char('&')));
}

void CMainFrame::TellSign(int command, OperatedSign::Order order) {
    if (IsSignSelected()) m_sign.Tell(NameOf(command), std::move(order));
}

void CMainFrame::TellSigns(int command, OperatedSign::Order order, OperatedGroup::Order groupOrder) {
    if (IsGroupSelected())
        m_group.Tell(NameOf(command), std::move(groupOrder));
    else
        TellSign(command, std::move(order));
}

void CMainFrame::EditGroups(int32_t group) {
    OpenGroupEditor(this, group);
    m_files->ReadGroups();
}

void CMainFrame::ShowFilesMenu(QPoint place) {
    std::vector<int> commands = {kPreview, kEdit, kSetDefault, kWindowControl, kDimming, kProperties};
    if (Control<QTreeWidget>(*m_files, FilesView::kTree)->hasFocus()) {
        // In the tree, groups and their heading have menus of their own. Any other part of it
        // keeps the commands for files.
        if (m_files->SelectedPart() == FilesView::Part::Group) commands = {kConnectGroup, kDisconnectGroup, kEditGroup};
        if (m_files->SelectedPart() == FilesView::Part::AllGroups) commands = {kServiceOfGroups};
    }
    QMenu menu;
    GetCommands().AddTo(menu, commands);
    menu.exec(m_files->mapToGlobal(place));
}

// --- Other programs

void CMainFrame::PreviewFile() {
    const std::string path = m_files->FilePath();
    if (path.empty()) {
        platform::Ask({"Select file to preview"});
    } else if (m_selection.fileType != FileType::Sequence) {
        platform::Ask({"Can only preview sequences"});
    } else {
        m_previewer.Show({.openFile = path, .playMode = LX_PLAY_CONTINUOUS});
    }
}

void CMainFrame::EditFile() {
    const std::string path = m_files->FilePath();
    if (path.empty()) {
        platform::Ask({"Select file to edit"});
        return;
    }
    OpenFile(this, path);
}

void CMainFrame::ShowProperties(const std::string& path) {
    if (!EqualNoCase(platform::ExtensionOf(path), ".SQX")) {
        platform::Ask({"Can only show properties for sequence files (.SQX)"});
        return;
    }
    // Made at first use and kept, so later calls show another file in the same window.
    if (!m_properties) m_properties = new CLxCmnDlgFileProp(this);
    m_properties->ShowFileProperties(path);
}

// --- Pages

void CMainFrame::ConfigurePages() {
    CLxDsplyDlgPageConfig(this).exec();
    // Done whether or not the dialog was accepted. BuildPageTabs finds the current page again by
    // name, and ApplyPageMode reads its data anew.
    BuildPageTabs();
    ApplyPageMode();
}

void CMainFrame::ConfigureCategories() {
    if (CLxDsplyDlgCategories(this).exec() == QDialog::Accepted) m_page->ReadCategories();
}

// --- The window

void CMainFrame::ToggleOnTop() {
    m_selection.isOnTop = !m_selection.isOnTop;
    setWindowFlag(Qt::WindowStaysOnTopHint, m_selection.isOnTop);
    // Qt hides a window whose flags change, so it has to be shown again.
    show();
}

void CMainFrame::SeenChanged(bool isSeen) {
    m_sign.SetVisible(isSeen);
    m_group.SetVisible(isSeen);
}

// Other programs may have saved files meanwhile.
void CMainFrame::changeEvent(QEvent* event) {
    MainWindow::changeEvent(event);
    // The event comes both when the window becomes active and when it ceases to be, and only the
    // former calls for reading again.
    if (event->type() != QEvent::ActivationChange || !isActiveWindow()) return;
    LookForPages();
    ShowFiles();
}

// Signs go on with what they play, and scripts don't. Whoever has changed properties is asked about them, too.
bool CMainFrame::MayClose() {
    constexpr char kQuestion[] = "A script is running, and ends with this program.\nDo you want to close it?";
    // When the session ends there is no question about scripts, as nobody may be there to answer
    // it. The default is No, so a hasty Enter keeps the script running.
    if (m_scripts->IsRunning() && !platform::Program::IsSessionOver() &&
        !platform::SaysYes(kQuestion, "", platform::PromptIcon::Warning, platform::PromptAnswer::No))
        return false;
    if (m_properties && !m_properties->close()) return false;
    // Reached only when nothing has stopped the closing. The width of the tree is taken now, since
    // moving the divider doesn't store it.
    m_selection.treeWidth = m_files->sizes().constFirst();
    m_selection.Save();
    return true;
}

}  // namespace display
