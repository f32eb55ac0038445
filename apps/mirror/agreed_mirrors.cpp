/*
 * Keeps the whole text of a mirror file in the profile under its path and compares it with the
 * file as it is now, so that one changed character brings the question up.
 */
#include "apps/mirror/agreed_mirrors.h"

#include "platform/base/prompt.h"
#include "platform/base/root.h"
#include "platform/files/file.h"
#include "platform/window/program.h"

namespace mirror {

namespace {

constexpr char kAgreed[] = "Agreed";

std::string TextOf(const std::string& path) {
    std::string text;
    // ReadWhole answers true on failure; what it may have read by then is dropped.
    if (platform::ReadWhole(path, text)) text.clear();
    return text;
}

}  // namespace

bool MayStartByItself(const std::string& path) {
    if (!platform::IsRootShared() || platform::Profile().GetText(kAgreed, path) == TextOf(path)) return true;
    if (!platform::SaysYes("The mirrors in " + path +
                           "\nmay have been changed by somebody else.\nDo you wish to start them?"))
        return false;
    AgreeToMirrors(path);
    return true;
}

void AgreeToMirrors(const std::string& path) {
    platform::Profile().SetText(kAgreed, path, TextOf(path));
}

}  // namespace mirror
