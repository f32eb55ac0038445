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

inline const QString kSharedDialogs = QStringLiteral("Dialogs");  // the help on those of this library

class CLxCmnDlgDllBase : public CLxCmnDialog {
public:
    CLxCmnDlgDllBase(int number, std::string_view title, QWidget* parent = nullptr)
        : CLxCmnDialog(number, title, parent) {
        SetHelpPage(kSharedDialogs);
    }
};
