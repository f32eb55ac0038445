// Shows and prints the reports of the data folder.
#pragma once

#include <optional>

#include "libs/commondlg/cmn_dialog.h"
#include "platform/window/printing.h"

namespace runlog {

class CLxRTLBillingDlg : public CLxCmnDialog {
public:
    // The reports of that folder, over that database.
    CLxRTLBillingDlg(std::string folder, std::string database, QWidget* parent);

private:
    void FillList();
    std::optional<platform::Printout> MakePages();  // nothing after a message, or when the person gave up

    const std::string m_folder, m_database;
};

}  // namespace runlog
