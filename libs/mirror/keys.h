// Keys of settings as mirrors and people name them: by machine, root and path.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "libs/mirror/mirror_def.h"
#include "platform/link/settings_calls.h"

namespace mirror {

struct Key {
    std::string machine;
    RootKey root = RootKey::LocalMachine;
    std::string path;

    Key Below(const std::string& name) const;
};

// Where a key of this computer lies; nothing below the roots that no computer of today has.
struct Place {
    platform::Hive hive;
    std::string path;
};
std::optional<Place> PlaceOf(const Key& key);

// Of this computer or of another one: 2 when there is no such key, 1722 and the like when the other does not answer.
platform::Error ReadKey(const Key& key, platform::KeyContents& contents);
platform::Error WriteKey(const Key& key, std::span<const platform::Setting> values);

}  // namespace mirror
