// The form of a message for a sign: text, font, and the size of the sign. It only shows the form.
#pragma once

#include "libs/commondlg/cmn_dialog.h"

class CLxCmnDlgQuickMsg : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgQuickMsg(QWidget* parent = nullptr);
};
