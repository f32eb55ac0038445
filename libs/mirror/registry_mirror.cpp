#include "libs/mirror/registry_mirror.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/store/settings_watch.h"

namespace mirror {

namespace {

using platform::EqualNoCase;
using platform::Format;
using platform::Hive;
using platform::Setting;
using platform::SettingsKey;
using platform::SettingType;

struct Place {
    Hive hive;
    std::string path;
};

// This computer has settings of its own and of its user.
std::optional<Place> PlaceOf(RootKey root, const std::string& path) {
    switch (root) {
        case RootKey::LocalMachine:
            return Place{Hive::Machine, path};
        case RootKey::CurrentUser:
            return Place{Hive::User, path};
        case RootKey::ClassesRoot:
            return Place{Hive::Machine, "Software\\Classes\\" + path};
        default:
            return std::nullopt;
    }
}

std::optional<SettingsKey> OpenKey(RootKey root, const std::string& path) {
    const auto place = PlaceOf(root, path);
    return place ? SettingsKey::Open(place->hive, place->path) : std::nullopt;
}

std::string Below(const std::string& path, const std::string& name) {
    return path.empty() ? name : path + "\\" + name;
}

// Of the kinds that are mirrored, by name; nothing for a key that holds others, too.
std::optional<std::vector<Setting>> ValuesOf(const SettingsKey& key) {
    std::vector<Setting> values = key.Values();
    const bool areKnown = std::ranges::all_of(values, [](const Setting& value) {
        return !value.name.empty() && (value.type == SettingType::Text || value.type == SettingType::Number ||
                                       value.type == SettingType::Binary);
    });
    if (!areKnown) return std::nullopt;
    std::ranges::sort(values, platform::LessNoCase(), &Setting::name);
    return values;
}

std::string NumberText(const Setting& value) {
    const uint32_t number = value.ToNumber().value_or(0);
    return Format("0x%08X (%d)", number, static_cast<int>(number));
}

std::string TextOf(const Setting& value) {
    return "\"" + value.ToText().value_or("") + "\"";
}

std::string ChangeText(const Setting* old, const Setting& value) {
    const auto tell = [](const Setting& one, const char* words, const char* binary) {
        if (one.type == SettingType::Binary) return std::string(binary);
        return words + (one.type == SettingType::Number ? NumberText(one) : TextOf(one));
    };
    if (!old) return value.name + tell(value, "  Created with a value of  ", "  Created with binary data");
    return value.name + tell(*old, "  Changed from ", "  Binary data changed") +
           tell(value, "  to  ", "  to  binary data");
}

}  // namespace

bool AreEqualValues(const Setting& a, const Setting& b) {
    if (a.type != b.type || !EqualNoCase(a.name, b.name)) return false;
    return a.type == SettingType::Text ? EqualNoCase(a.data, b.data) : a.data == b.data;
}

RegistryMirror::~RegistryMirror() {
    Stop();
    Wait();
}

bool RegistryMirror::Prepare() {
    const auto invalid = [this](const char* which, platform::Error error) {
        return Fail(Format("Invalid %s Key  ( Error Code:%d )", which, static_cast<int>(error)));
    };
    if (!IsLocalMachine(m_definition.destinationMachine))
        return invalid("Destination", platform::kRpcServerUnavailable);
    if (!OpenKey(m_definition.destinationRoot, m_definition.destination))
        return invalid("Destination", platform::kErrorFileNotFound);
    if (!OpenKey(m_definition.sourceRoot, m_definition.source)) return invalid("Source", platform::kErrorFileNotFound);
    SyncKeys();
    return true;
}

// The watch is armed before each pass, so that no change falls in between; the first pass was made without one.
void RegistryMirror::Follow() {
    const auto source = PlaceOf(m_definition.sourceRoot, m_definition.source);
    platform::SettingsWatch watch(source->hive, source->path, m_definition.Has(MIRROR_RECURSIVE));
    do {
        watch.Arm();
        SyncKeys();
    } while (platform::WaitAny({&m_stop, &watch.Changed()}) != 0);
}

void RegistryMirror::SyncKeys() {
    CopyKey(m_definition.source, m_definition.destination);
}

void RegistryMirror::CopyKey(const std::string& source, const std::string& destination) {
    auto from = OpenKey(m_definition.sourceRoot, source), to = OpenKey(m_definition.destinationRoot, destination);
    if (!from || !to) return;
    CopyValues(*from, *to, destination);
    if (!m_definition.Has(MIRROR_RECURSIVE)) return;
    for (const std::string& name : from->SubKeys()) {
        if (IsStopped()) return;
        const std::string key = Below(source, name), copy = Below(destination, name);
        if (m_definition.sourceRoot == m_definition.destinationRoot &&
            (EqualNoCase(key, m_definition.destination) || EqualNoCase(copy, m_definition.source)))
            continue;  // one of the two keys lies in the other
        const auto place = PlaceOf(m_definition.destinationRoot, copy);
        bool existed = true;
        if (!SettingsKey::Create(place->hive, place->path, &existed)) continue;
        if (!existed)
            LogNamed(LogKind::KeyMade,
                     Format("New Key Created --\n%s  Created in location  %s", name.c_str(), destination.c_str()));
        CopyKey(key, copy);
    }
}

bool RegistryMirror::IsChosen(const Setting& value) const {
    const MirrorFlags flag = value.type == SettingType::Text     ? MIRROR_REG_STRINGS
                             : value.type == SettingType::Number ? MIRROR_REG_DWORDS
                                                                 : MIRROR_REG_BINARY;
    return m_definition.Has(flag) || std::ranges::any_of(m_definition.valueNames, [&](const std::string& name) {
               return EqualNoCase(name, value.name);
           });
}

void RegistryMirror::CopyValues(SettingsKey& source, SettingsKey& destination, const std::string& place) {
    const auto values = ValuesOf(source), copies = ValuesOf(destination);
    if (!values || !copies) return;
    for (const Setting& value : *values) {
        if (IsStopped()) return;
        if (!IsChosen(value)) continue;
        const auto copy =
            std::ranges::find_if(*copies, [&](const Setting& one) { return EqualNoCase(one.name, value.name); });
        const Setting* old = copy == copies->end() ? nullptr : &*copy;
        if (old && AreEqualValues(*old, value)) continue;
        if (const platform::Error error = destination.Set(value.name, value.type, value.data)) {
            LogNamed(LogKind::ValueRefused,
                     Format("Error setting registry value   --   ( Error Code:%d )", static_cast<int>(error)));
            continue;
        }
        LogNamed(LogKind::ValueSet, Format("Changing registry key --\n%s\nOn machine  LOCAL  and key location  %s\\%s",
                                           ChangeText(old, value).c_str(),
                                           RootKeyName(m_definition.destinationRoot).c_str(), place.c_str()));
    }
}

}  // namespace mirror
