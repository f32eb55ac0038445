// Sets of settings that a program keeps under names: one dialog chooses a name to load, the other asks for one to save.
// Each set is a key of the user's settings below the one that is given; the program itself reads and writes it.
//
//     CLxCmnDlgLoadSettings dialog(this, key);
//     if (dialog.DoLoadSettings()) Load(key + "\\" + dialog.m_strName);
#pragma once

#include <string>
#include <string_view>

#include "libs/commondlg/cmn_dialog.h"

class CLxCmnDlgLoadSettings : public CLxCmnDlgDllBase {
public:
    CLxCmnDlgLoadSettings(QWidget* parent, std::string_view key, std::string_view title = "Load Settings");

    std::string m_strName;
    bool DoLoadSettings() { return exec() == Accepted; }

    void accept() override;
};

class CLxCmnDlgSaveSettings : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgSaveSettings(QWidget* parent, std::string_view title = "Save Settings");

    std::string m_strName;
    bool DoSaveSettings();
};
