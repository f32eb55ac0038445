/*
 * Ties an open template to its file: loading, saving and describing all work on the template
 * inside the field list. m_fields is empty until Create has run, which a successful Open also
 * does, so everything else must come after one of them.
 */
#include "apps/templates/template_doc.h"

#include "apps/templates/field_dialogs.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/window/prompts.h"

namespace templates {

using namespace platform;

bool CLxTplEdtDoc::Open(const std::string& path) {
    std::string bytes;
    // Create succeeds whatever the file holds, so the file is read here just to find out whether
    // it can be; the bytes are dropped.
    if (const Error error = ReadWhole(path, bytes)) {
        TellFailure(path, error);
        return false;
    }
    return Create(path);
}

bool CLxTplEdtDoc::Create(const std::string& path) {
    m_fields.emplace(CLxFileInputTemplate(path));
    return true;
}

bool CLxTplEdtDoc::Save(const std::string& path) {
    CLxFileInputTemplate& file = Fields().File();
    file.SetPathName(path);
    if (const Error error = file.WriteTemplateData()) {
        TellFailure(path, error);
        return false;
    }
    // Equal names are told after writing and do not make saving fail.
    TellDuplicates(file, TitleOf(path), AskingWindow());
    return true;
}

std::string CLxTplEdtDoc::TitleOf(const std::string& path) const {
    return Document::TitleOf(path) + (Description().empty() ? "" : " -- " + Description());
}

void CLxTplEdtDoc::Describe(std::string description) {
    Fields().File().SetTemplateDesc(std::move(description));
    SetTitle(TitleOf(Path()));
    SetModified();
}

}  // namespace templates
