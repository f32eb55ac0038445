#include "apps/viewers/previewer/main_frame.h"

#include <QEvent>
#include <QMenuBar>
#include <QStatusBar>

#include "libs/bulbconv/bulbconv.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/file_selection_dialog.h"
#include "platform/window/help.h"
#include "platform/window/icons.h"
#include "platform/window/qt_text.h"

namespace previewer {

using platform::CheckedIf;
using platform::EnabledIf;
using platform::LineIcon;
using platform::ToQt;

CMainFrame::CMainFrame() : MainWindow("LxPrevu"), m_view(new CLxPrevuView) {
    // The preview stays in sight above the program that asked for it.
    setWindowFlags(Qt::Window | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                   Qt::WindowMinimizeButtonHint | Qt::WindowCloseButtonHint | Qt::WindowStaysOnTopHint);
    setCentralWidget(m_view);
    m_view->setMinimumSize(fontMetrics().averageCharWidth() * 96, 120);  // so that the status texts can be read
    setGeometry(200, 100, 400, 300);
    AddCommands();
    AddMenus();
    for (size_t i = 0; i < m_status.size(); ++i) {
        m_status[i] = new QLabel;
        m_status[i]->setIndent(6);
        m_status[i]->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
        statusBar()->addWidget(m_status[i], i == 0 ? 5 : 3);
    }
    connect(m_view, &CLxPrevuView::Changed, this, &CMainFrame::ShowState);
}

void CMainFrame::AddCommands() {
    const auto hasSequence = EnabledIf([this] { return m_view->HasSign(); });
    GetCommands().Add({
        {kOpen, "&Open...", "Ctrl+O", "Open a sequence", [this] { ChooseFile(); }},
        {kPreview, "Pre&view", "F5", "Play the sequence", [this] { m_view->StartPreview(); },
         EnabledIf([this] { return m_view->HasSign() && !m_view->IsPlaying(); })},
        {kStop, "S&top", "Esc", "Stop playing", [this] { m_view->StopPreview(); }, hasSequence},
        {kSkipFrames, "S&kip Frames On Preview", "", "Leave out pictures rather than play too slowly",
         [this] { m_view->SetSkipFrames(!m_view->GetSkipFrames()); },
         CheckedIf([this] { return m_view->GetSkipFrames(); })},
        {kExit, "E&xit", "Ctrl+Q", "Close the previewer", [this] { close(); }},
        {kFrameToolbar, "&Frame Toolbar", "", "Show or hide the toolbar", [this] { ToggleBar(*m_toolBar); },
         CheckedIf([this] { return !m_toolBar->isHidden(); })},
        {kStatusBar, "S&tatus Bar", "", "Show or hide the status bar", [this] { ToggleBar(*statusBar()); },
         CheckedIf([this] { return !statusBar()->isHidden(); })},
        {kSnapToImage, "S&nap To Image", "", "Give the window the size of the picture",
         [this] { m_view->SetScrollToImage(); }},
        {kZoomIn, "Zoom &In", "Ctrl++; Ctrl+=", "Larger bulbs", [this] { m_view->ZoomBy(1); }, hasSequence},
        {kZoomOut, "Zoom &Out", "Ctrl+-", "Smaller bulbs", [this] { m_view->ZoomBy(-1); }, hasSequence},
        {kHelpTopics, "Help Topics", "F1", "Help",
         [] {
             platform::RequestHelp({platform::HelpKind::Contents, 0});
         }},
        {kAbout, "&About LxPrevu...", "", "Version and maker",
         [this] { CLxCmnDlgAbout("LxPrevu", 5, 16, {}, this).exec(); }},
    });
    const char* const colors[] = {"&White", "Red", "&Green", "&Blue", "&Yellow"};
    for (int color = kMonoWhite; color <= kMonoYellow; ++color)
        GetCommands().Add({{kMonoWhiteBulbs + color, colors[color], "", "The colour of signs that have only one",
                            [this, color] { m_view->ChooseMonoColor(color); },
                            CheckedIf([this, color] { return m_view->MonoColor() == color; })}});

    const std::pair<int, const char*> icons[] = {
        {kOpen, "<path d='M1.5 13.5v-10h5l1.5 2h5.5v2M1.5 13.5l2.5-6h11l-2.5 6z'/>"},
        {kPreview, "<path d='M4.5 2.5v11l9-5.5z'/>"},
        {kStop, "<rect x='3.5' y='3.5' width='9' height='9'/>"},
        {kZoomIn, "<circle cx='6.5' cy='6.5' r='5'/><path d='M10.5 10.5l4 4M4 6.5h5M6.5 4v5'/>"},
        {kZoomOut, "<circle cx='6.5' cy='6.5' r='5'/><path d='M10.5 10.5l4 4M4 6.5h5'/>"}};
    for (const auto& [command, shapes] : icons) GetCommands().SetIcon(command, LineIcon(shapes));
}

void CMainFrame::AddMenus() {
    QMenu* file = AddMenu("&File", {kOpen, 0, kPreview, kStop, kSkipFrames, 0});
    m_recentFiles.AddTo(*file, [this](const std::string& path) { Open(path); });
    GetCommands().AddTo(*file, {0, kExit});
    QMenu* view = AddMenu("&View", {kFrameToolbar, kStatusBar, 0, kSnapToImage, kZoomIn, kZoomOut, 0});
    GetCommands().AddTo(*view->addMenu(ToQt("&MonoChrome Color")),
                        {kMonoWhiteBulbs, kMonoRedBulbs, kMonoGreenBulbs, kMonoBlueBulbs, kMonoYellowBulbs});
    AddMenu("&Help", {kHelpTopics, 0, kAbout});
    m_toolBar = AddBar(59392, "Toolbar", {kOpen, 0, kPreview, kStop, 0, kZoomIn, kZoomOut});
}

void CMainFrame::ChooseFile() {
    CLxCmnDlgFileSel dialog(this);
    dialog.SetType(LX_FILE_SEQUENCE);
    if (const std::string path = dialog.DoFileSelection(); !path.empty()) Open(path);
}

void CMainFrame::Open(const std::string& path) {
    m_recentFiles.Remember(path);
    m_view->OpenFile(path);
}

void CMainFrame::ShowState() {
    setWindowTitle(ToQt(m_view->Title()));
    const auto texts = m_view->Status();
    for (size_t i = 0; i < texts.size(); ++i) {
        m_status[i]->setText(ToQt(texts[i]));
        m_status[i]->setToolTip(m_status[i]->text());  // for texts that are longer than their place
    }
    GetCommands().Update();
}

void CMainFrame::ToggleBar(QWidget& bar) {
    bar.setVisible(bar.isHidden());
    m_view->SetScrollToImage();
}

void CMainFrame::changeEvent(QEvent* event) {
    MainWindow::changeEvent(event);
    if (event->type() == QEvent::WindowStateChange && isMinimized() && m_view->IsPlaying()) m_view->StopPreview();
}

}  // namespace previewer
