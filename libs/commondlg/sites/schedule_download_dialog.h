// Asks when a download list is to be carried out: day, hour and minute of a local time.
#pragma once

#include <ctime>

#include "libs/commondlg/cmn_dialog.h"

class CLxCmnDlgScheduleDl : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgScheduleDl(QWidget* parent = nullptr);

    std::tm m_time;  // now at first

private:
    void ShowDate();
    void ChooseDate();
};
