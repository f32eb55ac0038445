// The dialog that creates a library in the folder of a sign type.
#pragma once

#include <optional>

#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/files/file_place.h"

class CLxCmnDlgCreateLibrary : public CLxCmnDlgDllBase {
public:
    explicit CLxCmnDlgCreateLibrary(QWidget* parent = nullptr);

    // The place with the new library, or nothing when the person cancelled.
    std::optional<FilePlace> DoCreateLibrary(const FilePlace& signFolder);

    void accept() override;

private:
    FilePlace m_place;
};
