// Makes a new calibration file out of what a meter measured, alone or on top of the corrections that are edited.
#pragma once

#include <string>
#include <vector>

#include "apps/calibration/measured_lamps.h"
#include "apps/calibration/settings.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/signpicture/cal_document.h"
#include "platform/window/posted_calls.h"

namespace calibration {

class CDlgImportData : public CLxCmnDialog {
public:
    CDlgImportData(QWidget* parent, const CLxCalDocument& current, const FaceOfSign& face, uint32_t rows,
                   uint32_t columns, Log log);
    ~CDlgImportData() override;  // remembers what was chosen

private:
    void FillFileList();
    void ShowOutput();
    void Import();

    const CLxCalDocument& m_current;
    FaceOfSign m_face;
    const uint32_t m_rows;
    const uint32_t m_columns;
    const Log m_log;
    CLxCalImportSettings m_settings = Loaded<CLxCalImportSettings>();
    int m_faceRow;
    std::string m_source;
    std::string m_output;  // that was made already
    platform::Topic m_listed{this};
};

}  // namespace calibration
