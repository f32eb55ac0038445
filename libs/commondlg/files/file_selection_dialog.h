// The suite's one dialog for choosing a data file, a place to save one, or a folder, by server, sign type and library:
//
//     CLxCmnDlgFileSel dialog(this);
//     dialog.SetType(LX_FILE_SEQUENCE);
//     dialog.SetMode(LX_FILE_SAVE);
//     if (const std::string path = dialog.DoFileSelection(); !path.empty()) Save(path);
//
// Without a path to start from it opens at the user's last choice.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "common/file_choice.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/files/file_commands.h"
#include "libs/commondlg/files/file_kinds.h"
#include "libs/commondlg/files/file_place.h"
#include "libs/commondlg/files/file_rows.h"
#include "libs/commondlg/files/server_tree.h"
#include "libs/commondlg/files/sign_folders.h"
#include "libs/commondlg/files/typed_file.h"
#include "platform/window/commands.h"
#include "platform/window/list_pages.h"
#include "platform/window/lists.h"
#include "platform/window/posted_calls.h"
#include "platform/window/window_timer.h"

class QSplitter;

class CLxCmnDlgFileSel : public CLxCmnDlgDllBase, private FileWindow {
public:
    explicit CLxCmnDlgFileSel(QWidget* parent = nullptr);

    // All of these before DoFileSelection.
    void SetMode(tag_LX_FILE_MODE mode) { m_mode = mode; }
    void SetType(tag_LX_FILE_TYPE type);
    void SetMustExist() { m_mustExist = true; }  // or the person is asked whether to create a file of a new name
    void SetPath(std::string_view path);         // a file, or any folder above it; an empty one changes nothing

    // The kind of sign that the file is for; the dialog starts in its folder. False, after messages, for a size that no
    // sign has.
    bool SetSignParams(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color, tag_LX_PIXEL_TECH pixelTech,
                       bool isPalette = false);
    // Folders of other signs are hidden until the person wants to see them.
    void SetShowSignDirOnly(bool only) { m_onlyOneSign = only; }
    void DeletePreviewMenuItem();  // for a program that shows the chosen file itself

    // The path, or nothing when the person cancelled.
    std::string DoFileSelection();
    std::vector<std::string> ChosenFiles() const;  // after that: the path, and those of others that were selected, too

    void ShowFilesList() override;  // reads the files again
    bool GetListFile();             // takes the name of the selected file; false when none is

    void accept() override;
    void done(int result) override;

protected:
    void contextMenuEvent(QContextMenuEvent* event) override;

private:
    using FileList = platform::List<FileRow>;

    QLayout* MakeBar();
    QWidget* MakeFileList();

    void StartAtSign();
    void ShowTree(const FilePlace& place);
    void ShowFolder();

    const FileKind* Kind() const;  // of the files that are shown; null when the dialog shows none
    bool ShowsPalettes() const;
    FilePlace Chosen() const;  // as far as it is

    bool CheckPath(const TypedFile& found);
    void Choose(const TypedFile& found);

    void Find();

    FilePlace Place() const override;
    std::vector<std::string> SelectedFiles() const override;
    std::vector<std::string> AllFiles() const override;
    void EditName() override;
    void ShowName(std::string_view name) override;
    void ShowFolders(const FilePlace& place) override { ShowTree(place); }

    tag_LX_FILE_MODE m_mode = LX_FILE_OPEN;
    std::vector<FileKind> m_kinds = KindsOf(LX_FILE_ANY);
    FilePlace m_start = LastPlace();
    bool m_isStartGiven = false;
    bool m_mustExist = false;
    std::optional<SignFolder> m_sign;
    bool m_onlyOneSign = false;
    std::optional<std::string> m_signType;  // the only one that is shown
    std::string m_result;
    int m_longestName = 0;  // that a person may type

    platform::Commands m_commands;
    FileCommands m_fileCommands{*this, *this, m_commands};
    QMenu* m_menu;
    ServerTree* m_tree;
    FileList* m_list;
    platform::ListPages* m_views;
    QSplitter* m_panes;
    FilePlace m_listed;  // whose files the list shows
    platform::Topic m_reading{this};
    platform::WindowTimer m_opening{[] {}};  // a double click on OK opens the file once
};
