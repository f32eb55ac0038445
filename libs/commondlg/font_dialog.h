// Asks for a font among those that signs can draw, or all that are installed:
//
//     CLxCmnDlgFontSel dialog(font, this);
//     dialog.ShowColor(false);
//     if (dialog.exec() == QDialog::Accepted) …  // `font` is the one chosen
#pragma once

#include "libs/commondlg/cmn_dialog.h"
#include "platform/picture/font.h"

class QFormLayout;

class CLxCmnDlgFontSel : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgFontSel(platform::FontRecord& font, QWidget* parent = nullptr,
                              platform::Faces faces = platform::Faces::OfSigns);

    void ShowColor(bool show);  // it is there unless told otherwise
    platform::Color GetColor() const;

    void ShowData() override;
    bool SaveData() override;

private:
    class Sample;

    std::string Face() const;
    int Points() const;  // 0 for what is no size
    platform::FontRecord Chosen() const;
    void FaceChanged();
    void ShowSample();

    platform::FontRecord& m_font;
    const platform::Faces m_faces;
    QFormLayout* m_form;
    Sample* m_sample;
};
