// The dialog that creates a library in a sign's folder.
#pragma once

#include <string>

#include "libs/commondlg/cmn_dialog.h"

class CLxCmnDlgCreateLibrary : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgCreateLibrary(QWidget* parent = nullptr);

    // Takes the folder without its ".Sign" and gives the library's name, or nothing when none was created.
    std::string DoCreateLibrary(const std::string& signFolder);
};
