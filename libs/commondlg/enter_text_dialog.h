// Asks for a line of text:
//
//     CLxCmnDlgGetString dialog(this);
//     dialog.m_strText = description;
//     const std::string text = dialog.DoGetString("File Description");
#pragma once

#include <string>

#include "libs/commondlg/cmn_dialog.h"

// What a Check says about the text is told at OK.
class CLxCmnDlgGetString : public CLxCmnDlgDllBase {
public:
    static constexpr int kText = 1053;

    explicit CLxCmnDlgGetString(QWidget* parent = nullptr);

    std::string m_strText;  // that the line starts with, and after OK what was entered
    int m_nMaxChars = 0;    // 0 for any length

    std::string DoGetString(const std::string& prompt);  // once; empty when the person cancelled
};
