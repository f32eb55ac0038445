// The two bases of the suite's dialogs: both remember where the user left them and ask for help by number.
#pragma once

#include "platform/window/dialog.h"

// For the dialogs of programs.
class CLxCmnDialog : public platform::Dialog {
public:
    CLxCmnDialog(int number, std::string_view title, QWidget* parent = nullptr) : Dialog(number, title, parent) {
        RememberPlace();
    }
};

// For the dialogs of this library, whose help topics lie beside those of every program.
class CLxCmnDlgDllBase : public CLxCmnDialog {
public:
    CLxCmnDlgDllBase(int number, std::string_view title, QWidget* parent = nullptr)
        : CLxCmnDialog(number, title, parent) {
        SetHelpOffset(0x1000000);
    }
};
