// Asks how many times a sequence is to play.
#pragma once

#include <optional>

#include "libs/commondlg/cmn_dialog.h"

namespace display {

class CLxDsplyDlgNumTimes : public CLxCmnDialog {
public:
    explicit CLxDsplyDlgNumTimes(QWidget* parent = nullptr);

    std::optional<int> DoModal(int number);  // starts with that; nothing when the person cancelled

private:
    int m_number = 1;
};

}  // namespace display
