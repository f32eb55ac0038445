// Offers the files of one folder by their names:
//
//     CLxCmnDlgSelectFile dialog(dataFolder + "\\*.itf", this);
//     dialog.m_strFile = input.TemplateName();
//     if (dialog.exec() == QDialog::Accepted) input.SetTemplateName(dialog.m_strFile);
#pragma once

#include <string>
#include <string_view>

#include "libs/commondlg/cmn_dialog.h"

class CLxCmnDlgSelectFile : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgSelectFile(std::string_view pattern = "*.*", QWidget* parent = nullptr);

    std::string m_strFile;  // selected at first, and after OK the chosen one: "Scores.itf", or nothing

    void ShowData() override;
    bool SaveData() override;

private:
    std::string m_strPattern;
    bool m_isRead = false;
};
