// The dialog in which a person picks a script of a file server, or names a new one.
#pragma once

#include <string>

#include "libs/commondlg/cmn_dialog.h"
#include "platform/window/posted_calls.h"

class CLxCmnDlgScriptSel : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgScriptSel(QWidget* parent = nullptr);

    std::string m_strServer;  // the root of the drive when there is none
    std::string m_strScript;  // after OK the whole path, "C:\Orvid\Data\Opening.SCX"

    bool SaveData() override;

private:
    void UpdateServers();
    void UpdateFileList();

    platform::Topic m_reading{this};
};
