/*
 * Builds the main window of the designer and keeps its menus, bars and views in step. What they
 * share lies in m_bench: settings, palette, tools and a set of callbacks. A bar or a view reports
 * a change through such a callback, and the window passes it on to the others and mostly gives the
 * keys back to the active view. Commands are known by number: a table gives their texts,
 * AddCommands and the parts give their actions, and menus and bars refer to the numbers. So
 * commands have to exist before bars and menus are made.
 */
#include "apps/designer/main_frame.h"

#include <QApplication>
#include <QCloseEvent>
#include <QColorDialog>
#include <QKeyEvent>
#include <QLineEdit>
#include <QToolButton>
#include <cmath>
#include <utility>

#include "apps/designer/areas/area_commands.h"
#include "apps/designer/areas/clip_commands.h"
#include "apps/designer/arrivals/arrivals_part.h"
#include "apps/designer/command_numbers.h"
#include "apps/designer/drawing/tool_numbers.h"
#include "apps/designer/drawing/tool_table.h"
#include "apps/designer/export/export_part.h"
#include "apps/designer/import/import_part.h"
#include "apps/designer/preferences.h"
#include "apps/designer/properties/properties_part.h"
#include "apps/designer/properties/properties_sheet.h"
#include "apps/designer/text/text_frame_part.h"
#include "apps/designer/view/frame_commands.h"
#include "apps/designer/view/preview_part.h"
#include "libs/commondlg/about_dialog.h"
#include "libs/commondlg/files/file_selection_dialog.h"
#include "libs/commondlg/settings_dialogs.h"
#include "libs/commondlg/warn.h"
#include "libs/datafile/registry_key.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/window/icons.h"
#include "platform/window/standard_commands.h"

