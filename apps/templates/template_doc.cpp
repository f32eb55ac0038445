#include "apps/templates/template_doc.h"

#include "apps/templates/field_dialogs.h"
#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/window/prompts.h"

namespace templates {

using namespace platform;

bool CLxTplEdtDoc::Open(const std::string& path) {
    if (const Error error = ReadWhole(path, m_stored)) {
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
    std::string now;
    const bool isChanged = !IsNew() && EqualNoCase(path, Path()) && !ReadWhole(path, now) && now != m_stored;
    if (isChanged && !MayReplaceChanges(path)) return false;
    CLxFileInputTemplate& file = Fields().File();
    file.SetPathName(path);
    if (const Error error = file.WriteTemplateData()) {
        TellFailure(path, error);
        return false;
    }
    std::ignore = ReadWhole(path, m_stored);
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
