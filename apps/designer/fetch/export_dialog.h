// Writes some frames of a sequence as one of the older generation of signs.
#pragma once

#include <memory>
#include <string>

#include "libs/bulbview/bulb_view.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/sequence_file.h"

namespace designer {

class CDlgExportControl : public CLxCmnDialog {
public:
    enum Number {
        kFrame = 2521,
        kFirst = 2522,
        kLast = 2523,
        kLastFrame = 2524,
    };

    CDlgExportControl(QWidget* parent, std::shared_ptr<CLxSequenceFile> sequence, std::string path);

    void accept() override;  // writes the file; the dialog stays when it fails

private:
    void ShowFrame(int number);

    const std::shared_ptr<CLxSequenceFile> m_sequence;
    const std::string m_path;
    BulbView* m_preview;
    int m_first = 1;
    int m_last;
};

}  // namespace designer
