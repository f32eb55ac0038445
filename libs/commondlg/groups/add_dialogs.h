// Asks for a new group, and for a new member of one.
#pragma once

#include <string>
#include <vector>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/group_database.h"

class CLxCmnDlgGroupAdd : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgGroupAdd(QWidget* parent = nullptr);

    CLxFileGroup::GroupInfo m_group{"", 7, 16};
};

class CLxCmnDlgGroupAddMember : public CLxCmnDlgDllBase {
public:
    CLxCmnDlgGroupAddMember(QWidget* parent, const std::vector<std::string>& groups);

    bool m_isSign = true;  // else it is one of the groups
    std::string m_signName;
    std::string m_machine;
    std::string m_address;
    std::string m_groupName;

private:
    bool CheckMember();
};
