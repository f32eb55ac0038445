/*
 * Opens and saves a file of mirrors for the window, telling the person of a failure and returning
 * false.
 */
#include "apps/mirror/mirror_doc.h"

#include "libs/commondlg/warn.h"
#include "libs/mirror/agreed_mirrors.h"
#include "platform/base/prompt.h"
#include "platform/base/text.h"
#include "platform/files/path.h"
#include "platform/files/slow_folders.h"
#include "platform/window/program.h"

namespace mirror {

bool CLxMirrorDoc::Open(const std::string& path) {
    if (!platform::MayExist(path)) {
        Warn(path + "\ncannot be found.");
        return false;
    }
    if (const platform::Error error = LoadMirrors(path)) {
        platform::TellFailure(path, error);
        return false;
    }
    return true;
}

bool CLxMirrorDoc::Save(const std::string& path) {
    if (const platform::Error error = SaveMirrors(path)) {
        Warn(platform::Format("%s\ncannot be saved.\nERROR CODE : %d", path.c_str(), static_cast<int>(error)));
        return false;
    }
    // Reached only after a successful save, so a failed one changes neither the remembered folder
    // nor the agreement. Agreeing here spares the person a question about their own changes when
    // mirrors start by themselves.
    platform::Profile().SetText("LAST_PATH", "PATH", platform::FolderOf(path));
    AgreeToMirrors(path, *this);
    return true;
}

}  // namespace mirror
