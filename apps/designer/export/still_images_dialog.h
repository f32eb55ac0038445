// Asks which frames become picture files, and of what kind, and writes them.
#pragma once

#include <set>
#include <string>

#include "apps/designer/export/still_images.h"
#include "libs/commondlg/cmn_dialog.h"
#include "libs/commondlg/files/overwrite_question.h"
#include "platform/base/text.h"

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
    std::set<std::string, platform::LessNoCase> m_taken;  // names of the files in the folder
    int m_first, m_last;
    ImageKind m_kind;
};

class CDlgFileExists : public OverwriteQuestion {
public:
    CDlgFileExists(QWidget* parent, std::string_view question)
        : OverwriteQuestion(5282, "File", 2876, question, parent) {}
};

}  // namespace designer
