/*
 * Turns a damaged SQLite file into a new one with the rows that can still be read. RepairDatabase
 * holds the file without sharing, has it checked and goes on only when the result is
 * kErrorInvalidData. CopyReadable then creates the tables in a temporary file, and Rescue carries
 * their rows over through SQL. Where a table did not come over whole, LostRows adds rows from the
 * raw pages; INSERT OR IGNORE lets both ways meet the same row. The file is replaced only after a
 * copy of the damaged one has been written.
 */
#include "platform/store/repair.h"

#include <algorithm>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include <sqlite3.h>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/mapped_file.h"
#include "platform/files/native.h"
#include "platform/files/path.h"
#include "platform/files/sql_locks.h"
#include "platform/store/database.h"
#include "platform/store/row_pages.h"

namespace platform {
namespace {

struct Finalize {
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Statement = std::unique_ptr<sqlite3_stmt, Finalize>;

// Empty when SQLite rejects the statement; callers test for that before they step.
Statement Prepare(sqlite3* database, const std::string& sql) {
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(database, ToUtf8(sql).c_str(), -1, &statement, nullptr);
    return Statement(statement);
}

// Carries the rows of one table over. Rows are looked for from both ends, and between two bad places again from the
// middle.
class Rescue {
public:
    // `table` must be quoted already. The insert names the rowid and then the columns, in the
    // order in which both SELECTs give them, so that Read can bind by position.
    Rescue(sqlite3* from, sqlite3* to, const std::string& table) {
        const std::string rows = "SELECT rowid, * FROM " + table + " WHERE rowid BETWEEN ? AND ? ORDER BY rowid";
        m_up = Prepare(from, rows);
        m_down = Prepare(from, rows + " DESC");
        Statement columns = Prepare(to, "SELECT * FROM " + table);
        std::string names = "rowid", marks = "?";
        for (int i = 0; i < sqlite3_column_count(columns.get()); ++i) {
            names += ", " + QuotedName(FromUtf8(sqlite3_column_name(columns.get(), i)));
            marks += ", ?";
        }
        m_insert = Prepare(to, "INSERT OR IGNORE INTO " + table + " (" + names + ") VALUES (" + marks + ")");
    }

    // False when a row could not be written.
    bool Run() {
        if (m_up && m_down && m_insert) Copy(INT64_MIN, INT64_MAX);
        return !m_hasFailed;
    }

    // Also false when a statement could not be prepared, as for a table without a rowid, although
    // Run then reports no failure.
    bool HasReadAll() const { return m_up && m_down && m_insert && m_badPlaces == 0; }

private:
    // Reads upwards to a bad place, then downwards to one, and halves what is left between. If 1
    // to 100 can be read up to 40 and down to 61, `first` becomes 41 and `last` 60, the middle is
    // 50, and 41 to 50 and 51 to 60 are tried next.
    void Copy(int64_t first, int64_t last) {
        if (first > last || m_hasFailed || --m_attempts < 0) return;
        if (Read(m_up.get(), first, last, first) || Read(m_down.get(), first, last, last)) return;
        // At most one key is left, which could be read from neither side, so it is given up.
        if (first >= last) return;
        // The distance is unsigned since it can exceed int64_t: from INT64_MIN to INT64_MAX it is
        // 2^64 - 1, half of that is 2^63 - 1, and the middle is -1.
        const int64_t middle = first + static_cast<int64_t>((static_cast<uint64_t>(last) - first) / 2);
        Copy(first, middle);
        Copy(middle + 1, last);
    }

    // False when a place was bad. `end` is then the first row on that way which has not been read.
    bool Read(sqlite3_stmt* rows, int64_t first, int64_t last, int64_t& end) {
        const int step = rows == m_up.get() ? 1 : -1;
        sqlite3_reset(rows);
        sqlite3_bind_int64(rows, 1, first);
        sqlite3_bind_int64(rows, 2, last);
        int code;
        while ((code = sqlite3_step(rows)) == SQLITE_ROW) {
            for (int i = 0; i < sqlite3_column_count(rows); ++i)
                sqlite3_bind_value(m_insert.get(), i + 1, sqlite3_column_value(rows, i));
            // A row whose key is there already is no failure, because OR IGNORE still ends in
            // SQLITE_DONE.
            m_hasFailed = m_hasFailed || sqlite3_step(m_insert.get()) != SQLITE_DONE;
            sqlite3_reset(m_insert.get());
            // SQLite gives damaged rows, too: those of an empty sector have the key 0, all of them.
            const int64_t key = sqlite3_column_int64(rows, 0);
            // A key that goes back against the direction marks the table as not whole, but reading
            // goes on. Upwards after key 500 `end` is 501, so a row with key 0 counts as a bad
            // place.
            m_badPlaces += step > 0 ? key < end : key > end;
            end = key + step;
        }
        m_badPlaces += code != SQLITE_DONE;
        return code == SQLITE_DONE;
    }

