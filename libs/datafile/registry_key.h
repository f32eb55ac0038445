// One key of the settings, held open, and its values. Results are true when the value was there, or is written; what is
// missing or of another type leaves its target as it was.
#pragma once

#include <concepts>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/store/settings.h"

// What a number may be read into: a type of 32 bits, or a flag, which is true for all but 0.
template <class T>
concept SettingNumber = std::same_as<T, bool> || sizeof(T) == 4;

class CLxRegistryKey {
public:
    // The path of the product's key and of what lies below it. A part that is not given is left out; an empty one adds
    // its "\".
    static std::string BuildRegistryKey(std::string_view key = {}, std::string_view subKey = {});

    // Each lets go of the former key, and holds none after a failure. "Create" makes what is missing. The first four
    // take what BuildRegistryKey does, the others a whole path.
    bool OpenMachineRegistryKey(std::string_view key = {}, std::string_view subKey = {});
    bool CreateMachineRegistryKey(std::string_view key = {}, std::string_view subKey = {});
    bool OpenUserRegistryKey(std::string_view key = {}, std::string_view subKey = {});
    bool CreateUserRegistryKey(std::string_view key = {}, std::string_view subKey = {});
    bool OpenRegistryKey(platform::Hive hive, std::string_view path);
    bool CreateRegistryKey(platform::Hive hive, std::string_view path);
    void CloseRegistryKey() { m_key.reset(); }
    std::optional<platform::SettingsKey>& Key() { return m_key; }  // nothing when none is held

    template <SettingNumber Number>
    bool GetRegistryDword(std::string_view name, Number& value) const {
        auto stored = m_key ? m_key->GetNumber(name) : std::nullopt;
        if (stored) value = static_cast<Number>(*stored);
        return stored.has_value();
    }
    bool SetRegistryDword(std::string_view name, uint32_t value);
    bool GetRegistryString(std::string_view name, std::string& value) const;
    bool SetRegistryString(std::string_view name, std::string_view value);
    bool GetRegistryBinary(std::string_view name, void* data, size_t size) const;  // false when it is longer
    bool SetRegistryBinary(std::string_view name, const void* data, size_t size);

    // A list has a key of its own. It is written in one step as "Font00001", "Font00002" and so on, and read in the
    // order of writing, whatever the names. Reading fills an array from its start and appends to a vector.
    static std::string ElementName(std::string_view prefix, size_t index);  // counted from 0
    bool GetDwordArray(std::span<uint32_t> numbers) const;
    bool SetDwordArray(std::span<const uint32_t> numbers, std::string_view prefix);
    bool GetStringArray(std::vector<std::string>& texts) const;
    bool SetStringArray(std::span<const std::string> texts, std::string_view prefix);
    bool GetBinaryArray(std::span<std::byte> records, size_t recordSize) const;
    bool SetBinaryArray(std::span<const std::byte> records, size_t recordSize, std::string_view prefix);

    // The names of the sub-keys, sorted, or of those that contain the filter; true when there is one. The second form
    // takes the whole path of a key of the machine and leaves `names` alone when there is no such key.
    bool EnumerateKeys(std::vector<std::string>& names, std::string_view filter = {}) const;
    static bool EnumerateKeys(std::string_view path, std::vector<std::string>& names, std::string_view filter = {});

    // With its sub-keys, unless those have some of their own. True when there is no such key afterwards.
    static bool DeleteRegistryKey(platform::Hive hive, std::string_view parentPath, std::string_view name);

private:
    std::optional<platform::SettingsKey> m_key;
};
