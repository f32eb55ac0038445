// Edits download lists: what the remote service sends to another site, which schedules it starts there, and when.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/datafile/download_list.h"
#include "platform/window/lists.h"

class CLxCmnDlgDownLoad : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgDownLoad(QWidget* parent = nullptr);

    void accept() override;
    void reject() override;

private:
    using Row = std::array<std::string, 5>;  // as in the file; the first one names the service

    void ShowList();
    void EnableButtons();

    void Add();
    void Edit();
    void Delete();
    bool HasOtherChanges(const std::string& path) const;  // that somebody else has saved there
    bool Save();
    void Load();
    void Schedule();
    bool MayLeave();  // asks whether changes are to be saved

    platform::List<Row>* m_rows;
    std::optional<DownloadList> m_list;  // none before a service was chosen
    std::optional<DownloadList> m_saved;
    std::string m_path;
    DownloadCommand m_last;  // what the next command begins with
};
