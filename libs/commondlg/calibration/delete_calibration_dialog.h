// Deletes calibration files: all, or those of one sign, of one day, or both. Whoever calibrates signs has it.
#pragma once

#include <string>
#include <string_view>

#include "libs/commondlg/cmn_dialog.h"

class CDlgDeleteFiles : public CLxCmnDlgDllBase {
public:
    // A language of the configuration, in which the program names its files. A sign that is given is chosen at first.
    explicit CDlgDeleteFiles(QWidget* parent, std::string_view dateLanguage = "English", std::string_view service = {},
                             std::string_view sign = {});

private:
    void FillDateList();
    void ShowSign(std::string_view service);
    void SelectSign();
    void SelectDate();
    void DeleteFiles();

    const std::string m_language;
    std::string m_sign;
};
