// The settings: a tree of keys with typed values, one for the machine and one for each user, shared by all processes of
// a computer. Names count without regard to case and keep their spelling; "/" is an ordinary character in them.
// Sub-keys come sorted, values in the order in which they were first written.
#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/error.h"

namespace platform {

enum class Hive { Machine, User };

// When a change is on the disk. What somebody ordered or configured is there when the call returns, which costs a
// flush; what changes all the time follows within half a minute.
enum class OnDisk { Now, Soon };
constexpr OnDisk UsualFor(Hive hive) {
    return hive == Hive::Machine ? OnDisk::Now : OnDisk::Soon;
}

enum class SettingType : uint32_t { Text = 1, ExpandText = 2, Binary = 3, Number = 4, MultiText = 7 };

// Below it lies everything of the suite, in both hives.
inline constexpr std::string_view kProductKey = "Software\\Tavrion\\Orvid\\V5.0";

// A key of the machine below that, with the folder of the suite's files.
inline constexpr std::string_view kLocationsKey = "File Locations", kDataFolder = "DataPath";

struct Setting {
    std::string name;
    SettingType type = SettingType::Binary;
    std::string data;  // as stored: a text with its closing zero, a number as four bytes

    static Setting Text(std::string_view name, std::string_view value);
    static Setting Number(std::string_view name, uint32_t value);
    std::optional<std::string> ToText() const;  // nothing for another type
    std::optional<uint32_t> ToNumber() const;
    bool operator==(const Setting&) const = default;
};

// A place in the tree. It holds no resource: a key that somebody deletes reads as missing from then on.
class SettingsKey {
public:
    static std::optional<SettingsKey> Open(Hive hive, std::string_view path);
    // With the keys above it. `existed` tells whether it was there; nothing when the store refuses the write.
    static std::optional<SettingsKey> Create(Hive hive, std::string_view path, bool* existed = nullptr);

    const std::string& Path() const { return m_path; }

    std::optional<Setting> Get(std::string_view name) const;
    Error Set(std::string_view name, SettingType type, std::string_view data);
    Error Set(std::span<const Setting> settings) { return Set(settings, UsualFor(m_hive)); }
    Error Set(std::span<const Setting> settings, OnDisk when);  // nobody ever finds only some of them
    Error Set(std::initializer_list<Setting> settings) { return Set(std::span(settings.begin(), settings.size())); }
    Error DeleteValue(std::string_view name);

    // Typed forms; a value of another type counts as missing.
    std::optional<uint32_t> GetNumber(std::string_view name) const;
    std::optional<std::string> GetText(std::string_view name) const;  // without its closing zero
    Error SetNumber(std::string_view name, uint32_t value);
    Error SetText(std::string_view name, std::string_view value);

    std::vector<std::string> SubKeys() const;
    std::vector<Setting> Values() const;

    // Only a key without sub-keys can be deleted: 5 otherwise, 2 when there is none of that name.
    Error DeleteSubKey(std::string_view name);
    Error DeleteTree();  // this key and all below it

private:
    SettingsKey(Hive hive, std::string path) : m_hive(hive), m_path(std::move(path)) {}

    Hive m_hive;
    std::string m_path;
};

// Makes the key unless it is there, and writes the values, in one step.
Error WriteSettings(Hive hive, std::string_view path, std::span<const Setting> settings, OnDisk when);
inline Error WriteSettings(Hive hive, std::string_view path, std::span<const Setting> settings) {
    return WriteSettings(hive, path, settings, UsualFor(hive));
}
// The same, and the key has no other values or sub-keys afterwards.
Error ReplaceSettings(Hive hive, std::string_view path, std::span<const Setting> settings);

// One value by the full path of its key.
std::optional<uint32_t> ReadNumber(Hive hive, std::string_view path, std::string_view name);
std::optional<std::string> ReadText(Hive hive, std::string_view path, std::string_view name);

// A number that grows with every change of the hive, by any process.
uint64_t SettingsStamp(Hive hive);

// 0 when the hive can be read, an empty one too. 13 when its file is damaged or has lost changes. Where nothing can be
// read it then seems empty, refuses every write and stays as it is until somebody puts it right or away.
Error CheckSettings(Hive hive);

// What a person has to know about a hive that cannot be read, with its file; empty when it can.
std::string SettingsRefusal(Hive hive);

// The subtree as a text that a person can read, and back. Of a damaged hive there is no text: one with half of the
// settings would be taken for all. An import changes nothing outside `allowedPath` and nothing at all when the text is
// damaged, cut off or without settings.
std::optional<std::string> ExportSettings(Hive hive, std::string_view path);
Error ImportSettings(Hive hive, std::string_view allowedPath, std::string_view text);

// The same for several keys, and for those that `rule` lets a text write: 5 when there is another one. One that is
// replaced has no other values or sub-keys afterwards, unless the text holds only what somebody has picked.
enum class OnImport { Refuse, Add, Replace };
std::optional<std::string> ExportSettings(Hive hive, std::span<const std::string> paths);
Error ImportSettings(Hive hive, const std::function<OnImport(std::string_view path)>& rule, std::string_view text);

// Copies a key with all below it, whole or not at all: 2 without a source, 183 when there is such a key already.
Error CopySettings(Hive hive, std::string_view from, std::string_view to);

// A program's own settings per user: a section and an entry, as "Dialogs\Find" / "WindowPos".
class ProgramSettings {
public:
    explicit ProgramSettings(std::string program) : m_program(std::move(program)) {}

    std::string GetText(std::string_view section, std::string_view entry, std::string_view preset = {}) const;
    int32_t GetNumber(std::string_view section, std::string_view entry, int32_t preset) const;
    bool SetText(std::string_view section, std::string_view entry, std::string_view value) const;
    bool SetNumber(std::string_view section, std::string_view entry, int32_t value) const;
    std::vector<std::string> Sections(std::string_view section) const;  // the names of those within it, sorted

private:
    std::string Path(std::string_view section) const;

    std::string m_program;
};

}  // namespace platform
