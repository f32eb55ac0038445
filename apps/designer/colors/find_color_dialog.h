// Finds a colour, with some play for each of its levels, and puts a pattern in its place: on the frame on show or on
// many. The dialog stays open beside the frame.
#pragma once

#include <functional>

#include "apps/designer/colors/calibration.h"
#include "apps/designer/colors/palette.h"
#include "libs/bulbdraw/draw_bulb_rect.h"
#include "libs/commondlg/cmn_dialog.h"

namespace designer {

struct ColorSearch {
    SLxBulbValue find;
    SLxBulbValue tolerance;
    BulbPattern change;
    bool isRange = false;  // the frames from `first` to `last`, else the one on show
    int first = 1;
    int last = 1;

    BulbRange Range() const;  // of the levels that are found
};

class CDlgFindChangeColor : public CLxCmnDialog {
public:
    // Colours can be taken from the palette while it has the format that it has now.
    CDlgFindChangeColor(QWidget* parent, const Palette& palette, int frame, int frameCount,
                        std::function<void(const ColorSearch&)> change, std::function<void()> divide);
    ~CDlgFindChangeColor() override;  // keeps the colours for the next time

    void SetFrameCount(int count);
    bool AddTiePoint(Point bulb);  // false while nothing is measured

private:
    QLayout* MakeColors();
    QGroupBox* MakeTolerances();
    void AddSection(QPushButton* button, QWidget* section, const char* name);
    void ShowColors();
    void Run(bool isRange);
    bool IsRight();

    const Palette& m_palette;
    const tag_LX_SIGN_COLOR m_format;
    int m_frameCount;
    ColorSearch m_search;
    const std::function<void(const ColorSearch&)> m_change;
    CalibrationBox* m_calibration;
};

}  // namespace designer
