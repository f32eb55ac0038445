// The designer's window: sequences side by side, and bars that tell of the frame on show.
#pragma once

#include "apps/designer/colors/color_bars.h"
#include "apps/designer/colors/color_info.h"
#include "apps/designer/tools/draw_bar.h"
#include "apps/designer/tools/text_bars.h"
#include "apps/designer/view/frame_bars.h"
#include "apps/designer/view/frame_view.h"
#include "apps/designer/workbench.h"
#include "platform/window/document_window.h"
#include "platform/window/key_filter.h"
#include "platform/window/status_bar.h"
#include "platform/window/window_timer.h"

namespace designer {

// Joins one Workbench, the bars around the document windows and the frame view that is active.
// Control goes both ways: a change of frame is shown on the bars, and a number typed there, a tool
// key or a colour that is picked acts on the view. The overrides are private, so other code
// reaches them through the base class.
class CMainFrame : public platform::MultiDocumentWindow {
public:
    CMainFrame();
    ~CMainFrame() override;

private:
    std::vector<std::string> AskFilesToOpen() override;
    std::string AskPath(const platform::Document& document) override;
    void ShowTitles() override;
    void closeEvent(QCloseEvent* event) override;

    void AddCommands();
    void AddMenus();
    void AddBars();
    void AddTextBars();
    void AddFrameFields();
    void AddDrawingBars();
    QToolBar* AddPartBar(int number, std::string_view title, int command, QWidget* part, Qt::ToolBarArea place);

    CLxeditView* ActiveFrameView() const;
    std::vector<CLxeditView*> FrameViews() const;  // of all windows
    void ShowFrame();                              // on the bars
    void GoToTyped(int frame);
    bool ChooseTool(const QKeyEvent& key);
    void ShowColors();
    void PickColor();
    void LoadCustomPalette();
    void EditCustomPalette();
    void ShowCustomPalette(const std::string& path);
    void ToggleGrid();
    void LoadBars();
    void AskAndSaveBars();
    void ChangePreferences();
    void RemindOfSaving();
    void MakeNew();

    Workbench m_bench;
    platform::StatusBar* m_status;
    DrawBar* m_draw;
    // Starts empty, unlike the pointers around it, so nothing may read through it before the text
    // bars have been made.
    std::optional<TextBars> m_textBars;
    PaletteBar* m_palette;
    ColorCells* m_customColors;
    ColorInfo* m_colorInfo;
    FrameNumber* m_number;
    FrameTransitions* m_transitions;
    QToolBar* m_customBar;
    platform::KeyFilter m_keypad;  // chooses tools
    // Declared last, so it is destroyed first: its callback uses this window, and the members
    // above must still be there while it can fire. Further up, it would outlive the members below
    // it.
    platform::WindowTimer m_reminding{[this] { RemindOfSaving(); }};
};

}  // namespace designer
