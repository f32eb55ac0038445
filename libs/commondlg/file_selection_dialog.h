// The suite's one dialog for choosing a data file, a place to save one, or a folder, by server, sign type and library:
//
//     CLxCmnDlgFileSel dialog(this);
//     dialog.SetType(LX_FILE_SEQUENCE);
//     dialog.SetMode(LX_FILE_SAVE);
//     if (const std::string path = dialog.DoFileSelection(); !path.empty()) Save(path);
//
// Without a path to start from it opens at the user's last choice.
#pragma once

#include <string>

#include "common/file_choice.h"
#include "common/sign_types.h"
#include "libs/commondlg/cmn_dialog.h"

class CLxCmnDlgFileSel : public CLxCmnDlgDllBase {
    Q_OBJECT

public:
    explicit CLxCmnDlgFileSel(QWidget* parent = nullptr);

    // Before DoFileSelection.
    void SetMode(tag_LX_FILE_MODE mode);
    void SetType(tag_LX_FILE_TYPE type);
    void SetPath(std::string path);  // a file, or any folder above it

    // The kind of sign that the file is for; a start elsewhere is dropped. False, after messages, for a size that no
    // sign has.
    bool SetSignParams(uint32_t rows, uint32_t columns, tag_LX_SIGN_COLOR color, tag_LX_PIXEL_TECH pixelTech,
                       bool isPalette = false);
    void SetShowSignDirOnly(bool only);  // shows only folders of that kind, until the person wants to see others

    std::string DoFileSelection();  // the path, or nothing when the person cancelled

    void ShowFilesList();  // reads the files again
    bool GetListFile();    // takes the name of the selected file; false when none is
};
