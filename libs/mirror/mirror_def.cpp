/*
 * Turns the roots of settings into names and back, and decides which machine names mean this
 * computer.
 */
#include "libs/mirror/mirror_def.h"

#include "platform/base/text.h"

namespace mirror {

namespace {

constexpr std::pair<RootKey, const char*> kRoots[] = {
    {RootKey::LocalMachine, "HKEY_LOCAL_MACHINE"},
    {RootKey::CurrentUser, "HKEY_CURRENT_USER"},
    {RootKey::Users, "HKEY_USERS"},
    {RootKey::CurrentConfig, "HKEY_CURRENT_CONFIG"},
    {RootKey::DynData, "HKEY_DYN_DATA"},
    {RootKey::ClassesRoot, "HKEY_CLASSES_ROOT"},
};

}  // namespace

std::string RootKeyName(RootKey root) {
    for (const auto& [key, name] : kRoots)
        if (key == root) return name;
    return {};
}

// Case does not matter. An unknown name gives None, for which PlaceOf has no place, so such a key
// is not found.
RootKey RootKeyOf(std::string_view name) {
    for (const auto& [key, known] : kRoots)
        if (platform::EqualNoCase(known, name)) return key;
    return RootKey::None;
}

bool IsLocalMachine(std::string_view name) {
    return name.empty() || name == "." || platform::EqualNoCase(name, "LOCAL");
}

// "" and "." become "LOCAL", and other names stay as they are.
std::string MachineName(const std::string& name) {
    return IsLocalMachine(name) ? "LOCAL" : name;
}

}  // namespace mirror
