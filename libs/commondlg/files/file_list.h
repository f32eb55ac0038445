// The files of one folder as the desktop shows them, with its icons and names for their types:
//
//     auto* files = new CLxCmnDlgFileListCtrl(1286);
//     files->Refresh(folder, "SQX;SDX");
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "libs/commondlg/files/file_rows.h"
#include "platform/window/commands.h"
#include "platform/window/list_pages.h"
#include "platform/window/lists.h"
#include "platform/window/posted_calls.h"

class CLxCmnDlgFileListCtrl : public platform::ListPages {
public:
    explicit CLxCmnDlgFileListCtrl(int number, platform::ListLook look = platform::ListLook::Details);

    // Reads in the background. Extensions are separated by ";", "*" is every file.
    void Refresh(std::string_view folder, std::string_view extensions);

    platform::ListView& List() const { return *m_list; }
    std::vector<std::string> SelectedPaths() const;

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    struct Row : FileRow {  // with its extension in the name
        std::string type = {};
        std::string DateText() const;
    };
    CLxCmnDlgFileListCtrl(platform::List<Row>* list, platform::ListLook look);
    static std::vector<Row> Read(const std::string& folder, const std::string& extensions);

    platform::Commands m_commands;
    platform::List<Row>* m_list;
    std::string m_folder;
    std::string m_extensions;
    platform::Topic m_reading{this};
};
