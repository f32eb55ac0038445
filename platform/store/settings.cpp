/*
 * Turns calls on keys and values into work on the store of a hive, which SettingsStore::Of gives
 * anew for each call. Reads go to the lookups of the store, and changes are handed to its Write as
 * a function that works on a SettingsChange. A SettingsKey is just a hive and a path, and the free
 * functions do the same by full path. ProgramSettings builds its paths below kProductKey and works
 * in the user's hive alone.
 */
#include "platform/store/settings.h"

#include <array>

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "platform/store/settings_store.h"

namespace platform {
namespace {

// Joins without a check: "A" and an empty name give "A\", with the backslash at the end.
std::string Below(std::string_view path, std::string_view name) {
    return std::string(path).append("\\").append(name);
}

// One key in memory with all below it. It holds names and no paths, so it can be written at
// another place than it was read from.
struct Branch {
    std::string name;
    std::vector<Setting> values;
    std::vector<Branch> keys;
};

// Asks the store at least twice for each key, so the caller has to hold the store still if the
// tree is to be of one moment. The root keeps an empty name, since WriteBranch gets its path from
// the caller.
Branch ReadBranch(SettingsStore& store, const std::string& path, std::string_view name = {}) {
    Branch branch{std::string(name), store.Values(path), {}};
    for (const std::string& below : store.SubKeys(path))
        branch.keys.push_back(ReadBranch(store, Below(path, below), below));
    return branch;
}

// Makes each key before its values and sub-keys, so one without values is copied too. After the
// first error the loops do nothing more, and that error goes back to the Write around it.
Error WriteBranch(SettingsChange& change, const std::string& path, const Branch& branch) {
    Error error = change.MakeKey(path);
    for (const Setting& setting : branch.values)
        if (!error) error = change.Set(path, setting);
    for (const Branch& below : branch.keys)
        if (!error) error = WriteBranch(change, Below(path, below.name), below);
    return error;
}

}  // namespace

// The closing zero counts as data: "ab" is stored as three bytes. A value with a zero inside is
// stored whole, but ToText gives only what stands before it.
Setting Setting::Text(std::string_view name, std::string_view value) {
    return {std::string(name), SettingType::Text, std::string(value) + '\0'};
}

// The string has its four bytes before Store32 writes into them, and ToNumber accepts no other
// size.
Setting Setting::Number(std::string_view name, uint32_t value) {
    Setting setting{std::string(name), SettingType::Number, std::string(4, '\0')};
    Store32(setting.data.data(), value);
    return setting;
}

// ExpandText and MultiText give nothing here, either. Data without a zero is taken whole, since
// find gives npos then. A lone zero is an empty text, whereas data without any byte counts as
// missing.
std::optional<std::string> Setting::ToText() const {
    if (type != SettingType::Text || data.empty()) return std::nullopt;
    return data.substr(0, data.find('\0'));
}

std::optional<uint32_t> Setting::ToNumber() const {
    if (type != SettingType::Number || data.size() != 4) return std::nullopt;
    return Load32(data.data());
}

std::optional<SettingsKey> SettingsKey::Open(Hive hive, std::string_view path) {
    if (!SettingsStore::Of(hive)->HasKey(path)) return std::nullopt;
    return SettingsKey(hive, std::string(path));
}

// `existed` is filled before the write, so it holds even when that fails. A key that is there
// already costs no write, so those who may only read a hive get its keys from here as well.
std::optional<SettingsKey> SettingsKey::Create(Hive hive, std::string_view path, bool* existed) {
    auto store = SettingsStore::Of(hive);
    bool there = store->HasKey(path);
    if (existed) *existed = there;
    if (!there && store->Write([&](SettingsChange& change) { return change.MakeKey(path); })) return std::nullopt;
    return SettingsKey(hive, std::string(path));
}

std::optional<Setting> SettingsKey::Get(std::string_view name) const {
    return SettingsStore::Of(m_hive)->Find(m_path, name);
}

// Goes through the list form, and so takes the usual time of the hive: at once for the machine,
// soon for the user.
Error SettingsKey::Set(std::string_view name, SettingType type, std::string_view data) {
    return Set({Setting{std::string(name), type, std::string(data)}});
}

Error SettingsKey::Set(std::span<const Setting> settings, OnDisk when) {
    // All values share one Write. The first error ends the work and is what the function returns,
    // so that none of them stays alone.
    const auto set = [&](SettingsChange& change) {
        Error error = 0;
        for (const Setting& setting : settings)
            if (!error) error = change.Set(m_path, setting);
        return error;
    };
    return SettingsStore::Of(m_hive)->Write(set, when);
}

Error SettingsKey::DeleteValue(std::string_view name) {
    return SettingsStore::Of(m_hive)->Write([&](SettingsChange& change) { return change.DeleteValue(m_path, name); });
}

std::optional<uint32_t> SettingsKey::GetNumber(std::string_view name) const {
    return ReadNumber(m_hive, m_path, name);
}

std::optional<std::string> SettingsKey::GetText(std::string_view name) const {
    return ReadText(m_hive, m_path, name);
}

Error SettingsKey::SetNumber(std::string_view name, uint32_t value) {
    return Set({Setting::Number(name, value)});
}

Error SettingsKey::SetText(std::string_view name, std::string_view value) {
    return Set({Setting::Text(name, value)});
}

std::vector<std::string> SettingsKey::SubKeys() const {
    return SettingsStore::Of(m_hive)->SubKeys(m_path);
}

std::vector<Setting> SettingsKey::Values() const {
    return SettingsStore::Of(m_hive)->Values(m_path);
}

Error SettingsKey::DeleteSubKey(std::string_view name) {
    // Without this the path would be that of the key itself with a backslash behind it.
    if (name.empty()) return kErrorFileNotFound;
    return SettingsStore::Of(m_hive)->Write(
        [&](SettingsChange& change) { return change.DeleteKey(Below(m_path, name)); });
}

Error SettingsKey::DeleteTree() {
    return SettingsStore::Of(m_hive)->Write([&](SettingsChange& change) { return change.DeleteTree(m_path); });
}

Error WriteSettings(Hive hive, std::string_view path, std::span<const Setting> settings, OnDisk when) {
    return SettingsStore::Of(hive)->Write([&](SettingsChange& change) { return change.Set(path, settings); }, when);
}

Error ReplaceSettings(Hive hive, std::string_view path, std::span<const Setting> settings) {
    // Deleting and writing share one Write, so that nobody finds the key empty in between.
    return SettingsStore::Of(hive)->Write([&](SettingsChange& change) {
        const Error error = change.DeleteTree(path);
        // A key that was not there leaves nothing to delete and is no failure. Any other error
        // returns before a value is set.
        return error && error != kErrorFileNotFound ? error : change.Set(path, settings);
    });
}

// A missing key, a missing value, another type and a wrong size all look the same to the caller.
std::optional<uint32_t> ReadNumber(Hive hive, std::string_view path, std::string_view name) {
    const auto setting = SettingsStore::Of(hive)->Find(path, name);
    return setting ? setting->ToNumber() : std::nullopt;
}

std::optional<std::string> ReadText(Hive hive, std::string_view path, std::string_view name) {
    const auto setting = SettingsStore::Of(hive)->Find(path, name);
    return setting ? setting->ToText() : std::nullopt;
}

uint64_t SettingsStamp(Hive hive) {
    return SettingsStore::Of(hive)->Stamp();
}

Error CheckSettings(Hive hive) {
    return SettingsStore::Of(hive)->Check();
}

std::string SettingsRefusal(Hive hive) {
    const Error error = CheckSettings(hive);
    if (!error) return {};
    const std::string file = FromUtf8((SettingsStore::Of(hive)->Folder() / kSettingsFile).string());
    return Format("The settings in \"%s\" cannot be read. %s", file.c_str(), ErrorSentence(error).c_str());
}

Error CopySettings(Hive hive, std::string_view from, std::string_view to) {
    auto store = SettingsStore::Of(hive);
    if (!store->HasKey(from)) return kErrorFileNotFound;
    if (store->HasKey(to)) return kErrorAlreadyExists;
    Branch branch;
    // ReadBranch calls the store again and again, and here all its calls belong to one state. The
    // tree is complete in memory before the write begins, so a copy from "A" to "A\B" ends and
    // doesn't take in what it writes.
    store->AtOneMoment([&] { branch = ReadBranch(*store, std::string(from)); });
    return store->Write([&](SettingsChange& change) { return WriteBranch(change, std::string(to), branch); });
}

// The preset stands in for a missing value or one of another type. A stored empty text comes back
// as empty.
std::string ProgramSettings::GetText(std::string_view section, std::string_view entry, std::string_view preset) const {
    return ReadText(Hive::User, Path(section), entry).value_or(std::string(preset));
}

int32_t ProgramSettings::GetNumber(std::string_view section, std::string_view entry, int32_t preset) const {
    // Negative numbers pass through the unsigned form unchanged: -1 is stored as 0xFFFFFFFF and
    // the cast makes -1 of it again, for the preset too.
    return static_cast<int32_t>(ReadNumber(Hive::User, Path(section), entry).value_or(preset));
}

bool ProgramSettings::SetText(std::string_view section, std::string_view entry, std::string_view value) const {
    // An Error of 0 is success, so the negation gives true for a value that was written.
    return !WriteSettings(Hive::User, Path(section), std::array{Setting::Text(entry, value)});
}

bool ProgramSettings::SetNumber(std::string_view section, std::string_view entry, int32_t value) const {
    return !WriteSettings(Hive::User, Path(section), std::array{Setting::Number(entry, static_cast<uint32_t>(value))});
}

std::vector<std::string> ProgramSettings::Sections(std::string_view section) const {
    const auto key = SettingsKey::Open(Hive::User, Path(section));
    return key ? key->SubKeys() : std::vector<std::string>();
}

// For the program "Notes" and the section "Dialogs\Find" this is kProductKey followed by
// "\Notes\Dialogs\Find".
std::string ProgramSettings::Path(std::string_view section) const {
    return Below(Below(kProductKey, m_program), section);
}

}  // namespace platform
