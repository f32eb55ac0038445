/*
 * Finds where a key named by machine, root and path lies, and reads or writes its values there.
 * ReadKey and WriteKey both ask PlaceOf first, then turn to the other computer or to the local
 * hive.
 */
#include "libs/mirror/keys.h"

namespace mirror {

using platform::Error;
using platform::Hive;

Key Key::Below(const std::string& name) const {
    // Below the root itself the path is empty, and the name stands alone without a leading
    // backslash.
    return {machine, root, path.empty() ? name : path + "\\" + name};
}

std::optional<Place> PlaceOf(const Key& key) {
    switch (key.root) {
        case RootKey::LocalMachine:
            return Place{Hive::Machine, key.path};
        case RootKey::CurrentUser:
            return Place{Hive::User, key.path};
        case RootKey::ClassesRoot:
            // The path "txtfile" becomes "Software\Classes\txtfile" in the machine's hive.
            return Place{Hive::Machine, "Software\\Classes\\" + key.path};
        default:
            return std::nullopt;
    }
}

Error ReadKey(const Key& key, platform::KeyContents& contents) {
    // Emptied before the first return, so that a key that is not found leaves nothing of what the
    // caller held before.
    contents = {};
    const auto place = PlaceOf(key);
    if (!place) return platform::kErrorFileNotFound;
    if (!IsLocalMachine(key.machine))
        return place->hive == Hive::Machine ? ReadKeyOf(key.machine, place->path, contents)
                                            : platform::kErrorFileNotFound;  // users are known to their own computers
    const auto local = platform::SettingsKey::Open(place->hive, place->path);
    if (!local) return platform::kErrorFileNotFound;
    contents = {local->Values(), local->SubKeys()};
    return 0;
}

Error WriteKey(const Key& key, std::span<const platform::Setting> values) {
    const auto place = PlaceOf(key);
    if (!place) return platform::kErrorFileNotFound;
    if (!IsLocalMachine(key.machine))
        return place->hive == Hive::Machine ? WriteKeyOf(key.machine, place->path, values)
                                            : platform::kErrorFileNotFound;
    return platform::WriteSettings(place->hive, place->path, values);
}

}  // namespace mirror
