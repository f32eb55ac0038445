// The list that tells how files stand on the computers of a group, to be looked at and printed.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "libs/commondlg/groups/member_files.h"
#include "platform/window/commands.h"
#include "platform/window/lists.h"

class CLxCmnDlgGroupFileStatusListCtrl : public platform::List<MemberFile> {
public:
    explicit CLxCmnDlgGroupFileStatusListCtrl(int number);

    void Refresh(int32_t group, const std::vector<std::string>& paths, std::function<void()> done);

private:
    void PrintAll();

    platform::Commands m_commands;
};
