// What stands in the file of a hive: its keys and their values, read and changed by path. Paths are taken as callers
// give them, with empty names and a last "\" left out; the empty path is the hive itself.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/store/settings.h"
#include "platform/store/sql.h"

namespace platform {

// "\Software\Tavrion" for "Software\Tavrion\": all below a key, and nothing else, begins with this and a "\".
std::string FullKey(std::string_view path);

Error MakeTables(SqlFile& file);
Error UpdateTables(SqlFile& file);  // of earlier versions; 13 when there are none

std::optional<Setting> FindSetting(SqlFile& file, std::string_view path, std::string_view name);
bool HasKeyIn(SqlFile& file, std::string_view path);
std::vector<std::string> SubKeysIn(SqlFile& file, std::string_view path);
std::vector<Setting> ValuesIn(SqlFile& file, std::string_view path);
int64_t StampOf(SqlFile& file);                                            // another one after each change
int64_t LastChangeIn(SqlFile& file, std::string_view path, bool subtree);  // its stamp; 0 when there is no such key

// What one transaction writes. The first operation that fails is to end it.
class SettingsChange {
public:
    Error MakeKey(std::string_view path);  // with the keys above it
    Error DeleteKey(std::string_view path);
    Error DeleteTree(std::string_view path);                              // the hive itself stays, empty
    Error Set(std::string_view path, const Setting& setting);             // of a key that is there
    Error Set(std::string_view path, std::span<const Setting> settings);  // makes the key
    Error DeleteValue(std::string_view path, std::string_view name);

private:
    friend class SettingsStore;
    SettingsChange(SqlFile& file, int64_t stamp) : m_file(file), m_stamp(stamp) {}

    bool Touch(std::string_view key);  // false when there is none

    SqlFile& m_file;
    const int64_t m_stamp;
};

}  // namespace platform
