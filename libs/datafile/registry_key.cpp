#include "libs/datafile/registry_key.h"

#include <algorithm>
#include <cstring>

#include "platform/base/text.h"

using platform::Hive;
using platform::SettingsKey;
using platform::SettingType;

namespace {

// Fills the records from the first on. Values of another type and too long ones are no elements of the list.
bool ReadRecords(const SettingsKey& key, SettingType type, std::span<std::byte> records, size_t recordSize) {
    for (const platform::Setting& setting : key.Values()) {
        if (records.size() < recordSize) break;
        if (setting.type != type || setting.data.size() > recordSize) continue;
        std::memcpy(records.data(), setting.data.data(), setting.data.size());
        records = records.subspan(recordSize);
    }
    return true;
}

bool WriteRecords(SettingsKey& key, SettingType type, std::span<const std::byte> records, size_t recordSize,
                  std::string_view prefix) {
    std::vector<platform::Setting> settings;
    for (size_t i = 0; i < records.size() / recordSize; ++i) {
        auto record = reinterpret_cast<const char*>(records.data()) + i * recordSize;
        settings.push_back({CLxRegistryKey::ElementName(prefix, i), type, {record, recordSize}});
    }
    return key.Set(settings) == 0;
}

bool Matching(const SettingsKey& key, std::vector<std::string>& names, std::string_view filter) {
    names = key.SubKeys();
    std::erase_if(names, [&](const std::string& name) { return platform::FindNoCase(name, filter) == name.npos; });
    return !names.empty();
}

}  // namespace

std::string CLxRegistryKey::BuildRegistryKey(std::string_view key, std::string_view subKey) {
    std::string path(platform::kProductKey);
    for (std::string_view part : {key, subKey}) {
        if (part.data()) path.append("\\").append(part);
    }
    return path;
}

std::string CLxRegistryKey::ElementName(std::string_view prefix, size_t index) {
    return std::string(prefix) + platform::Format("%05zu", index + 1);
}

bool CLxRegistryKey::OpenMachineRegistryKey(std::string_view key, std::string_view subKey) {
    return OpenRegistryKey(Hive::Machine, BuildRegistryKey(key, subKey));
}

bool CLxRegistryKey::CreateMachineRegistryKey(std::string_view key, std::string_view subKey) {
    return CreateRegistryKey(Hive::Machine, BuildRegistryKey(key, subKey));
}

bool CLxRegistryKey::OpenUserRegistryKey(std::string_view key, std::string_view subKey) {
    return OpenRegistryKey(Hive::User, BuildRegistryKey(key, subKey));
}

bool CLxRegistryKey::CreateUserRegistryKey(std::string_view key, std::string_view subKey) {
    return CreateRegistryKey(Hive::User, BuildRegistryKey(key, subKey));
}

bool CLxRegistryKey::OpenRegistryKey(Hive hive, std::string_view path) {
    m_key = path.starts_with('\\') ? std::nullopt : SettingsKey::Open(hive, path);
    return m_key.has_value();
}

bool CLxRegistryKey::CreateRegistryKey(Hive hive, std::string_view path) {
    m_key = path.starts_with('\\') ? std::nullopt : SettingsKey::Create(hive, path);
    return m_key.has_value();
}

bool CLxRegistryKey::SetRegistryDword(std::string_view name, uint32_t value) {
    return m_key && !m_key->SetNumber(name, value);
}

bool CLxRegistryKey::GetRegistryString(std::string_view name, std::string& value) const {
    auto stored = m_key ? m_key->GetText(name) : std::nullopt;
    if (stored) value = std::move(*stored);
    return stored.has_value();
}

bool CLxRegistryKey::SetRegistryString(std::string_view name, std::string_view value) {
    return m_key && !m_key->SetText(name, value);
}

bool CLxRegistryKey::GetRegistryBinary(std::string_view name, void* data, size_t size) const {
    auto stored = m_key ? m_key->Get(name) : std::nullopt;
    if (!stored || stored->type != SettingType::Binary || stored->data.size() > size) return false;
    std::memcpy(data, stored->data.data(), stored->data.size());
    return true;
}

bool CLxRegistryKey::SetRegistryBinary(std::string_view name, const void* data, size_t size) {
    return m_key && !m_key->Set(name, SettingType::Binary, {static_cast<const char*>(data), size});
}

bool CLxRegistryKey::GetDwordArray(std::span<uint32_t> numbers) const {
    return m_key && ReadRecords(*m_key, SettingType::Number, std::as_writable_bytes(numbers), sizeof(uint32_t));
}

bool CLxRegistryKey::SetDwordArray(std::span<const uint32_t> numbers, std::string_view prefix) {
    return m_key && WriteRecords(*m_key, SettingType::Number, std::as_bytes(numbers), sizeof(uint32_t), prefix);
}

bool CLxRegistryKey::GetBinaryArray(std::span<std::byte> records, size_t recordSize) const {
    return m_key && ReadRecords(*m_key, SettingType::Binary, records, recordSize);
}

bool CLxRegistryKey::SetBinaryArray(std::span<const std::byte> records, size_t recordSize, std::string_view prefix) {
    return m_key && WriteRecords(*m_key, SettingType::Binary, records, recordSize, prefix);
}

bool CLxRegistryKey::GetStringArray(std::vector<std::string>& texts) const {
    if (!m_key) return false;
    for (const platform::Setting& setting : m_key->Values()) {
        if (setting.type == SettingType::Text) texts.push_back(setting.data.substr(0, setting.data.find('\0')));
    }
    return true;
}

bool CLxRegistryKey::SetStringArray(std::span<const std::string> texts, std::string_view prefix) {
    std::vector<platform::Setting> settings;
    for (const std::string& text : texts)
        settings.push_back(platform::Setting::Text(ElementName(prefix, settings.size()), text));
    return m_key && !m_key->Set(settings);
}

bool CLxRegistryKey::EnumerateKeys(std::vector<std::string>& names, std::string_view filter) const {
    return m_key && Matching(*m_key, names, filter);
}

bool CLxRegistryKey::EnumerateKeys(std::string_view path, std::vector<std::string>& names, std::string_view filter) {
    auto key = SettingsKey::Open(Hive::Machine, path);
    return key && Matching(*key, names, filter);
}

bool CLxRegistryKey::DeleteRegistryKey(Hive hive, std::string_view parentPath, std::string_view name) {
    auto parent = SettingsKey::Open(hive, parentPath);
    if (!parent || name.empty()) return false;
    auto key = SettingsKey::Open(hive, std::string(parentPath).append("\\").append(name));
    if (!key) return true;
    for (const std::string& subKey : key->SubKeys()) {
        if (key->DeleteSubKey(subKey)) return false;
    }
    return !parent->DeleteSubKey(name);
}
