// The dialog that creates folders for the files of one kind of sign, on as many servers as the person ticks.
#pragma once

#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/sign_folders.h"

class CLxCmnDlgCreateSignFolders : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgCreateSignFolders(QWidget* parent = nullptr);

    // Presets the sign, which the person cannot change when it is fixed.
    void Initialize(const SignFolder& folder, bool isFixed);

    void accept() override;

private:
    SignFolder m_folder;
    bool m_isFixed = false;
};
