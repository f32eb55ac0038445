// Which calibration file each face of a sign of this computer uses. Who opens it has the lamps follow, see Changes.
#pragma once

#include <string>
#include <string_view>

#include "libs/commondlg/calibration/calibration_files.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/configuration.h"

class CDlgActiveFiles : public CLxCmnDlgDllBase {
public:
    explicit CDlgActiveFiles(QWidget* parent, std::string_view sign = {},
                             std::string_view title = "Active Calibration Files");

    const FaceFileChanges& Changes() const { return m_changes; }

    void accept() override;
    void reject() override;  // asks whether to keep what was changed

private:
    void LoadSign(const std::string& sign);
    void SelectSign();
    void RefreshFaceList();
    void EnableControls();
    bool Save();                            // false after a message
    void SetFile(const std::string& path);  // for all selected faces

    std::string m_sign;
    SignCalibrationFiles m_former, m_files;  // as the dialog found them, and as the person wants them
    FaceFileChanges m_changes;
};
