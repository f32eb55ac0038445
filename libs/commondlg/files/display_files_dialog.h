// Removes page and group files of the display program, or copies them to and from a disk that is plugged in.
#pragma once

#include <string>
#include <vector>

#include "libs/commondlg/cmn_dialog.h"

enum LX_DSPLYFM_MODE { LX_DSPLYFM_REMOVE = 0, LX_DSPLYFM_SEND = 1, LX_DSPLYFM_GET = 2 };

class CLxCmnDlgDsplyFileMgr : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgDsplyFileMgr(LX_DSPLYFM_MODE mode, QWidget* parent = nullptr);

    void accept() override;

private:
    std::vector<std::string> SelectedPaths() const;

    const LX_DSPLYFM_MODE m_mode;
    std::string m_from, m_to;
};