namespace designer {

using namespace platform;

namespace {

// A row gives the number, the menu text, the shortcut, the hint, the tip and the drawing of the
// icon. A shortcut that the tip mentions is plain text there: for F8 or Ctrl+Alt+O both columns
// have to change together. What a command does is not said here but in its handler.
constexpr CommandRow kCommands[] = {
    {kFileNew, "", "", "Begin a new sequence", "New (Ctrl+N)"},
    {kFileOpen, "", "", "Open a sequence", "Open (Ctrl+O)"},
    {kFileSave, "", "", "", "Save (Ctrl+S)"},
    {kFileSaveAll, "", "", "", "Save All"},
    {kImport, "I&mport", "", "Make frames of what exists elsewhere"},
    {kExportMenu, "Expor&t", "", "Write frames for those who have no designer"},
    {kFileProperties, "Propert&ies...", "", "Show and change the texts and the thumbnail of the file"},
    {kFileInfo, "Fil&e Info...", "", "Show file information"},
    {kPrint, "", "", "", "Print (Ctrl+P)"},
    {kPrintPreview},
    {kPrintSetup},
    {kExit, "", "Alt+F4"},  // Ctrl+Q draws rectangles

    {kEditUndo, "", "", "", "Undo (Ctrl+Z)"},
    {kEditRedo, "", "", "", "Redo (Ctrl+Shift+Z)"},
    {kEditCut, "", "", "", "Cut (Ctrl+X)"},
    {kEditCopy, "", "", "", "Copy (Ctrl+C)"},
    {kEditPaste, "", "", "", "Paste (Ctrl+V)"},
    {kEditList, "Edit &List...", "", "Veiw items in the Edit List and Redo List"},
    {kPreferences, "Pre&ferences...", "", "Choose how the designer works"},

    {kSwapColors, "S&wap Colors", "F8", "Exchange foreground and background", "Swap FG and BG (F8)",
     "<path d='M2.5 6.5h9M9 4l2.5 2.5L9 9M13.5 11.5h-9M7 9l-2.5 2.5L7 14'/>"},
    {kPickColor, "Select &Color...", "", "Select color from palette.", "",
     "<circle cx='6' cy='6.5' r='4'/><circle cx='10' cy='6.5' r='4'/><circle cx='8' cy='10' r='4'/>"},
    {kLoadCustomPalette, "&Load Custom Palette Buttons...", "", "Take colours of your own from a palette file"},

    {kToolbar, "Standard &Toolbar"},
    {kDrawBar, "&Draw Toolbar", "", "Show or hide the drawing tools"},
    {kPaletteBar, "&Palette Bar", "", "Show or hide the colours"},
    {kCustomColorBar, "&Color Dialog Bar", "", "Show or hide colours of your own", "",
     "<path d='M2.5 3.5h11v9h-11z'/><path d='M9.5 3.5h4v9h-4z' fill='currentColor'/>"},
    {kColorInfoBar, "Color &Info Bar", "", "Show or hide colours in numbers"},
    {kFontBar, "Font Dialog &Bar", "", "Show or hide face, size and style of letters"},
    {kTextDetailsBar, "&Extended Font Info Bar", "", "Show or hide the room between letters"},
    {kStatusBar, "Stat&us Bar"},
    {kSelectFrameBar, "&Select Frame Toolbar", "", "Show or hide the bar that goes through the frames"},
    {kFrameBar, "&Frame Toolbar", "", "Show or hide the bar for frames and zoom"},
    {kTransitionsBar, "F&rame Dialog Bar", "", "Show or hide how the frame comes, stays and goes"},
    {kFrameNumberBar, "Frame &Number Bar", "", "Show or hide the number and the type of the frame"},
    {kLoadBars, "&Load Toolbar Positions...", "", "Put the bars where they were when saved"},
    {kSaveBars, "Sa&ve Toolbar Positions...", "", "Keep the places of the bars under a name"},
    {kZoomIn, "&Zoom In", "", "", "Zoom In (Ctrl +)"},
    {kZoomOut, "", "", "", "Zoom Out (Ctrl -)"},
    {kGrid, "&Grid", "Ctrl+Alt+O", "Show or hide lines between the bulbs", "Toggle Grid (Ctrl+Alt+O)",
     "<path d='M2.5 2.5h11v11h-11zM6.5 2.5v11M10 2.5v11M2.5 6.5h11M2.5 10h11'/>"},
    {kSnapToImage, "Snap to I&mage", "", "Fit all windows to their frames"},

    {kNewWindow},
    {kAbout, "&About Lxedit...", "", "", "About", "<circle cx='8' cy='8' r='6.5'/><path d='M8 7v4.5M8 4.5v.1'/>"},
    {kHelpTopics, "", "", "", "Help (F1)"},
};

constexpr char kLayouts[] = "Toolbars\\Settings";  // where the places of bars lie by name
constexpr int kLayoutName = 2532;                  // in the dialog that asks for one

constexpr int kReminderPeriod = 5000;  // milliseconds

// Working copies of programs that were killed. Those in use cannot be deleted.
void DeleteIdleCopies() {
    // A failure is expected for a copy that is in use, so the result is dropped on purpose.
    for (const std::string& path : CLxRiffFile::FindTmpLxFiles()) std::ignore = Delete(path);
}

constexpr int kFirstRepeat = 200, kFastestRepeat = 11;  // milliseconds
constexpr int kStepsOfSpeed = 5;

// The longer a button is held, the faster its command repeats.
void MakeRepeating(QToolButton& button) {
    button.setAutoRepeat(true);
    button.setAutoRepeatDelay(kFirstRepeat);
    button.setAutoRepeatInterval(kFirstRepeat);
    // The count has to outlive this function. The connection below owns it, and goes with the
    // button.
    auto steps = std::make_shared<int>(0);
    // Qt reports a click for each repeat while the button is still down, and one more at the
    // release, when it is up. That last one sets the count back, so the next press begins slowly
    // again.
    QObject::connect(&button, &QToolButton::clicked, &button, [&button, steps] {
        *steps = button.isDown() ? *steps + 1 : 0;
        // The division of whole numbers makes steps of five clicks: 200 ms for counts up to 4,
        // then 133 from 5, 88 from 10, and so on. From 35 the interval is 11, and the lower limit
        // keeps it there.
        const double interval = kFirstRepeat / std::pow(1.5, *steps / kStepsOfSpeed);
        button.setAutoRepeatInterval(std::max(kFastestRepeat, static_cast<int>(interval)));
    });
}

}  // namespace

CMainFrame::CMainFrame()
    : MultiDocumentWindow(
          "Lx Sequence Designer",
          {[this] {
               // CLxeditDoc is the one kind of document made here, and CLxeditView the one kind of
               // view. The static casts in this class rely on that; a second kind would need
               // checks in FrameViews, AskPath and RemindOfSaving.
               return std::make_unique<CLxeditDoc>(m_bench.settings,
                                                   [this](const std::string& path) { ShowCustomPalette(path); });
           },
           [this](Document& document) { return new CLxeditView(static_cast<CLxeditDoc&>(document), m_bench); },
           {"LxEdit Files", "*.SQX"},
           8}),
      m_status(new StatusBar({0, 1})),
      m_keypad(*centralWidget(), [this](const QKeyEvent& key) { return ChooseTool(key); }) {
    DeleteIdleCopies();                                                    // they may be large
    // An available area of 1920 by 1080 leaves the full 1400 by 900, while one of 1280 by 720
    // gives 1178 by 662.
    resize(QSize(1400, 900).boundedTo(screen()->availableSize() * 0.92));  // the bars need most of a small screen
    m_status->AddLockKeys();
    setStatusBar(m_status);
    // Bars and menus look up actions by number, so the commands come first.
    AddCommands();
    AddBars();
    AddMenus();
    // The callbacks use the bars through members such as m_draw and m_number, so they are set
    // after AddBars.
    m_bench.viewChanged = [this] { ShowFrame(); };
    m_bench.takeKeys = [this] {
        if (CLxeditView* view = ActiveFrameView()) view->setFocus();
    };
    // A choice, such as a colour, concerns the active view alone. A change of tool below goes to
    // the views of all documents.
    m_bench.choiceChanged = [this](Choice what) {
        ShowColors();
        if (CLxeditView* view = ActiveFrameView()) view->ChoiceChanged(what);
        m_bench.takeKeys();
    };
    m_bench.toolChanged = [this] {
        m_draw->ShowOptions();
        for (CLxeditView* view : FrameViews()) view->ToolChanged();
        m_bench.takeKeys();
    };
    m_bench.textStyleChanged = [this] {
        if (CLxeditView* view = ActiveFrameView()) view->TakeTextStyle();
    };
    // The palette needs some format while no sequence is open. ShowTitles replaces it by that of
    // the active sequence.
    m_bench.palette.SetFormat(LX_MONO1);
    m_reminding.Start(kReminderPeriod);
    ShowFrame();
}

CMainFrame::~CMainFrame() {
    hide();  // a number that is half typed on a bar counts now, while there is somebody to hear of it
    // Empty functions take the place of the real ones, so that a call made while the views go does
    // nothing, instead of asking a view that is on its way out.
    m_bench.viewChanged = [] {};
    m_bench.choiceChanged = [](Choice) {};
    // The views work with m_bench, which is gone by the time the destructor of the base class
    // runs. So they have to go here.
    DeleteViews();
    DeleteIdleCopies();
}

void CMainFrame::closeEvent(QCloseEvent* event) {
    // The base class decides first, and may refuse to close. In that case the properties have to
    // stay, since the window goes on.
    MultiDocumentWindow::closeEvent(event);
    if (!event->isAccepted()) return;
    // The pointer is cleared before the sheet is deleted, so nothing that runs meanwhile finds a
    // sheet that is half gone.
    delete std::exchange(m_bench.properties, nullptr);  // it would ask about changes that are saved or given up by now
}

// --- Commands

void CMainFrame::AddCommands() {
    // The rows come before the handlers, which refer to the same numbers.
    AddRows(GetCommands(), kCommands);
    AddPartCommands(GetCommands());
    // The condition is a function and not a value, as documents come and go after this.
    const CommandUpdate hasDocument = EnabledIf([this] { return ActiveDocument(); });
    // Import and Export do nothing themselves, as they merely open a menu. They have handlers so
    // that they can be disabled without a document. Commands of the table that are missing in this
    // list get their handlers elsewhere, for instance from AddPartCommands or HandleBar.
    GetCommands().Handle({
        {kFileNew, [this] { MakeNew(); }},
        {kImport, [] {}, hasDocument},
        {kExportMenu, [] {}, hasDocument},
        {kPreferences, [this] { ChangePreferences(); }},
        {kSwapColors, [this] { m_bench.palette.Swap(); }},
        {kPickColor, [this] { PickColor(); }},
        {kLoadCustomPalette, [this] { LoadCustomPalette(); }},
        {kGrid, [this] { ToggleGrid(); }, CheckedIf([this] { return m_bench.hasGrid; })},
        {kSnapToImage, [this] { std::ranges::for_each(FrameViews(), &CLxeditView::Fit); }, hasDocument},
        {kLoadBars, [this] { LoadBars(); }},
        {kSaveBars, [this] { AskAndSaveBars(); }},
        {kAbout, [this] { ShowAbout("Lxedit", this); }},
    });
}

void CMainFrame::AddMenus() {
    // In these lists a 0 stands between groups. Import and Export get menus of their own here,
    // before the File menu takes both in as entries.
    GetCommands().AddTo(*GetCommands().MakeMenu(kImport),
                        {kImportImage, kImportText, kImportTemplate, kImportOlderSequence, 0, kSelectScanner, kScan, 0,
                         kVideoImageReader});
    GetCommands().AddTo(*GetCommands().MakeMenu(kExportMenu), {kExportAvi, kExportStillImages, kExportOlder});
    AddMenu("&File", {kImport, kExportMenu, 0, kFileProperties, kFileInfo});
    AddMenu("&Edit", {kDuplicateArea, kEditList, 0, kPreferences});
    QMenu* frame = AddMenu("F&rame");
    GetCommands().AddTo(*frame, {kAddFrame});
    GetCommands().AddTo(*frame->addMenu(QStringLiteral("&Insert")),
                        {kAddGraphicFrame, kAddTextFrame, kAddDataFrame, kAddIncludeFrame, kAddTransmitFrame,
                         kAddCommandFrame, kAddSoundFrame});
    GetCommands().AddTo(*frame->addMenu(QStringLiteral("Fetc&h")), {kFetchFromOther, kFetchFromThis});
    GetCommands().AddTo(*frame->addMenu(QStringLiteral("Com&bine")), {kCombineFromOther, kCombineFromThis});
    GetCommands().AddTo(*frame, {kCopyFrame, kDuplicateFrame, kDeleteFrame, 0, kFirstFrame, kPreviousFrame, kNextFrame,
                                 kLastFrame, kGoToFrame, 0, kPreview, kPreviewRange, kPausePreview, kStopPreview, 0,
                                 kFrameProperties, kSetDefaultTransitions, kAutoTransitions});
    QMenu* draw = AddMenu("&Draw");
    // The entries follow the table of tools, the same one that ChooseTool searches. A new row
    // there appears in this menu without a change here.
    for (const ToolRow& tool : ToolRows()) GetCommands().AddTo(*draw, {tool.command});
    draw->addSeparator();
    GetCommands().AddTo(*draw, {kSwapColors, kPickColor, kLoadCustomPalette});
    QMenu* text = AddMenu("&Text");
    GetCommands().AddTo(*text, TextBars::MenuCommands());
    text->addSeparator();
    GetCommands().AddTo(*text, {kEditText, kShowTexts});
    AreaCommands::FillMenu(*AddMenu("&Area"), GetCommands());
    AddMenu("&View", {kSelectFrameBar,
                      kFrameBar,
                      kFontBar,
                      kTextDetailsBar,
                      kDrawBar,
                      kPaletteBar,
                      kCustomColorBar,
                      kColorInfoBar,
                      kFrameNumberBar,
                      kTransitionsBar,
                      0,
                      kLoadBars,
                      kSaveBars,
                      0,
                      kGrid,
                      kSnapToImage,
                      0,
                      kZoomIn,
                      kZoomOut,
                      kAreaZoom});
    AddMenu("&Window");
    AddMenu("&Help");
}

// --- Bars

void CMainFrame::AddBars() {
    HandleBar(kToolbar,
              AddBar(59392, "Standard",
                     {kFileNew, kFileOpen, kFileSave, kFileSaveAll, 0, kImportImage, kImportText, kExportOlder, kPrint,
                      0, kEditCut, kEditCopy, kEditPaste, 0, kEditUndo, kEditRedo, 0, kAbout, kHelpTopics}));
    QToolBar* frames = AddBar(
        59395, "Select Frame",
        {kPreview, kStopPreview, kPausePreview, 0, kFirstFrame, kPreviousFrame, kNextFrame, kLastFrame, kPreviewRange});
    // A toolbar makes a QToolButton for a plain action, which the cast relies on. Going one frame
    // back or forth is what makes sense to repeat; the other buttons of this bar act once.
    for (int command : {kPreviousFrame, kNextFrame})
        MakeRepeating(*static_cast<QToolButton*>(frames->widgetForAction(GetCommands().Action(command))));
    HandleBar(kSelectFrameBar, frames);
    HandleBar(kFrameBar, AddBar(59396, "Frame",
                                {kAddFrame, kAddTextFrame, kCopyFrame, kDeleteFrame, 0, kZoomOut, kZoomIn, kAreaZoom,
                                 kGrid, 0, kEditText}));
    HandleBar(kStatusBar, m_status);
    // What is added to the same area from here on begins a new row.
    addToolBarBreak();
    AddTextBars();
    AddFrameFields();
    AddDrawingBars();
}

void CMainFrame::AddTextBars() {
    QToolBar* font = AddBar(5048, "Font", {});
    QToolBar* details = AddBar(5164, "Extended Font Info", {});
    for (QToolBar* bar : {font, details}) bar->setAllowedAreas(Qt::TopToolBarArea | Qt::BottomToolBarArea);
    // The two bars are still empty and get their fields here. The command added afterwards
    // therefore stands behind the fields of the font bar.
    m_textBars.emplace(m_bench, GetCommands(), *font, *details);
    GetCommands().AddTo(*font, {0, kShowTexts});
    HandleBar(kFontBar, font);
    HandleBar(kTextDetailsBar, details);
}

void CMainFrame::AddFrameFields() {
    // The first function takes a number that was typed, the second gives the keys back to the
    // view, so that they do not stay with the field.
    m_number = new FrameNumber([this](int frame) { GoToTyped(frame); }, [this] { m_bench.takeKeys(); });
    AddPartBar(30731, "Frame Number and Type", kFrameNumberBar, m_number, Qt::BottomToolBarArea);
    m_transitions = new FrameTransitions(GetCommands());
    AddPartBar(5004, "Frame Transitions", kTransitionsBar, m_transitions, Qt::BottomToolBarArea);
}

void CMainFrame::AddDrawingBars() {
    m_draw = new DrawBar(m_bench, GetCommands());
    AddPartBar(5065, "Draw", kDrawBar, m_draw, Qt::LeftToolBarArea);
    m_palette = new PaletteBar(m_bench.palette, GetCommands());
    AddPartBar(5062, "Palette Selection", kPaletteBar, m_palette, Qt::LeftToolBarArea);
    // This bar shows the slots from kStandardSlots up to kSlots, the part of the palette that
    // LoadCustom fills. A click selects a slot for the side it was meant for, and a double click
    // goes to the file behind the colours.
    m_customColors = new ColorCells(m_bench.palette, Palette::kStandardSlots, Palette::kSlots,
                                    [this](PaletteSide side, int slot) { m_bench.palette.Select(side, slot); });
    m_customColors->OnDoubleClick([this] { EditCustomPalette(); });
    m_customBar = AddPartBar(5061, "Custom Color Selection", kCustomColorBar, m_customColors, Qt::RightToolBarArea);
    // ShowCustomPalette shows the bar once a palette file has been loaded.
    m_customBar->hide();  // until there are some
    // isHidden tells whether the bar itself was hidden. isVisible would also say no while the main
    // window is not on screen yet.
    m_bench.showsOwnColors = [this] { return !m_customBar->isHidden(); };

    m_colorInfo = new ColorInfo;
    QDockWidget* info = AddDialogBar(5131, "Color Info", m_colorInfo, Qt::RightDockWidgetArea, Qt::NoDockWidgetArea);
    info->hide();  // first: a window of its own would show now, and this one would not find back to its place
    info->setFloating(true);
    // A position of exactly 0, 0 counts as none. Any other place, such as one from saved
    // positions, is kept.
    connect(info, &QDockWidget::visibilityChanged, info, [info] {
        if (info->pos().isNull()) info->move(100, 100);  // nobody has put it anywhere yet
    });
    HandleBar(kColorInfoBar, info);
}

// A bar that holds one thing, and stays horizontal or vertical as that is.
QToolBar* CMainFrame::AddPartBar(int number, std::string_view title, int command, QWidget* part,
                                 Qt::ToolBarArea place) {
    // The bottom alone stands for a horizontal bar. Any other place, even the top, would give a
    // bar that is limited to the left and right sides.
    const bool isRow = place == Qt::BottomToolBarArea;
    QToolBar* bar = AddBar(number, title, {});
    bar->setAllowedAreas(isRow ? Qt::TopToolBarArea | Qt::BottomToolBarArea
                               : Qt::LeftToolBarArea | Qt::RightToolBarArea);
    // Qt moves a bar that the window has already, so this settles the place whatever AddBar chose.
    addToolBar(place, bar);
    bar->addWidget(part);
    HandleBar(command, bar);
    return bar;
}

// Null when no view is active, so callers have to check the result.
CLxeditView* CMainFrame::ActiveFrameView() const {
    return dynamic_cast<CLxeditView*>(ActiveView());
}

// Goes through the views of all documents, several for one document if it has more windows.
std::vector<CLxeditView*> CMainFrame::FrameViews() const {
    std::vector<CLxeditView*> views;
    for (const Document* document : Documents())
        for (View* view : document->Views()) views.push_back(static_cast<CLxeditView*>(view));
    return views;
}

void CMainFrame::ShowTitles() {
    MultiDocumentWindow::ShowTitles();
    // The palette follows the colour format of the active sequence, and the options of the tools
    // are shown anew after that. Without a view the last format stays, and ShowFrame still runs to
    // clear the fields.
    if (const CLxeditView* view = ActiveFrameView()) {
        m_bench.palette.SetFormat(view->Sequence().Layout().color);
        m_draw->ShowOptions();
    }
    ShowFrame();
}

// Qt takes the keys of the number pad for those beside it. In a text they are letters like any other.
bool CMainFrame::ChooseTool(const QKeyEvent& key) {
    // Keys without the keypad modifier are left alone, and with the text tool all keys are.
    if (!(key.modifiers() & Qt::KeypadModifier) || m_bench.tools.tool == kToolText) return false;
    const auto isMeant = [&](int command) {
        // The combination still holds the keypad modifier, so a shortcut matches only if it was
        // given with it. The same digit above the letters is a different key here.
        return GetCommands().Action(command)->shortcut() == QKeySequence(key.keyCombination());
    };
    const auto tool = std::ranges::find_if(ToolRows(), isMeant, &ToolRow::command);
    return tool != ToolRows().end() && GetCommands().Run(tool->command);
}

void CMainFrame::ShowColors() {
    // The table depends on the format of the palette and on the preferred colour for mono signs.
    // Whoever changes one of them has to call ShowColors, as ChangePreferences does.
    SetupBulb2DibTable(m_bench.palette.Format(), m_bench.settings.monoColor);
    m_palette->ShowColors();
    m_customColors->ShowColors(m_bench.palette.SlotOf(kForeground), m_bench.palette.SlotOf(kBackground));
    m_colorInfo->ShowColors(m_bench.palette);
}

void CMainFrame::PickColor() {
    const QColor picked = QColorDialog::getColor(QColor(128, 128, 128), this);
    // An invalid colour means that the person gave up, and the foreground stays.
    if (!picked.isValid()) return;
    const tag_LX_SIGN_COLOR format = m_bench.palette.Format();
    const auto level = [](int value) { return static_cast<uint8_t>(value); };
    // The order is blue, green, red, the reverse of what Qt users may expect. QColor gives 0 to
    // 255 for each, so the casts lose nothing.
    const Color shown{level(picked.blue()), level(picked.green()), level(picked.red())};
    m_bench.palette.SetColor(kForeground, PatternOf(format, shown));
}

void CMainFrame::LoadCustomPalette() {
    CLxCmnDlgFileSel dialog(this);
    dialog.SetType(LX_FILE_PALETTE);
    const std::string path = dialog.DoFileSelection();
    if (path.empty()) return;
    // A file that exists goes straight into the colour bar. A name without a file opens as a
    // document instead.
    if (Exists(path)) return ShowCustomPalette(path);
    OpenOrCreate(path);  // the person wants a new one, whose colours have to be made first
}

// A new one is for the colours of the sequence on show.
void CMainFrame::EditCustomPalette() {
    const CLxeditView* view = ActiveFrameView();
    if (!view) return;
    // Once a palette file is loaded, it opens without a question. The dialog below is for the case
    // that there is none yet.
    if (const std::string known = m_bench.palette.CustomFile(); !known.empty()) return void(OpenDocument(known));
    CLxCmnDlgFileSel dialog(this);
    dialog.SetMode(LX_FILE_SAVE_AS);
    dialog.SetType(LX_FILE_PALETTE);
    // The dialog starts from where the active sequence lies, and the colour format and pixel
    // technology given below are of that sequence as well.
    dialog.SetPath(FilePlace::Parse(view->Sequence().Path()).server);
    dialog.SetSignParams(BulbPattern::kSide, BulbPattern::kSide, m_bench.palette.Format(), view->Sequence().PixelTech(),
                         true);
    dialog.SetShowSignDirOnly(true);
    if (const std::string path = dialog.DoFileSelection(); !path.empty()) OpenOrCreate(path);
}

void CMainFrame::ShowCustomPalette(const std::string& path) {
    // The answer is the reason for a failure, and empty on success. After a failure the bar stays
    // hidden or shown as it was.
    const std::string reason = m_bench.palette.LoadCustom(path);
    if (reason.empty()) return m_customBar->show();
    Warn(path + "\n" + reason);
}

void CMainFrame::ShowFrame() {
    const CLxeditView* view = ActiveFrameView();
    // All fields are filled without a view too, from default values. So this can be called at any
    // time after the bars exist.
    const CLxeditView::OnShow shown = view ? view->Shown() : CLxeditView::OnShow();
    const QPoint bulb = view ? view->CurrentBulb() : QPoint();
    const bool isQuad = view && view->Sequence().Layout().quad;
    // On a quad sign the place of the bulb within its group of four picks one letter. The row goes
    // in before the column.
    const char lamp =
        isQuad ? "RGBW"[QuadPosition(static_cast<uint32_t>(bulb.y()), static_cast<uint32_t>(bulb.x()))] : ' ';
    m_status->SetText(0, Format("Frame: %d of %d", shown.frame, shown.count));
    // Bulbs count from 0, but people from 1: x = 4 and y = 2 are shown as "Row:3 Col:5".
    m_status->SetText(1, Format("Row:%d Col:%d %c", bulb.y() + 1, bulb.x() + 1, lamp));
    m_colorInfo->ShowPositionColor(view ? view->CurrentColor() : SLxBulbValue());
    m_textBars->ShowText(view ? view->ActiveText() : nullptr);
    m_number->Show(shown);
    m_transitions->Show(shown);
}

void CMainFrame::GoToTyped(int frame) {
    CLxeditView* view = ActiveFrameView();
    // Frames count from 1. Of 10 frames, a typed 0 or 12 is ignored, and so is the number of the
    // current frame.
    if (view && frame != view->CurrentFrame() && frame >= 1 && frame <= view->Sequence().FrameCount())
        view->GoTo(frame);
    // This runs in any case, because it puts the true number back into the field after one that
    // was refused.
    ShowFrame();
}

// --- Preferences

void CMainFrame::ToggleGrid() {
    m_bench.hasGrid = !m_bench.hasGrid;
    // The grid is one setting for the whole window, so the views of all documents have to be drawn
    // again.
    for (Document* document : Documents()) document->UpdateAllViews();
}

void CMainFrame::LoadBars() {
    CLxCmnDlgLoadSettings dialog(this, CLxRegistryKey::BuildRegistryKey("Lxedit", kLayouts), "Load Positions");
    // The dialog gets the whole registry key, but RestoreBars a path below that of the program.
    // The name "Stage" gives "Toolbars\Settings\Stage". AskAndSaveBars builds the same path, and
    // the two have to agree.
    if (dialog.DoLoadSettings()) RestoreBars(Format("%s\\%s", kLayouts, dialog.m_strName.c_str()));
}

void CMainFrame::AskAndSaveBars() {
    CLxCmnDlgSaveSettings dialog(this, "Save Positions");
    dialog.Check([&dialog] {
        // The case of the letters does not matter, so "DEFAULT" is refused as well.
        if (!EqualNoCase(FromQt(dialog.Control<QLineEdit>(kLayoutName)->text()), "default")) return true;
        Warn("Cannot save to the name \"Default\". That name is reserved.", "Unable to Save");
        return false;
    });
    if (dialog.DoSaveSettings()) SaveBars(Format("%s\\%s", kLayouts, dialog.m_strName.c_str()));
}

void CMainFrame::ChangePreferences() {
    // The dialog writes into the settings themselves, so the former width has to be kept from
    // before.
    const int formerOutline = m_bench.settings.outlineWidth;
    if (!EditPreferences(m_bench.settings, this)) return;
    for (Document* document : Documents()) document->UpdateAllViews();
    ShowColors();
    // Reported only for a real change, since this goes to the active view as a choice and takes
    // the keys there.
    if (m_bench.settings.outlineWidth != formerOutline) m_bench.choiceChanged(Choice::Outline);
}

// Never in the midst of something; then it waits. Work that has only just begun has a wait cursor, but no window yet.
void CMainFrame::RemindOfSaving() {
    const CLxeditView* view = ActiveFrameView();
    // Worked out once for all documents: an open dialog, a wait cursor, a pressed button or a
    // running preview in the active view.
    const bool isBusy = QApplication::activeModalWidget() || QApplication::overrideCursor() ||
                        QApplication::mouseButtons() != Qt::NoButton || (view && view->Sequence().IsPlaying());
    const uint32_t minutes = m_bench.settings.saveMinutes;
    for (Document* each : Documents()) {
        auto& document = static_cast<CLxeditDoc&>(*each);
        // Comes before the tests below, so that a document without changes starts afresh even
        // while the reminders are off or the window is busy.
        if (!document.IsModified()) document.reminder = {};
        // While the window is busy, IsDue is not asked and the reminder stays as it is. It gets
        // its turn in a later round.
        if (!m_bench.settings.savesByItself || isBusy || !document.reminder.IsDue(Ticks(), minutes)) continue;
        const SaveAnswer answer = AskWhetherToSave(document.Path(), minutes, this);
        if (answer.isSaved) SaveDocument(document);
        // Both answers start a new reminder, with the delay the person chose. This comes after the
        // saving, so the time that took does not count.
        document.reminder = {.postponement = answer.postponement};
    }
}

// --- Files

void CMainFrame::MakeNew() {
    CLxCmnDlgFileSel dialog(this);
    dialog.SetMode(LX_FILE_SAVE_AS);
    dialog.SetType(LX_FILE_SEQUENCE_OR_PALETTE);
    // An empty path means that the person gave up, and nothing is made.
    if (const std::string path = dialog.DoFileSelection(); !path.empty()) OpenOrCreate(path);
}

std::vector<std::string> CMainFrame::AskFilesToOpen() {
    CLxCmnDlgFileSel dialog(this);
    dialog.SetType(LX_FILE_SEQUENCE_OR_PALETTE);
    // The path that is returned serves just to tell whether something was chosen. The list comes
    // from ChosenFiles, as there may be several.
    return dialog.DoFileSelection().empty() ? std::vector<std::string>() : dialog.ChosenFiles();
}

// Asks for a path and saves nothing itself. The result is empty if the person gives up.
std::string CMainFrame::AskPath(const Document& document) {
    const bool isPalette = static_cast<const CLxeditDoc&>(document).IsPaletteFile();
    CLxCmnDlgFileSel dialog(this);
    dialog.SetMode(LX_FILE_SAVE);
    // The kind of file follows the document, so a palette is not offered as a sequence.
    dialog.SetType(isPalette ? LX_FILE_PALETTE : LX_FILE_SEQUENCE);
    dialog.SetPath(document.Path());
    dialog.SetShowSignDirOnly(true);
    return dialog.DoFileSelection();
}

}  // namespace designer
