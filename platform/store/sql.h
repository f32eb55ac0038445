// SQLite as the stores of this folder use it: statements are prepared once and kept, values are bound, texts cross the
// border to UTF-8 here, and failures are the suite's numbers. COLLATE FOLDED compares as CompareNoCase
// does; SQLite's own programs do not know it, so no index has it.
#pragma once

#include <chrono>
#include <concepts>
#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>

#include "platform/base/error.h"
#include "platform/files/sql_journals.h"

struct sqlite3;
struct sqlite3_stmt;

namespace platform {

struct SqlBytes {
    std::string_view bytes;  // stored as they are
};

// One run of a statement, over when it goes out of sight.
class SqlRows {
public:
    SqlRows(sqlite3* database, sqlite3_stmt* statement, bool kept, int code);
    SqlRows(SqlRows&& other) noexcept;
    SqlRows& operator=(SqlRows&&) = delete;
    ~SqlRows();

    // Parameters count from 1.
    void Bind(int parameter, std::integral auto number) { BindNumber(parameter, static_cast<int64_t>(number)); }
    void Bind(int parameter, double number);
    void Bind(int parameter, std::string_view text);
    void Bind(int parameter, SqlBytes bytes);

    bool Next();     // false behind the last row and after a failure
    Error Finish();  // runs to the end
    Error Failure() const;

    // Columns of the present row count from 0.
    int Columns() const;
    std::string Name(int column) const;
    int Type(int column) const;  // SQLITE_INTEGER and so on
    int64_t Number(int column) const;
    double Real(int column) const;
    std::string Text(int column) const;
    std::string Bytes(int column) const;

private:
    void BindNumber(int parameter, int64_t number);

    sqlite3* m_database;
    sqlite3_stmt* m_statement;
    bool m_kept;  // by the file, for the next run
    int m_code;
};

class SqlFile {
public:
    SqlFile() = default;
    SqlFile(const SqlFile&) = delete;
    SqlFile& operator=(const SqlFile&) = delete;
    ~SqlFile() { Close(); }

    // `flags` are SQLITE_OPEN_READWRITE and so on. Views and triggers that others put into the file don't run: they
    // could take for ever, or all of the memory.
    Error Open(const std::filesystem::path& path, int flags, const char* disk = SqlDisk());  // or SqlLocks()
    Error OpenStored(std::string_view path, int flags, const char* disk = SqlDisk());        // by its stored path
    void Close();
    bool IsOpen() const { return m_database != nullptr; }
    sqlite3* Get() const { return m_database; }

    template <class... Values>
    SqlRows Run(std::string_view sql, const Values&... values) {
        SqlRows rows = Start(sql);
        int parameter = 0;
        (rows.Bind(++parameter, values), ...);
        return rows;
    }

    Error Check();              // 0 when the file is whole
    bool HasMoved() const;      // and another one, or none, is in its place
    std::string Bytes() const;  // of the file as it is; none as for ReadRootFile

    std::string Message() const;  // what SQLite says about the last failure, if it was one
    void SetBusyLimit(int milliseconds) { m_busyLimit = std::chrono::milliseconds(milliseconds); }

private:
    SqlRows Start(std::string_view sql);
    static int WaitForOthers(void* file, int round);

    sqlite3* m_database = nullptr;
    std::map<std::string, sqlite3_stmt*, std::less<>> m_statements;
    std::chrono::milliseconds m_busyLimit{2000};
    std::chrono::steady_clock::time_point m_busySince;
};

}  // namespace platform
