// The sign services of other sites: which are connected, with buttons to dial and to hang up.
#pragma once

#include <string>
#include <vector>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/facades/remote_service.h"
#include "platform/window/lists.h"

class CLxCmnDlgConnect : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgConnect(QWidget* parent = nullptr);

private:
    struct Row {
        std::string service;
        std::string phoneEntry;
        bool isConnected = false;

        const char* State() const { return isConnected ? "Connected" : "Disconnected"; }
    };

    void Read();
    void Show(const std::vector<std::string>& connectedEntries);
    void EnableButtons();
    void Dial(bool connects);

    platform::List<Row>* m_rows;
    bool m_isDialling = false;
    CLxCmnRemoteThread m_changes;
};
