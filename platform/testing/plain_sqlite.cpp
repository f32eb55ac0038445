/*
 * Opens a database file, runs a batch of statements and closes it again, with the result and the
 * error message going back through the same string.
 */
#include "platform/testing/plain_sqlite.h"

#include <sqlite3.h>

namespace platform {

std::string AskPlainSqlite(const std::filesystem::path& file, const std::string& statements) {
    sqlite3* database = nullptr;
    std::string answer;
    // Each row overwrites the one before, so the last one stays; the 0 lets SQLite go on.
    const auto keep = [](void* last, int, char** values, char**) {
        *static_cast<std::string*>(last) = values[0] ? values[0] : "";
        return 0;
    };
    if (sqlite3_open(file.c_str(), &database) != SQLITE_OK ||
        sqlite3_exec(database, statements.c_str(), keep, &answer, nullptr) != SQLITE_OK)
        answer = sqlite3_errmsg(database);
    // The message belongs to the handle, so it is copied before this.
    sqlite3_close(database);
    return answer;
}

}  // namespace platform
