/*
 * Builds the previewer's window around a CLxPrevuView, which does the opening and playing, and
 * connects it with menus, toolbar and status bar. Commands call the view; the view answers with
 * its Changed signal, and ShowState() then brings title, status texts and commands in line with
 * it. The commands must be added before the menus and bars that name them by their numbers.
 */
#include "apps/viewers/previewer/main_frame.h"

#include <QEvent>

#include "libs/bulbconv/bulbconv.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "platform/window/icons.h"
#include "platform/window/qt_text.h"
#include "platform/window/standard_commands.h"

namespace previewer {

using namespace platform;

CMainFrame::CMainFrame() : MainWindow("LxPrevu"), m_view(new CLxPrevuView), m_status(new StatusBar({0, 0, 0, 1})) {
    // The preview stays in sight above the program that asked for it.
    setWindowFlags(Qt::Window | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                   Qt::WindowMinimizeButtonHint | Qt::WindowCloseButtonHint | Qt::WindowStaysOnTopHint);
    // The window becomes the owner of the view here and of the status bar below, so neither is
    // deleted by hand.
    setCentralWidget(m_view);
    setStatusBar(m_status);
    m_view->setMinimumSize(fontMetrics().averageCharWidth() * 96, 120);  // so that the status texts can be read
    setGeometry(200, 100, 400, 300);
    AddCommands();
    AddMenus();
    connect(m_view, &CLxPrevuView::Changed, this, &CMainFrame::ShowState);
}

// The conditions are functions that ask the view each time, so a command follows its state without
// being told. Preview needs a sign that is not playing, while Stop needs just a sign and so can
// also be used when nothing plays.
void CMainFrame::AddCommands() {
    const auto hasSequence = EnabledIf([this] { return m_view->HasSign(); });
    GetCommands().Add({
        {kFileOpen, "", "", "Open a sequence", [this] { ChooseFile(); }},
        {kPreview, "Pre&view", "F5", "Play the sequence", [this] { m_view->StartPreview(); },
         EnabledIf([this] { return m_view->HasSign() && !m_view->IsPlaying(); })},
        {kStop, "S&top", "Esc", "Stop playing", [this] { m_view->StopPreview(); }, hasSequence},
        {kSkipFrames, "S&kip Frames On Preview", "", "Leave out pictures rather than play too slowly",
         [this] { m_view->SetSkipFrames(!m_view->GetSkipFrames()); },
         CheckedIf([this] { return m_view->GetSkipFrames(); })},
        {kToolbar, "&Frame Toolbar"},
        {kStatusBar, "S&tatus Bar"},
        {kSnapToImage, "S&nap To Image", "", "Give the window the size of the picture",
         [this] { m_view->SetScrollToImage(); }},
        {kZoomIn, "", "", "Larger bulbs", [this] { m_view->ZoomBy(1); }, hasSequence},
        {kZoomOut, "", "", "Smaller bulbs", [this] { m_view->ZoomBy(-1); }, hasSequence},
        {kHelpTopics, "Help Topics"},
        {kAbout, "&About LxPrevu...", "", "", [this] { ShowAbout("LxPrevu", this); }},
    });
    // The order must match the command numbers in the header: colour 2 gives "&Green" and
    // kMonoWhiteBulbs + 2, which is kMonoGreenBulbs.
    const char* const colors[] = {"&White", "Red", "&Green", "&Blue", "&Yellow"};
    for (int color = kMonoWhite; color <= kMonoYellow; ++color)
        GetCommands().Add({{kMonoWhiteBulbs + color, colors[color], "", "The colour of signs that have only one",
                            [this, color] { m_view->ChooseMonoColor(color); },
                            CheckedIf([this, color] { return m_view->MonoColor() == color; })}});

    GetCommands().SetIcon(kPreview, LineIcon("<path d='M4.5 2.5v11l9-5.5z'/>"));
    GetCommands().SetIcon(kStop, LineIcon("<rect x='3.5' y='3.5' width='9' height='9'/>"));
    m_recentFiles.AddTo(GetCommands(), [this](const std::string& path) { Open(path); });
}

void CMainFrame::AddMenus() {
    AddMenu("&File", {kPreview, kStop, kSkipFrames});
    QMenu* view = AddMenu("&View", {kSnapToImage, kZoomIn, kZoomOut});
    view->addSeparator();
    GetCommands().AddTo(*view->addMenu(ToQt("&MonoChrome Color")),
                        {kMonoWhiteBulbs, kMonoRedBulbs, kMonoGreenBulbs, kMonoBlueBulbs, kMonoYellowBulbs});
    AddMenu("&Help");
    // The two bar commands were added without an action; here each gets the bar that it shows or
    // hides.
    HandleBar(kToolbar, AddBar(59392, "Toolbar", {kFileOpen, 0, kPreview, kStop, 0, kZoomIn, kZoomOut}));
    HandleBar(kStatusBar, m_status);
}

void CMainFrame::ChooseFile() {
    CLxCmnDlgFileSel dialog(this);
    dialog.SetType(LX_FILE_SEQUENCE);
    dialog.SetMustExist();
    dialog.DeletePreviewMenuItem();
    // An empty path means that nothing was chosen, and the sequence shown so far stays.
    if (const std::string path = dialog.DoFileSelection(); !path.empty()) Open(path);
}

void CMainFrame::Open(const std::string& path) {
    // The path is remembered before the view tries to open it, whatever comes of that.
    m_recentFiles.Remember(path);
    m_view->OpenFile(path);
}

void CMainFrame::ShowState() {
    setWindowTitle(ToQt(m_view->Title()));
    const auto texts = m_view->Status();
    // Text i goes into field i, so the status bar needs a field for each text of the view; the
    // constructor gives it four.
    for (size_t i = 0; i < texts.size(); ++i) m_status->SetText(i, texts[i]);
    GetCommands().Update();
}

void CMainFrame::ToggleBar(QWidget& bar) {
    // isHidden() tells whether the bar itself was hidden. isVisible() would also be false while
    // the whole window is not shown, and the bar could then not be switched off.
    bar.setVisible(bar.isHidden());
    // The bar takes room from the view or gives it back, so the window is fitted to the picture
    // again.
    m_view->SetScrollToImage();
}

void CMainFrame::changeEvent(QEvent* event) {
    MainWindow::changeEvent(event);
    // The event also comes for other changes of state, hence the check for minimised. Coming back
    // does not start the preview again here.
    if (event->type() == QEvent::WindowStateChange && isMinimized() && m_view->IsPlaying()) m_view->StopPreview();
}

}  // namespace previewer
