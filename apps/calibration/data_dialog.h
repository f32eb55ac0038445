// All corrections of a face as a list, in which lamps and modules are found by row and column.
#pragma once

#include <string>

#include "apps/calibration/cal_document.h"
#include "apps/calibration/settings.h"
#include "libs/commondlg/cmn_dialog.h"
#include "platform/window/lists.h"

namespace calibration {

struct CorrectedLamp {
    int row = 1;
    int column = 1;
    PixelCorrection value;
};

class CDlgCalData : public CLxCmnDialog {
public:
    CDlgCalData(QWidget* parent, CLxCalDocument& document, const CLxCalAreaSettings& area);

private:
    void AddSpin(int number, int highest, uint32_t moduleSide);
    void GoTo();
    void SaveAsText();

    const int m_rows;
    platform::List<CorrectedLamp>* m_list;
};

}  // namespace calibration
