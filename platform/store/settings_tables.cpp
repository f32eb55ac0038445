/*
 * Turns paths and settings into rows of SQLite tables and back. A path first gets one form from
 * FullKey and is put in capitals; then `keys` is searched by parent and last name, `items` by the
 * whole key. The tables must stand before anything is read or changed: MakeTables makes them in an
 * empty file, and UpdateTables moves an older layout to the present one. SettingsChange writes
 * inside a transaction that its caller has begun, and marks the keys it changes with that
 * transaction's stamp, which LastChangeIn finds again.
 */
#include "platform/store/settings_tables.h"

#include <algorithm>

#include <sqlite3.h>

#include "platform/base/bytes.h"
#include "platform/base/text.h"

namespace platform {
namespace {

// Keys are named by their full path, the hive by "". All names are in capitals, so that SQLite's own order finds them;
// beside them stands how they were written. What lies below a key sorts from the path with a "\" behind it up to the
// path with the next character, "]".
constexpr const char* kKeyTables[] = {
    "CREATE TABLE keys (parent TEXT NOT NULL, name TEXT NOT NULL, spelling TEXT NOT NULL, changed INTEGER NOT NULL, "
    "PRIMARY KEY (parent, name)) WITHOUT ROWID",
    "CREATE TABLE items (key TEXT NOT NULL, name TEXT NOT NULL, spelling TEXT NOT NULL, place INTEGER NOT NULL, type "
    "INTEGER NOT NULL, data NOT NULL, PRIMARY KEY (key, name)) WITHOUT ROWID",
    "PRAGMA user_version = 1",
};
// Apart from the key tables, because TakeOver makes those anew but leaves `state`, and so the
// count of changes, as it was. The hive's own row, with empty parent and name, is where MakeKey
// stops climbing. The stamp starts at 1, so the first committed change carries 2.
constexpr const char* kState[] = {
    "CREATE TABLE state (stamp INTEGER NOT NULL)",
    "INSERT INTO keys VALUES ('', '', '', 1)",
    "INSERT INTO state VALUES (1)",
};

// Expects the form that FullKey makes: `\A\B` has the parent `\A` and the name `B`, `\A` has ""
// and `A`. The hive has "" for both, so its row looks like its own child.
std::string_view ParentOf(std::string_view key) {
    return key.substr(0, key.empty() ? 0 : key.rfind('\\'));
}
std::string_view NameOf(std::string_view key) {
    return key.empty() ? key : key.substr(key.rfind('\\') + 1);
}

// The first null must be the last byte: in "ab\0" it is at 2, and 2 + 1 is the size. Without a
// null, npos + 1 wraps to 0, which only an empty value would match. So BindData can drop one null
// and ReadSetting put it back without loss.
bool IsText(const Setting& setting) {
    return (setting.type == SettingType::Text || setting.type == SettingType::ExpandText) &&
           setting.data.find('\0') + 1 == setting.data.size() && !setting.data.empty();
}

// Numbers and texts of the usual form are stored as such, all else as bytes.
void BindData(SqlRows& rows, int parameter, const Setting& setting) {
    // A number of any other size stays bytes, since ReadSetting makes four bytes of every integer.
    if (setting.type == SettingType::Number && setting.data.size() == 4)
        rows.Bind(parameter, Load32(setting.data.data()));
    else if (IsText(setting))
        rows.Bind(parameter, std::string_view(setting.data).substr(0, setting.data.size() - 1));
    else
        rows.Bind(parameter, SqlBytes{setting.data});
}

// The columns name, type and data of the present row.
Setting ReadSetting(const SqlRows& rows) {
    Setting setting{rows.Text(0), static_cast<SettingType>(rows.Number(1)), {}};
    // Goes by how the value was stored, not by its type. The column `data` declares no type, so
    // SQLite converts nothing, and the text "12" stays a text.
    if (rows.Type(2) == SQLITE_INTEGER) {
        setting.data.resize(4);
        Store32(setting.data.data(), static_cast<uint32_t>(rows.Number(2)));
    } else if (rows.Type(2) == SQLITE_TEXT) {
        setting.data = rows.Text(2) + '\0';
    } else {
        setting.data = rows.Bytes(2);
    }
    return setting;
}

std::string KeyOf(std::string_view path) {
    return Upper(FullKey(path));
}

bool KeyExists(SqlFile& file, std::string_view key) {
    return file.Run("SELECT 1 FROM keys WHERE parent = ? AND name = ?", ParentOf(key), NameOf(key)).Next();
}

Error AddItem(SqlFile& file, std::string_view key, const Setting& setting) {
    // max() gives one row even for a key without items, so the first gets place 1; after places 1
    // and 3 comes 4. An item that exists keeps its place and first spelling.
    SqlRows rows = file.Run(
        "INSERT INTO items SELECT ?1, ?2, ?3, ifnull(max(place), 0) + 1, ?4, ?5 FROM items WHERE key = ?1 "
        "ON CONFLICT DO UPDATE SET type = excluded.type, data = excluded.data",
        key, Upper(setting.name), setting.name, static_cast<uint32_t>(setting.type));
    BindData(rows, 5, setting);
    return rows.Finish();
}

int64_t NumberOf(SqlFile& file, std::string_view sql) {
    SqlRows rows = file.Run(sql);
    return rows.Next() ? rows.Number(0) : 0;
}
int64_t VersionOf(SqlFile& file) {
    return NumberOf(file, "PRAGMA user_version");
}

// Version 0 had names as they were written, in an order that SQLite's own programs did not know.
Error TakeOver(SqlFile& file) {
    // Takes the write lock before the version is read again: of two processes that both saw 0, the
    // second finds 1 here and commits nothing.
    if (Error error = file.Run("BEGIN IMMEDIATE").Finish()) return error;
    Error error = 0;
    const auto run = [&](std::string_view sql, const auto&... values) {
        if (!error) error = file.Run(sql, values...).Finish();
    };
    if (VersionOf(file) == 0) {  // nobody else was quicker
        run("ALTER TABLE keys RENAME TO former_keys");
        run("ALTER TABLE items RENAME TO former_items");
        for (const char* sql : kKeyTables) run(sql);
        {
            // The block ends both queries before the tables they read are dropped, which SQLite
            // would otherwise refuse.
            SqlRows keys = file.Run("SELECT parent, name, changed FROM former_keys");
            while (!error && keys.Next())
                run("INSERT INTO keys VALUES (?, ?, ?, ?)", Upper(keys.Text(0)), Upper(keys.Text(1)), keys.Text(1),
                    keys.Number(2));
            // AddItem numbers the places anew, so the old order has to come from the order of
            // insertion.
            SqlRows items = file.Run("SELECT name, type, data, key FROM former_items ORDER BY place");
            while (!error && items.Next()) error = AddItem(file, Upper(items.Text(3)), ReadSetting(items));
        }
        run("DROP TABLE former_keys");
        run("DROP TABLE former_items");
    }
    run("COMMIT");
    if (error) std::ignore = file.Run("ROLLBACK").Finish();
    return error;
}

}  // namespace

// Empty parts vanish: `a\\b\` becomes `\a\b`, while "" and `\` both become "", the hive.
std::string FullKey(std::string_view path) {
    std::string key;
    key.reserve(path.size() + 1);
    while (!path.empty()) {
        std::string_view name = path.substr(0, path.find('\\'));
        if (!name.empty()) (key += '\\') += name;
        path.remove_prefix(std::min(path.size(), name.size() + 1));
    }
    return key;
}

Error MakeTables(SqlFile& file) {
    Error error = 0;
    const auto run = [&](const char* sql) {
        if (!error) error = file.Run(sql).Finish();
    };
    std::ranges::for_each(kKeyTables, run);
    // Second, as it puts the hive's row into `keys`.
    std::ranges::for_each(kState, run);
    return error;
}

Error UpdateTables(SqlFile& file) {
    // Comes before the version, since a file without any tables would show version 0, too.
    Error error = file.Run("SELECT stamp FROM state").Finish();
    if (!error && VersionOf(file) == 0) error = TakeOver(file);
    return error == kErrorInvalidParameter ? kErrorInvalidData : error;  // it has no such table
}

std::optional<Setting> FindSetting(SqlFile& file, std::string_view path, std::string_view name) {
    SqlRows rows =
        file.Run("SELECT spelling, type, data FROM items WHERE key = ? AND name = ?", KeyOf(path), Upper(name));
    return rows.Next() ? std::optional(ReadSetting(rows)) : std::nullopt;
}

bool HasKeyIn(SqlFile& file, std::string_view path) {
    return KeyExists(file, KeyOf(path));
}

std::vector<std::string> SubKeysIn(SqlFile& file, std::string_view path) {
    std::vector<std::string> names;
    // Without the last condition the hive would list itself.
    SqlRows rows = file.Run("SELECT spelling FROM keys WHERE parent = ? AND name <> ''", KeyOf(path));
    while (rows.Next()) names.push_back(rows.Text(0));
    std::ranges::sort(names, LessNoCase());
    return names;
}

std::vector<Setting> ValuesIn(SqlFile& file, std::string_view path) {
    std::vector<Setting> settings;
    SqlRows rows = file.Run("SELECT spelling, type, data FROM items WHERE key = ? ORDER BY place", KeyOf(path));
    while (rows.Next()) settings.push_back(ReadSetting(rows));
    return settings;
}

int64_t StampOf(SqlFile& file) {
    return NumberOf(file, "SELECT stamp FROM state");
}

int64_t LastChangeIn(SqlFile& file, std::string_view path, bool subtree) {
    const std::string key = KeyOf(path);
    SqlRows own = file.Run("SELECT changed FROM keys WHERE parent = ? AND name = ?", ParentOf(key), NameOf(key));
    const int64_t last = own.Next() ? own.Number(0) : 0;
    if (!subtree) return last;
    // For `\A` the equality finds its children and the range all that is deeper, such as the
    // parent `\A\B`, but not `\AB`. For the hive the range takes in every other key.
    SqlRows below = file.Run("SELECT max(changed) FROM keys WHERE parent = ? OR parent >= ? AND parent < ?", key,
                             key + '\\', key + ']');
    return below.Next() ? std::max(last, below.Number(0)) : last;
}

// False when there is no such key, and also when the update fails.
bool SettingsChange::Touch(std::string_view key) {
    SqlRows rows = m_file.Run("UPDATE keys SET changed = ? WHERE parent = ? AND name = ? RETURNING 1", m_stamp,
                              ParentOf(key), NameOf(key));
    bool found = rows.Next();
    return !rows.Finish() && found;
}

Error SettingsChange::MakeKey(std::string_view path) {
    const std::string spelling = FullKey(path), key = Upper(spelling);
    // A key that is there keeps its stamp.
    if (KeyExists(m_file, key)) return 0;
    if (key.empty()) return kErrorInvalidData;  // the hive itself is there, unless its file is damaged
    // A line end in a name would break the key's line in an exported text.
    if (key.find_first_of(std::string_view("\r\n\0", 3)) != key.npos) return kErrorInvalidName;
    // Climbs with the spelling, not the capitals, so that missing parents are also kept as they
    // were written. The names were checked for the whole path before, so a bad one leaves no
    // parents behind.
    if (Error error = MakeKey(ParentOf(spelling))) return error;
    Touch(ParentOf(key));
    return m_file.Run("INSERT INTO keys VALUES (?, ?, ?, ?)", ParentOf(key), NameOf(key), NameOf(spelling), m_stamp)
        .Finish();
}

Error SettingsChange::DeleteKey(std::string_view path) {
    std::string key = KeyOf(path);
    if (key.empty()) return kErrorAccessDenied;
    if (!KeyExists(m_file, key)) return kErrorFileNotFound;
    if (m_file.Run("SELECT 1 FROM keys WHERE parent = ?", key).Next()) return kErrorAccessDenied;
    return DeleteTree(path);
}

Error SettingsChange::DeleteTree(std::string_view path) {
    std::string key = KeyOf(path);
    // Also tells whether the key exists. The hive's row outlives the deletion and keeps this
    // stamp.
    if (!Touch(key)) return kErrorFileNotFound;
    for (const char* sql : {"DELETE FROM items WHERE key = ? OR key >= ? AND key < ?",
                            "DELETE FROM keys WHERE (parent = ? OR parent >= ? AND parent < ?) AND name <> ''"})
        if (Error error = m_file.Run(sql, key, key + '\\', key + ']').Finish()) return error;
    if (key.empty()) return 0;
    // The deleted row can't show the change any more, so its parent does.
    Touch(ParentOf(key));
    return m_file.Run("DELETE FROM keys WHERE parent = ? AND name = ?", ParentOf(key), NameOf(key)).Finish();
}

Error SettingsChange::Set(std::string_view path, const Setting& setting) {
    const std::string key = KeyOf(path);
    // Touched first, so that no item is stored under a key that doesn't exist.
    return Touch(key) ? AddItem(m_file, key, setting) : kErrorFileNotFound;
}

Error SettingsChange::Set(std::string_view path, std::span<const Setting> settings) {
    // Without settings this just makes the key. After a failure the rest is skipped, and what was
    // already set goes when the caller rolls back.
    Error error = MakeKey(path);
    for (const Setting& setting : settings)
        if (!error) error = Set(path, setting);
    return error;
}

Error SettingsChange::DeleteValue(std::string_view path, std::string_view name) {
    std::string key = KeyOf(path);
    SqlRows rows = m_file.Run("DELETE FROM items WHERE key = ? AND name = ? RETURNING 1", key, Upper(name));
    bool found = rows.Next();
    if (Error error = rows.Finish()) return error;
    // The key is marked only if a value was really deleted.
    return found && Touch(key) ? 0 : kErrorFileNotFound;
}

}  // namespace platform
