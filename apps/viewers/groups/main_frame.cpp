/*
 * Shows the connected groups on a status page and the service's log on pages of text. One timer
 * has FollowLog read new lines and append them to their pages; the other has CheckService notice
 * when the service goes or returns. Reports come in through Hear, the one place that sets
 * m_report, and it rebuilds the tabs when the groups have changed. The pages live in m_pages,
 * apart from the tabs, so their text outlasts a rebuild and a stop of the service.
 */
#include "apps/viewers/groups/main_frame.h"

#include <QFontDatabase>
#include <QScrollBar>
#include <QTextCursor>
#include <algorithm>
#include <utility>

#include "apps/viewers/groups/log_blocks.h"
#include "libs/asking/ask_service.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/fields.h"
#include "platform/window/icons.h"
#include "platform/window/layout.h"
#include "platform/window/standard_commands.h"

namespace groupmonitor {

using namespace platform;

namespace {

constexpr std::string_view kTitle = "Orvid Group Monitor";
constexpr int kMostLines = 1000;  // of a page
constexpr int kLongestLine = 110;

// Milliseconds between two looks.
constexpr int kLogPause = 150;
constexpr int kServicePause = 1000;

constexpr std::string_view kStatusIcon = "<path d='M2.5 4h11M2.5 8h11M2.5 12h11'/>";
constexpr std::string_view kControlIcon = "<path d='M8 8.5v5M5 5.5a4 4 0 0 1 6 0M2.5 3.5a8 8 0 0 1 11 0'/>";
constexpr std::string_view kAllGroupsIcon =
    "<rect x='1.5' y='2.5' width='5' height='4'/><rect x='9.5' y='2.5' width='5' height='4'/>"
    "<rect x='1.5' y='9.5' width='5' height='4'/><rect x='9.5' y='9.5' width='5' height='4'/>";
constexpr std::string_view kGroupIcon =
    "<rect x='1.5' y='5.5' width='5' height='4'/><rect x='9.5' y='5.5' width='5' height='4'/>";

QFont FontOfLog() {
    return QFontDatabase::systemFont(QFontDatabase::FixedFont);
}

// A page that is read further up stays where it is; others follow their end, also where a long line brings a scroll bar
// that takes room from them.
void FollowEnd(const QPlainTextEdit& page) {
    QScrollBar* bar = page.verticalScrollBar();
    QObject::connect(bar, &QScrollBar::rangeChanged, bar, [bar, former = bar->maximum()](int, int end) mutable {
        // A bar at 100 of 100 whose range grows to 140 moves to 140, while one at 60 stays. The
        // smaller of both ends counts, so that a page at its end also follows when the range
        // shrinks.
        if (bar->value() >= std::min(former, end)) bar->setValue(end);
        former = end;
    });
}

void AppendTo(const QPlainTextEdit& page, const QString& text) {
    QTextCursor end(page.document());
    end.movePosition(QTextCursor::End);
    end.insertText(text + QLatin1Char('\n'));
}

}  // namespace

CMainFrame::CMainFrame()
    : MainWindow(kTitle),
      m_tabs(Make<QTabWidget>(kTabs)),
      m_statusPage(MakeStatusPage()),
      m_bar(new StatusBar({1})),
      m_logTimer([this] { FollowLog(); }),
      m_serviceTimer([this] { CheckService(); }) {
    m_tabs->setDocumentMode(true);
    connect(m_tabs, &QTabWidget::currentChanged, this, [this] {
        // Only the status page has no text page, so this asks anew whenever somebody turns to it.
        if (m_report && !ShownPage()) AskForReport();  // the log doesn't tell of everything
    });
    setCentralWidget(m_tabs);
    m_bar->AddLockKeys();
    setStatusBar(m_bar);
    AddCommands();
    resize(QFontMetrics(FontOfLog()).averageCharWidth() * (kLongestLine + 6), 480);

    // The log tells what happens from now on.
    TellService(
        this, [](CLxCmnGS& groups) { return groups.ClearGroupLogMMF(); }, [](const std::string&) {});
    // Builds the Status tab at once, so that the window has a page before the first answer comes.
    Hear(std::nullopt);
    AskForReport();
    m_logTimer.Start(kLogPause);
    m_serviceTimer.Start(kServicePause);
}

void CMainFrame::AddCommands() {
    GetCommands().Add({
        {kClear, "&Clear", "Ctrl+L", "Empty this page", [this] { ShownPage()->clear(); },
         EnabledIf([this] { return ShownPage() && !ShownPage()->document()->isEmpty(); })},
        {kStatusBar},
        {kAbout, "&About", "", "", [this] { ShowAbout(kTitle, this); }},
    });
    AddMenu("&File");
    AddMenu("&Edit", {kClear});
    AddMenu("&View");
    AddMenu("&Help");
    HandleBar(kStatusBar, m_bar);
}

// Runs in the initializer list of the constructor and sets m_connected and m_nothing, which are
// declared after m_statusPage. An initializer of their own, such as nullptr, would run later and
// wipe them out.
QWidget* CMainFrame::MakeStatusPage() {
    m_connected = new List<StatusRow>(kConnected, TextColumns<StatusRow>(kStatusTitles));
    m_connected->setFrameShape(QFrame::NoFrame);
    m_connected->RememberColumns("Status");
    m_nothing = new QLabel(ToQt("No Connected Signs Available"));
    m_nothing->setAlignment(Qt::AlignCenter);
    return Pane(Column({{m_connected, 1}, {m_nothing, 1}}));
}

QPlainTextEdit* CMainFrame::PageOf(int32_t page) {
    QPlainTextEdit*& text = m_pages[page];
    if (text) return text;
    text = new QPlainTextEdit(this);
    // Until a tab takes it, the page is a bare child of the frame and must not show there.
    text->hide();
    text->setReadOnly(true);
    text->setFrameShape(QFrame::NoFrame);
    text->setLineWrapMode(QPlainTextEdit::NoWrap);
    text->setFont(FontOfLog());
    text->setMaximumBlockCount(kMostLines);
    FollowEnd(*text);
    return text;
}

QPlainTextEdit* CMainFrame::ShownPage() const {
    return qobject_cast<QPlainTextEdit*>(m_tabs->currentWidget());
}

// --- The service

void CMainFrame::CheckService() {
    if (AwaitsService<CLxCmnGS>(this)) return;
    AskService(
        this, [](CLxCmnGS&) { return CLxCmnGS::ConnectService(); },
        [this] {
            if (!m_report) AskForReport();
        },
        [this](const std::string&) {
            if (m_report) Hear(std::nullopt);
        });
}

void CMainFrame::AskForReport() {
    AskService(
        this, ReadReport, [this](GroupReport report) { Hear(std::move(report)); },
        [this](const std::string&) { Hear(std::nullopt); });
}

void CMainFrame::Hear(std::optional<GroupReport> report) {
    const auto groups = [](const auto& of) { return of ? std::optional(of->groups) : std::nullopt; };
    // Has to be compared before m_report is replaced. The count matters for the first call, when
    // there is no report before or after and still no tab.
    const bool hasOtherTabs = groups(report) != groups(m_report) || m_tabs->count() == 0;
    m_report = std::move(report);
    if (hasOtherTabs) RebuildTabs();
    m_connected->SetRows(m_report ? m_report->connected : std::vector<StatusRow>());
    m_connected->setVisible(m_connected->RowCount() > 0);
    m_nothing->setVisible(m_connected->RowCount() == 0);
    m_bar->SetText(0, m_report ? "" : "The group service does not run.");
}

// What is on show stays so while it has a tab, and is again once the service is back.
void CMainFrame::RebuildTabs() {
    // Emptying and filling the tabs changes the current one, which would otherwise ask for another
    // report.
    const QSignalBlocker quiet(m_tabs);
    // A single tab means that there was no service and thus no choice, so the page remembered from
    // before is kept for its return.
    if (m_tabs->count() > 1) m_shownPage = m_tabs->currentWidget();
    m_tabs->clear();
    m_tabs->addTab(m_statusPage, LineIcon(kStatusIcon), ToQt("Status"));
    if (m_report) {
        m_tabs->addTab(PageOf(kControl), LineIcon(kControlIcon), ToQt("Control"));
        m_tabs->addTab(PageOf(kAllGroups), LineIcon(kAllGroupsIcon), ToQt("All Groups"));
        for (const GroupReport::Group& group : m_report->groups)
            m_tabs->addTab(PageOf(group.id), LineIcon(kGroupIcon), CaptionOf(group.name));
    }
    if (m_tabs->indexOf(m_shownPage) >= 0) m_tabs->setCurrentWidget(m_shownPage);
}

// --- The log

void CMainFrame::FollowLog() {
    // Lines wait in the log while a request is open, since a report on its way may bring the names
    // that they need.
    if (!m_report || AwaitsService<CLxCmnGS>(this)) return;
    bool hasNews = false;
    while (m_line || (m_line = m_log.Next())) {
        const std::optional<int32_t> group = GroupOf(*m_line);
        const bool isNew = group && *group >= 0 && m_report->NameOf(*group).empty();
        // The line stays in m_line and is taken up again after the report. By then its group is in
        // m_soughtGroups, so it goes on even if the report brought no name, instead of asking
        // forever.
        if (isNew && m_soughtGroups.insert(*group).second) return AskForReport();
        const auto block = ReadLine(*m_line, [this](int32_t id) { return m_report->NameOf(id); });
        m_line.reset();
        if (!block) continue;
        Append(*block);
        hasNews = true;
    }
    if (hasNews) AskForReport();  // who is connected, and who obeys
}

void CMainFrame::Append(const LogBlock& block) {
    const QString text = ToQt(block.text);
    if (!block.group) return AppendTo(*PageOf(kControl), text);
    AppendTo(*PageOf(kAllGroups), text);
    // Group -1, served elsewhere, has the number of the All Groups page. As it has no name in the
    // report, its block isn't added there twice.
    if (!m_report->NameOf(*block.group).empty()) AppendTo(*PageOf(*block.group), text);
}

}  // namespace groupmonitor
