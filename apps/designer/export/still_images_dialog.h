// Asks which frames become picture files, and of what kind, and writes them.
#pragma once

#include "apps/designer/export/still_images.h"
#include "libs/commondlg/cmn_dialog.h"

namespace designer {

class CLxeditDoc;

class CDlgExportStillImages : public CLxCmnDialog {
public:
    CDlgExportStillImages(QWidget* parent, CLxeditDoc& document, int frame, const ServiceData& live);

    void accept() override;  // stays open until all files are there

private:
    void ShowType();
    void ShowAlpha();
    bool HasTexts() const;
    const ImageType& Type() const;  // that is chosen
    bool IsReady();                 // says what is missing
    bool ExportFrames();
    bool EnsureFolder();
    std::vector<StillImage> ConfirmOverwrite(std::vector<StillImage> images);

    CLxeditDoc& m_document;
    const ServiceData& m_live;
    std::string m_folder, m_name;
    int m_first, m_last;
    ImageKind m_kind;
};

// Asks before a file is written over. Whoever wants to hears it once for all.
class CDlgFileExists : public platform::Dialog {
public:
    CDlgFileExists(QWidget* parent, std::string_view text);

    bool IsForAll() const { return m_isForAll; }
    void reject() override;  // the answer may be for all, too

private:
    bool m_isForAll = false;
};

}  // namespace designer
