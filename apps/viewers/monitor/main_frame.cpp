/*
 * Builds the monitor's window and keeps it in step with a SignWatch, which follows one sign or a
 * whole service. The watch calls Update, which moves the new MonitorView into m_shown and brings
 * title, page, bulbs and texts in line with it. Choosing another sign, from the list or a dialog,
 * only tells the watch; the window changes when Update comes back with the new view. Zoom,
 * snapping and window size belong to what is watched: they are loaded when it changes, and the
 * window size is stored just before that and on closing.
 */
#include "apps/viewers/monitor/main_frame.h"

#include <QEvent>
#include <QMenuBar>
#include <algorithm>
#include <utility>

#include "apps/viewers/monitor/monitor_texts.h"
#include "apps/viewers/monitor/preferences_dialog.h"
#include "apps/viewers/monitor/schedule_dialog.h"
#include "apps/viewers/monitor/sign_info.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/signs/select_sign_dialog.h"
#include "platform/window/command_button.h"
#include "platform/window/layout.h"
#include "platform/window/placement.h"
#include "platform/window/standard_commands.h"

namespace monitor {

using namespace platform;

namespace {

constexpr int kNarrowest = 500;    // for the texts around a sign, in pixels
constexpr int kReportWidth = 560;  // of the window at least, in pixels
constexpr int kReportRow = 24;
constexpr int kAroundReport = 102;

// Looks like a label, but its text can be selected and copied. ClickFocus keeps it out of the tab
// order.
QLineEdit* MakeReadOut(int number) {
    auto* text = Make<QLineEdit>(number);
    text->setReadOnly(true);
    text->setFrame(false);
    text->setFocusPolicy(Qt::ClickFocus);
    QPalette colors = text->palette();
    colors.setColor(QPalette::Base, Qt::transparent);
    text->setPalette(colors);
    return text;
}

// With a tip, for texts that the window has no room for.
void ShowText(QLineEdit& readOut, const std::string& text) {
    const QString shown = ToQt(text);
    // Setting even the same text would drop the user's selection and move the cursor, and updates
    // come often.
    if (readOut.text() == shown) return;
    readOut.setText(shown);
    readOut.setToolTip(shown);
}

// Compares just what BulbView::SetSign is given; other differences in the setup need no new fit.
bool IsSameKind(const SignSetup& a, const SignSetup& b) {
    return a.rows == b.rows && a.columns == b.columns && a.color == b.color;
}

}  // namespace

CMainFrame::CMainFrame()
    : MainWindow("Orvid Monitor"),
      m_faults(Make<QLabel>(kFaults)),
      m_pages(new QStackedWidget),
      m_view(new BulbView),
      m_report(new ServiceReport(kSigns)),
      m_watch([this](bool hasPicture) { Update(hasPicture); }) {
    m_preferences.Load();
    // Comes before MakeFileBar, which makes its zoom buttons from these commands.
    AddCommands();
    m_fileBar = MakeFileBar();
    // One field for each text; UpdateFrameStatus fills them by the same index.
    m_frameBar = new StatusBar(std::vector<int>(FrameTexts().size(), 1));
    setStatusBar(m_frameBar);
    HandleBar(kMenuBar, menuBar());
    HandleBar(kFileStatus, m_fileBar);
    HandleBar(kFrameStatus, m_frameBar);
    SetNumber(*m_list, kSignList);
    SetNumber(*m_view, kSignView);
    m_view->setMinimumSize(16, 16);  // signs may be that small
    // A stack reckons with the hints of hidden pages too. Ignored keeps the report from widening
    // the window while a sign is shown.
    m_report->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    m_pages->addWidget(m_view);
    m_pages->addWidget(m_report);
    auto* center = new QWidget;
    m_faults->setWordWrap(true);
    m_faults->setMargin(6);
    m_faults->hide();
    auto* column = Column({m_fileBar, m_faults, {m_pages, 1}});
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    center->setLayout(column);
    setCentralWidget(center);
    auto* signs = Control<ListView>(*m_report, kSigns);
    // Scroll areas get their mouse events at the viewport, so the filter has to sit there and not
    // on the views.
    for (QWidget* shown : std::initializer_list<QWidget*>{m_view->viewport(), signs->viewport(), m_report})
        shown->installEventFilter(this);  // for double clicks
    ShowPreferences();
    m_view->setFocus();
    // Last, as Update touches nearly all the widgets made above.
    m_watch.Track(true);
}

// The conditions are asked of m_shown, m_settings and the window flags whenever a state is wanted,
// so Update need not enable or check anything. The three bars have no action here: the constructor
// hands their widgets to HandleBar under the same numbers.
void CMainFrame::AddCommands() {
    const auto hasSign = EnabledIf([this] { return m_shown.isConnected && m_shown.watched.IsSign(); });
    GetCommands().Add({
        {kSelectSign, "&Select Sign...", "Ctrl+S", "Choose a sign or a service to watch", [this] { SelectSign(); }},
        {kTrack, "&Track Display Program", "Ctrl+T", "Follow the sign that the display program has selected",
         [this] { m_watch.Track(!m_shown.isTracking); }, CheckedIf([this] { return m_shown.isTracking; })},
        {kSignInfo, "Sign &Info...", "Ctrl+I", "Size and kind of the sign", [this] { ShowSignInfo(m_shown, this); },
         hasSign},
        {kPreferences, "&Preferences...", "Ctrl+P", "Choose how signs are shown", [this] { EditPreferences(); }},
        {kMenuBar, "&Menu Bar", "Ctrl+M", "Show or hide the menus; a double click on the sign does it, too"},
        {kFileStatus, "Fi&le Status", "Ctrl+F", "Show or hide what the sign plays"},
        {kFrameStatus, "&Frame Status", "Ctrl+R", "Show or hide what the frame does"},
        {kSchedule, "Schedule...", "", "The schedule that the sign follows",
         [this] { ScheduleDialog(m_shown.watched, this).exec(); }, hasSign},
        {kZoomIn, "", "", "Show the lamps larger", [this] { Zoom(1); },
         EnabledIf([this] { return m_settings.zoom < BulbView::kMostZoom; })},
        {kZoomOut, "", "", "Show the lamps smaller", [this] { Zoom(-1); },
         EnabledIf([this] { return m_settings.zoom > 0; })},
        {kSnapToImage, "&Snap to Image", "Ctrl+N", "Fit the window to the sign", [this] { SnapToImage(); }},
        {kAlwaysOnTop, "&Always On Top", "Ctrl+A", "Keep the window in front of others", [this] { ToggleOnTop(); },
         CheckedIf([this] { return windowFlags().testFlag(Qt::WindowStaysOnTopHint); })},
        {kAbout, "&About Monitor...", "", "", [this] { ShowAbout("Orvid Monitor", this); }},
    });
    AddMenu("&File", {kSelectSign, kTrack, 0, kSignInfo, kPreferences});
    AddMenu("&View",
            {kMenuBar, kFileStatus, kFrameStatus, 0, kSchedule, 0, kZoomIn, kZoomOut, kSnapToImage, 0, kAlwaysOnTop});
    AddMenu("&Help");
}

QWidget* CMainFrame::MakeFileBar() {
    m_list = new SignList([this](const SignChoice& choice) {
        // A choice without a service means following the display program; any other is watched as
        // it stands.
        choice.watched.service.empty() ? m_watch.Track(true) : m_watch.SelectSign(choice.watched);
    });
    m_service = MakeReadOut(kService);
    m_sequence = MakeReadOut(kSequence);
    m_schedule = MakeReadOut(kScheduleFile);

    auto* texts = Form({{"Service:", m_service}, {"Sequence:", m_sequence}, {"Schedule:", m_schedule}});
    texts->setVerticalSpacing(0);
    auto* bar = Make<QWidget>(kFileBar);
    bar->setLayout(Column(
        {Row({{m_list, 1}, MakeToolButton(GetCommands(), kZoomOut), MakeToolButton(GetCommands(), kZoomIn)}), texts}));
    bar->setMinimumWidth(kNarrowest);
    return bar;
}

// --- What is watched

void CMainFrame::Update(bool hasPicture) {
    MonitorView view = m_watch.View();
    // Both comparisons need the old m_shown and so come before the move.
    const bool isOther = view.watched != m_shown.watched;
    const bool isResized = isOther || !IsSameKind(view.setup, m_shown.setup);
    // Stores the size under what is being left; after the move it would go to the newcomer.
    if (isOther) KeepWindowSize();
    m_shown = std::move(view);

    m_faults->setText(ToQt(m_shown.faults));
    // Toggles only on a difference: hidden with a fault to tell, or shown with none. isHidden
    // gives the label's own state, even while the window itself isn't visible.
    if (m_faults->isHidden() != m_shown.faults.empty()) ToggleBar(*m_faults);
    // Loads m_settings, which the fitting below relies on.
    if (isOther) SignChanged();
    if (isResized) {
        const SignSetup& sign = m_shown.setup;
        m_view->SetSign(static_cast<uint32_t>(sign.rows), static_cast<uint32_t>(sign.columns), sign.color);
        // A known window size is the user's or an earlier fit, so it may shrink to the image but
        // not grow. Without one the window takes the size of the image.
        FitToImage(m_settings.window ? BulbView::Fit::ShrinkOnly : BulbView::Fit::GrowOrShrink);
        // The order counts: the flag is set only once there is a sign with a size, so the window
        // is centered for the first sign and not moved for later ones.
        if (m_view->HasSign() && !std::exchange(m_hasShownSign, true) && !CameBack()) Center(*this);
    }
    // After SetSign the bulbs have to be drawn again, even if the watch has no new picture.
    if (hasPicture || isResized) ShowBulbs();
    if (m_shown.watched.IsService()) m_report->DrawServiceStatus(m_shown);
    // The wait ends only when a report is there; later reports leave the size to the user.
    if (m_shown.report && std::exchange(m_awaitsReport, false)) SizeForService();
    m_list->ShowChoice(m_shown);
    UpdateFileStatus();
    UpdateFrameStatus();
}

void CMainFrame::ShowBulbs() {
    m_view->Show(m_watch.Bulbs());
}

// Expects the new view in m_shown already, and applies what was stored for it.
void CMainFrame::SignChanged() {
    const WatchedSign& watched = m_shown.watched;
    const bool isService = watched.IsService();
    m_settings = ViewSettings::Load(watched);
    // Makes FitToImage return at once: a service is shown as a list and has no image to fit.
    if (isService) m_settings.snaps = false;
    m_awaitsReport = isService;
    m_view->SetZoom(m_settings.zoom);
    m_pages->setCurrentWidget(isService ? static_cast<QWidget*>(m_report) : m_view);
    setWindowTitle(ToQt(isService ? watched.service : watched.sign));
    if (m_settings.window && !isMaximized()) resize(*m_settings.window);
}

void CMainFrame::UpdateFileStatus() {
    const FileTexts texts = FileStatus(m_shown);
    ShowText(*m_service, texts.service);
    ShowText(*m_sequence, texts.sequence);
    ShowText(*m_schedule, texts.schedule);
}

void CMainFrame::UpdateFrameStatus() {
    const bool isKnown = m_shown.isConnected && m_shown.watched.IsSign();
    // Without a connected sign the default texts overwrite each field, so nothing of the last sign
    // stays behind.
    const auto texts = isKnown ? FrameStatus(m_shown) : FrameTexts();
    for (size_t i = 0; i < texts.size(); ++i) m_frameBar->SetText(i, texts[i]);
}

void CMainFrame::SelectSign() {
    CLxCmnDlgSelectSign dialog(this, true);
    dialog.m_strService = m_shown.watched.service;
    dialog.m_strSign = m_shown.watched.sign;
    if (dialog.exec() != QDialog::Accepted) return;
    // An empty sign counts only if a service alone was asked for; otherwise the watch stays where
    // it is.
    if (!dialog.m_strSign.empty() || dialog.m_bServiceOnly) m_watch.SelectSign({dialog.m_strService, dialog.m_strSign});
}

void CMainFrame::SeenChanged(bool isSeen) {
    m_watch.SetVisible(isSeen);
}

void CMainFrame::changeEvent(QEvent* event) {
    MainWindow::changeEvent(event);
    // The event comes on losing the focus, too; only a window that has become active asks for a
    // new connection.
    if (event->type() == QEvent::ActivationChange && isActiveWindow()) m_watch.Reconnect();
}

bool CMainFrame::eventFilter(QObject* object, QEvent* event) {
    // Runs the command and still passes the event on, so the view gets its double click as well.
    if (event->type() == QEvent::MouseButtonDblClick) GetCommands().Run(kMenuBar);
    return MainWindow::eventFilter(object, event);
}

bool CMainFrame::MayClose() {
    // Update stores the size only when the watched sign changes, so the last one is stored here.
    KeepWindowSize();
    m_preferences.Save();
    return true;
}

// --- How it is shown

void CMainFrame::EditPreferences() {
    // Needs the namespace: the member of the same name hides the free function.
    if (monitor::EditPreferences(m_preferences, this)) ShowPreferences();
    if (m_preferences.snapsOnZoom) FitToImage(BulbView::Fit::GrowOrShrink);
}

void CMainFrame::ShowPreferences() {
    m_view->SetGrid(m_preferences.hasGrid);
    m_view->SetSurroundings(m_preferences.background);
    m_report->SetBackground(m_preferences.background);
    m_view->SetMonoColor(m_preferences.monoColor);
    // New colors show at once on the bulbs already known, without waiting for the service.
    ShowBulbs();
}

// What is watched keeps its room: the window changes its height.
void CMainFrame::ToggleBar(QWidget& bar) {
    const int height = m_pages->height();
    bar.setVisible(bar.isHidden());
    // Qt would lay out later, and m_pages would still have its old height. If a label of 40 pixels
    // appears, the pages go from 300 to 260 and the window grows by 300 - 260 = 40, which gives
    // them their 300 back.
    centralWidget()->layout()->activate();
    layout()->activate();
    if (!isMaximized()) resize(width(), this->height() + height - m_pages->height());
    FitToImage(BulbView::Fit::ShrinkOnly);
}

void CMainFrame::ToggleOnTop() {
    setWindowFlag(Qt::WindowStaysOnTopHint, !windowFlags().testFlag(Qt::WindowStaysOnTopHint));
    // Qt hides a window whose flags are changed.
    show();
}

// Does not check the range itself: the conditions of the two zoom commands keep the result between
// 0 and BulbView::kMostZoom.
void CMainFrame::Zoom(int step) {
    m_settings.zoom += step;
    if (m_shown.watched.IsSign()) ViewSettings::SaveZoom(m_shown.watched, m_settings.zoom);
    m_view->SetZoom(m_settings.zoom);
    if (m_preferences.snapsOnZoom) FitToImage(BulbView::Fit::GrowOrShrink);
}

// Snapping stays on from here, and for a sign it is stored, so later fits work without the
// command.
void CMainFrame::SnapToImage() {
    m_settings.snaps = true;
    if (m_shown.watched.IsSign()) ViewSettings::SaveSnap(m_shown.watched);
    FitToImage(BulbView::Fit::GrowOrShrink);
}

void CMainFrame::FitToImage(BulbView::Fit fit) {
    if (!m_settings.snaps || !m_view->HasSign()) return;
    m_view->FitWindow(fit, m_preferences.smallestImage);
    // From now on there is a known size, so the next Update of this sign may only shrink the
    // window.
    m_settings.window = size();
}

// Needs m_shown.report to be set, which Update checks before calling.
void CMainFrame::SizeForService() {
    const int signs = static_cast<int>(m_shown.report->size());
    const int width = std::max(kReportWidth, m_report->NeededWidth());
    // Three signs give 3 * 24 + 102 = 174 pixels and the height of the file bar. A maximized
    // window keeps its size.
    if (!isMaximized()) resize(width, m_fileBar->height() + kReportRow * signs + kAroundReport);
}

void CMainFrame::KeepWindowSize() {
    // Before the first Update there is no service to store a size for. A maximized size is left
    // out, since it would come back as that of a normal window.
    if (!m_shown.watched.service.empty() && !isMaximized()) ViewSettings::SaveWindow(m_shown.watched, size());
}

}  // namespace monitor
