/*
 * Runs SQL on one SQLite connection and turns SQLite's result codes into the suite's errors. Run
 * gets a statement from Start, either a kept one or one newly prepared, and binds the values; the
 * steps of Next then do the work. The result code travels inside SqlRows, so a failure in
 * preparing or binding stops what follows and comes out of Failure or Finish. Kept statements
 * belong to the file and go back to it when their SqlRows ends, so that must happen before Close.
 */
#include "platform/store/sql.h"

#include <algorithm>
#include <thread>
#include <utility>

#include <sqlite3.h>

#include "platform/base/root.h"
#include "platform/base/text.h"
#include "platform/files/native.h"
#include "platform/files/sql_locks.h"

namespace platform {
namespace {

constexpr size_t kStatementsKept = 100;  // callers may write numbers into their texts: those must not pile up

Error ErrorOf(sqlite3* database, int code) {
    // The low byte is the primary code, the bits above it tell the details:
    // SQLITE_CONSTRAINT_UNIQUE is 2067, and 2067 & 0xFF is 19, SQLITE_CONSTRAINT.
    switch (code & 0xFF) {
        case SQLITE_OK:
        case SQLITE_ROW:
        case SQLITE_DONE:
            return 0;
        case SQLITE_CORRUPT:
        case SQLITE_NOTADB:
        case SQLITE_FORMAT:
            return kErrorInvalidData;
        case SQLITE_BUSY:
        case SQLITE_LOCKED:
        case SQLITE_PROTOCOL:
            return kErrorSharingViolation;
        case SQLITE_READONLY:
            if (code == SQLITE_READONLY_DBMOVED) return kErrorFileInvalid;
            [[fallthrough]];
        case SQLITE_PERM:
        case SQLITE_AUTH:
            return kErrorAccessDenied;
        case SQLITE_MISUSE:
            return kErrorInvalidHandle;
        case SQLITE_NOMEM:
            return kErrorNotEnoughMemory;
        case SQLITE_INTERRUPT:
            return kErrorOperationAborted;
        case SQLITE_FULL:
            return kErrorDiskFull;
        case SQLITE_CANTOPEN:
            // The system's own reason, when SQLite has kept one, says more than that the file
            // can't be opened.
            if (int number = database ? sqlite3_system_errno(database) : 0) return ErrorFromErrno(number);
            return kErrorFileNotFound;
        case SQLITE_IOERR:
            if (code == kSqlNoAnswer) return kErrorNoAnswer;
            if (code == SQLITE_IOERR_SHMSIZE) return kErrorDiskFull;
            if (code == SQLITE_IOERR_SHORT_READ) return kErrorInvalidData;  // somebody has cut the file
            if (code == SQLITE_IOERR_CORRUPTFS) return kErrorInvalidData;   // the disk can't read a sector
            // What is left besides reading, such as a failed sync or lock, counts as a write
            // fault.
            return code == SQLITE_IOERR_READ ? kErrorReadFault : kErrorWriteFault;
        case SQLITE_CONSTRAINT:
            return code == SQLITE_CONSTRAINT_UNIQUE || code == SQLITE_CONSTRAINT_PRIMARYKEY ? kErrorAlreadyExists
                                                                                            : kErrorInvalidParameter;
        default:
            return kErrorInvalidParameter;
    }
}

// CompareNoCase on the UTF-8 forms of two texts.
int CompareFolded(void*, int sizeA, const void* dataA, int sizeB, const void* dataB) {
    std::string_view a(static_cast<const char*>(dataA), sizeA), b(static_cast<const char*>(dataB), sizeB);
    size_t common = std::min(a.size(), b.size());
    // Bytes that are equal need no folding, so the comparison starts at the first difference.
    size_t i = std::mismatch(a.begin(), a.begin() + common, b.begin()).first - a.begin();
    while (i > 0 && i < a.size() && (a[i] & 0xC0) == 0x80) --i;  // back to where the character begins
    while (i > 0 && i < b.size() && (b[i] & 0xC0) == 0x80) --i;
    for (; i < common; ++i) {
        // Past ASCII, one character may take several bytes and folding needs the whole of it, so
        // the rest of both texts is converted.
        if ((a[i] | b[i]) & 0x80) return CompareNoCase(FromUtf8(a.substr(i)), FromUtf8(b.substr(i)));
        if (int difference = UpperChar(a[i]) - UpperChar(b[i])) return difference;
    }
    // One text is the beginning of the other, apart from case: "week" against "WEEK 2" passes four
    // equal pairs, then 4 < 6 gives -1.
    return a.size() < b.size() ? -1 : a.size() > b.size();
}

}  // namespace

SqlRows::SqlRows(sqlite3* database, sqlite3_stmt* statement, bool kept, int code)
    : m_database(database), m_statement(statement), m_kept(kept), m_code(code) {}

// The source is left without a statement, so its destructor neither resets nor finalizes the one
// that moved here.
SqlRows::SqlRows(SqlRows&& other) noexcept
    : m_database(other.m_database),
      m_statement(std::exchange(other.m_statement, nullptr)),
      m_kept(other.m_kept),
      m_code(other.m_code) {}

SqlRows::~SqlRows() {
    if (!m_kept) {
        sqlite3_finalize(m_statement);
    } else if (m_statement) {
        // Ends the run and with it the statement's hold on the database, and makes it free for the
        // next Start. Without clearing, the old values would stay bound.
        sqlite3_reset(m_statement);
        sqlite3_clear_bindings(m_statement);
    }
}

void SqlRows::BindNumber(int parameter, int64_t number) {
    // The first failure stays in m_code; later binds are skipped and Next does not step.
    if (m_code == SQLITE_OK) m_code = sqlite3_bind_int64(m_statement, parameter, number);
}

void SqlRows::Bind(int parameter, double number) {
    if (m_code == SQLITE_OK) m_code = sqlite3_bind_double(m_statement, parameter, number);
}

void SqlRows::Bind(int parameter, std::string_view text) {
    if (m_code != SQLITE_OK) return;
    std::string utf8 = ToUtf8(text);
    // `utf8` is gone at the return, so SQLite has to make its own copy.
    m_code = sqlite3_bind_text64(m_statement, parameter, utf8.data(), utf8.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}

void SqlRows::Bind(int parameter, SqlBytes value) {
    if (m_code != SQLITE_OK) return;
    const char* bytes = value.bytes.empty() ? "" : value.bytes.data();  // null would bind NULL
    m_code = sqlite3_bind_blob64(m_statement, parameter, bytes, value.bytes.size(), SQLITE_TRANSIENT);
}

bool SqlRows::Next() {
    // Once the code is SQLITE_DONE there is no further step: SQLite would start the statement
    // over, and an INSERT would run twice.
    if (m_code == SQLITE_OK || m_code == SQLITE_ROW) m_code = sqlite3_step(m_statement);
    return m_code == SQLITE_ROW;
}

Error SqlRows::Finish() {
    // Binding alone runs nothing. An INSERT does its work in the first Next, which returns false
    // at once.
    while (Next()) {
    }
    return Failure();
}

Error SqlRows::Failure() const {
    return ErrorOf(m_database, m_code);
}

int SqlRows::Columns() const {
    return sqlite3_column_count(m_statement);
}

std::string SqlRows::Name(int column) const {
    const char* name = sqlite3_column_name(m_statement, column);
    return name ? FromUtf8(name) : std::string();
}

int SqlRows::Type(int column) const {
    return sqlite3_column_type(m_statement, column);
}

int64_t SqlRows::Number(int column) const {
    return sqlite3_column_int64(m_statement, column);
}

double SqlRows::Real(int column) const {
    return sqlite3_column_double(m_statement, column);
}

std::string SqlRows::Text(int column) const {
    auto text = reinterpret_cast<const char*>(sqlite3_column_text(m_statement, column));
    // The length is asked for after the text, since fetching the text may convert the value and
    // change its size. NULL becomes an empty string.
    return text ? FromUtf8({text, static_cast<size_t>(sqlite3_column_bytes(m_statement, column))}) : std::string();
}

std::string SqlRows::Bytes(int column) const {
    auto bytes = static_cast<const char*>(sqlite3_column_blob(m_statement, column));
    // SQLite gives a null pointer for an empty blob as well as for NULL, so both come out empty.
    return bytes ? std::string(bytes, sqlite3_column_bytes(m_statement, column)) : std::string();
}

Error SqlFile::Open(const std::filesystem::path& path, int flags, const char* disk) {
    Close();
    // SQLite does no locking of its own for this connection, so threads must not use it at the
    // same time.
    int code = sqlite3_open_v2(path.c_str(), &m_database, flags | SQLITE_OPEN_NOMUTEX, disk);
    if (code != SQLITE_OK) {
        // A failed open usually leaves a handle that holds the reason. Extended codes are not
        // switched on yet, so the detail is asked for.
        code = sqlite3_extended_errcode(m_database);
    } else {
        for (const int what : {SQLITE_DBCONFIG_ENABLE_VIEW, SQLITE_DBCONFIG_ENABLE_TRIGGER})
            sqlite3_db_config(m_database, what, 0, nullptr);
        sqlite3_extended_result_codes(m_database, 1);
        // SQLite keeps `this`, so the object must stay at its address while the file is open.
        sqlite3_busy_handler(m_database, WaitForOthers, this);
        code = sqlite3_create_collation(m_database, "FOLDED", SQLITE_UTF8, nullptr, CompareFolded);
    }
    // This must come before Close, as the system's error number is read from the handle.
    Error error = ErrorOf(m_database, code);
    if (error) Close();
    return error;
}

Error SqlFile::OpenStored(std::string_view path, int flags, const char* disk) {
    std::filesystem::path native;
    const Error error = FindNativePath(path, native);
    return error ? error : Open(native, flags, disk);
}

void SqlFile::Close() {
    // sqlite3_close refuses while statements are left, and the connection would stay open.
    for (auto& [text, statement] : m_statements) sqlite3_finalize(statement);
    m_statements.clear();
    sqlite3_close(m_database);
    m_database = nullptr;
}

Error SqlFile::Check() {
    // The 1 ends the check at the first problem. A whole file gives the single row "ok".
    SqlRows rows = Run("PRAGMA integrity_check(1)");
    bool whole = rows.Next() && rows.Text(0) == "ok";
    Error error = rows.Failure();
    // A failure of the check itself goes first; a check that ran but found damage gives
    // kErrorInvalidData.
    return error || whole ? error : kErrorInvalidData;
}

bool SqlFile::HasMoved() const {
    int hasMoved = 0;
    return sqlite3_file_control(m_database, "main", SQLITE_FCNTL_HAS_MOVED, &hasMoved) == SQLITE_OK && hasMoved;
}

// To open and close the file once more would set its locks free.
std::string SqlFile::Bytes() const {
    sqlite3_file* file = nullptr;
    sqlite3_int64 size = 0;
    // A database without an open file has no methods here. The size limit comes before the memory
    // is taken.
    if (sqlite3_file_control(m_database, "main", SQLITE_FCNTL_FILE_POINTER, &file) || !file || !file->pMethods ||
        file->pMethods->xFileSize(file, &size) || size > static_cast<sqlite3_int64>(kLargestRootFile))
        return {};
    std::string bytes(static_cast<size_t>(size), '\0');
    const bool isRead = file->pMethods->xRead(file, bytes.data(), static_cast<int>(size), 0) == SQLITE_OK;
    return isRead ? bytes : std::string();
}

std::string SqlFile::Message() const {
    int code = m_database ? sqlite3_errcode(m_database) & 0xFF : SQLITE_OK;
    return code == SQLITE_OK || code >= SQLITE_ROW ? std::string() : FromUtf8(sqlite3_errmsg(m_database));
}

SqlRows SqlFile::Start(std::string_view sql) {
    if (!m_database) return SqlRows(nullptr, nullptr, false, SQLITE_MISUSE);
    auto known = m_statements.find(sql);
    // A statement in the middle of its rows can't serve a second run, so the same text nested in
    // its own loop gets another one.
    if (known != m_statements.end() && !sqlite3_stmt_busy(known->second))
        return SqlRows(m_database, known->second, true, SQLITE_OK);

    // With 100 texts kept, the next new one is prepared for this run and finalized by its SqlRows.
    // So is the second statement of a busy text.
    bool keep = known == m_statements.end() && m_statements.size() < kStatementsKept;
    std::string utf8 = ToUtf8(sql);
    sqlite3_stmt* statement = nullptr;
    const char* rest = nullptr;
    int code = sqlite3_prepare_v3(m_database, utf8.c_str(), static_cast<int>(utf8.size() + 1),
                                  keep ? SQLITE_PREPARE_PERSISTENT : 0, &statement, &rest);
    if (code == SQLITE_OK && !Trim(rest).empty()) code = SQLITE_ERROR;  // a second statement would be left out
    if (keep && statement) m_statements.emplace(sql, statement);
    return SqlRows(m_database, statement, keep, code);
}

// Another process holds the file's lock, as a rule for some ten microseconds. The wait is real also under a driven
// clock, where it counts as running.
int SqlFile::WaitForOthers(void* file, int round) {
    auto self = static_cast<SqlFile*>(file);
    auto now = std::chrono::steady_clock::now();
    // SQLite counts the rounds from 0 for each lock it waits for, so the limit applies to each
    // wait anew.
    if (round == 0) self->m_busySince = now;
    // Returning 0 makes SQLite give up with SQLITE_BUSY, which callers see as
    // kErrorSharingViolation.
    if (now - self->m_busySince >= self->m_busyLimit) return 0;
    // Twenty short sleeps, about a millisecond together, catch the usual brief lock; after that
    // the longer ones spare the processor.
    std::this_thread::sleep_for(std::chrono::microseconds(round < 20 ? 50 : 1000));
    return 1;
}

}  // namespace platform
