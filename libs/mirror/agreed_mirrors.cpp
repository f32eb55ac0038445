/*
 * Stores the text of agreed mirrors under the path of their file, and asks the user when the text
 * found there now is a different one.
 */
#include "libs/mirror/agreed_mirrors.h"

#include "platform/base/prompt.h"
#include "platform/base/root.h"
#include "platform/store/settings.h"

namespace mirror {

namespace {

constexpr char kAgreed[] = "Agreed";

platform::ProgramSettings Settings() {
    return platform::ProgramSettings("LxMirror");
}

}  // namespace

bool MayStartByItself(const std::string& path, const Mirrors& mirrors) {
    if (!platform::IsRootShared() || Settings().GetText(kAgreed, path) == mirrors.Text()) return true;
    if (!platform::SaysYes("The mirrors in " + path +
                           "\nmay have been changed by somebody else.\nDo you wish to start them?"))
        return false;
    // Stored right after the yes, so that the same text starts without a question next time.
    AgreeToMirrors(path, mirrors);
    return true;
}

void AgreeToMirrors(const std::string& path, const Mirrors& mirrors) {
    Settings().SetText(kAgreed, path, mirrors.Text());
}

}  // namespace mirror
