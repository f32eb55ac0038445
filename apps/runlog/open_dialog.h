// Asks which run-time log is to be opened.
#pragma once

#include <functional>

#include "libs/commondlg/cmn_dialog.h"

namespace runlog {

std::string ConfiguredLog();  // that of this computer's signs

// The fields in which the tool's dialogs ask for a database: a path, and a button that looks for it.
QLayout* PathField(int pathNumber, int browseNumber);
void BrowseFor(
    CLxCmnDialog& dialog, int pathNumber, int browseNumber, std::string_view title, bool mustExist = true,
    std::function<void()> chosen = [] {});

// False after a message where no path is entered, and where signs of another computer may write that log: through a
// share neither side notices that the other one is writing, which damages it. A new file has no such signs.
bool CheckPath(CLxCmnDialog& dialog, int pathNumber, std::string_view ifEmpty, bool mustExist = true);

class CLxRTLOpenDlg : public CLxCmnDialog {
public:
    explicit CLxRTLOpenDlg(QWidget* parent);

    const std::string& Path() const { return m_path; }

private:
    std::string m_path = ConfiguredLog();
    int m_place = 0;
};

}  // namespace runlog
