// Asks where to look for files: on all file servers, on one, or in one of its sign folders or libraries.
#pragma once

#include "libs/commondlg/branch_tree.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/files/file_place.h"

class CLxCmnDlgFindTree : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgFindTree(QWidget* parent = nullptr);

    FilePlace m_place;  // empty for all servers

    void ShowData() override;
    bool SaveData() override;

private:
    BranchTree* m_tree;
};
