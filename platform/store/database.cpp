#include "platform/store/database.h"

#include <algorithm>
#include <cctype>

#include <sqlite3.h>
#include <unistd.h>

#include "platform/base/text.h"
#include "platform/files/native.h"
#include "platform/files/path.h"
#include "platform/files/sql_locks.h"
#include "platform/store/old_database.h"

namespace platform {
namespace {

// Tables that are no rows in the file, but what SQLite makes anew whenever somebody reads or checks them.
constexpr char kComputed[] =
    "SELECT 1 FROM sqlite_master AS made WHERE (type = 'table' AND (rootpage = 0 OR EXISTS (SELECT 1 FROM "
    "pragma_table_xinfo(made.name) WHERE hidden > 1))) OR (type = 'index' AND (EXISTS (SELECT 1 FROM "
    "pragma_index_xinfo(made.name) WHERE cid = -2) OR EXISTS (SELECT 1 FROM pragma_index_list(made.tbl_name) WHERE "
    "partial)))";

// As far as the next `last`, or all.
std::string_view Through(std::string_view text, char last) {
    size_t end = text.find(last, 1);
    return text.substr(0, end == text.npos ? end : end + 1);
}

// What a statement begins with: a quoted name or text, a word, or a single character.
std::string_view FirstToken(std::string_view sql) {
    size_t quote = std::string_view("[\"'").find(sql[0]);
    if (quote != sql.npos) return Through(sql, "]\"'"[quote]);
    size_t length = 0;
    while (length < sql.size() && (std::isalnum(static_cast<uint8_t>(sql[length])) || sql[length] == '_')) ++length;
    return sql.substr(0, std::max<size_t>(length, 1));
}

// Text columns that a statement makes compare as the suite's texts do. An order that they name themselves comes behind
// this one and holds.
std::string FoldTextColumns(std::string_view sql) {
    if (!StartsWithNoCase(Trim(sql), "CREATE TABLE") && !StartsWithNoCase(Trim(sql), "ALTER TABLE"))
        return std::string(sql);
    std::string folded;
    while (!sql.empty()) {
        std::string_view token = FirstToken(sql);
        bool isText = EqualNoCase(token, "TEXT");
        if (isText && Trim(sql.substr(token.size())).starts_with('(')) token = Through(sql, ')');
        folded.append(token).append(isText ? " COLLATE FOLDED" : "");
        sql.remove_prefix(token.size());
    }
    return folded;
}

}  // namespace

DbValue ValueOf(const SqlRows& rows, int column) {
    switch (rows.Type(column)) {
        case SQLITE_INTEGER:
            return rows.Number(column);
        case SQLITE_FLOAT:
            return rows.Real(column);
        case SQLITE_TEXT:
            return rows.Text(column);
        case SQLITE_BLOB:
            return rows.Bytes(column);
        default:
            return {};
    }
}

bool IsCutOff(const File& database) {
    constexpr uint64_t kSmallestPage = 512;  // that a database may have
    return database.Size() % kSmallestPage != 0;
}

std::string_view PlainName(std::string_view name) {
    return name.starts_with('[') && name.ends_with(']') ? name.substr(1, name.size() - 2) : name;
}

std::string QuotedName(std::string_view name) {
    std::string quoted = "\"";
    for (char c : PlainName(name)) quoted.append(c == '"' ? 2 : 1, c);
    return quoted + '"';
}

Error Database::Connection::Open(std::string_view path, DbOpen how, int attempts) {
    Close();
    message.clear();
    Error error = m_share.Open(path, how == DbOpen::Read ? Access::Read : Access::ReadWrite,
                               how == DbOpen::Exclusive ? Share::None : Share::ReadWrite,
                               how == DbOpen::Create ? Disposition::OpenAlways : Disposition::OpenExisting);
    if (!error && IsOldDatabase(m_share)) {
        if (how == DbOpen::Read) return OpenOld();
        m_share.Close();
        error = ReplaceOldDatabase(path);
        return error ? Note(error) : Open(path, how);
    }
    if (error) return Note(error);
    // A reader needs the right to write as well, where it has it: to undo what a killed writer left half done.
    {
        const OnlyDatabase only(m_share.Descriptor());
        error = sql.OpenStored(path, SQLITE_OPEN_READWRITE, SqlLocks());
    }
    if (error == kErrorSharingViolation && attempts > 0) return Open(path, how, attempts - 1);
    if (!error) error = EndLog();
    // Or a power failure right after a commit would undo it.
    if (!error) error = Run("PRAGMA synchronous = EXTRA");
    if (!error) error = TakeOver();
    if (!error && IsCutOff(m_share)) error = kErrorInvalidData;
    if (!error) error = KeepToRows(how);
    if (Note(error)) Close();
    Watch();
    return error;
}

// Other programs can make a database keep its changes in a log, for good. Whoever has it open then shares memory for
// that, which the suite's way to the disk doesn't have, but for somebody who is alone with the file.
Error Database::Connection::EndLog() {
    constexpr off_t kFormatPlace = 18;
    constexpr char kWithLog = 2;
    char format = 0;
    if (pread(m_share.Descriptor(), &format, 1, kFormatPlace) != 1 || format != kWithLog) return 0;
    Error error = 0;
    for (const char* pragma :
         {"PRAGMA locking_mode = EXCLUSIVE", "PRAGMA journal_mode = DELETE", "PRAGMA locking_mode = NORMAL"})
        if (!error) error = Run(pragma);
    return error;
}

// A file from elsewhere may have something in the place of a table that takes for ever, or all of the memory.
Error Database::Connection::KeepToRows(DbOpen how) {
    if (how != DbOpen::Read) return 0;
    Error error = Run("PRAGMA query_only = 1");
    if (!error) error = Run("PRAGMA ignore_check_constraints = 1");
    if (error) return error;
    SqlRows computed = sql.Run(kComputed);
    return computed.Next() ? kErrorInvalidData : computed.Failure();
}

// Its rows are read into memory, or beside it where there are many, and the file is let go.
Error Database::Connection::OpenOld() {
    Error error = sql.Open("", SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
    if (!error) error = ReadOldDatabase(m_share, sql);
    if (!error) error = Run("PRAGMA query_only = 1");
    m_share.Close();
    if (Note(error)) Close();
    return error;
}

// The suite's order once had the name of SQLite's own. Such tables get the right name, and lose their indexes, which
// whoever needs them makes anew. Where the file can't be written it is read as it is.
Error Database::Connection::TakeOver() {
    constexpr char kFormer[] = "SELECT 1 FROM sqlite_master WHERE type = 'table' AND sql LIKE '%TEXT% COLLATE NOCASE%'";
    const auto isFormer = [&](Error& error) {
        SqlRows rows = sql.Run(kFormer);
        const bool isFound = rows.Next();
        error = rows.Failure();
        return isFound;
    };
    Error error = 0;
    if (!isFormer(error) || Run("BEGIN IMMEDIATE")) return error;
    if (isFormer(error)) {
        std::vector<std::string> changes;
        {
            SqlRows indexes = sql.Run("SELECT name FROM sqlite_master WHERE type = 'index' AND sql IS NOT NULL");
            while (indexes.Next()) changes.push_back("DROP INDEX " + QuotedName(indexes.Text(0)));
        }
        changes.insert(changes.end(), {"PRAGMA writable_schema = ON",
                                       "UPDATE sqlite_master SET sql = replace(sql, ' COLLATE NOCASE', ' COLLATE "
                                       "FOLDED') WHERE type = 'table'",
                                       "PRAGMA writable_schema = RESET"});
        for (const std::string& change : changes)
            if (!error) error = Run(change);
    }
    if (!error) error = Run("COMMIT");
    if (error) std::ignore = Run("ROLLBACK");
    return error;
}

// Whoever opens the file at the same time may put it right, too.
Error Database::Connection::RunTriggers(const std::vector<std::string>& own) {
    std::vector<std::string> missing, others;
    const auto compare = [&] {
        missing = own;
        others.clear();
        SqlRows found = sql.Run("SELECT name, sql FROM sqlite_master WHERE type = 'trigger'");
        while (found.Next())
            if (!std::erase(missing, found.Text(1))) others.push_back("DROP TRIGGER " + QuotedName(found.Text(0)));
        return Note(found.Failure());
    };
    Error error = compare();
    if (!error && !(missing.empty() && others.empty())) {
        error = Run("BEGIN IMMEDIATE");
        if (!error) error = compare();
        for (const auto* changes : {&others, &missing})
            for (const std::string& change : *changes)
                if (!error) error = Run(change);
        if (!error) error = Run("COMMIT");
        if (error) std::ignore = sql.Run("ROLLBACK").Finish();
    }
    if (!error) sqlite3_db_config(sql.Get(), SQLITE_DBCONFIG_ENABLE_TRIGGER, 1, nullptr);
    return error;
}

void Database::Connection::Close() {
    sql.Close();
    m_share.Close();
    m_otherShare.Close();
}

SqlRows Database::Connection::Start(std::string_view text, std::span<const DbValue> values) {
    SqlRows rows = sql.Run(text);
    int parameter = 0;
    for (const DbValue& value : values) {
        ++parameter;
        if (auto number = std::get_if<int64_t>(&value)) rows.Bind(parameter, *number);
        if (auto real = std::get_if<double>(&value)) rows.Bind(parameter, *real);
        if (auto characters = std::get_if<std::string>(&value)) rows.Bind(parameter, *characters);
    }
    return rows;
}

Error Database::Connection::Run(std::string_view text, std::span<const DbValue> values) {
    return Note(Start(text, values).Finish());
}

Error Database::Connection::Note(Error error) {
    if (!error) return 0;
    bool isAboutSql = error == kErrorInvalidParameter || error == kErrorAlreadyExists;
    message = isAboutSql ? sql.Message() : "";
    if (message.empty()) message = ErrorSentence(error);
    return error;
}

Error Database::Connection::CopyTo(std::string_view path, bool overwrite) {
    const bool exists = Exists(path);
    if (exists && !overwrite) return Note(kErrorAlreadyExists);
    std::string fresh;
    Error error = MakeTempFile("new", fresh, FolderOf(path));
    std::filesystem::path native;
    if (!error) error = FindNativePath(fresh, native);
    if (error) return Note(error);
    error = Note(sql.Run("VACUUM INTO CAST(? AS TEXT)", SqlBytes{native.native()}).Finish());
    File copy;
    if (!error) error = Note(copy.Open(fresh, Access::ReadWrite, Share::ReadWrite));
    if (!error) error = Note(copy.Flush());
    copy.Close();
    if (!error) error = Note(CheckCopy(fresh));
    if (!error) error = Note(exists ? Replace(fresh, path) : Move(fresh, path));
    if (error) std::ignore = Delete(fresh), std::ignore = Delete(fresh + "-journal");
    return error;
}

// Of a damaged database a part is copied without any complaint.
Error Database::Connection::CheckCopy(std::string_view path) const {
    Connection copy;
    copy.goesOn = goesOn;
    const Error error = copy.Open(path, DbOpen::Read);
    return error ? error : copy.sql.Check();
}

Error Database::Connection::OpenOther(std::string_view path) {
    Error error = m_otherShare.Open(path, Access::ReadWrite, Share::ReadWrite);
    const OnlyDatabase only(m_otherShare.Descriptor());
    std::filesystem::path native;
    if (!error) error = FindNativePath(path, native);
    if (!error) error = sql.Run("ATTACH CAST(? AS TEXT) AS other", SqlBytes{native.native()}).Finish();
    if (!error) error = Run("PRAGMA other.synchronous = EXTRA");
    return Note(error);
}

// SQLite asks after so many of its steps, some of which take a microsecond and some a hundred.
void Database::Connection::Watch() {
    constexpr int kSteps = 10'000;
    const auto isToEnd = [](void* connection) { return static_cast<Connection*>(connection)->goesOn() ? 0 : 1; };
    if (sql.IsOpen()) sqlite3_progress_handler(sql.Get(), kSteps, goesOn ? +isToEnd : nullptr, this);
}

Database::Database() : m_connection(std::make_unique<Connection>()) {}
Database::~Database() = default;
Database::Database(Database&&) noexcept = default;
Database& Database::operator=(Database&&) noexcept = default;

Error Database::Open(std::string_view path, DbOpen how) {
    return m_connection->Open(path, how);
}

void Database::Close() {
    m_connection->Close();
}

bool Database::IsOpen() const {
    return m_connection->sql.IsOpen();
}

const std::string& Database::Message() const {
    return m_connection->message;
}

Error Database::Run(std::string_view sql, std::initializer_list<DbValue> values) {
    return m_connection->Run(FoldTextColumns(sql), {values.begin(), values.size()});
}

Error Database::Run(std::string_view sql, const std::vector<DbValue>& values) {
    return m_connection->Run(FoldTextColumns(sql), values);
}

int64_t Database::Changes() const {
    return IsOpen() ? sqlite3_changes64(m_connection->sql.Get()) : 0;
}

void Database::SetBusyLimit(int milliseconds) {
    m_connection->sql.SetBusyLimit(milliseconds);
}

std::vector<std::string> Database::Tables() const {
    std::vector<std::string> names;
    SqlRows rows = m_connection->sql.Run(
        "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT GLOB 'sqlite_*' ORDER BY rowid");
    while (rows.Next()) names.push_back(rows.Text(0));
    return names;
}

Error Database::Compact(double leastShare) {
    {
        SqlRows room = m_connection->sql.Run(
            "SELECT 1.0 * freelist_count / page_count FROM pragma_freelist_count, pragma_page_count");
        if (room.Next() && room.Real(0) < leastShare) return 0;
    }
    return m_connection->Run("VACUUM");
}

Error Database::Check() {
    return m_connection->Note(m_connection->sql.Check());
}

Error Database::CopyTo(std::string_view path, bool overwrite) {
    return m_connection->CopyTo(path, overwrite);
}

Error Database::OpenOther(std::string_view path) {
    return m_connection->OpenOther(path);
}

void Database::RunViews() {
    if (IsOpen()) sqlite3_db_config(m_connection->sql.Get(), SQLITE_DBCONFIG_ENABLE_VIEW, 1, nullptr);
}

Error Database::RunTriggers(const std::vector<std::string>& own) {
    return m_connection->RunTriggers(own);
}

void Database::SetWatch(std::function<bool()> goesOn) {
    m_connection->goesOn = std::move(goesOn);
    m_connection->Watch();
}

Error Database::Begin() {
    return m_connection->Run("BEGIN IMMEDIATE");
}

Error Database::Commit() {
    return m_connection->Run("COMMIT");
}

void Database::Rollback() {
    std::ignore = m_connection->sql.Run("ROLLBACK").Finish();
}

}  // namespace platform
