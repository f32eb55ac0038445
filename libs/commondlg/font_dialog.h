// Asks for a font among those that signs can draw:
//
//     CLxCmnDlgFontSel dialog(font, this);
//     dialog.ShowColor(false);
//     if (dialog.exec() == QDialog::Accepted) …  // `font` is the one chosen
#pragma once

#include "libs/commondlg/cmn_dialog.h"
#include "platform/picture/font.h"

class CLxCmnDlgFontSel : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgFontSel(platform::FontRecord& font, QWidget* parent = nullptr);

    void ShowColor(bool show);  // it is there unless told otherwise
    platform::Color GetColor() const;
};
