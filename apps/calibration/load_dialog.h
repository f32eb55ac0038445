// Chooses one of the calibration files that a face of a sign has.
#pragma once

#include <string>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/signpicture/cal_document.h"
#include "platform/window/posted_calls.h"

namespace calibration {

class CDlgLoadCalFile : public CLxCmnDialog {
public:
    CDlgLoadCalFile(QWidget* parent, const FaceOfSign& face, const std::string& currentFile);

    // After OK.
    const std::string& GetFolder() const { return m_folder; }
    const std::string& GetFile() const { return m_file; }

private:
    void FillFileList();

    const FaceOfSign m_face;
    std::string m_folder;
    std::string m_file;
    platform::Topic m_listed{this};
};

}  // namespace calibration
