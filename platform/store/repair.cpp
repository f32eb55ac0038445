#include "platform/store/repair.h"

#include <memory>
#include <string>
#include <vector>

#include <sqlite3.h>

#include "platform/base/text.h"
#include "platform/files/file.h"
#include "platform/files/path.h"
#include "platform/store/database.h"
#include "platform/store/sql_locks.h"

namespace platform {
namespace {

struct Finalize {
    void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
using Statement = std::unique_ptr<sqlite3_stmt, Finalize>;

Statement Prepare(sqlite3* database, const std::string& sql) {
    sqlite3_stmt* statement = nullptr;
    sqlite3_prepare_v2(database, ToUtf8(sql).c_str(), -1, &statement, nullptr);
    return Statement(statement);
}

// Carries the rows of one table over. Rows are looked for from both ends, and between two bad places again from the
// middle.
class Rescue {
public:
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
        Statement last = Prepare(from, "SELECT max(rowid) FROM " + table);
        if (last && sqlite3_step(last.get()) == SQLITE_ROW) m_last = sqlite3_column_int64(last.get(), 0);
    }

    // False when a row could not be written.
    bool Run() {
        if (m_up && m_down && m_insert) Copy(INT64_MIN, m_last);
        return !m_hasFailed;
    }

    int64_t Rows() const { return m_rows; }
    bool HasReadAll() const { return m_up && m_down && m_insert && m_badPlaces == 0; }

private:
    void Copy(int64_t first, int64_t last) {
        if (first > last || m_hasFailed || --m_attempts < 0) return;
        if (Read(m_up.get(), first, last, first) || Read(m_down.get(), first, last, last)) return;
        if (first >= last) return;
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
            m_hasFailed = m_hasFailed || sqlite3_step(m_insert.get()) != SQLITE_DONE;
            ++m_rows;
            sqlite3_reset(m_insert.get());
            end = sqlite3_column_int64(rows, 0) + step;
        }
        m_badPlaces += code != SQLITE_DONE;
        return code == SQLITE_DONE;
    }

    Statement m_up, m_down, m_insert;
    int64_t m_last = INT64_MAX;
    int64_t m_rows = 0;
    int m_badPlaces = 0;
    int m_attempts = 10'000;  // a bad place without a row behind it would be searched for ever
    bool m_hasFailed = false;
};

// By the shortest way, which is an index where there is one.
std::optional<int64_t> CountRows(SqlFile& database, const std::string& table) {
    SqlRows rows = database.Run("SELECT count(*) FROM " + table);
    return rows.Next() ? std::optional(rows.Number(0)) : std::nullopt;
}

Error CopyReadable(SqlFile& from, SqlFile& to, std::vector<RepairReport::Table>& incomplete) {
    struct Entry {
        std::string name, sql;
        bool isTable;
    };
    std::vector<Entry> entries;
    {
        SqlRows rows = from.Run(
            "SELECT name, sql, type = 'table' FROM sqlite_master WHERE sql IS NOT NULL AND name NOT GLOB 'sqlite_*' "
            "ORDER BY type <> 'table', type = 'trigger', rowid");
        while (rows.Next()) entries.push_back({rows.Text(0), rows.Text(1), rows.Number(2) != 0});
        if (Error error = rows.Failure()) return error;
    }
    Error error = to.Run("BEGIN").Finish();
    for (const Entry& entry : entries) {
        if (!error) error = to.Run(entry.sql).Finish();
        if (error || !entry.isTable) continue;
        const std::string table = QuotedName(entry.name);
        Rescue rescue(from.Get(), to.Get(), table);
        if (!rescue.Run()) error = kErrorWriteFault;
        const std::optional<int64_t> known = CountRows(from, table);
        if (rescue.HasReadAll() && known.value_or(0) <= rescue.Rows()) continue;
        incomplete.push_back({entry.name, rescue.Rows(), {}});
        if (known && *known > rescue.Rows()) incomplete.back().missing = *known - rescue.Rows();
    }
    return error ? error : to.Run("COMMIT").Finish();
}

}  // namespace

Error RepairDatabase(std::string_view path, RepairReport& report) {
    report = {};
    File held;
    Error error = held.Open(path, Access::ReadWrite, Share::None);
    if (error) return error;
    std::string fresh;
    {
        SqlFile damaged;
        error = damaged.Open(*NativePath(path), SQLITE_OPEN_READWRITE, SqlLocks());
        if (!error) error = damaged.Check();
        if (error != kErrorInvalidData) return error;
        error = MakeTempFile("new", fresh, FolderOf(path));
        SqlFile mended;
        if (!error) error = mended.Open(*NativePath(fresh), SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
        if (!error) error = CopyReadable(damaged, mended, report.incomplete);
    }
    std::string kept = std::string(path) + ".damaged";
    for (int i = 2; Exists(kept); ++i) kept = std::string(path) + ".damaged" + std::to_string(i);
    std::string bytes;
    if (!error) error = ReadWhole(held, bytes, UINT64_MAX);
    if (!error) error = WriteWhole(kept, bytes);
    if (!error) error = Replace(fresh, held);
    if (error && !fresh.empty()) std::ignore = Delete(fresh);
    if (!error) report.damagedFile = kept;
    return error;
}

}  // namespace platform
