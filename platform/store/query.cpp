/*
 * Runs one SQL text that may only read. `Rows` ties the connection, the authorizer and the
 * statement together: the constructor prepares the text under the authorizer, `Next` steps it, and
 * the destructor lets both go. A failure of either step is handed to the connection's `Note`, and
 * `Failure` gives it back.
 */
#include "platform/store/query.h"

#include <sqlite3.h>

#include "platform/base/text.h"
#include "platform/store/database.h"

namespace platform {
namespace {

int AllowReading(void*, int action, const char*, const char* function, const char*, const char*) {
    // SQLite passes a function's name here for SQLITE_FUNCTION; for SQLITE_READ a column stands in
    // its place, so the action is looked at first.
    const bool loads = action == SQLITE_FUNCTION && EqualNoCase(function, "load_extension");
    const bool reads =
        action == SQLITE_SELECT || action == SQLITE_READ || action == SQLITE_FUNCTION || action == SQLITE_RECURSIVE;
    return reads && !loads ? SQLITE_OK : SQLITE_DENY;
}

// While this exists, also what the connection has prepared before is looked at again.
class ReadingOnly {
public:
    explicit ReadingOnly(sqlite3* database) : m_database(database) {
        if (database) sqlite3_set_authorizer(database, AllowReading, nullptr);
    }
    ~ReadingOnly() {
        if (m_database) sqlite3_set_authorizer(m_database, nullptr, nullptr);
    }

private:
    sqlite3* m_database;
};

}  // namespace

struct Query::Rows {
    Rows(Database::Connection& database, std::string_view sql)
        : database(database), readingOnly(database.sql.Get()), rows(database.sql.Run(sql)) {
        std::ignore = database.Note(rows.Failure());
    }

    Database::Connection& database;
    // Stands before `rows`, so that the authorizer is set before the text is prepared and goes
    // after the statement has.
    ReadingOnly readingOnly;
    SqlRows rows;
};

Query::Query(Database& database, std::string_view sql) : m_rows(std::make_unique<Rows>(*database.m_connection, sql)) {}
Query::~Query() = default;

std::vector<std::string> Query::Columns() const {
    std::vector<std::string> names;
    for (int i = 0; i < m_rows->rows.Columns(); ++i) names.push_back(m_rows->rows.Name(i));
    return names;
}

bool Query::Next() {
    const bool hasRow = m_rows->rows.Next();
    // False means the end or a failure; `Failure` tells which.
    if (!hasRow) std::ignore = m_rows->database.Note(Failure());
    return hasRow;
}

DbValue Query::Get(size_t column) const {
    return ValueOf(m_rows->rows, static_cast<int>(column));
}

Error Query::Failure() const {
    return m_rows->rows.Failure();
}

}  // namespace platform