    Statement m_up, m_down, m_insert;
    int m_badPlaces = 0;
    int m_attempts = 10'000;  // a bad place without a row behind it would be searched for ever
    bool m_hasFailed = false;
};

// Puts rows that were found in the pages into the table that they fit, if there is just one.
class LostRows {
public:
    LostRows(sqlite3* to, const std::vector<std::string>& tables) {
        for (const std::string& name : tables) {
            Table table;
            std::string names = "rowid", marks = "?";
            Statement columns = Prepare(
                to, "SELECT name, upper(type), pk AND upper(type) = 'INTEGER' FROM pragma_table_info(" + name + ")");
            while (columns && sqlite3_step(columns.get()) == SQLITE_ROW) {
                const auto text = [&](int column) {
                    return reinterpret_cast<const char*>(sqlite3_column_text(columns.get(), column));
                };
                names += ", " + QuotedName(FromUtf8(text(0)));
                marks += ", ?";
                table.columns.push_back({text(1), sqlite3_column_int(columns.get(), 2) != 0});
            }
            table.insert = Prepare(to, "INSERT OR IGNORE INTO " + name + " (" + names + ") VALUES (" + marks + ")");
            if (table.insert) m_tables.push_back(std::move(table));
        }
    }

    // A stored row doesn't say which table it belongs to, so its shape decides: there must be as
    // many values as columns, and each must fit its column. Where two tables fit, the row is
    // dropped rather than put into the wrong one.
    void Take(int64_t key, std::span<const StoredValue> values) {
        const auto fits = [&](const Table& table) { return std::ranges::equal(table.columns, values, Fits); };
        const auto table = std::ranges::find_if(m_tables, fits);
        if (table == m_tables.end() || std::find_if(table + 1, m_tables.end(), fits) != m_tables.end()) return;
        sqlite3_stmt* insert = table->insert.get();
        sqlite3_bind_int64(insert, 1, key);
        for (size_t i = 0; i < values.size(); ++i) {
            const int parameter = static_cast<int>(i) + 2;
            // SQLite stores an INTEGER PRIMARY KEY as null in the row, as its value is the rowid,
            // so the key is put back here.
            Bind(insert, parameter, table->columns[i].isKey ? StoredValue{SQLITE_INTEGER, key} : values[i]);
        }
        m_hasFailed = m_hasFailed || sqlite3_step(insert) != SQLITE_DONE;
        sqlite3_reset(insert);
        ++m_rows;
    }

    int64_t Rows() const { return m_rows; }
    bool HasFailed() const { return m_hasFailed; }

private:
    struct Column {
        std::string type;
        bool isKey;
    };
    struct Table {
        std::vector<Column> columns;
        Statement insert;
    };

    static bool Fits(const Column& column, const StoredValue& value) {
        if (value.type == SQLITE_NULL || column.isKey) return value.type == SQLITE_NULL;
        if (column.type == "INTEGER") return value.type == SQLITE_INTEGER;
        // SQLite may store a REAL without a fraction as an integer to save room.
        if (column.type == "REAL") return value.type == SQLITE_INTEGER || value.type == SQLITE_FLOAT;
        return !column.type.starts_with("TEXT") || value.type == SQLITE_TEXT;
    }

    static void Bind(sqlite3_stmt* insert, int parameter, const StoredValue& value) {
        const auto size = static_cast<int>(value.bytes.size());
        switch (value.type) {
            case SQLITE_INTEGER:
                sqlite3_bind_int64(insert, parameter, value.number);
                break;
            case SQLITE_FLOAT:
                sqlite3_bind_double(insert, parameter, value.real);
                break;
            case SQLITE_TEXT:
                sqlite3_bind_text(insert, parameter, value.bytes.data(), size, SQLITE_TRANSIENT);
                break;
            case SQLITE_BLOB:
                sqlite3_bind_blob(insert, parameter, value.bytes.data(), size, SQLITE_TRANSIENT);
                break;
            default:
                sqlite3_bind_null(insert, parameter);
        }
    }

