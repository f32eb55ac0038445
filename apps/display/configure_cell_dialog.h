// Says what a cell of a page plays, or which window of the sign it opens, closes and moves.
#pragma once

#include "apps/display/page_cells.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/signs/window_places.h"

namespace display {

class CLxDsplyDlgConfigureCell : public CLxCmnDialog {
public:
    CLxDsplyDlgConfigureCell(CLxFileDCPage& page, int cell, const CLxFileDCConfig& categories,
                             QWidget* parent = nullptr);

    void accept() override;  // writes the cell; stays open when that fails

private:
    QWidget* MakeSequencePage();
    QWidget* MakeWindowPage();

    bool IsWindow() const;
    void AskForSign();
    void AskForWindow();
    void ShowRange(const SignSetup& shown);
    void ShowWindow(const SignWindow& window, const SignSetup& shown);
    bool CheckPlace();
    void EnableControls();
    void UpdateCellName();
    void UpdatePlayTime();
    void Browse();
    SCell Entered() const;

    CLxFileDCPage& m_page;
    const int m_number;
    SignSetup m_sign;  // of the page
    WindowRange m_range;

    std::string m_name;
    std::string m_category;
    std::string m_path;
    int m_mode = 0;
    int m_times = 0;
    int m_frame = 0;
    int m_window = 0;  // from 0
    int m_closes = 0;
    bool m_moves = false;
    int m_row = 1;
    int m_column = 1;
};

}  // namespace display
