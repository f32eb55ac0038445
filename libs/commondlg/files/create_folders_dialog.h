// The dialog that creates folders for the files of one kind of sign, on as many servers as the person ticks.
#pragma once

#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/files/sign_folders.h"

class CLxCmnDlgCreateSignFolders : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgCreateSignFolders(QWidget* parent = nullptr);

    // Presets the kind of sign, which the person cannot change when it is fixed.
    void Initialize(int rows, int columns, tag_LX_SIGN_COLOR color, tag_LX_PIXEL_TECH pixelTech, bool isFixed);

    void accept() override;

private:
    SignFolder Shown() const;
    void ShowFolder();
    void ShowPixels(tag_LX_PIXEL_TECH pixels);
    void ChoosePixels();
    void EnableControls();

    int m_rows = 0;
    int m_columns = 0;
    tag_LX_PIXEL_TECH m_pixels = LX_INCANDESCENT;  // the last ones that fitted the colours
    bool m_isFixed = false;
};