    std::vector<Table> m_tables;
    int64_t m_rows = 0;
    bool m_hasFailed = false;
};

struct Definition {
    std::string name, sql;
    bool isTable;
};

// Tables come first and triggers last, the order in which CopyReadable needs them. Entries without
// SQL, such as automatic indexes, and the sqlite_ tables are left out, since SQLite makes those
// itself.
Error ReadDefinitions(SqlFile& file, std::vector<Definition>& all) {
    SqlRows rows = file.Run(
        "SELECT name, sql, type = 'table' FROM sqlite_master WHERE sql IS NOT NULL AND name NOT GLOB 'sqlite_*' "
        "ORDER BY type <> 'table', type = 'trigger', rowid");
    while (rows.Next()) all.push_back({rows.Text(0), rows.Text(1), rows.Number(2) != 0});
    return rows.Failure();
}

// By the shortest way, which is an index where there is one.
std::optional<int64_t> CountRows(SqlFile& database, const std::string& table) {
    SqlRows rows = database.Run("SELECT count(*) FROM " + table);
    return rows.Next() ? std::optional(rows.Number(0)) : std::nullopt;
}

// `bytes` are those of the file that `from` is.
Error CopyReadable(SqlFile& from, std::string_view bytes, std::string_view emptyOne, SqlFile& to,
                   RepairReport& report) {
    std::vector<Definition> definitions;
    Error error = ReadDefinitions(from, definitions);
    // Whether the damaged file could still name its tables. If not, the definitions come from
    // `emptyOne`, Rescue is skipped, and only the pages can supply rows.
    const bool isLed = !error;
    if (error == kErrorInvalidData && !emptyOne.empty()) {
        SqlFile empty;
        definitions.clear();
        error = empty.OpenStored(emptyOne, SQLITE_OPEN_READWRITE);
        if (!error) error = ReadDefinitions(empty, definitions);
    }
    if (!error) error = to.Run("BEGIN").Finish();

    struct Table {
        std::string name, quoted;
        bool isWhole;
    };
    std::vector<Table> tables;
    for (const Definition& table : definitions) {
        if (!table.isTable) continue;
        if (!error) error = to.Run(table.sql).Finish();
        if (error) return error;
        tables.push_back({table.name, QuotedName(table.name), false});
        if (!isLed) continue;
        Rescue rescue(from.Get(), to.Get(), tables.back().quoted);
        if (!rescue.Run()) return kErrorWriteFault;
        tables.back().isWhole = rescue.HasReadAll();
    }
    // One incomplete table is enough to search the pages. LostRows then gets all tables, so that a
    // row which also fits a whole table is not taken for one of the incomplete table.
    if (!std::ranges::all_of(tables, &Table::isWhole)) {
        std::vector<std::string> names;
        for (const Table& table : tables) names.push_back(table.quoted);
        LostRows lost(to.Get(), names);
        VisitStoredRows(bytes, [&](int64_t key, auto values) { lost.Take(key, values); });
        if (lost.HasFailed()) return kErrorWriteFault;
        // With borrowed definitions and no row found, an empty database must not replace the
        // damaged one.
        if (!isLed && lost.Rows() == 0) return kErrorInvalidData;
    }
    // Triggers made earlier would fire for the copied rows and change the tables again.
    for (const Definition& other : definitions)
        if (!error && !other.isTable) error = to.Run(other.sql).Finish();
    for (const Table& table : tables) {
        std::optional<int64_t> known;
        if (isLed) known = CountRows(from, table.quoted);
        const int64_t rows = CountRows(to, table.quoted).value_or(0);
        // A count from the damaged file decides where there is one, even against `isWhole`. If it
        // is 20,000 and 1,500 rows came over, 18,500 are missing. Without a count, a table that is
        // not whole is listed with `missing` empty.
        if (known ? *known <= rows : table.isWhole) continue;
        report.incomplete.push_back({table.name, rows, {}});
        if (known) report.incomplete.back().missing = *known - rows;
    }
    return error ? error : to.Run("COMMIT").Finish();
}

}  // namespace

Error RepairDatabase(std::string_view path, RepairReport& report, std::string_view emptyOne) {
    report = {};
    File held;
    Error error = held.Open(path, Access::ReadWrite, Share::None);
    if (error) return error;
    if (held.Size() == 0) return kErrorInvalidData;  // for SQLite a whole database, without any table
    std::string fresh;
    {
        // The databases and the mapping close at the end of this block, before the file is
        // replaced.
        SqlFile damaged;
        const OnlyDatabase only(held.Descriptor());
        error = damaged.OpenStored(path, SQLITE_OPEN_READWRITE, SqlLocks());
        if (!error) error = IsCutOff(held) ? Error(kErrorInvalidData) : damaged.Check();
        // Success leaves here too, so a whole database is not touched, and so does any error other
        // than damage.
        if (error != kErrorInvalidData) return error;
        MappedFile stored;
        error = stored.Map(held, 0, false);
        if (!error) error = MakeTempFile("new", fresh, FolderOf(path));
        SqlFile mended;
        if (!error) error = mended.OpenStored(fresh, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
        const std::string_view bytes(reinterpret_cast<const char*>(stored.Base()), stored.Size());
        if (!error) error = CopyReadable(damaged, bytes, emptyOne, mended, report);
    }
    std::string kept = std::string(path) + ".damaged";
    // Earlier copies are kept: after .damaged come .damaged2, .damaged3 and so on.
    for (int i = 2; Exists(kept); ++i) kept = std::string(path) + ".damaged" + std::to_string(i);
    // The copy comes before Replace, so that the damaged file is still in its place if the copy
    // fails.
    if (!error) error = WriteWhole(kept, [&](File& to) { return CopyAll(held.Descriptor(), to.Descriptor()); });
    if (!error) error = Replace(fresh, held);
    if (error && !fresh.empty()) std::ignore = Delete(fresh);
    if (!error) report.damagedFile = kept;
    return error;
}

}  // namespace platform
