// Asks which run-time log is to be opened.
#pragma once

#include <functional>

#include "libs/commondlg/cmn_dialog.h"

namespace runlog {

// The fields in which the tool's dialogs ask for a database: a path, and a button that looks for it.
QLayout* PathField(int pathNumber, int browseNumber);
void BrowseFor(
    CLxCmnDialog& dialog, int pathNumber, int browseNumber, std::string_view title, bool mustExist = true,
    std::function<void()> chosen = [] {});

class CLxRTLOpenDlg : public CLxCmnDialog {
public:
    CLxRTLOpenDlg(std::string configuredPath, QWidget* parent);

    const std::string& Path() const { return m_path; }

private:
    const std::string m_configuredPath;
    std::string m_path;
    int m_place = 0;
};

}  // namespace runlog
