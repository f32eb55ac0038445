// Where a person sends files to all signs of a group, and sees who has them.
#pragma once

#include <QPointer>
#include <functional>
#include <string>
#include <vector>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/files/file_list.h"
#include "libs/commondlg/groups/file_status_list.h"
#include "libs/commondlg/groups/group_branches.h"
#include "platform/window/commands.h"
#include "platform/window/posted_calls.h"

class CLxCmnDlgGroupDownload : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgGroupDownload(QWidget* parent = nullptr);
    ~CLxCmnDlgGroupDownload() override;

    int DoGroupDownload() { return exec(); }

    void done(int result) override;

private:
    void AddCommands();
    void FindGroups();
    int32_t SelectedGroup() const;  // kNoGroup unless the selected row is one or lies below one
    bool IsConnected(int32_t group) const;
    void ShowFolder();
    void ShowStatusPane(bool isShown);
    void Connect(int32_t group, std::function<void()> connected);

    using UseFiles = std::function<void(int32_t group, const std::vector<std::string>& paths)>;
    void WithFiles(const char* noGroup, const char* noFiles, UseFiles use);  // the selected ones, and a connected group
    void Send();
    void GetStatus();
    void SetBusy(std::string_view what);  // an empty text when it is over

    BranchTree* m_groups;
    CLxCmnDlgFileListCtrl* m_files;
    CLxCmnDlgGroupFileStatusListCtrl* m_status;
    platform::Commands m_commands;
    std::vector<Branch> m_known;  // groups
    std::string m_folder;         // on show
    platform::Topic m_asking{this};
    std::vector<QPointer<QWidget>> m_sendings;
};
